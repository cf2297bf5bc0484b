/** The headers by which the server knows the language, the device and, from the dashboard, the system. */
import { AuthHeader } from '../apiClient.ts';
import { windowBridge } from '../bridge.ts';

/** What only the main process can tell; null until it has. */
export interface SystemFacts {
  release: string | null;
  displayServer: string | null;
  keyboardLayout: string | null;
}

/** A header can't hold every character; a keyboard's name can. */
const headerText = (text: string): string => (/^[\x20-\x7e]*$/.test(text) ? text : encodeURIComponent(text));

/** Whether a request carries its token in the body. */
const hasTokenInBody = (url: string): boolean => /\/token\/refresh|\/execute-resource/.test(url);

const systemHeaders = ({ release, displayServer, keyboardLayout }: SystemFacts) => {
  const { platform, appVersion } = windowBridge() ?? {};
  return {
    'X-User-Language': navigator.language || navigator.languages?.[0],
    'X-Platform': platform === 'linux' && displayServer ? `linux-${displayServer}` : platform,
    'X-Platform-Release': release,
    'X-App-Version': appVersion,
    'X-Keyboard-Layout': keyboardLayout && headerText(keyboardLayout),
  };
};

export const requestHeaders = (url: string, locale: string, facts?: SystemFacts): Record<string, string> => {
  const { deviceId, deviceName } = windowBridge() ?? {};
  const headers = {
    'X-Language': locale,
    ...(facts && systemHeaders(facts)),
    'X-Device-Id': deviceId,
    'X-Device-Name': deviceName && encodeURIComponent(deviceName),
    ...(!hasTokenInBody(url) && AuthHeader()),
  };
  return Object.fromEntries(Object.entries(headers).filter((entry): entry is [string, string] => !!entry[1]));
};
