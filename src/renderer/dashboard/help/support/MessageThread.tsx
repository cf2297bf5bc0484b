import ScheduleOutlined from '@mui/icons-material/ScheduleOutlined';
import Avatar from '@mui/material/Avatar';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { TicketMessage } from '#renderer/dashboard/data/ticketRecords.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { localDateTime } from '#renderer/ui/formatDateTime.ts';
import type { Id } from '#shared/records.ts';
import logo from '../../../../../assets/icons/icon.svg';
import { MessageText } from './MessageText.tsx';

export interface Author {
  /** The author's name, if the account has one. */
  name?: string | null | undefined;
  /** Behind the name: who that is. */
  role?: string;
  /** Whose initial stands beside the message; support has a picture. */
  email?: string | undefined;
}

interface Props {
  messages: readonly TicketMessage[];
  /** Whose messages stand on the right. */
  ownId: Id | undefined;
  authorOf(message: TicketMessage, isOwn: boolean): Author;
  /** Times show at the message that the pointer or the keyboard is on. */
  timesOnDemand?: boolean;
}

const picture = { width: 32, height: 32, flex: 'none' };

/** The conversation of a ticket, as either side sees it. */
export const MessageThread = ({ messages, ownId, authorOf, timesOnDemand = false }: Props) => {
  const { locale } = useLocale();
  return (
    <Box
      component="ol"
      sx={{ display: 'flex', flexDirection: 'column', gap: 1.5, m: 0, p: 0, listStyle: 'none' }}
    >
      {messages.map((message, index) => {
        const isOwn = message.user_id !== null && String(message.user_id) === String(ownId);
        const { name, role, email } = authorOf(message, isOwn);
        return (
          <Box
            component="li"
            key={message.id ?? index}
            // The time is reached with the keyboard too.
            tabIndex={timesOnDemand ? 0 : undefined}
            sx={{
              display: 'flex',
              flexDirection: isOwn ? 'row-reverse' : 'row',
              gap: 1.5,
              borderRadius: 1.5,
              ...(timesOnDemand && {
                '&:not(:hover):not(:focus-within) time': { opacity: 0 },
              }),
            }}
          >
            {email === undefined ? (
              <Box component="img" src={logo} alt="" sx={picture} />
            ) : (
              <Avatar
                aria-hidden
                sx={{
                  ...picture,
                  fontSize: '1.3rem',
                  fontWeight: 700,
                  bgcolor: 'action.selected',
                  color: 'text.primary',
                }}
              >
                {Array.from(email)[0]?.toUpperCase()}
              </Avatar>
            )}
            <Box
              sx={{
                minWidth: 0,
                maxWidth: 'min(85%, 720px)',
                px: 2,
                py: 1.25,
                border: 1,
                borderColor: isOwn ? 'transparent' : 'divider',
                borderRadius: 1.5,
                bgcolor: isOwn ? 'action.selected' : undefined,
              }}
            >
              <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', columnGap: 1, mb: 0.25 }}>
                {name && (
                  <Typography component="bdi" sx={{ fontWeight: 700 }}>
                    {name}
                  </Typography>
                )}
                {role && (
                  <Typography
                    component="span"
                    {...(name ? { color: 'textSecondary' } : { sx: { fontWeight: 700 } })}
                  >
                    {role}
                  </Typography>
                )}
                <Typography
                  component="time"
                  dateTime={message.createdAt}
                  variant="caption"
                  color="textSecondary"
                  sx={{
                    display: 'inline-flex',
                    alignItems: 'center',
                    gap: 0.5,
                    '& svg': { fontSize: '1.4rem' },
                  }}
                >
                  <ScheduleOutlined aria-hidden />
                  {localDateTime(message.createdAt, locale)}
                </Typography>
              </Box>
              <MessageText html={message.message} />
            </Box>
          </Box>
        );
      })}
    </Box>
  );
};
