import Typography from '@mui/material/Typography';
import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';

export const DeclinedReasonModalWrapper = () => {
  const t = useTranslate();
  const data = useShared((state) => state.modalReducer.data) as { example?: ResourceExample } | undefined;
  return (
    <DialogFrame
      title={t('resourceCenter.declinedReason')}
      closeLabel={t('resourceCenter.closePendingExampleModalAria')}
    >
      <Typography dir="auto" sx={{ whiteSpace: 'pre-line' }}>
        {data?.example?.reason || t('resourceCenter.noReason')}
      </Typography>
    </DialogFrame>
  );
};
