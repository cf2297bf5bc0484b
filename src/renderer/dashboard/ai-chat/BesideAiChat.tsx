import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import type { SnippetDraft } from '#renderer/dashboard/snippet-form/snippetDraft.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { acceptedHtml } from '#renderer/snippets/editor/acceptedHtml.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { AnswerMessage } from './chatController.ts';

const AIChatPanel = lazyComponent(async () => (await import('./AIChatPanel.tsx')).default);

type Content = Pick<SnippetDraft, 'type' | 'values'>;

interface Applied {
  id: number;
  before: Content;
  after: Content;
}

const isSame = (a: Content, b: Content) => a.type === b.type && a.values[a.type] === b.values[b.type];

interface Props {
  draft: SnippetDraft;
  onChange(content: Content): void;
  /** Gets the button that shows and hides the chat. */
  children(toggle: ReactNode): ReactNode;
}

/** A form with the AI beside it, as long as somebody wants it there. */
export const BesideAiChat = ({ draft, onChange, children }: Props) => {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  /** Hidden again it keeps its conversation. */
  const [wasOpened, setWasOpened] = useState(false);
  const [applied, setApplied] = useState<Applied | null>(null);
  const toggleButton = useRef<HTMLButtonElement>(null);
  const { type, values, name, key, language, theme, tabSize } = draft;

  const apply = ({ id, type: answered, content }: AnswerMessage) => {
    const value = answered === 'text' ? acceptedHtml(content) : content;
    const after = { type: answered, values: { ...values, [answered]: value } };
    setApplied({ id, before: { type, values }, after });
    onChange(after);
  };
  const revert = () => {
    if (applied) onChange(applied.before);
    setApplied(null);
  };

  /** Only the chat closes: with the form, an answer that was paid for would be gone. */
  const closeWithEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.stopPropagation();
    setOpen(false);
    toggleButton.current?.focus();
  };

  const toggle = (
    <Button
      ref={toggleButton}
      startIcon={<AutoAwesomeOutlined />}
      aria-expanded={open}
      onClick={() => {
        setOpen(!open);
        setWasOpened(true);
      }}
      sx={{ height: 40 }}
    >
      {t(open ? 'manageResources.hideAiPanel' : 'manageResources.showAiPanel')}
    </Button>
  );

  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 3 }}>
      <Box sx={{ flex: '1 1 560px', minWidth: 0 }}>{children(toggle)}</Box>
      {wasOpened && (
        <Box
          onKeyDown={closeWithEscape}
          sx={{
            display: open ? 'block' : 'none',
            flex: '1 1 320px',
            // Below the form, where there is no room for both, it takes the whole width.
            maxWidth: 'max(460px, (904px - 100%) * 999)',
            height: 'calc(100vh - 4rem)',
            position: 'sticky',
            top: 0,
            pl: 3,
            borderLeft: 1,
            borderColor: 'divider',
          }}
        >
          <AIChatPanel
            open={open}
            context={{ name, key, type, language, theme, tabSize, content: values[type] }}
            // Whoever has typed on has made the text their own.
            appliedId={applied && isSame(applied.after, draft) ? applied.id : null}
            onApplyResponse={apply}
            onRevertResponse={revert}
          />
        </Box>
      )}
    </Box>
  );
};
