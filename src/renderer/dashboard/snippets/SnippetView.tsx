import { lazy, Suspense } from 'react';
import Loader from '../../ui/Loader.tsx';

interface Props {
  resource: {
    type: string;
    value: string;
    language?: string | null;
    theme?: string | null;
    tabSize?: number | null;
  };
}

const RichTextEditor = lazy(() =>
  import('./editor/RichTextEditor.tsx').then((module) => ({ default: module.RichTextEditor })),
);
const CodeEditor = lazy(() =>
  import('./editor/CodeEditor.tsx').then((module) => ({ default: module.CodeEditor })),
);
const TerminalEditor = lazy(() =>
  import('./editor/TerminalEditor.tsx').then((module) => ({ default: module.TerminalEditor })),
);

/** Shows what a snippet holds, in the editor of its type. */
export const SnippetView = ({ resource }: Props) => {
  const { type, value, language, theme, tabSize } = resource;
  const lines = { height: 'auto', minLines: 2, maxLines: 20, disabled: true };
  return (
    <Suspense fallback={<Loader padding="2rem" />}>
      {type === 'text' && <RichTextEditor messageValue={value} checkMaxLength preserveWhitespace disabled />}
      {type === 'code' && (
        <CodeEditor resourceValue={value} language={language} theme={theme} tabSize={tabSize} {...lines} />
      )}
      {type === 'terminal' && <TerminalEditor resourceValue={value} {...lines} />}
    </Suspense>
  );
};
