import { z } from 'zod';
import { bare } from '../http/answer.ts';
import { readBody } from '../http/readBody.ts';
import { admin, type Route } from '../http/route.ts';
import { invalid } from '../problem.ts';
import { analyticsEnabled, setAnalyticsEnabled, WHISPER_ENABLED } from './serverSettings.ts';

const enabling = z.object({ enabled: z.boolean() });

export const serverSettingRoutes: Route[] = [
  admin('GET /secured/admin/app-settings/whisper-enabled', () => bare({ whisperEnabled: WHISPER_ENABLED })),
  admin('POST /secured/admin/app-settings/whisper-enabled', ({ body }) => {
    if (readBody(enabling, body).enabled)
      throw invalid('Dictation cannot be switched on: this server has no transcription service.');
    return bare({ success: true });
  }),
  admin('GET /secured/admin/app-settings/posthog-enabled', ({ service }) =>
    bare({ posthogEnabled: analyticsEnabled(service) }),
  ),
  admin('POST /secured/admin/app-settings/posthog-enabled', ({ service, body }) => {
    setAnalyticsEnabled(service, readBody(enabling, body).enabled);
    return bare({ success: true });
  }),
];
