import { type ImgHTMLAttributes, type ReactNode, useState } from 'react';

interface Props extends ImgHTMLAttributes<HTMLImageElement> {
  /** Without a connection there is no picture: this stands in. */
  sign: ReactNode;
}

export const FlagPicture = ({ sign, alt = '', ...picture }: Props) => {
  const [failed, setFailed] = useState(false);
  if (failed || !picture.src) return sign;
  return <img {...picture} alt={alt} loading="lazy" onError={() => setFailed(true)} />;
};
