/** In test mode another layout can stand in for the one that the system has. */
import type { LayoutBackend } from './layoutBackend.ts';

let standIn: LayoutBackend | null = null;

/** Puts a layout in place of the system's; null gives the place back. */
export const putLayout = (layout: LayoutBackend | null): void => {
  standIn = layout;
};

export const overridable = (own: LayoutBackend): LayoutBackend =>
  new Proxy(own, { get: (target, name) => Reflect.get(standIn ?? target, name) });
