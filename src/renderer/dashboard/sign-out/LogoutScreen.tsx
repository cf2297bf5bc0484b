import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { signOutHere } from '#renderer/dashboard/session/signOutHere.ts';
import { FullWindow } from '#renderer/ui/FullWindow.tsx';
import { useWindowStore } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import Loader from '../../ui/Loader.tsx';

/** Showing it signs the user out; the page starts anew underneath it. */
const LogoutScreen = () => {
  const t = useTranslate();
  const store = useWindowStore();
  const navigate = useNavigate();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => void signOutHere(store, navigate), []);
  return (
    <FullWindow role="status" title={t('logout.message')}>
      <Loader padding="1rem" />
    </FullWindow>
  );
};

export default LogoutScreen;
