import FormHelperText from '@mui/material/FormHelperText';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { MAX_RESOURCES_LENGTH } from '#shared/snippet/snippetTypes.ts';

/** What the editor has just not taken: a text that is too long for it, or pictures beside a text. */
export type Refused = 'length' | 'pictures';

interface Props {
  /** What is wrong with the text. */
  error: string | undefined;
  refused: Refused | null;
}

/** The last line of an editor's frame, where other fields have their message. */
export const EditorFault = ({ error, refused }: Props) => {
  const { t, number } = useLocale();
  const refusals = {
    length: () => t('serverSays.snippetTooLong', { count: number(MAX_RESOURCES_LENGTH) }),
    pictures: () => t('manageResources.picturesLeftOut'),
  };
  const text = refused ? refusals[refused]() : error;
  return text ? (
    <FormHelperText error role="alert" sx={{ flex: 'none', m: 0, px: 1.75, py: 0.5 }}>
      {text}
    </FormHelperText>
  ) : null;
};
