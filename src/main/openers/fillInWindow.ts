/** Opens the form for a snippet with fields, where the user works. */
import { tandrivelDateValuesNow } from '#main/output/dateLocale.ts';
import { notify } from '#main/pages.ts';
import type { PasteDoor } from '#main/paste/pasteDoor.ts';
import { isPasteLocked } from '#main/paste/pasteLock.ts';
import type { Program } from '#main/program.ts';
import type { ReplacementWindowRequest } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { WindowKind } from '#shared/windows.ts';
import { displayForForm, type TypingPlace } from './displayChoice.ts';
import { filledWindow } from './filledWindow.ts';
import { createReplacementTelemetry, replacementSourceOf } from './fillInTelemetry.ts';

const KIND = 'ReplacementsWindow';
const LOOK_AFTER_MS = 350;

interface Needs {
  program: Pick<Program, 'windows' | 'report' | 'reportError'>;
  door: Pick<PasteDoor, 'capturePasteTarget'>;
  typingPlace: TypingPlace;
}

export const createFillInWindow = ({ program, door, typingPlace }: Needs) => {
  const { windows, report, reportError } = program;
  const telemetry = createReplacementTelemetry({ emit: report });
  const form = filledWindow(windows, KIND, 'ReplacementWindowRequest');
  const timers = timerBag();
  let wasDismissed = false;

  const isBeingFilledIn = () => {
    const window = windows.live(KIND);
    return window?.isVisible() === true && window.isFocused();
  };

  const unavailable = (source: ReturnType<typeof replacementSourceOf>) => {
    const message = 'Replacement window could not be created on demand. Restart Tandrivel Raradi to fix.';
    reportError({ from: 'openReplacementWindow.recreate', error: new Error(message) });
    notify('MainWindow', 'SnackbarRequest', {
      type: 'error',
      message: "Snippet variables can't open right now — please restart Tandrivel Raradi.",
    });
    telemetry.failed(source, 'window_unavailable');
  };

  const watch = (request: ReplacementWindowRequest) => {
    const window = windows.live(KIND);
    telemetry.opened(replacementSourceOf(request), request.foundDynamicVariables?.length ?? 0);
    wasDismissed = false;
    window?.once('hide', () => {
      if (isPasteLocked()) telemetry.closed('submit');
      else telemetry.closed(wasDismissed ? 'window_close' : 'blur');
    });
    timers.after('look', LOOK_AFTER_MS, () => {
      const shown = windows.live(KIND);
      if (!shown) return;
      telemetry.shown({
        visible: shown.isVisible(),
        focused: shown.isFocused(),
        minimized: shown.isMinimized(),
      });
    });
  };

  return {
    drawn: form.drawn,

    async open(request: ReplacementWindowRequest, sender?: WindowKind): Promise<void> {
      telemetry.arrived();
      // What the user has begun to fill in is never taken away.
      if (isBeingFilledIn()) return;
      const { quickAccess, previewWindowAccess, fromMultipleResourcesWindow } = request;
      door.capturePasteTarget({
        origin: 'replacement',
        chained: Boolean(quickAccess || previewWindowAccess || fromMultipleResourcesWindow),
      });
      const display = await displayForForm(request, sender, { windows, typingPlace });
      if (!(await windows.open(KIND))) return unavailable(replacementSourceOf(request));
      const content = { ...request, tandrivelFillValues: tandrivelDateValuesNow() };
      if (await form.open(display, content)) watch(request);
    },

    dismiss(): void {
      if (!windows.live(KIND)?.isVisible()) return;
      wasDismissed = true;
      windows.hide(KIND);
    },
  };
};
