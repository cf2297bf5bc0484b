import type { WaylandInject } from '#main/output/waylandInject.ts';

/** Where the native helper reads the keyboard, it also keeps the popup's keys from the application. */
export interface WaylandKeys {
  take(arrows: boolean): void;
  release(): void;
  /** Whether the keys are taken: else a press has reached the application as well. */
  isGrabbed(): boolean;
}

export const createWaylandKeys = (
  wayland: Pick<WaylandInject, 'popupGrab' | 'isPopupGrabActive'>,
): WaylandKeys => {
  let asked = false;
  return {
    take(arrows) {
      asked = true;
      wayland.popupGrab(true, arrows);
    },
    release() {
      // What fails now is tried again at the next hide.
      if (asked) asked = !wayland.popupGrab(false);
    },
    isGrabbed: wayland.isPopupGrabActive,
  };
};
