import type { Client, Reply } from '#service/testing/client.ts';
import { pause } from '#shared/pause.ts';

const STARTED_WITHIN_MS = 20_000;

/** The service may be on its way back. Answers the data. */
export const untilAnswered = async (client: Client, call: () => Promise<Reply>): Promise<Reply['data']> => {
  const end = Date.now() + STARTED_WITHIN_MS;
  for (;;) {
    try {
      const reply = await call();
      if (reply.status < 300) return reply.data;
      if (reply.code === 'AUTH_EXPIRED_TOKEN') {
        await client.renew();
        continue;
      }
      throw new Error(`The service answered ${reply.status}: ${JSON.stringify(reply.body)}`);
    } catch (error) {
      if (!(error instanceof TypeError) || Date.now() > end) throw error;
      await pause(100);
    }
  }
};
