import Box from '@mui/material/Box';
import { type ImgHTMLAttributes, useState } from 'react';

interface Props extends ImgHTMLAttributes<HTMLImageElement> {
  /** Without a connection there is no picture: this character stands in. */
  sign: string | false;
}

export const FlagPicture = ({ sign, alt = '', ...picture }: Props) => {
  const [failed, setFailed] = useState(false);
  if (!failed && picture.src)
    return <img {...picture} alt={alt} loading="lazy" onError={() => setFailed(true)} />;
  // Not as text: a menu in which somebody types goes by an entry's first letter.
  return sign && <Box component="span" aria-hidden sx={{ '&::before': { content: `"${sign}"` } }} />;
};
