/** Any part of the dashboard may ask for expansion; the header's switch hears it. */
export const TURN_ON_REQUEST_EVENT = 'TurnOnRequest';

export const requestTurnOn = (source: string): void =>
  void window.dispatchEvent(new CustomEvent(TURN_ON_REQUEST_EVENT, { detail: { source } }));
