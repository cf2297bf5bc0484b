import { authService } from '#renderer/foundation/authService.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

interface Props {
  resource: {
    type: string;
    value: string;
    language?: string | null;
    theme?: string | null;
    tabSize?: number | null;
  };
  /** A fill-in field to show. */
  replacementToScroll?: string | null;
  setReplacementToScroll?(value: null): void;
}

/** One of the code settings that the account has chosen. */
const stored = (key: string) => authService.getLocalStorageItem(key);

const RichTextEditor = lazyComponent(
  async () => (await import('./editor/RichTextEditor.tsx')).RichTextEditor,
);
const CodeEditor = lazyComponent(async () => (await import('./editor/CodeEditor.tsx')).CodeEditor);
const TerminalEditor = lazyComponent(
  async () => (await import('./editor/TerminalEditor.tsx')).TerminalEditor,
);

/** Loads the code ahead, so that the first snippet shows at once. */
export const preloadSnippetView = () =>
  Promise.all([RichTextEditor, CodeEditor, TerminalEditor].map(({ preload }) => preload()));

/** Shows what a snippet holds, in the editor of its type. */
export const SnippetView = ({ resource, ...reveal }: Props) => {
  const { type, value, language, theme, tabSize } = resource;
  const lines = { height: 'auto', minLines: 2, maxLines: 20, disabled: true };
  return (
    <>
      {type === 'text' && (
        <RichTextEditor messageValue={value} checkMaxLength preserveWhitespace disabled {...reveal} />
      )}
      {type === 'code' && (
        <CodeEditor
          resourceValue={value}
          language={language || stored('codeLanguage')}
          theme={theme || stored('codeTheme')}
          tabSize={tabSize || Number(stored('codeTabSize'))}
          {...lines}
          {...reveal}
        />
      )}
      {type === 'terminal' && <TerminalEditor resourceValue={value} {...lines} />}
    </>
  );
};
