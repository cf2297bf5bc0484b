import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import { Navigate, Route, Routes, useLocation, useNavigate } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import { CompanyInvitationsManagementTable } from './CompanyInvitationsManagementTable.tsx';
import { CompanyUsersManagementTable } from './CompanyUsersManagementTable.tsx';

const LIST = '/company/users/list';
const INVITATIONS = '/company/users/invitations';

/** The two lists of people, with the search and the button of the one that is shown. */
const Head = ({ children }: { children: ReactNode }) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, mb: 2 }}>
      <Segments
        label={t('company.tabsAria')}
        segments={[
          { value: LIST, name: t('company.tabUsersAccount') },
          { value: INVITATIONS, name: t('company.tabInvitations') },
        ]}
        selected={pathname.startsWith(INVITATIONS) ? INVITATIONS : LIST}
        onChoose={(path) => void navigate(path)}
      />
      {children}
    </Box>
  );
};

export const CompanyUsersManagementWrapper = () => (
  <Routes>
    <Route path="list" element={<CompanyUsersManagementTable Head={Head} />} />
    <Route path="invitations" element={<CompanyInvitationsManagementTable Head={Head} />} />
    <Route path="*" element={<Navigate to={LIST} replace />} />
  </Routes>
);
