import FormHelperText from '@mui/material/FormHelperText';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { MAX_RESOURCES_LENGTH } from '#shared/snippet/snippetTypes.ts';

interface Props {
  /** What is wrong with the text. */
  error: string | undefined;
  /** It has just refused what would have made it too long. */
  isFull: boolean;
}

/** The last line of an editor's frame, where other fields have their message. */
export const EditorFault = ({ error, isFull }: Props) => {
  const { t, number } = useLocale();
  const text = isFull ? t('serverSays.snippetTooLong', { count: number(MAX_RESOURCES_LENGTH) }) : error;
  return text ? (
    <FormHelperText error role="alert" sx={{ flex: 'none', m: 0, px: 1.75, py: 0.5 }}>
      {text}
    </FormHelperText>
  ) : null;
};
