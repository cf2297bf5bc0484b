import { Navigate, Route, Routes } from 'react-router';
import { CompanyInvitationsManagementTable } from './CompanyInvitationsManagementTable.tsx';
import { CompanyUsersManagementTable } from './CompanyUsersManagementTable.tsx';
import { PEOPLE } from './PeopleTable.tsx';

export const CompanyUsersManagementWrapper = () => (
  <Routes>
    <Route path="list" element={<CompanyUsersManagementTable />} />
    <Route path="invitations" element={<CompanyInvitationsManagementTable />} />
    <Route path="*" element={<Navigate to={PEOPLE} replace />} />
  </Routes>
);
