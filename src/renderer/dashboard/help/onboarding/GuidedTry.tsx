import Link from '@mui/material/Link';
import { useNavigate } from 'react-router';
import type { GuideSnippetRef } from '#renderer/dashboard/data/guideStore.ts';
import { keyboardWarnings } from '#renderer/dashboard/library/snippet-form/keyboardWarnings.ts';
import { useUntypeableKeyChar } from '#renderer/dashboard/library/snippet-form/useUntypeableKeyChar.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { guideTryLine, usesHotkey } from './guideCard.ts';
import { TryText } from './TryText.tsx';

interface Props {
  user: UserAccount;
  snippet: GuideSnippetRef;
}

/** Says how to try the guided snippet, or what the form has said of a trigger that won't expand as it is typed. */
export const GuidedTry = ({ user, snippet }: Props) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const inline = !usesHotkey(user);
  const untypeable = {
    key: useUntypeableKeyChar(snippet.key, inline),
    prefix: useUntypeableKeyChar(snippet.prefix ?? '', inline),
  };
  const [warning] = inline ? keyboardWarnings(snippet.key, untypeable) : [];
  if (!warning) return <TryText line={guideTryLine(user, snippet)} />;
  return (
    <>
      {t(warning.key, warning.values)}{' '}
      {warning.key === 'manageResources.triggerCjkWarning' && (
        <Link component="button" onClick={() => void navigate('/triggers')}>
          {t('triggers.activationMode.cjkBannerSwitch')}
        </Link>
      )}
    </>
  );
};
