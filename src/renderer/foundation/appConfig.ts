/** Fixed settings of a page: where the service is, page sizes, date forms, limits of the forms. */
import { windowBridge } from './bridge.ts';

const speechAddress = (apiServer: string): string =>
  apiServer.startsWith('https')
    ? `${apiServer.replace(/\/$/, '').replace('https', 'wss')}/whisper/`
    : `${apiServer.replace('http', 'ws')}/whisper`;

export const createAppConfig = (
  apiServer: string,
  domainUrl: string,
  baseUrl: string,
  mainWebsiteDomain: string,
) => ({
  baseUrl,
  domainUrl,
  mainWebsiteDomain,
  cookies: { expiration: 30 },
  intervals: { logout: 3600 },
  api: {
    baseApi: `${apiServer}/api/v1`,
    dashboard: `${apiServer}/api/v1/dashboards`,
    schedule: `${apiServer}/api/v1/schedule`,
  },
  whisper: { wsUrl: speechAddress(apiServer), saveDebugAudio: false },
  /** How long the sign-out screen stays, in ms. */
  logoutRedirectTimeout: 2000,
  listsLimit: 5,
  dateFormat: 'MM/DD/yyyy A',
  dateTimeFormat: 'MMM Do, yyyy h:mm A',
  dateTimeFormatWithSeconds: 'MM/DD/yyyy h:mm:ss A',
  shortDateTimeFormat: 'MM/DD/YY',
  pageSize: 10,
  quickAccessPageSize: 15,
  maxSelectedFolders: 10,
  /** What a terminal snippet's key can't hold. */
  terminalKeyRegex: /[^\p{L}\p{N}\p{M}_]/gu,
  validation: {
    resourceNameMinLength: 2,
    resourceNameMaxLength: 70,
    keyIdentifierMinLength: 2,
    keyIdentifierMaxLength: 70,
    codeMinLength: 2,
    codeMaxLength: 100000,
    emailMaxLength: 320,
    passwordMinLength: 8,
    passwordMaxLength: 127,
    messageMinLength: 10,
    messageMaxLength: 1000,
    ticketMinLength: 3,
    ticketMaxLength: 200,
    teamNameMinLength: 2,
    teamNameMaxLength: 200,
  },
  enableGoogleAuth: true,
});

export type AppConfig = ReturnType<typeof createAppConfig>;

// The main process knows the service's address; a page in a plain browser has it from its build.
const apiServer = windowBridge()?.apiServer || import.meta.env?.VITE_API_SERVER || '';

export const appConfig: AppConfig = {
  ...createAppConfig(apiServer, 'localhost', apiServer, import.meta.env?.VITE_DOWNLOADS_PAGE ?? ''),
  intervals: { logout: 300 },
};
