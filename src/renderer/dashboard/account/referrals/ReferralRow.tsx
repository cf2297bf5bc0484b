import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Tooltip from '@mui/material/Tooltip';
import { useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { Referral } from '#renderer/foundation/slices/usersReducer.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import type { TextKey } from '#shared/translationTable.ts';

const COLORS: Record<string, 'warning' | 'info' | 'success' | 'error'> = {
  PENDING: 'warning',
  IN_PROGRESS: 'info',
  ACCEPTED: 'success',
  FAILED: 'error',
};

const STATUS_TEXTS: Partial<Record<string, TextKey>> = {
  PENDING: 'referrals.statusPending',
  IN_PROGRESS: 'referrals.statusInProgress',
  ACCEPTED: 'referrals.valid',
  FAILED: 'referrals.statusFailed',
};

/** One that a newer server has come up with reads as it comes: "ON_HOLD" is "On Hold". */
const statusWords = (status: string) => appUtils.toTitleCase(status.replaceAll('_', ' '));

const PromoCode = ({ code }: { code: string }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [revealed, setRevealed] = useState(false);
  const copy = async () => {
    const answer = await ask('writeClipboardText', code);
    if (answer?.ok) dispatch(setSnackbarMessage(t('referrals.promoCodeCopiedSuccess'), 'success'));
  };
  if (!revealed)
    return (
      <AppButton className="main-btn-secondary main-btn-size-small" onClick={() => setRevealed(true)}>
        {t('referrals.showPromoCode')}
      </AppButton>
    );
  return (
    <Tooltip title={t('referrals.clickToCopy')}>
      <Chip label={code} onClick={() => void copy()} />
    </Tooltip>
  );
};

export const ReferralRow = ({ referral, onDelete }: { referral: Referral; onDelete(): void }) => {
  const t = useTranslate();
  const { friendEmail, status, promoCode } = referral;
  const isAccepted = status === 'ACCEPTED';
  const statusKey = STATUS_TEXTS[status];
  return (
    <Box
      component="li"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 2,
        minHeight: 56,
        borderBottom: 1,
        borderColor: 'divider',
      }}
    >
      <Box
        title={friendEmail}
        sx={{ flex: 1, minWidth: 0, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }}
      >
        {friendEmail}
      </Box>
      <Chip
        size="small"
        color={COLORS[status] ?? 'default'}
        label={statusKey ? t(statusKey) : statusWords(status)}
      />
      {isAccepted ? (
        promoCode && <PromoCode code={promoCode} />
      ) : (
        <RowAction label={t('referrals.deleteReferral')} of={friendEmail} onPress={onDelete}>
          <DeleteOutlined />
        </RowAction>
      )}
    </Box>
  );
};
