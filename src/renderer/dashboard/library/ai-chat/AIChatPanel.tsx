/** The AI beside the snippet's form: it writes and changes the snippet, and every change can be taken back. */
import Send from '@mui/icons-material/Send';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import Tooltip from '@mui/material/Tooltip';
import { type KeyboardEvent, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { textFromHtml } from '#renderer/ai/clipboardHtml.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { getCompanyCredits, getUserCredits } from '#renderer/foundation/actions/creditActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { proposedHtml } from '#renderer/snippets/editor/snippetHtml.ts';
import { AIDiffEntry } from './AIDiffEntry.tsx';
import { AnswerView } from './AnswerView.tsx';
import { ChatChoices } from './ChatChoices.tsx';
import {
  type AnswerMessage,
  type Asking,
  type ChatController,
  createChatController,
  type Effort,
  type Pool,
} from './chatController.ts';

interface Props {
  open: boolean;
  /** The snippet as it stands in the form. */
  context: Asking['context'] & { content: string };
  /** The answer that the snippet holds now. */
  appliedId: number | null;
  onApplyResponse(answer: AnswerMessage): void;
  onRevertResponse(): void;
}

const FOCUS_AFTER_MS = 200;

/** The chat of one form. What is still asked for ends when the panel closes. */
const useChat = (open: boolean) => {
  const store = useWindowStore();
  const [chat] = useState<ChatController>(() => createChatController(store));
  const messages = useSyncExternalStore(chat.subscribe, chat.messages);
  useEffect(() => (open ? chat.stop : undefined), [chat, open]);
  return { chat, messages, busy: chat.isBusy() };
};

const useBalances = (open: boolean) => {
  const dispatch = useAppDispatch();
  const { id, company } = useDashboard((state) => state.usersReducer.user) ?? {};
  const { credits, companyCredits } = useDashboard((state) => state.creditsReducer);
  const companyId = company?.id;
  useEffect(() => {
    if (!open) return;
    if (id) void dispatch(getUserCredits(id));
    if (companyId) void dispatch(getCompanyCredits(companyId));
  }, [dispatch, open, id, companyId]);
  return {
    hasCompany: companyId !== undefined,
    user: credits.aiCredits ?? 0,
    company: companyCredits?.aiCredits ?? 0,
  };
};

const AIChatPanel = ({ open, context, appliedId, onApplyResponse, onRevertResponse }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { chat, messages, busy } = useChat(open);
  const balances = useBalances(open);
  const [pool, setPool] = useState<Pool>('user');
  const [effort, setEffort] = useState<Effort>('low');
  const [text, setText] = useState('');
  const [compared, setCompared] = useState<string | null>(null);
  const input = useRef<HTMLTextAreaElement>(null);
  const end = useRef<HTMLDivElement>(null);
  const credits = balances[pool];
  const asking = { context, effort, pool };

  useEffect(() => {
    if (!open) return undefined;
    const timer = setTimeout(() => input.current?.focus(), FOCUS_AFTER_MS);
    return () => clearTimeout(timer);
  }, [open]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message comes into sight
  useEffect(() => {
    end.current?.scrollIntoView({ block: 'nearest' });
  }, [messages]);

  const send = () => {
    if (credits <= 0 || busy || !text.trim()) return;
    setText('');
    // Now, not with the answer: the user may be back in the snippet by then.
    input.current?.focus();
    void chat.send(text, asking);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    // Ctrl+Enter saves the snippet.
    if (!event.ctrlKey && !event.metaKey) send();
  };
  const copy = async ({ type, content }: AnswerMessage) => {
    const html = type === 'text' ? proposedHtml(content) : '';
    const text = html ? textFromHtml(html).trimEnd() : content;
    const copied = (await ask('restoreRichClipboard', { text, html }))?.ok === true;
    dispatch(
      copied
        ? setSnackbarMessage(t('aiChat.copiedToClipboard'), 'success')
        : setSnackbarMessage(t('common.anErrorOccurred'), 'error'),
    );
  };

  return (
    <Box
      component="aside"
      className="AIChatPanel open"
      aria-label={t('aiChat.assistant')}
      sx={{ display: 'flex', flexDirection: 'column', gap: 1.5, height: '100%', minHeight: 0 }}
    >
      <ChatChoices
        pool={pool}
        effort={effort}
        onPool={setPool}
        onEffort={setEffort}
        hasCompany={balances.hasCompany}
        credits={credits}
      />
      <Box
        role="log"
        sx={{
          display: 'flex',
          flexDirection: 'column',
          gap: 1.5,
          flex: 1,
          minHeight: 120,
          overflowY: 'auto',
        }}
      >
        {messages.map((message, index) =>
          message.role === 'user' ? (
            <Box
              // biome-ignore lint/suspicious/noArrayIndexKey: a conversation only grows
              key={index}
              sx={{
                alignSelf: 'flex-end',
                maxWidth: '85%',
                px: 1.5,
                py: 1,
                borderRadius: 1.2,
                bgcolor: 'action.selected',
                whiteSpace: 'pre-wrap',
                overflowWrap: 'anywhere',
              }}
            >
              {message.text}
            </Box>
          ) : (
            <Box
              // biome-ignore lint/suspicious/noArrayIndexKey: see above
              key={index}
              sx={{
                display: 'flex',
                flexDirection: 'column',
                gap: 1,
                p: 1.5,
                border: 1,
                borderColor: message.id && message.id === appliedId ? 'primary.main' : 'divider',
                borderRadius: 1.2,
              }}
            >
              <AnswerView
                answer={message}
                context={context}
                applied={message.id !== 0 && message.id === appliedId}
                busy={busy}
                onApply={() => onApplyResponse(message)}
                onRevert={onRevertResponse}
                onShowDiff={() => setCompared(message.content)}
                onCopy={() => void copy(message)}
                onRetry={() => void chat.retry(index, asking)}
              />
            </Box>
          ),
        )}
        <div ref={end} />
      </Box>
      <Tooltip
        title={
          credits > 0 ? '' : t('aiChat.youDontHaveEnoughCredits', { billingType: t(`aiChat.${pool}Option`) })
        }
      >
        <Box sx={{ display: 'flex', alignItems: 'flex-end', gap: 1 }}>
          <TextField
            multiline
            fullWidth
            minRows={3}
            maxRows={3}
            inputRef={input}
            value={text}
            disabled={credits <= 0}
            placeholder={t(credits > 0 ? 'aiChat.askAiToModifyOrGenerate' : 'aiChat.addCreditsToUseAiChat')}
            slotProps={{ htmlInput: { 'aria-label': t('aiChat.askAiToModifyOrGenerate') } }}
            onChange={({ target }) => setText(target.value)}
            onKeyDown={onKeyDown}
          />
          <IconButton
            color="primary"
            aria-label={t('aiChat.sendMessageAria')}
            disabled={credits <= 0 || busy || !text.trim()}
            onClick={send}
          >
            <Send />
          </IconButton>
        </Box>
      </Tooltip>
      {compared !== null && (
        <AIDiffEntry
          context={context}
          before={context.content}
          after={compared}
          onClose={() => setCompared(null)}
        />
      )}
    </Box>
  );
};

export default AIChatPanel;
