/** Marks that the icon family lacks. */
import { createSvgIcon } from '@mui/material/utils';

export const DiscordMark = createSvgIcon(
  <path
    fillRule="evenodd"
    d="M8.6 4.2A17 17 0 0 0 4 5.7C1.4 9.5.7 13.2 1 16.9A17 17 0 0 0 6.2 19.5L7.3 17.7A11 11 0 0 1 5.6 16.9L6 16.6A12.2 12.2 0 0 0 18 16.6L18.4 16.9A11 11 0 0 1 16.7 17.7L17.8 19.5A17 17 0 0 0 23 16.9C23.4 12.6 22.3 8.9 20 5.7A17 17 0 0 0 15.4 4.2L14.8 5.4A16 16 0 0 0 9.2 5.4ZM8.3 10.2A1.9 2.1 0 1 1 8.3 14.4A1.9 2.1 0 1 1 8.3 10.2ZM15.7 10.2A1.9 2.1 0 1 1 15.7 14.4A1.9 2.1 0 1 1 15.7 10.2Z"
  />,
  'Discord',
);

export const TikTokMark = createSvgIcon(
  <path d="M12.8 2H16A5 5 0 0 0 20.7 6.8V10A8.2 8.2 0 0 1 16 8.4V15.6A6.4 6.4 0 1 1 10.6 9.3V12.6A3.2 3.2 0 1 0 12.8 15.6Z" />,
  'TikTok',
);
