/** Help: the user's questions to support, open and answered, and the way to ask another one. */
import Add from '@mui/icons-material/Add';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import Box from '@mui/material/Box';
import { useRef, useState } from 'react';
import { Route, Routes, useLocation, useNavigate } from 'react-router';
import { DiagnosticsDialog } from '#renderer/dashboard/expansion/diagnostics/DiagnosticsDialog.tsx';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { unsavedForms } from '#renderer/ui/form/unsavedForms.ts';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { CreateTicketWrapper } from './CreateTicketWrapper.tsx';
import type { HelpScreenState } from './helpScreenState.ts';
import { TicketDetailsWrapper } from './TicketDetailsWrapper.tsx';
import { TicketTabs, type TicketTabsHandle } from './TicketTabs.tsx';

const RequestCompanyMeetingModalWrapper = lazyComponent(
  async () => (await import('./RequestCompanyMeetingModalWrapper.tsx')).RequestCompanyMeetingModalWrapper,
);

const HelpScreen = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { refund = false, message = '' } = (useLocation().state as HelpScreenState | null) ?? {};
  const [writing, setWriting] = useState(refund || message !== '');
  const tabs = useRef<TicketTabsHandle>(null);
  const reloadTickets = () => tabs.current?.reload();
  return (
    <>
      <PageHeader
        title={t('support.shareSuggestions')}
        lead={
          <span style={{ display: 'inline-flex', alignItems: 'center', gap: '0.6rem' }}>
            {t('support.feedbackLabel')}
            <InfoPopup>{t('support.feedbackWelcome')}</InfoPopup>
          </span>
        }
        actions={
          writing ? (
            <AppButton
              className="main-btn-secondary"
              onClick={() => unsavedForms.leave(() => setWriting(false))}
            >
              {t('common.back')}
            </AppButton>
          ) : (
            <>
              <AppButton
                className="main-btn-secondary"
                onClick={() =>
                  void dispatch(
                    toggleGlobalModal({
                      opened: true,
                      component: RequestCompanyMeetingModalWrapper,
                      data: { onSent: reloadTickets },
                    }),
                  )
                }
              >
                {t('customerSupport.requestMeetingButton')}
              </AppButton>
              <DiagnosticsDialog variant="button" source="support" onSent={reloadTickets} />
              <AppButton className="main-btn-primary" icon={<Add />} onClick={() => setWriting(true)}>
                {t('support.createTicket')}
              </AppButton>
            </>
          )
        }
      />
      {writing ? (
        <CreateTicketWrapper refund={refund} message={message} onClose={() => setWriting(false)} />
      ) : (
        <>
          <Box sx={{ mb: 2 }}>
            <TextLink
              icon={<SchoolOutlined />}
              onClick={() => void navigate('/manage-resources?guide=start')}
            >
              {t('nav.createAndUseSnippet')}
            </TextLink>
          </Box>
          <TicketTabs ref={tabs} />
        </>
      )}
    </>
  );
};

const CustomerSupportWrapper = () => (
  <Routes>
    <Route index element={<HelpScreen />} />
    <Route path=":ticketId" element={<TicketDetailsWrapper />} />
  </Routes>
);

export default CustomerSupportWrapper;
