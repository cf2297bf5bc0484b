/** Small helpers that the pages of all windows share. */
import type { RefObject } from 'react';
import { decodeHtmlEntities } from '#shared/snippet/htmlToPlainText.ts';
import { windowBridge } from '../foundation/bridge.ts';

const isMacOs = (): boolean => windowBridge()?.isMacOs === true;

/** An accelerator's name as the keys of this system are labelled. */
const keyLabel = <Label extends string | null | undefined>(label: Label): Label | string => {
  if (!label) return label;
  return isMacOs()
    ? label.replaceAll('CommandOrControl', 'Command').replaceAll('Alt', 'Option')
    : label.replaceAll('CommandOrControl', 'Ctrl');
};

const truncate = (text: string, length: number): string =>
  // Not in the middle of a character.
  text.length > length ? `${text.slice(0, length).replace(/[\ud800-\udbff]$/, '')}...` : text;

const MAX_TAG_LENGTH = 35;
/** How near to the edge of its list a selected row may be, in px. */
const EDGE = 50;

export const appUtils = {
  /** What a token says; whether it is true, only the server can tell. */
  parseJwt(token: string): Record<string, unknown> {
    const payload = (token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/');
    const bytes = Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
    return JSON.parse(new TextDecoder().decode(bytes));
  },

  replaceCtrlWithCommandOnMacOs: keyLabel,
  replaceAllMacCommandsForTrigger: keyLabel,
  replaceAllMacCommandsForTriggers<Trigger extends { name: string }>(triggers: Trigger[]): Trigger[] {
    for (const trigger of triggers) trigger.name = keyLabel(trigger.name);
    return triggers;
  },

  /** Linux desktops switch the input language with Alt+Shift, so the main process takes another chord. */
  getEffectiveAiEnhanceHotkey<Hotkey>(hotkey: Hotkey): Hotkey | string {
    if (typeof hotkey !== 'string' || windowBridge()?.platform !== 'linux') return hotkey;
    return /alt\+shift|shift\+alt/i.test(hotkey.replace(/\s/g, '')) ? 'Ctrl+Alt+K' : hotkey;
  },

  downloadCsv(content: string, name: string): void {
    const url = URL.createObjectURL(new Blob([content], { type: 'text/csv;charset=utf-8' }));
    const link = Object.assign(document.createElement('a'), { href: url, download: `${name}.csv` });
    document.body.append(link);
    link.click();
    link.remove();
    URL.revokeObjectURL(url);
  },

  /** Keeps the selected row of a list in view, with what comes next to it. */
  scrollToElement({ current: container }: RefObject<HTMLElement | null>): void {
    const selected = container?.querySelector('.selected');
    if (!container || !selected) return;
    const frame = container.getBoundingClientRect();
    const row = selected.getBoundingClientRect();
    if (frame.bottom - row.bottom < EDGE) selected.scrollIntoView({ behavior: 'smooth', block: 'start' });
    else if (row.top - frame.top < EDGE) selected.scrollIntoView({ behavior: 'smooth', block: 'end' });
  },

  truncate,
  snippetPreviewText: (value: string | null | undefined, length = 500): string =>
    truncate(decodeHtmlEntities((value ?? '').replace(/<[^>]*>/g, '')), length),
  toTitleCase: (text: string | null | undefined): string =>
    text ? text.replace(/\w\S*/g, (word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase()) : '-',

  /** What is wrong with a tag. */
  validateTag(tag: string): string | undefined {
    if (!tag) return 'Tag must be at least 1 character.';
    if (tag.length > MAX_TAG_LENGTH) return `Tag cannot exceed ${MAX_TAG_LENGTH} characters.`;
    if (/[^a-z0-9+#.-]/i.test(tag)) return 'Tag can only contain letters, numbers, +, #, -, or .';
    return undefined;
  },
};
