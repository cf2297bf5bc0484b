import { type Route, user } from '../http/route.ts';
import { notConfigured } from '../problem.ts';

/** Without a model nothing is run, charged or made up. */
const withoutModel = (address: string) =>
  user(address, () => {
    throw notConfigured('AI is not set up on this server.');
  });

export const runRoutes: Route[] = [
  withoutModel('POST /secured/ai/run-command'),
  withoutModel('POST /secured/ai/chat'),
  user('POST /secured/whisper/transcribe', () => {
    throw notConfigured('Dictation is not set up on this server.');
  }),
];
