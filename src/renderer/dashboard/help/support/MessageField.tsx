import Box from '@mui/material/Box';
import FormHelperText from '@mui/material/FormHelperText';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { messageFault, messageOf } from './messageRules.ts';

const RichTextEditor = lazyComponent(
  async () => (await import('#renderer/snippets/editor/RichTextEditor.tsx')).RichTextEditor,
);

interface Props {
  message: string;
  onMessage(message: string): void;
  /** Faults show after the first try to send. */
  tellsFaults: boolean;
}

/**
 * While nobody writes, it is one line, as high as the button beside it. Its tools come with the keyboard or the pointer,
 * so Tab must lead past them into the text.
 */
const resting = {
  // The place is held until the editor's code has come.
  '&:not(:has(.editor-wrapper))': { height: 40, overflow: 'hidden' },
  '&:not(:focus-within)[data-empty="true"]': {
    '& .editor-toolbar': {
      position: 'absolute',
      height: 0,
      p: 0,
      border: 0,
      overflow: 'hidden',
      visibility: 'hidden',
    },
    '& .editor-wrapper .editor-layout': { height: 38 },
    '& .editor-content': { py: '0.85rem', overflow: 'hidden' },
  },
};

export const MessageField = ({ message, onMessage, tellsFaults }: Props) => {
  const t = useTranslate();
  const fault = tellsFaults ? messageFault(message) : undefined;
  return (
    <Box
      data-empty={message === ''}
      sx={[{ position: 'relative', '& .editor-wrapper .editor-layout': { height: 130 } }, resting]}
    >
      <RichTextEditor
        kind="message"
        takesFocus={false}
        label={t('support.enterMessage')}
        messageValue={message}
        setMessage={(html) => onMessage(messageOf(html))}
      />
      {fault && (
        <FormHelperText error role="alert">
          {t(`support.${fault.text}`, { count: fault.count })}
        </FormHelperText>
      )}
    </Box>
  );
};
