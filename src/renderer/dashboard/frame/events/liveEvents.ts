import { useEffect, useState } from 'react';
import { useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { shareHook } from '#renderer/ui/shareHook.tsx';
import { createEventStream } from './eventStream.ts';

/** The service's events reach the window while this is there. */
export const [LiveEvents, useLiveEvents] = shareHook(function liveEvents() {
  const store = useWindowStore();
  const [stream] = useState(() => createEventStream(store));
  useEffect(stream.start, []);
  return stream;
});
