/** What a transparent window shows: one card on nothing. */
export interface Card {
  x: number;
  y: number;
  width: number;
  height: number;
  radius: number;
}

const SETTLES_MS = 250;

const isPainted = (element: Element) =>
  !/^(transparent|rgba\(.*, 0\))$/.test(getComputedStyle(element).backgroundColor);

const findCard = (): Card | undefined => {
  const element = [...document.body.querySelectorAll('*')].find(isPainted);
  if (!element) return undefined;
  const { x, y, width, height } = element.getBoundingClientRect();
  return {
    x,
    y,
    width,
    height,
    radius: Number.parseFloat(getComputedStyle(element).borderTopLeftRadius) || 0,
  };
};

/**
 * Most X11 desktops draw windows without transparency, so the window is cut to its card. Tells of every change,
 * also while the card still moves to its place.
 */
export const watchCard = (tell: (card: Card | undefined) => void): void => {
  let last = '';
  let until = 0;
  const look = () => {
    const card = findCard();
    const text = JSON.stringify(card);
    if (text !== last) tell(card);
    last = text;
    if (performance.now() < until) requestAnimationFrame(look);
  };
  const lookForAWhile = () => {
    const idle = performance.now() >= until;
    until = performance.now() + SETTLES_MS;
    if (idle) look();
  };
  addEventListener('DOMContentLoaded', () => {
    new MutationObserver(lookForAWhile).observe(document.body, {
      subtree: true,
      childList: true,
      attributes: true,
      characterData: true,
    });
    addEventListener('resize', lookForAWhile);
    lookForAWhile();
  });
};
