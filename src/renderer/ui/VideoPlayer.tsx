import { useEffect, useRef, useState } from 'react';

export interface VideoOptions {
  sources?: { src: string; type?: string }[];
  poster?: string;
  preload?: 'none' | 'metadata' | 'auto';
}

interface Props {
  options?: VideoOptions;
  controls?: boolean;
  muted?: boolean;
  loop?: boolean;
}

/** A film that starts by itself and fills the width that it gets. */
const VideoPlayer = ({ options = {}, controls = true, muted = true, loop = true }: Props) => {
  const video = useRef<HTMLVideoElement>(null);
  // Only the film itself may change later.
  const [{ poster, preload, withControls }] = useState({ ...options, withControls: controls });
  const sources = JSON.stringify(options.sources ?? []);
  const started = useRef(false);

  useEffect(() => {
    const player = video.current;
    const films: NonNullable<VideoOptions['sources']> = JSON.parse(sources);
    // Without a new film the present one goes on.
    if (!player || films.length === 0) return;
    player.pause();
    player.replaceChildren(...films.map((film) => Object.assign(document.createElement('source'), film)));
    player.load();
    player.muted = muted;
    player.loop = loop;
    const refused = started.current ? 'Autoplay failed' : 'error';
    started.current = true;
    player.play().catch((error) => console.warn(refused, error));
  }, [sources, muted, loop]);

  return (
    <video
      ref={video}
      controls={withControls}
      poster={poster}
      preload={preload}
      playsInline
      style={{ width: '100%' }}
    >
      <track kind="captions" />
    </video>
  );
};

export default VideoPlayer;
