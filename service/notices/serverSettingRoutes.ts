import { z } from 'zod';
import { bare } from '../http/answer.ts';
import { readBody } from '../http/readBody.ts';
import { admin, type Route } from '../http/route.ts';
import { invalid } from '../problem.ts';
import type { Service } from '../service.ts';
import {
  analyticsEnabled,
  setAnalyticsEnabled,
  setSpeechEnabled,
  speechEnabled,
  speechNotice,
} from './serverSettings.ts';

const enabling = z.object({ enabled: z.boolean() });

const requireRecogniser = (service: Service, accountId: number) => {
  const notice = speechNotice(service, accountId);
  if (notice) throw invalid(notice);
};

export const serverSettingRoutes: Route[] = [
  admin('GET /secured/admin/app-settings/whisper-enabled', ({ service }) =>
    bare({ whisperEnabled: speechEnabled(service) }),
  ),
  admin('POST /secured/admin/app-settings/whisper-enabled', ({ service, caller, body }) => {
    const { enabled } = readBody(enabling, body);
    if (enabled) requireRecogniser(service, caller.accountId);
    setSpeechEnabled(service, enabled);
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
