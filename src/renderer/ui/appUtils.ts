/** The small helpers of all pages under one name. Each has a file of its own, or one with its kin. */
import { parseJwt } from '../foundation/parseJwt.ts';
import { downloadCsv } from './downloadCsv.ts';
import { getEffectiveAiEnhanceHotkey, hotkeyLabel, labelHotkeys } from './hotkeyLabels.ts';
import { scrollToElement } from './scrollToElement.ts';
import { snippetPreviewText, toTitleCase, truncate } from './shortTexts.ts';
import { validateTag } from './validateTag.ts';

export const appUtils = {
  parseJwt,
  replaceCtrlWithCommandOnMacOs: hotkeyLabel,
  replaceAllMacCommandsForTrigger: hotkeyLabel,
  replaceAllMacCommandsForTriggers: labelHotkeys,
  getEffectiveAiEnhanceHotkey,
  downloadCsv,
  scrollToElement,
  truncate,
  snippetPreviewText,
  toTitleCase,
  validateTag,
};
