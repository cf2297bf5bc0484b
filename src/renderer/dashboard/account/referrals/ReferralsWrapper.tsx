import CardGiftcardOutlined from '@mui/icons-material/CardGiftcardOutlined';
import Box from '@mui/material/Box';
import { type FormEvent, useRef, useState } from 'react';
import { deleteReferral, sendReferralInvitation } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import type { Referral } from '#renderer/foundation/slices/usersReducer.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { BELOW_LABEL, FormField } from '#renderer/ui/form/FormField.tsx';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { ReferralRow } from './ReferralRow.tsx';
import { useReferrals } from './useReferrals.ts';

const InviteForm = ({ onSent }: { onSent(): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const form = useRef<HTMLFormElement>(null);
  const [friendEmail, setFriendEmail] = useState('');
  const [tried, setTried] = useState(false);
  const [sending, setSending] = useState(false);
  useKeptFocus(form, 'friendEmail');

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    setTried(true);
    if (sending || !friendEmail.trim()) return;
    setSending(true);
    const reply = await dispatch(sendReferralInvitation({ friendEmail }));
    setSending(false);
    if (!reply) return;
    setFriendEmail('');
    setTried(false);
    dispatch(setSnackbarMessage(t('referrals.referralSentSuccess'), 'success'));
    onSent();
  };
  return (
    <Box
      component="form"
      ref={form}
      noValidate
      onSubmit={(event: FormEvent) => void submit(event)}
      sx={{ display: 'flex', alignItems: 'flex-start', gap: 1.5, maxWidth: 560 }}
    >
      <FormField
        name="friendEmail"
        type="email"
        label={t('referrals.friendEmailLabel')}
        value={friendEmail}
        onChange={({ target }) => setFriendEmail(target.value)}
        {...(tried && !friendEmail.trim() && { error: { key: 'auth.emailRequired' } })}
      />
      {/* Beside the field, not beside its label. */}
      <AppButton type="submit" className="main-btn-primary" busy={sending} style={{ marginTop: BELOW_LABEL }}>
        {t('referrals.send')}
      </AppButton>
    </Box>
  );
};

const ReferralsWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const list = useReferrals();
  const [ask, dialog] = useConfirm();

  const remove = ({ id, friendEmail: email }: Referral) =>
    ask({
      title: t('referrals.deleteReferralConfirm', { email }),
      run: async () => id && dispatch(deleteReferral(id)),
      after: () => {
        void list.reload();
        dispatch(setSnackbarMessage(t('referrals.referralDeletedSuccess'), 'success'));
      },
    });

  return (
    <>
      <PageHeader title={t('referrals.referAFriend')} lead={t('referrals.youGetEmail')} />
      <InviteForm onSent={() => void list.reload()} />
      <Box sx={{ mt: 3 }}>
        {list.rows.length > 0 && (
          <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
            {list.rows.map((row) => (
              <ReferralRow key={row.id} referral={row} onDelete={() => remove(row)} />
            ))}
          </Box>
        )}
        {!list.rows.length && !list.loading && (
          <EmptyState icon={<CardGiftcardOutlined />} title={t('referrals.noReferralsAvailable')}>
            {t('shepherd.referText')}
          </EmptyState>
        )}
        <div ref={list.endRef}>{(list.loading || list.hasNextPage) && <Loader />}</div>
      </Box>
      {dialog}
    </>
  );
};

export default ReferralsWrapper;
