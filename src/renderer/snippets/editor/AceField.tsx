import Box from '@mui/material/Box';
import type { SxProps, Theme } from '@mui/material/styles';
import type { Ace } from 'ace-builds';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { MAX_RESOURCES_LENGTH } from '#shared/snippet/snippetTypes.ts';
import { createAce } from './ace.ts';
import { EditorFault } from './EditorFault.tsx';
import type { EditorRef } from './editorHandle.ts';

/** What both plain-text editors take. */
export interface AceValueProps {
  resourceValue?: string;
  setResourceValue?(value: string): void;
  /** Only shows the text. */
  disabled?: boolean;
  textareaRef?: EditorRef<Ace.Editor>;
  /** "auto" leaves it to the content, within the lines below. */
  height?: CSSProperties['height'];
  minLines?: number;
  maxLines?: number;
  /** "chat" has no border and keeps itself in view as it grows. */
  variant?: 'default' | 'chat';
  /** For screen readers. */
  label?: string;
  /** What is wrong with the text. */
  error?: string | undefined;
}

interface Props extends AceValueProps {
  className: string;
  options: Partial<Ace.EditorOptions>;
  /** Called once, before the first key. */
  onReady(editor: Ace.Editor): void;
  style?: CSSProperties;
  sx?: SxProps<Theme>;
}

const COMMON: Partial<Ace.EditorOptions> = {
  showGutter: false,
  showLineNumbers: false,
  highlightActiveLine: false,
  highlightGutterLine: false,
  highlightSelectedWord: false,
  wrap: true,
  indentedSoftWrap: false,
  showPrintMargin: false,
  scrollPastEnd: 0,
  fontSize: 14,
  useWorker: false,
};

export const AceField = ({
  resourceValue = '',
  setResourceValue,
  disabled = false,
  textareaRef,
  height = 'calc(40vh - 4px)',
  minLines,
  maxLines,
  variant = 'default',
  label,
  error,
  className,
  options,
  onReady,
  style,
  sx,
}: Props) => {
  const [isFull, setIsFull] = useState(false);
  const container = useRef<HTMLDivElement>(null);
  const editorRef = useRef<Ace.Editor>(null);
  const latest = useRef({ resourceValue, setResourceValue, variant });
  latest.current = { resourceValue, setResourceValue, variant };
  /** Set while the editor takes a value from outside, which is no edit. */
  const taking = useRef(false);

  const take = (editor: Ace.Editor, value: string) => {
    taking.current = true;
    editor.setValue(value, 1);
    taking.current = false;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: made once; the effects below follow the properties
  useEffect(() => {
    const editor = createAce(container.current!.firstElementChild as HTMLElement, COMMON);
    editorRef.current = editor;
    editor.renderer.setPadding(14);
    editor.renderer.setScrollMargin(10, 10);
    // The value is no edit: the first step back would else empty the field.
    editor.session.setValue(resourceValue);
    editor.navigateFileEnd();
    onReady(editor);
    editor.on('change', ({ start }) => {
      if (taking.current) return;
      const value = editor.getValue();
      const held = latest.current;
      setIsFull(value.length > MAX_RESOURCES_LENGTH);
      if (value.length > MAX_RESOURCES_LENGTH) {
        // After the change is through: the editor can't be changed from within it.
        queueMicrotask(() => {
          take(editor, held.resourceValue);
          // What was selected has been told as deleted.
          held.setResourceValue?.(held.resourceValue);
          editor.moveCursorToPosition(start);
        });
        return;
      }
      held.setResourceValue?.(value);
      if (held.variant === 'chat') container.current?.scrollIntoView({ block: 'nearest' });
    });
    return () => {
      editorRef.current = null;
      editor.destroy();
    };
  }, []);

  useEffect(() => {
    const editor = editorRef.current;
    if (editor && editor.getValue() !== resourceValue) take(editor, resourceValue);
  });

  useEffect(() => {
    editorRef.current?.setOptions({
      ...options,
      minLines,
      maxLines,
      readOnly: disabled,
      textInputAriaLabel: label ?? '',
    });
    // The field would else get its name only once the cursor moves.
    editorRef.current?.textInput.setAriaLabel();
  }, [options, minLines, maxLines, disabled, label]);

  useEffect(() => {
    editorRef.current?.textInput.getElement().setAttribute('aria-invalid', String(error !== undefined));
  }, [error]);

  useEffect(() => {
    if (textareaRef) textareaRef.current = { editor: editorRef.current ?? undefined };
    return () => {
      if (textareaRef) textareaRef.current = null;
    };
  }, [textareaRef]);

  return (
    <Box
      ref={container}
      className={className}
      style={style}
      sx={[
        {
          display: 'flex',
          flexDirection: 'column',
          overflow: 'hidden',
          borderRadius: 1,
          border: variant === 'chat' ? 0 : 1,
          borderColor: 'divider',
          '&:focus-within': { borderColor: 'primary.main' },
          '& .ace_editor': { width: '100%', lineHeight: 1.5 },
        },
        // The cursor of a text that is only shown: it stands somewhere, and says nothing.
        disabled && {
          '& .ace_editor:not(.ace_focus)': {
            '& .ace_cursor, & .ace_bracket': { display: 'none !important' },
          },
        },
        ...(Array.isArray(sx) ? sx : [sx]),
      ]}
    >
      <div style={{ height, minHeight: 0 }} />
      <EditorFault error={error} refused={isFull ? 'length' : null} />
    </Box>
  );
};
