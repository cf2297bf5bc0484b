import type { Ace } from 'ace-builds';
import { type CSSProperties, useEffect, useMemo, useRef } from 'react';
import { AceField, type AceValueProps } from './AceField.tsx';
import { pastedCode } from './pastedCode.ts';
import { revealInCode } from './revealInCode.ts';

interface Props extends AceValueProps {
  language?: string | null;
  theme?: string | null;
  tabSize?: number | null;
  /** A fill-in field to show. */
  replacementToScroll?: string | null;
  setReplacementToScroll?(value: null): void;
  containerStyle?: CSSProperties;
}

/** Tab indents; Ctrl+M gives it back to moving on, for whoever has no mouse. */
const letTabLeave = (editor: Ace.Editor) => {
  let leaves = false;
  editor.commands.addCommand({
    name: 'toggleTabLeaves',
    bindKey: 'Ctrl-M',
    exec: () => {
      leaves = !leaves;
      for (const [key, command] of [
        ['Tab', 'indent'],
        ['Shift-Tab', 'outdent'],
      ] as const) {
        if (leaves) editor.commands.removeCommand(command, true);
        else editor.commands.bindKey(key, command);
      }
    },
  });
};

const complete = (editor: Ace.Editor) => {
  editor.setOptions({
    enableBasicAutocompletion: true,
    enableLiveAutocompletion: true,
    enableSnippets: true,
  });
  // Enter ends the line. A word that was only offered goes in with Tab, or once it has been chosen.
  if (editor.completer && 'autoSelect' in editor.completer) editor.completer.autoSelect = false;
};

const prepare = (editor: Ace.Editor) => {
  letTabLeave(editor);
  complete(editor);
  editor.on('paste', (paste: { text: string; event?: ClipboardEvent }) => {
    try {
      const data = paste.event?.clipboardData;
      paste.text = pastedCode(data?.getData('text/plain') ?? paste.text, data?.getData('text/html') ?? '');
    } catch {
      paste.text = '';
    }
  });
};

export const CodeEditor = ({
  language,
  theme,
  tabSize,
  replacementToScroll,
  setReplacementToScroll,
  containerStyle,
  textareaRef,
  ...field
}: Props) => {
  const ownRef = useRef<{ editor?: Ace.Editor } | null>(null);
  const handle = textareaRef ?? ownRef;
  const options = useMemo<Partial<Ace.EditorOptions>>(
    () => ({
      mode: `ace/mode/${language || 'javascript'}`,
      theme: `ace/theme/${theme || 'monokai'}`,
      tabSize: tabSize || 2,
    }),
    [language, theme, tabSize],
  );

  useEffect(() => {
    const editor = handle.current?.editor;
    if (!editor || !replacementToScroll) return;
    if (revealInCode(editor, replacementToScroll)) setReplacementToScroll?.(null);
  }, [handle, replacementToScroll, setReplacementToScroll]);

  return (
    <AceField
      {...field}
      className="VisualStudioTextareaWrapper"
      textareaRef={handle}
      options={options}
      onReady={prepare}
      style={containerStyle}
    />
  );
};
