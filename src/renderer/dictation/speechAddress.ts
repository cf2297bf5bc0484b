import { appConfig } from '../foundation/appConfig.ts';
import { authService } from '../foundation/authService.ts';
import { windowBridge } from '../foundation/bridge.ts';
import { LANGUAGE_KEY } from '../speech/speechLanguage.ts';

const SYSTEMS: Record<string, string> = { darwin: 'mac', win32: 'win', linux: 'linux' };
const LANGUAGE = /^[a-z]{2,5}$/;

/** The system as the speech service names it; empty for any other. */
export const appOs = (): string => SYSTEMS[windowBridge()?.platform ?? ''] ?? '';
export const appVersion = (): string => windowBridge()?.appVersion ?? '';

/** Where the speech service listens, with what it likes to know beforehand. */
export const buildSpeechSocketUrl = (log: (line: string) => void = () => {}): string => {
  const base = appConfig.whisper.wsUrl;
  let address: URL;
  try {
    address = new URL(base);
  } catch {
    return base;
  }
  const [locale = ''] = (authService.getLocalStorageItem('locale') ?? 'en').toLowerCase().split(/[,-]/);
  const spoken = (authService.getLocalStorageItem(LANGUAGE_KEY) ?? '').trim().toLowerCase();
  const version = appVersion();
  const facts = {
    app_version: /^[A-Za-z0-9._+-]{1,32}$/.test(version) ? version : '',
    app_os: appOs(),
    locale: LANGUAGE.test(locale) ? locale : '',
    whisper_language: LANGUAGE.test(spoken) ? spoken : locale || 'en',
  };
  for (const [name, value] of Object.entries(facts)) if (value) address.searchParams.set(name, value);
  const listed = Object.entries(facts).map(([name, value]) => `${name}=${value || '∅'}`);
  log(`speech address: ${listed.join(' ')}`);
  return address.href;
};
