import { type Route, user } from '../http/route.ts';
import type { EntryName } from '../outside/outsideSettings.ts';
import { notConfigured } from '../problem.ts';

/** Without a model nothing is run, charged or made up. */
const notBuilt = (address: string, entry: EntryName) =>
  user(address, ({ service }) => {
    service.outside.need(entry);
    throw notConfigured('This server can not do this yet.');
  });

export const runRoutes: Route[] = [
  notBuilt('POST /secured/ai/run-command', 'ai'),
  notBuilt('POST /secured/ai/chat', 'ai'),
  notBuilt('POST /secured/whisper/transcribe', 'speech'),
];
