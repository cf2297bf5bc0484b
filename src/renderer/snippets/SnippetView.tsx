import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

interface Props {
  resource: {
    type: string;
    value: string;
    language?: string | null;
    theme?: string | null;
    tabSize?: number | null;
  };
}

const RichTextEditor = lazyComponent(
  async () => (await import('./editor/RichTextEditor.tsx')).RichTextEditor,
);
const CodeEditor = lazyComponent(async () => (await import('./editor/CodeEditor.tsx')).CodeEditor);
const TerminalEditor = lazyComponent(
  async () => (await import('./editor/TerminalEditor.tsx')).TerminalEditor,
);

/** Shows what a snippet holds, in the editor of its type. */
export const SnippetView = ({ resource }: Props) => {
  const { type, value, language, theme, tabSize } = resource;
  const lines = { height: 'auto', minLines: 2, maxLines: 20, disabled: true };
  return (
    <>
      {type === 'text' && <RichTextEditor messageValue={value} checkMaxLength preserveWhitespace disabled />}
      {type === 'code' && (
        <CodeEditor resourceValue={value} language={language} theme={theme} tabSize={tabSize} {...lines} />
      )}
      {type === 'terminal' && <TerminalEditor resourceValue={value} {...lines} />}
    </>
  );
};
