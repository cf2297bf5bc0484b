/** Every area of the main process, joined. A new one is a folder with its `joinX`, and a line here. */
import { joinAi } from './ai/joinAi.ts';
import { asOne } from './area.ts';
import { cacheHandlers } from './cache/cacheHandlers.ts';
import { joinDictation } from './dictation/joinDictation.ts';
import { type Expansion, joinExpansion } from './expansion.ts';
import { joinGoogle } from './google/joinGoogle.ts';
import { joinHelper } from './helper/joinHelper.ts';
import { joinOffReminder } from './offReminder/joinOffReminder.ts';
import { joinOpeners } from './openers/joinOpeners.ts';
import { joinPaste } from './paste/joinPaste.ts';
import { joinPermissions } from './permissions/joinPermissions.ts';
import { joinMacTrust } from './permissions/mac/joinMacTrust.ts';
import { joinElevation } from './permissions/windows/joinElevation.ts';
import type { Program } from './program.ts';
import { joinRearm } from './rearm/joinRearm.ts';
import { joinResults } from './results/joinResults.ts';
import { joinSuggest } from './suggest/joinSuggest.ts';
import { joinTryout } from './tryout/joinTryout.ts';
import { joinUpdate } from './update/joinUpdate.ts';

/**
 * Areas that need each other: whoever comes first is given a function that answers the later one, and calls it
 * when it is needed, not before.
 */
export const joinAreas = (program: Program) => {
  const suggest = joinSuggest(program, () => expansion);
  const offReminder = joinOffReminder(program, () => expansion.matcher);
  const elevation = joinElevation(program);
  const expansion: Expansion = joinExpansion(program, {
    isForegroundAboveUs: elevation.isForegroundAboveUs,
    diagnoseInjectionBlock: elevation.diagnoseInjectionBlock,
    suggestions: suggest.hooks,
    offReminder: offReminder.hooks,
    isSnippetSearchInFront: () =>
      (['QuickAccessWindow', 'PreviewResourcesWindow'] as const).some((name) =>
        program.windows.live(name)?.isFocused(),
      ),
    windowComes: (typedIn) => paste.door.noteTriggerGoes(typedIn),
    openPicker: (request) => openers.openPicker(request),
    openReplacement: (request) => openers.openReplacement(request),
    ...(suggest.textBeforeCaret && { textBeforeCaret: suggest.textBeforeCaret }),
  });
  const paste = joinPaste(program, expansion, elevation);
  const openers = joinOpeners(program, { ...expansion, ...suggest }, paste);

  const helper = joinHelper(program, expansion);
  elevation.follow(expansion, helper.native);
  const rearm = joinRearm({
    ...program,
    setMatcherConfig: expansion.matcher.setConfig,
    suggestionFlags: suggest.getSuggestionFlags,
  });

  const areas = asOne({
    cache: {
      requests: cacheHandlers({
        ...program,
        libraryCleared() {
          rearm.forget();
          // Disarming rebuilds the matcher's triggers, of which there are none now.
          expansion.matcher.demo.disarm();
        },
        startPhraseMiner: suggest.startPhraseMiner,
      }),
    },
    expansion,
    rearm,
    helper,
    permissions: joinPermissions(helper),
    elevation,
    macTrust: joinMacTrust(program, expansion, helper.native),
    paste,
    openers,
    offReminder,
    suggest,
    ai: joinAi(program, expansion, { ...paste, ...helper }),
    results: joinResults(program),
    dictation: joinDictation(program, {
      ...helper,
      ...paste,
      ...expansion,
      ...elevation,
      textBeforeCaret: suggest.textBeforeCaret,
    }),
    google: joinGoogle(program),
    tryout: joinTryout(),
    update: joinUpdate(program, expansion),
  });
  return {
    ...areas,
    expansion,
    suggest,
    rearm: rearm.arm,
    goOn: rearm.goOn,
    turnOn: rearm.turnOn,
    /** Another user's session was in front, or this one was taken over from afar. */
    onSessionChange: (heard: () => void) => helper.native.on('session-change', heard),
  };
};
