import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import type { UninstallFeedback } from '#renderer/dashboard/data/adminRecords.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { useCloseDialog } from '#renderer/ui/useCloseDialog.ts';
import { englishDate } from './englishDate.ts';
import { reasonsText, sourceLabel, starsText } from './uninstallFeedback.ts';

const code = (text: string | null) => text && <code>{text}</code>;

const factsOf = (feedback: UninstallFeedback): [name: string, value: ReactNode][] => {
  const { createdAt, created_at, feedback_source, rating, reason_codes } = feedback;
  const submitted = createdAt ?? created_at;
  return [
    ['Submitted', submitted && englishDate(submitted, 'dddd, MMMM D, YYYY h:mm A')],
    ['Source', feedback_source && sourceLabel(feedback_source)],
    ['Rating', rating && `${starsText(rating)} (${rating}/5)`],
    ['Reasons', reason_codes && reasonsText(reason_codes)],
    ['Comment', feedback.feedback_text],
    ['Email', feedback.email],
    ['OS', feedback.os_platform],
    ['App version', feedback.app_version],
    ['Locale', feedback.locale],
    ['User ID hash', code(feedback.user_id_hash)],
    ['IP hash', code(feedback.ip_hash)],
  ];
};

export const UninstallFeedbackDialog = () => {
  const close = useCloseDialog();
  const feedback = useShared((state) => state.modalReducer.data)?.feedback as UninstallFeedback | undefined;
  if (!feedback) return null;
  return (
    <DialogFrame
      title={`Uninstall feedback #${feedback.id ?? ''}`}
      closeLabel="Close"
      actions={
        <AppButton className="main-btn-secondary" onClick={close}>
          Close
        </AppButton>
      }
    >
      <Box
        component="dl"
        sx={{
          m: 0,
          '& > div': { display: 'flex', gap: 2, py: 0.75, borderBottom: 1, borderColor: 'divider' },
          '& dt': { flex: 'none', width: 110, color: 'text.secondary' },
          '& dd': { m: 0, minWidth: 0, whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' },
          '& .none': { color: 'text.secondary' },
        }}
      >
        {factsOf(feedback).map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd dir="auto" className={value ? '' : 'none'}>
              {value || '—'}
            </dd>
          </div>
        ))}
      </Box>
    </DialogFrame>
  );
};
