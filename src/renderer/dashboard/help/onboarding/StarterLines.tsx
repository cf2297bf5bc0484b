import Box from '@mui/material/Box';
import { useEffect, useState } from 'react';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';
import { guideTryLine } from './guideCard.ts';
import { findStarters, type StarterSnippets } from './starterSnippets.ts';
import { TryText } from './TryText.tsx';

interface Props {
  user: UserAccount;
  libraryChanges: number;
  /** They can't be tried now: in lower windows their room is worth more. */
  isOff: boolean;
}

/** Lower windows need the room for the list: there only the first words show until they are opened. */
const ROOMY = '(min-height: 760px)';

/** What the account came with works already. */
export const StarterLines = ({ user, libraryChanges, isOff }: Props) => {
  const t = useTranslate();
  const [{ hello, mail }, setStarters] = useState<StarterSnippets>({ hello: null, mail: null });
  const [open, setOpen] = useState(() => window.matchMedia?.(ROOMY).matches ?? true);
  const helloKey = user.triggersState?.starterHelloKey;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another library may lack them
  useEffect(() => {
    let isCancelled = false;
    const find = async () => {
      const rows = await resourceSyncService.ownedRows(user.id).catch(() => []);
      if (!isCancelled) setStarters(findStarters(rows, helloKey));
    };
    void find();
    return () => {
      isCancelled = true;
    };
  }, [user.id, helloKey, libraryChanges]);

  const helloLine = hello && guideTryLine(user, hello);
  const mailLine = mail && guideTryLine(user, mail);
  if ((!helloLine && !mailLine) || (isOff && !open)) return null;
  const byHotkey = Boolean((helloLine ?? mailLine)?.hotkey);
  return (
    <Box
      component="details"
      open={open}
      onToggle={({ currentTarget }) => setOpen((currentTarget as HTMLDetailsElement).open)}
      sx={{ mt: 1, '& kbd': { fontSize: '1.3rem' } }}
    >
      <Box component="summary" sx={{ width: 'fit-content', cursor: 'pointer' }}>
        {t('onboardingGuide.starterLead')}
        {!open &&
          [helloLine, mailLine].map(
            (line) =>
              line && (
                <span key={line.literal}>
                  {' '}
                  <KeyCap>{line.literal}</KeyCap>
                </span>
              ),
          )}
      </Box>
      {helloLine && (
        <Box sx={{ mt: 0.5 }}>
          <TryText line={helloLine} />
          {!byHotkey && hello?.prefix && <> {t('firstExpansion.prefixRequired', { prefix: hello.prefix })}</>}
        </Box>
      )}
      {mailLine && (
        <Box sx={{ mt: 0.5 }}>
          <TryText
            line={mailLine}
            textKey={byHotkey ? 'onboardingGuide.starterMailHotkey' : 'onboardingGuide.starterMail'}
          />
        </Box>
      )}
    </Box>
  );
};
