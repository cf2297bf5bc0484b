import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Typography from '@mui/material/Typography';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { acceptedHtml } from '#renderer/snippets/editor/acceptedHtml.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { visuallyHidden } from '#renderer/ui/visuallyHidden.ts';
import type { SnippetDraft } from '../snippet-form/snippetDraft.ts';
import type { AnswerMessage } from './chatController.ts';

const AIChatPanel = lazyComponent(async () => (await import('./AIChatPanel.tsx')).default);

type Content = Pick<SnippetDraft, 'type' | 'values'>;

interface Applied {
  id: number;
  before: Content;
  after: Content;
}

const isSame = (a: Content, b: Content) => a.type === b.type && a.values[a.type] === b.values[b.type];

const WIDTH = 'clamp(300px, 32vw, 440px)';
/** In smaller windows the chat lies over the form. */
const BESIDE = '@media (min-width: 820px)';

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

  const close = () => {
    setOpen(false);
    toggleButton.current?.focus();
  };
  /** Only the chat closes: with the form, an answer that was paid for would be gone. */
  const closeWithEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.stopPropagation();
    close();
  };

  const label = t(open ? 'manageResources.hideAiPanel' : 'manageResources.showAiPanel');
  const toggle = (
    <Button
      ref={toggleButton}
      title={label}
      aria-expanded={open}
      onClick={() => {
        setOpen(!open);
        setWasOpened(true);
      }}
      sx={{
        flex: 'none',
        minWidth: 40,
        height: 40,
        gap: 1,
        px: 1.25,
        ...(open && { bgcolor: 'action.selected' }),
      }}
    >
      <AutoAwesomeOutlined />
      <Box component="span" sx={{ '@container (max-width: 780px)': visuallyHidden }}>
        {label}
      </Box>
    </Button>
  );

  return (
    <Box sx={{ [BESIDE]: { pr: open ? `calc(${WIDTH} - 2rem + 16px)` : 0 } }}>
      {children(toggle)}
      {wasOpened && (
        <Box
          onKeyDown={closeWithEscape}
          sx={{
            display: open ? 'flex' : 'none',
            flexDirection: 'column',
            gap: 1,
            position: 'fixed',
            top: 0,
            bottom: 0,
            right: 0,
            zIndex: 11,
            width: WIDTH,
            p: 2,
            borderLeft: 1,
            borderColor: 'divider',
            bgcolor: 'background.default',
            '& > aside': { flex: 1, minHeight: 0, height: 'auto' },
          }}
        >
          <Box sx={{ display: 'flex', alignItems: 'center', flex: 'none' }}>
            <Typography variant="h6" component="h3" sx={{ flex: 1 }}>
              {t('aiChat.assistant')}
            </Typography>
            <IconButton aria-label={t('manageResources.hideAiPanel')} onClick={close}>
              <Close />
            </IconButton>
          </Box>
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
