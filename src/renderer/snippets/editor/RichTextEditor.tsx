/** Writes and shows the formatted text of a snippet. Its value is the HTML that is stored and pasted. */
import Box from '@mui/material/Box';
import type { Editor } from '@tiptap/core';
import { EditorContent, useEditor } from '@tiptap/react';
import {
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { focusEnd } from './documentEnds.ts';
import { EditorFault, type Refused } from './EditorFault.tsx';
import type { EditorHandle } from './editorHandle.ts';
import { documentStyles, frameStyles, messageStyles } from './editorStyles.ts';
import { FormattingToolbar } from './FormattingToolbar.tsx';
import { PlaceholderSidebar } from './PlaceholderSidebar.tsx';
import { pasteIntoSnippet } from './pasteIntoSnippet.ts';
import { revealInDocument } from './revealInDocument.ts';
import { snippetExtensions, type TextKind } from './snippetExtensions.ts';
import { documentHtml, isShown, storedHtml } from './snippetHtml.ts';
import { useDocumentHtml } from './useDocumentHtml.ts';

const EMPTY = '<p></p>';
/** Lists start as they are typed; any other sign that is typed stays what it is. */
const INPUT_RULES = ['bulletList', 'orderedList'];

export interface RichTextEditorProps {
  messageValue?: string;
  setMessage?(html: string): void;
  /** A hidden field with the HTML as its value; it also carries the editor. */
  textareaRef?: RefObject<(HTMLTextAreaElement & EditorHandle<Editor>) | null>;
  checkMaxLength?: boolean;
  preserveWhitespace?: boolean;
  /** A fill-in field to show. */
  replacementToScroll?: string | null;
  setReplacementToScroll?(value: null): void;
  /** Only shows the text. */
  disabled?: boolean;
  onCharacterCountChange?(count: number): void;
  /** The text gets the keyboard once it is shown. A form with fields before it says no. */
  takesFocus?: boolean;
  /** For screen readers. */
  label?: string;
  /** What is wrong with the text. */
  error?: string | undefined;
  kind?: TextKind;
}

/** Left to the browser, which moves on to the next field. */
const tabPasses = { handleDOMEvents: { keydown: (_: unknown, { key }: { key: string }) => key === 'Tab' } };

export const RichTextEditor = ({
  messageValue = '',
  setMessage,
  textareaRef,
  checkMaxLength = false,
  preserveWhitespace = false,
  replacementToScroll,
  setReplacementToScroll,
  disabled = false,
  onCharacterCountChange,
  takesFocus = true,
  label,
  error,
  kind = 'snippet',
}: RichTextEditorProps) => {
  const t = useTranslate();
  const [refused, setRefused] = useState<Refused | null>(null);
  const reportCount = ({ storage }: Editor) =>
    onCharacterCountChange?.(storage.characterCount?.characters() ?? 0);
  const latest = useRef({ t, label, error, disabled, messageValue, reportCount });
  latest.current = { t, label, error, disabled, messageValue, reportCount };

  // Made once: the framework takes changed settings for a reason to build the document anew.
  const [settings] = useState(() => ({
    extensions: snippetExtensions({
      checkMaxLength,
      kind,
      emptyText: () => (latest.current.disabled ? '' : latest.current.t('common.writeSomething')),
      onTooLong: () => setRefused('length'),
    }),
    enableInputRules: INPUT_RULES,
    enablePasteRules: false,
    parseOptions: { preserveWhitespace: true } as const,
    content: messageValue ? documentHtml(messageValue) : EMPTY,
    editorProps: {
      attributes: (): Record<string, string> => ({
        dir: 'auto',
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': latest.current.label ?? latest.current.t('manageResources.columnValue'),
        'aria-invalid': String(latest.current.error !== undefined),
      }),
      ...(kind === 'message' && tabPasses),
      handlePaste: (view: Editor['view'], { clipboardData }: ClipboardEvent) =>
        pasteIntoSnippet(view, clipboardData, () => setRefused('pictures')),
    },
  }));

  const written = useDocumentHtml(messageValue, (html) => {
    setMessage?.(html);
    if (textareaRef?.current) textareaRef.current.value = html;
  });

  const editor = useEditor({
    ...settings,
    editable: !disabled,
    onCreate: ({ editor }) => {
      setTimeout(() => reportCount(editor), 0);
    },
    onUpdate: ({ editor }) => {
      if (latest.current.disabled) return;
      setRefused(null);
      reportCount(editor);
      written.changed(editor);
    },
  });

  // Its texts are drawn with its document; a language may come, or change, while it stands open.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!editor.isDestroyed) editor.view.dispatch(editor.state.tr);
  }, [editor, t, error]);

  useEffect(() => {
    if (editor.isEditable === disabled) editor.setEditable(!disabled, false);
  }, [editor, disabled]);

  useEffect(() => {
    const handle = textareaRef?.current;
    if (!handle) return;
    handle.editor = editor;
    return () => {
      delete handle.editor;
    };
  }, [editor, textareaRef]);

  useEffect(() => {
    // On a busy computer the framework has replaced the first editor before it is shown.
    if (editor.isDestroyed || written.isFrom(editor, messageValue)) return;
    const current = preserveWhitespace ? storedHtml(editor.getHTML()) : editor.getText();
    const isCurrent = messageValue
      ? isShown(messageValue, current)
      : current === '' || (preserveWhitespace && current === EMPTY);
    if (isCurrent) return;
    queueMicrotask(() => {
      if (editor.isDestroyed || latest.current.messageValue !== messageValue) return;
      const content = messageValue ? documentHtml(messageValue) : EMPTY;
      written.replaced(messageValue);
      editor.commands.setContent(content, { emitUpdate: false, parseOptions: settings.parseOptions });
      latest.current.reportCount(editor);
    });
  }, [editor, messageValue, preserveWhitespace, settings, written]);

  useEffect(() => {
    if (!replacementToScroll) return;
    let withdrawn = false;
    queueMicrotask(() => {
      if (withdrawn || editor.isDestroyed) return;
      revealInDocument(editor, replacementToScroll);
      setReplacementToScroll?.(null);
    });
    return () => {
      withdrawn = true;
    };
  }, [editor, replacementToScroll, setReplacementToScroll]);

  // Made anew only for another text: to compare a long one takes a while.
  const hiddenField = useMemo(
    () => textareaRef && <textarea ref={textareaRef} hidden readOnly defaultValue={messageValue} />,
    [textareaRef, messageValue],
  );

  const focusFromMargin = ({ target, currentTarget }: MouseEvent) => {
    if (!disabled && target === currentTarget) focusEnd(editor);
  };

  const backToTools = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || !event.shiftKey || event.defaultPrevented) return;
    const tools = event.currentTarget.closest('.editor-wrapper')?.querySelector('.editor-toolbar');
    const tool = tools?.querySelector('button');
    if (!tool) return;
    event.preventDefault();
    tool.focus();
  };

  return (
    <Box
      className="editor-wrapper"
      sx={[documentStyles, !disabled && frameStyles, kind === 'message' && messageStyles]}
    >
      {!disabled && <FormattingToolbar editor={editor} takesFocus={takesFocus} links={kind !== 'message'} />}
      <div className="editor-layout">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the document in it takes the keyboard itself */}
        <div className="editor-content" onClick={focusFromMargin} onKeyDown={backToTools}>
          <EditorContent editor={editor} />
        </div>
        {!disabled && kind === 'snippet' && <PlaceholderSidebar editor={editor} />}
      </div>
      <EditorFault error={error} refused={refused} />
      {hiddenField}
    </Box>
  );
};
