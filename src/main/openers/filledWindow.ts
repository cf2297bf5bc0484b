/** A window that comes up with something in it: sent to its page, drawn there, and only then seen. */
import { notify } from '#main/pages.ts';
import type { Display, ProgramWindows } from '#main/ports/programWindows.ts';
import type { NoticePayload } from '#shared/messages.ts';
import { timerBag } from '#shared/timerBag.ts';

type Filled = {
  ReplacementsWindow: 'ReplacementWindowRequest';
  MultipleResourcesWindow: 'PickerWindowRequest';
};

const SEND_AGAIN_MS = 350;

export const filledWindow = <Kind extends keyof Filled>(
  windows: Pick<ProgramWindows, 'live' | 'reveal'>,
  kind: Kind,
  notice: Filled[Kind],
) => {
  const timers = timerBag();
  /** The page takes only what has a higher number than what it has. */
  let session = 0;
  let drawn = () => {};

  return {
    /** The page has drawn what it was sent. */
    drawn: () => drawn(),

    /** False when there is no such window, or when it was hidden or filled anew meanwhile. */
    async open(display: Display, content: Omit<NoticePayload<Filled[Kind]>, '__session'>): Promise<boolean> {
      session += 1;
      const payload = { ...content, __session: session } as NoticePayload<Filled[Kind]>;
      const isDrawn = new Promise<void>((resolve) => {
        drawn = () => {
          timers.stop('again');
          resolve();
        };
      });
      // On a busy computer the page may not have been listening yet.
      timers.every('again', SEND_AGAIN_MS, () => notify(kind, notice, ...([payload] as never)));
      const isShown = await windows.reveal(kind, { display, notice, payload, drawn: isDrawn });
      if (!isShown || !windows.live(kind)) timers.stop('again');
      else windows.live(kind)?.once('hide', () => timers.stop('again'));
      return isShown;
    },
  };
};
