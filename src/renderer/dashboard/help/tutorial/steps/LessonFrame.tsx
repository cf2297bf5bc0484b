/** The common form of all lessons: one thing to do, a place to do it, and the way on. Nothing jumps between them. */
import CheckCircle from '@mui/icons-material/CheckCircle';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';

export const HEAD_HEIGHT = 56;
const FOOT_HEIGHT = 72;
const STAGE_WIDTH = 560;

interface QuietProps {
  icon?: ReactNode;
  /** For screen readers, where the text alone says too little. */
  label?: string;
  disabled?: boolean;
  pressed?: boolean;
  onClick(): void;
  children: ReactNode;
}

/** A button that doesn't ask for attention. */
export const QuietButton = ({ icon, label, disabled = false, pressed, onClick, children }: QuietProps) => (
  <ButtonBase
    onClick={onClick}
    disabled={disabled}
    aria-label={label}
    aria-pressed={pressed}
    sx={{
      gap: 0.75,
      minHeight: 32,
      px: 0.5,
      mx: -0.5,
      borderRadius: 0.8,
      color: 'text.secondary',
      fontFamily: 'inherit',
      fontSize: '1.4rem',
      whiteSpace: 'nowrap',
      '&:hover, &[aria-pressed=true]': { color: 'text.primary' },
      '&.Mui-disabled': { opacity: 0.5 },
      '& svg': { fontSize: '1.8rem' },
    }}
  >
    {icon}
    {children}
  </ButtonBase>
);

interface Props {
  /** What the step is about, above its headline. */
  topic?: ReactNode;
  /** The user has done what the lesson asked for. */
  done?: boolean;
  headline: ReactNode;
  stage: ReactNode;
  /** What to do now, read out when it changes. */
  caption?: ReactNode;
  links?: ReactNode;
  /** What holds outside of the lesson. */
  note?: ReactNode;
  footStart?: ReactNode;
  footMiddle?: ReactNode;
  footEnd?: ReactNode;
}

export const LessonFrame = (props: Props) => {
  const {
    topic,
    done = false,
    headline,
    stage,
    caption,
    links,
    note,
    footStart,
    footMiddle,
    footEnd,
  } = props;
  return (
    <>
      <Box
        sx={{
          flex: 1,
          minHeight: 0,
          display: 'flex',
          flexDirection: 'column',
          alignItems: 'center',
          px: 3,
          overflowY: 'auto',
          '& > *': { flexShrink: 0 },
        }}
      >
        <Box
          sx={{
            height: 141,
            '@media (max-height: 560px)': { height: 'auto', pb: 1.5 },
            display: 'flex',
            flexDirection: 'column',
            justifyContent: 'flex-end',
            alignItems: 'center',
            gap: 0.5,
            pb: 2.5,
            textAlign: 'center',
          }}
        >
          {topic && (
            <Typography
              component="p"
              sx={{
                display: 'flex',
                alignItems: 'center',
                gap: 0.75,
                m: 0,
                fontWeight: 700,
                color: done ? 'success.main' : 'info.main',
              }}
            >
              {done && <CheckCircle sx={{ fontSize: '1.8rem' }} />}
              {topic}
            </Typography>
          )}
          <Typography
            id="tutorial-title"
            component="h2"
            sx={{
              m: 0,
              maxWidth: 620,
              fontSize: '2.2rem',
              fontWeight: 700,
              lineHeight: 1.4,
              textWrap: 'balance',
              // Two lines at most stand above the stage.
              '& kbd': {
                fontSize: '2rem',
                fontWeight: 700,
                lineHeight: 1.25,
                borderColor: 'primary.main',
                borderBottomWidth: 3,
                py: 0,
              },
            }}
          >
            {headline}
          </Typography>
        </Box>
        <Box sx={{ width: `min(${STAGE_WIDTH}px, 100%)`, flexShrink: 0 }}>{stage}</Box>
        <Box
          role="status"
          sx={{
            display: 'flex',
            alignItems: 'flex-start',
            justifyContent: 'center',
            gap: 1,
            // A lesson whose stage needs the place says that it has nothing to add.
            ...(caption !== false && { minHeight: 46, mt: 2 }),
            maxWidth: 620,
            textAlign: 'center',
            textWrap: 'balance',
            color: 'text.secondary',
            '& kbd': { fontWeight: 700, fontSize: '1.3rem', py: 0, lineHeight: 1.4 },
          }}
        >
          {caption}
        </Box>
        <Box
          sx={{
            display: 'flex',
            flexWrap: 'wrap',
            justifyContent: 'center',
            alignItems: 'center',
            columnGap: 2.5,
            mt: 1,
          }}
        >
          {links}
        </Box>
        {note && (
          <Typography
            variant="caption"
            component="p"
            color="textSecondary"
            sx={{ m: 0, mt: 1, maxWidth: STAGE_WIDTH, textAlign: 'center', textWrap: 'balance' }}
          >
            {note}
          </Typography>
        )}
      </Box>
      <Box
        component="footer"
        sx={{
          display: 'flex',
          flexWrap: 'wrap',
          alignItems: 'center',
          columnGap: 2.5,
          rowGap: 0.5,
          minHeight: FOOT_HEIGHT,
          px: 3,
          py: 1.5,
          flexShrink: 0,
        }}
      >
        {footStart}
        <Box
          sx={{
            flex: 1,
            display: 'flex',
            flexWrap: 'wrap',
            justifyContent: 'center',
            columnGap: 2.5,
            minWidth: 'min-content',
          }}
        >
          {footMiddle}
        </Box>
        {footEnd}
      </Box>
    </>
  );
};

interface StageProps {
  children: ReactNode;
  /** The stage holds something to press, not to read. */
  open?: boolean;
}

/** What fills the field's place where there is nothing to type into. */
export const StageBox = ({ children, open = false }: StageProps) => (
  <Box
    sx={{
      display: 'flex',
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: 112,
      px: 2,
      textAlign: 'center',
      fontSize: '1.8rem',
      border: open ? '1px dashed' : '2px solid',
      borderColor: open ? 'divider' : 'success.main',
      borderRadius: '16px',
    }}
  >
    {children}
  </Box>
);
