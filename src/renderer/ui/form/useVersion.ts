import { useRef, useState } from 'react';
import { newerRecord } from '#renderer/foundation/requestPolicy.ts';

interface Versioned {
  updatedAt?: string;
}

/**
 * For forms that replace a text. `save` hands over what the request names beside the changes: the version that the form
 * has read. The service refuses to replace what is newer; `newer` is that record then, for the `NewerNotice`. Whoever
 * saves again has seen it. Until somebody writes, a form that stays open takes each newer version as read.
 */
export const useVersion = <Stored extends object>(
  record: (Stored & Versioned) | null | undefined,
  isWriting = true,
) => {
  const [newer, setNewer] = useState<Stored | null>(null);
  const read = useRef(record?.updatedAt);
  const latest = record?.updatedAt;
  if (!isWriting && latest && latest > (read.current ?? '')) read.current = latest;

  const save = async <Reply>(
    send: (version: { expectedUpdatedAt?: string }) => Promise<Reply>,
  ): Promise<Reply | undefined> => {
    try {
      const reply = await send(read.current ? { expectedUpdatedAt: read.current } : {});
      const saved = (reply as { data?: { data?: Versioned } } | undefined)?.data?.data;
      if (saved?.updatedAt) read.current = saved.updatedAt;
      if (reply) setNewer(null);
      return reply;
    } catch (error) {
      const found = newerRecord(error) as (Stored & Versioned) | null;
      if (!found) throw error;
      read.current = found.updatedAt;
      setNewer(found);
      return undefined;
    }
  };
  return { newer, save };
};
