import Alert from '@mui/material/Alert';
import { useEffect, useState } from 'react';
import { ask } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';

/** Whoever can't sign in since the server has lost their account learns that their snippets are safe. */
export const KeptLibrary = () => {
  const t = useTranslate();
  const [kept, setKept] = useState<{ email: string; count: number }[]>([]);
  useEffect(() => void ask('listKeptSnippets', undefined, []).then((list) => setKept(list ?? [])), []);
  return kept.map(({ email, count }) => (
    <Alert key={email} severity="info" sx={{ textAlign: 'start', overflowWrap: 'anywhere' }}>
      {t('keptSnippets.signIn', { email, count })}
    </Alert>
  ));
};
