import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useEffect, useRef } from 'react';
import type { AIError } from '#renderer/dashboard/data/adminRecords.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';

/** All that the service knows of one error. It stays when the list below it changes. */
export const ErrorRecord = ({ record, onClose }: { record: AIError; onClose(): void }) => {
  const t = useTranslate();
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each record that is opened is looked for
  useEffect(() => void box.current?.scrollIntoView({ block: 'nearest' }), [record]);
  return (
    <Box
      ref={box}
      component="section"
      sx={{ flex: 'none', mt: 1.5, px: 2, py: 1.5, border: 1, borderColor: 'divider', borderRadius: '12px' }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 2 }}>
        <Typography component="h2" variant="h6" sx={{ flex: 1 }}>
          {t('adminDashboard.aiErrors.errorTitle', { id: record.id })}
        </Typography>
        <AppButton className="main-btn-secondary" onClick={onClose}>
          {t('common.close')}
        </AppButton>
      </Box>
      <Box component="pre" sx={{ m: 0, mt: 1, maxHeight: 240, overflow: 'auto', whiteSpace: 'pre-wrap' }}>
        {JSON.stringify(record, null, 2)}
      </Box>
    </Box>
  );
};
