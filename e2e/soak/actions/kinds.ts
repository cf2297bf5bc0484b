import type { Kind } from '../action.ts';
import type { Activation } from '../activation.ts';
import { aiCommand } from './aiCommand.ts';
import { dictation } from './dictation.ts';
import { fillInForm } from './fillInForm.ts';
import { pickOne } from './pickOne.ts';
import { quickAccess } from './quickAccess.ts';
import { suggestion } from './suggestion.ts';
import { typedTriggers } from './typedTriggers.ts';
import { wordAndHotkey } from './wordAndHotkey.ts';

const always = { fillInForm, pickOne, quickAccess, aiCommand, dictation };

/** What a user does in each activation mode; the snippets themselves as often as the rest together. */
export const KINDS: Record<Activation, Record<string, Kind>> = {
  inline: { typedTriggers, suggestion, ...always },
  hotkey: { wordAndHotkey, ...always },
};
export const MOST_FREQUENT: Record<Activation, string> = { inline: 'typedTriggers', hotkey: 'wordAndHotkey' };
