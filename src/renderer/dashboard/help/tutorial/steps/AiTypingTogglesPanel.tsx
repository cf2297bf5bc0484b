import Checkbox from '@mui/material/Checkbox';
import FormControlLabel from '@mui/material/FormControlLabel';
import FormGroup from '@mui/material/FormGroup';
import { useEffect, useEffectEvent, useState } from 'react';
import {
  cacheSuggestFlags,
  changeSuggestFlags,
  pushSuggestFlagsToMain,
  readSuggestFlags,
} from '#renderer/dashboard/expansion/triggers/suggestFlags.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import type { SuggestFlags } from '#shared/records.ts';
import type { Translate } from '#shared/translate.ts';

type Switch = 'suggestions' | 'recall' | 'phraseDiscovery';

interface Props {
  t: Translate;
  user: UserAccount | undefined;
  rows?: readonly { key: Switch; label: string }[];
  initialFlags?: SuggestFlags;
  /** Called after each change has gone to the main process. */
  onPushed?(flags: SuggestFlags): void;
}

/** Switches the real features, not only those of the lesson. */
export const AiTypingTogglesPanel = ({ t, user, rows, initialFlags, onPushed }: Props) => {
  const dispatch = useAppDispatch();
  const [flags, setFlags] = useState(() => initialFlags ?? readSuggestFlags(user));
  const pushed = useEffectEvent((now: SuggestFlags) => onPushed?.(now));
  useEffect(() => {
    cacheSuggestFlags(flags);
    pushSuggestFlagsToMain(flags, {}, { quiet: true });
    pushed(flags);
  }, [flags]);

  const shown = rows ?? [
    { key: 'suggestions' as const, label: t('tutorialModal.aiTyping.toggleSuggestionsLabel') },
  ];
  return (
    <FormGroup>
      {shown.map(({ key, label }) => (
        <FormControlLabel
          key={key}
          label={label}
          control={
            <Checkbox
              checked={flags[key]}
              onChange={({ target }) => {
                const change = { [key]: target.checked };
                setFlags({ ...flags, ...change });
                void changeSuggestFlags(dispatch, user, change);
              }}
            />
          }
        />
      ))}
    </FormGroup>
  );
};
