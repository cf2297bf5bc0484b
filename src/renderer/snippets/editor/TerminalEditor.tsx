import type { Ace } from 'ace-builds';
import { AceField, type AceValueProps } from './AceField.tsx';

const OPTIONS: Partial<Ace.EditorOptions> = { mode: 'ace/mode/sh', theme: 'ace/theme/terminal' };

/** A command is one line: a line break would run half of it. */
const prepare = (editor: Ace.Editor) => {
  editor.commands.addCommand({
    name: 'stayOnOneLine',
    bindKey: 'Return|Shift-Return|Ctrl-Shift-Return',
    exec: () => {},
  });
  // There is nothing to indent: Tab goes on to the next field.
  editor.commands.removeCommand('indent');
  editor.commands.removeCommand('outdent');
  // Whatever is pasted or dropped passes here.
  const { session } = editor;
  const insert = session.insert.bind(session);
  session.insert = (position, text) => insert(position, text.replace(/\r\n?|\n/g, ' '));
};

export const TerminalEditor = (props: AceValueProps) => (
  <AceField
    {...props}
    className="TerminalEditorWrapper"
    options={OPTIONS}
    onReady={prepare}
    sx={{ '& .ace_editor': { color: '#00ff00', fontFamily: 'monospace' } }}
  />
);
