import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FullWindow } from '#renderer/ui/FullWindow.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { signOutHere } from '../session/signOutHere.ts';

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
