import Box from '@mui/material/Box';
import type { Editor } from '@tiptap/core';
import type { Ace } from 'ace-builds';
import type { RefObject } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { EditorHandle } from '#renderer/snippets/editor/editorHandle.ts';
import { RichTextEditor } from '#renderer/snippets/editor/RichTextEditor.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { SnippetDraft } from './snippetDraft.ts';
import type { FieldError } from './snippetErrors.ts';

const CodeEditor = lazyComponent(
  async () => (await import('#renderer/snippets/editor/CodeEditor.tsx')).CodeEditor,
);
const TerminalEditor = lazyComponent(
  async () => (await import('#renderer/snippets/editor/TerminalEditor.tsx')).TerminalEditor,
);

interface Props {
  draft: SnippetDraft;
  error: FieldError | undefined;
  onValue(value: string): void;
  richText: RefObject<(HTMLTextAreaElement & EditorHandle<Editor>) | null>;
  plainText: RefObject<EditorHandle<Ace.Editor> | null>;
  onTextCount(count: number): void;
}

/** As high as what the rest of the form leaves. */
const fillRest = {
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 180,
  my: 1,
  '&& > .editor-wrapper': { display: 'flex', flexDirection: 'column', flex: 1, minHeight: 0 },
  '&& .editor-layout': { height: 'auto', minHeight: 0 },
  '& > .VisualStudioTextareaWrapper': { flex: 1, minHeight: 0 },
} as const;

/** What the snippet inserts, in the editor of its type. */
export const SnippetValue = ({ draft, error, onValue, richText, plainText, onTextCount }: Props) => {
  const t = useTranslate();
  const { type, values } = draft;
  const fault = error && t(error.key, error.values);
  const plain = {
    resourceValue: values[type],
    setResourceValue: onValue,
    textareaRef: plainText,
    label: t('manageResources.columnValue'),
    error: fault,
  };
  return (
    <Box sx={type === 'terminal' ? { my: 1 } : fillRest}>
      {type === 'text' && (
        <RichTextEditor
          messageValue={values.text}
          setMessage={onValue}
          textareaRef={richText}
          checkMaxLength
          preserveWhitespace
          takesFocus={false}
          onCharacterCountChange={onTextCount}
          error={fault}
        />
      )}
      {type === 'code' && (
        <CodeEditor
          {...plain}
          height="100%"
          language={draft.language}
          theme={draft.theme}
          tabSize={draft.tabSize}
        />
      )}
      {type === 'terminal' && <TerminalEditor {...plain} height={120} />}
    </Box>
  );
};
