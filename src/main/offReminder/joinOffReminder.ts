/** While expansion is off the keys are still heard, only to say so when the user types one of their triggers. */
import type { Area } from '#main/area.ts';
import { isPureWayland } from '#main/displayServer.ts';
import { expansionSwitches } from '#main/expansionSwitches.ts';
import type { RequestHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import type { InlineMatcher } from '#main/matcher/createInlineMatcher.ts';
import type { OffReminderHooks } from '#main/matcher/matcherDeps.ts';
import { packagedFile } from '#main/packagedFile.ts';
import { notify } from '#main/pages.ts';
import { createAttention } from '#main/ports/attention.ts';
import { showSystemNotification } from '#main/ports/notifications.ts';
import type { Program } from '#main/program.ts';
import { createLiteralLookup } from './literalLookup.ts';
import { createOffNotice } from './offNotice.ts';
import { createOffReminder } from './offReminder.ts';
import { readRules } from './offReminderRules.ts';

const log = logger('offReminder');

const MINUTE_MS = 60_000;

type Matcher = Pick<InlineMatcher, 'start' | 'stop' | 'ownTriggers' | 'getDiagnostics' | 'isEnabled'>;

interface Outside {
  notice?: Pick<ReturnType<typeof createOffNotice>, 'show' | 'hide'>;
  attention?: ReturnType<typeof createAttention>;
}

export const joinOffReminder = (
  program: Pick<Program, 'windows' | 'openDashboard' | 'showSwitchedOff'>,
  matcher: () => Matcher,
  outside: Outside = {},
) => {
  const isExpansionOn = () => expansionSwitches.expansionOn;
  const {
    notice = createOffNotice({
      isExpansionOn,
      showNotification: showSystemNotification,
      icon: packagedFile('assets', 'icons', '256x256.png'),
      bringForward: program.openDashboard,
    }),
    attention = createAttention(),
  } = outside;

  let wanted = false;
  let armed = false;
  let listening = false;
  let rules = readRules();

  const literalsEndingAs = createLiteralLookup();
  const reminder = createOffReminder({
    rules: () => rules,
    literals: (typed) => literalsEndingAs(matcher().ownTriggers(), typed),
    remind(notified, at) {
      if (isExpansionOn()) return;
      if (notified) notice.show('typed');
      notify('MainWindow', 'OffReminderTyped', { notified, at });
      if (notified) attention.draw(program.windows.live('MainWindow'));
    },
  });

  const endListening = () => {
    listening = false;
    reminder.reset();
  };
  /** In a Wayland session the hook hears nothing, and the matcher would complain; the helper starts it. */
  const canStart = () => !isPureWayland(process.env) || matcher().getDiagnostics().waylandEvdevMode === true;

  const considerListening = () => {
    // After a start the matcher may work already while the dashboard hasn't spoken yet.
    const next = wanted && !isExpansionOn() && !matcher().isEnabled();
    if (next && !armed) reminder.newPeriod();
    armed = next;
    if (armed && !listening) {
      listening = true;
      if (canStart()) matcher().start({ silentTelemetry: true });
    } else if (!armed && listening) {
      endListening();
      matcher().stop();
    }
  };

  const hooks: OffReminderHooks = {
    isActive: () => listening,
    // An empty chord stands for any F-key.
    hotkey: () => (rules.mode === 'hotkey' ? (rules.hotkey ?? '') : null),
    feed: reminder.feed,
    reset: reminder.reset,
    endListening,
    considerListening,
  };

  return {
    hooks,
    requests: {
      configureOffReminder(settings) {
        wanted = settings?.on === true;
        rules = readRules(settings);
        considerListening();
        if (!matcher().isEnabled()) program.showSwitchedOff(!isExpansionOn());
        const quiet = armed ? Math.ceil(reminder.quietLeftMs(rules, Date.now()) / MINUTE_MS) : 0;
        log.info(
          `wanted=${wanted} armed=${armed} listening=${listening} how=${rules.mode}` +
            (rules.mode === 'hotkey' ? ` hotkey=${rules.hotkey ?? '(F-key)'}` : '') +
            (quiet ? ` quiet=${quiet}min` : ''),
        );
        return armed;
      },
      showOffLaunchNotice: () => notice.show('launch'),
    } satisfies Partial<RequestHandlers>,
    switched({ state }) {
      if (state) {
        armed = false;
        notice.hide();
        attention.stop();
      }
      program.showSwitchedOff(!state);
    },
    stop() {
      notice.hide();
    },
  } satisfies Area & { hooks: OffReminderHooks };
};
