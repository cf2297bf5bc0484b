import type { Editor } from '@tiptap/core';
import { useRef } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import type { InsertCommand } from './placeholderNodes.ts';
import { useOneTabStop } from './useOneTabStop.ts';

interface Group {
  title: TextKey;
  entries: { text: TextKey; sign?: string; command: InsertCommand }[];
}

const GROUPS: Group[] = [
  {
    title: 'manageResources.keyboardFlows',
    entries: [
      { text: 'manageResources.tabKey', sign: '→', command: 'insertTabKeyBlock' },
      { text: 'manageResources.enterKey', sign: '⏎', command: 'insertEnterKeyBlock' },
    ],
  },
  {
    title: 'manageResources.tandrivelPlaceholders',
    entries: [
      { text: 'manageResources.dateTimeAmPm', command: 'insertDateTimePlaceholder' },
      { text: 'manageResources.dateTime24h', command: 'insertTimeDate24hPlaceholder' },
      { text: 'manageResources.amPm', command: 'insertAmPmPlaceholder' },
      { text: 'manageResources.todaysDate', command: 'insertTodayPlaceholder' },
    ],
  },
  {
    title: 'manageResources.dynamicPro',
    entries: [
      { text: 'manageResources.clipboardContents', command: 'insertClipboardPlaceholder' },
      { text: 'manageResources.tomorrowDate', command: 'insertTomorrowPlaceholder' },
      { text: 'manageResources.inDays7', command: 'insertDatePlus7Placeholder' },
      { text: 'manageResources.inDays30', command: 'insertDatePlus30Placeholder' },
    ],
  },
  {
    title: 'manageResources.yourProfile',
    entries: [
      { text: 'manageResources.yourName', command: 'insertFullNamePlaceholder' },
      { text: 'manageResources.yourEmail', command: 'insertEmailPlaceholder' },
    ],
  },
];

/** Inserts what the paste fills in. The label stays in the language in which it was inserted. */
export const PlaceholderSidebar = ({ editor }: { editor: Editor | null }) => {
  const t = useTranslate();
  const bar = useRef<HTMLElement>(null);
  const tabStop = useOneTabStop(bar);
  if (!editor) return null;
  return (
    <aside
      ref={bar}
      className="editor-sidebar"
      aria-label={t('manageResources.tandrivelPlaceholders')}
      {...tabStop}
    >
      {GROUPS.map(({ title, entries }) => (
        <section key={title} aria-label={t(title)}>
          <h4>{t(title)}</h4>
          {entries.map(({ text, sign, command }) => {
            const label = sign ? `${sign} ${t(text)}` : t(text);
            return (
              <button
                key={command}
                type="button"
                className="placeholder-button"
                onClick={() => {
                  editor.commands[command]?.({ label });
                  // At once: what is typed next must not go to the button.
                  editor.view.focus();
                }}
              >
                {label}
              </button>
            );
          })}
        </section>
      ))}
    </aside>
  );
};
