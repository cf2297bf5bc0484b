import { useEffect, useState } from 'react';
import type { Film } from './films.ts';

const wantsStillPictures = () => window.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false;

/**
 * Plays a film from the moment on which its screen is there, and answers the present picture. Another film needs
 * another `key` on the component. For whoever wants nothing to move it is the last picture.
 */
export const useFilm = <Picture>(create: () => Film<Picture>, loop = true): Picture => {
  const [{ frames, length }] = useState(create);
  const [isStill] = useState(wantsStillPictures);
  const [index, setIndex] = useState(isStill ? frames.length - 1 : 0);

  useEffect(() => {
    if (isStill) return;
    let timer: ReturnType<typeof setTimeout>;
    const show = (shown: number) => {
      setIndex(shown);
      const next = frames[shown + 1];
      if (!next && !loop) return;
      const wait = (next?.at ?? length) - frames[shown]!.at;
      timer = setTimeout(() => show(next ? shown + 1 : 0), wait);
    };
    show(0);
    return () => clearTimeout(timer);
  }, [frames, length, loop, isStill]);

  return frames[index]!.picture;
};
