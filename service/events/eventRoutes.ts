import { OpenStream } from '../http/answer.ts';
import { type Route, user } from '../http/route.ts';

export const eventRoutes: Route[] = [
  user(
    'GET /secured/sse',
    ({ service: { events }, caller: { accountId, signInId } }) =>
      new OpenStream((response) => {
        events.open(signInId, accountId, response);
        // Nothing is replayed, so each opening says how things stand.
        events.toSignIn(signInId, 'whisper_enabled_status_updated', { whisperEnabled: false });
        events.toSignIn(signInId, 'posthog_enabled_status_updated', { posthogEnabled: true });
      }),
  ),
  user('POST /secured/remove-user-sse', ({ service, caller }) => {
    service.events.close(caller.signInId);
    return {};
  }),
];
