import Box from '@mui/material/Box';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';

/** How to leave the code editor, where the Tab key indents, without a mouse. */
export const WCAGInfoWrapper = () => {
  const t = useTranslate();
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
      {t('wcagInfo.title')}
      <InfoPopup>
        <p>{t('wcagInfo.ctrlMInfo')}</p>
        <p>{t('wcagInfo.ctrlMWarning')}</p>
      </InfoPopup>
    </Box>
  );
};
