import { OpenStream } from '../http/answer.ts';
import { type Route, user } from '../http/route.ts';
import { currentMaintenance } from '../notices/maintenance.ts';
import { analyticsEnabled, speechEnabled } from '../notices/serverSettings.ts';

export const eventRoutes: Route[] = [
  user(
    'GET /secured/sse',
    ({ service, caller: { accountId, signInId } }) =>
      new OpenStream((response) => {
        const { events } = service;
        events.open(signInId, accountId, response);
        // Nothing is replayed, so each opening says how things stand.
        events.toSignIn(signInId, 'whisper_enabled_status_updated', {
          whisperEnabled: speechEnabled(service),
        });
        events.toSignIn(signInId, 'posthog_enabled_status_updated', {
          posthogEnabled: analyticsEnabled(service),
        });
        const maintenance = currentMaintenance(service);
        if (maintenance) events.toSignIn(signInId, 'maintenance_window_scheduled', maintenance);
      }),
  ),
  user('POST /secured/remove-user-sse', ({ service, caller }) => {
    service.events.close(caller.signInId);
    return {};
  }),
];
