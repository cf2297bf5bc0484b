/** The ticket of a chat, which comes anew every ten seconds as long as somebody can see it. */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { Ticket } from '#renderer/dashboard/data/ticketRecords.ts';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportWhile } from '#renderer/foundation/reportWhile.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { requestToken } from '#shared/requestToken.ts';

const POLL_MS = 10_000;

type Call = (id: string) => AppThunk<Promise<Reply<Wrapped<Ticket>> | undefined>>;

interface Options {
  /** The ticket's id in the address. */
  id: string;
  /** The ticket in the store, which may still be the one before. */
  stored: Partial<Ticket> | null | undefined;
  /** Both bring the ticket into the store; this one tells of a failure. */
  open: Call;
  refresh: Call;
}

export const useOpenTicket = ({ id, stored, open, refresh }: Options) => {
  const dispatch = useAppDispatch();
  const [answers] = useState(requestToken);
  const [failed, setFailed] = useState(false);
  const polling = useRef(false);
  const ticket = stored && String(stored.id) === id ? (stored as Ticket) : undefined;

  /** An older answer must take neither a new message away nor another ticket's place. */
  const load = useCallback(
    async (call: Call) => {
      const isLatest = answers.next();
      const reply = await dispatch(reportWhile(isLatest, call(id)));
      return !isLatest() || Boolean(reply);
    },
    [answers, dispatch, id],
  );

  const reload = useCallback(async () => {
    setFailed(false);
    setFailed(!(await load(open)));
  }, [load, open]);

  useEffect(() => {
    void reload();
    return answers.cancel;
  }, [answers, reload]);

  useEffect(() => {
    const poll = async () => {
      // On a slow line each question would make the answer to the one before it stale.
      if (polling.current || document.hidden) return;
      polling.current = true;
      if (await load(refresh)) setFailed(false);
      polling.current = false;
    };
    const timer = setInterval(() => void poll(), POLL_MS);
    const comeBack = () => void poll();
    document.addEventListener('visibilitychange', comeBack);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', comeBack);
    };
  }, [load, refresh]);

  return { ticket, failed, reload, refresh: useCallback(() => load(refresh), [load, refresh]) };
};
