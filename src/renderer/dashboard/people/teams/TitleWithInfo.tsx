import Box from '@mui/material/Box';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';

/** A title that explains its screen on request. */
export const TitleWithInfo = ({ title, info }: { title: string; info: string }) => (
  <Box component="span" sx={{ display: 'inline-flex', alignItems: 'center', gap: 1 }}>
    {title}
    <Box component="span" sx={{ display: 'flex', fontSize: '1.6rem', fontWeight: 400 }}>
      <InfoPopup>{info}</InfoPopup>
    </Box>
  </Box>
);
