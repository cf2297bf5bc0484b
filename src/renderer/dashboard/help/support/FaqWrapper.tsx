import ExpandMore from '@mui/icons-material/ExpandMore';
import Accordion from '@mui/material/Accordion';
import AccordionDetails from '@mui/material/AccordionDetails';
import AccordionSummary from '@mui/material/AccordionSummary';
import Box from '@mui/material/Box';
import { useState } from 'react';
import { textOr, useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';

const PLACES = Array.from({ length: 16 }, (_, index) => index + 1);

/** Most answers are one text of several paragraphs. */
const answerKeys = (entry: number) => (entry === 8 ? ['faq.a8p1', 'faq.a8p2'] : [`faq.a${entry}`]);

/** Our own texts, with bold words and links in them. */
const Paragraph = ({ text }: { text: string }) =>
  text.includes('<') ? (
    // biome-ignore lint/security/noDangerouslySetInnerHtml: it comes with the program
    <p dangerouslySetInnerHTML={{ __html: text }} />
  ) : (
    <p>{text}</p>
  );

const FaqWrapper = () => {
  const t = useTranslate();
  const [open, setOpen] = useState<number | null>(null);
  // Not every place has a question yet.
  const entries = PLACES.filter((place) => textOr(`faq.q${place}`, ''));
  return (
    <Box sx={{ maxWidth: 760 }}>
      <PageHeader title={t('faq.title')} />
      {entries.map((entry) => (
        <Accordion
          key={entry}
          disableGutters
          elevation={0}
          expanded={open === entry}
          onChange={(_, isOpen) => setOpen(isOpen ? entry : null)}
          slotProps={{ transition: { unmountOnExit: true }, heading: { component: 'h2' } }}
          sx={{ borderBottom: 1, borderColor: 'divider', '&::before': { display: 'none' } }}
        >
          <AccordionSummary
            expandIcon={<ExpandMore />}
            sx={{ px: 1, typography: 'body1', '&.Mui-expanded': { fontWeight: 700 } }}
          >
            {textOr(`faq.q${entry}`, '')}
          </AccordionSummary>
          <AccordionDetails
            tabIndex={0}
            sx={{
              px: 1,
              pt: 0,
              pb: 2,
              color: 'text.secondary',
              '& p': { mt: 0, mb: 1 },
              '& b': { color: 'text.primary' },
            }}
          >
            {answerKeys(entry)
              .flatMap((key) => textOr(key, '').split(/(?:\r\n?|\n){2,}/))
              .filter(Boolean)
              .map((text) => (
                <Paragraph key={text} text={text} />
              ))}
          </AccordionDetails>
        </Accordion>
      ))}
    </Box>
  );
};

export default FaqWrapper;
