import type { ReactNode } from 'react';
import { Navigate } from 'react-router';
import { authService } from '../../foundation/authService.ts';
import { hasStoredAccount } from '../account/session/hasStoredAccount.ts';

interface Props {
  children?: ReactNode;
  denyAccess?: boolean;
}

export const isSignedIn = (): boolean =>
  Boolean(authService.userIsAuthenticated()) || authService.isAuthenticated();

/** Shows its content to signed-in users; others are led to where they most likely want to sign in. */
export const PrivateRoute = ({ children, denyAccess = false }: Props) => {
  const signedIn = isSignedIn();
  if (signedIn && !denyAccess) return children;
  return <Navigate to={signedIn || hasStoredAccount() ? '/auth/login' : '/auth/welcome'} replace />;
};
