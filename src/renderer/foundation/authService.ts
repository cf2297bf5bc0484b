/**
 * The signed-in user's session in the local storage that all windows share. It never calls the server.
 * Another window's writes are seen at the next read of a key; the copy in memory doesn't follow them.
 */
import { TRIGGER_DISPLAY_CACHE_KEY } from '#shared/activationModes.ts';
import type { Id } from '#shared/records.ts';
import type { UserAccount } from './account.ts';

const SESSION_KEYS = [
  'email',
  'id',
  'roles',
  'theme',
  'enableNotifications',
  'accessToken',
  'refresh_token',
  'ZQactive',
  'fullName',
  'companyId',
  'company_id',
  'audioVizMode',
] as const;

const SWITCHES_KEY = 'zqSwitchByAccount';

export const createAuthService = () => {
  let authenticated = false;
  let user: UserAccount = {};
  let signingOut = false;

  const getLocalStorageItem = (key: string): string | null => localStorage.getItem(key);

  const setLocalStorageItem = (key: string, value: unknown): void => {
    localStorage.setItem(key, String(value));
    if (key === 'accessToken' && value) localStorage.setItem('hasSignedInBefore', 'true');
  };

  const removeLocalStorageItem = (key: string): void => localStorage.removeItem(key);

  const stringToBoolean = (text: string | null | undefined): boolean =>
    !['false', 'no', '0', ''].includes((text ?? '').toLowerCase());

  const storeGiven = (key: string, value: unknown): void => {
    if (value !== null && value !== undefined) setLocalStorageItem(key, value);
  };

  const refreshLocalStorage = (account?: UserAccount | null): void => {
    if (!account) return;
    for (const key of SESSION_KEYS) storeGiven(key, (account as Record<string, unknown>)[key]);
    storeGiven('codeTheme', account.codeEditorSettings?.theme);
    storeGiven('codeLanguage', account.codeEditorSettings?.language);
    storeGiven('codeTabSize', account.codeEditorSettings?.tabSize);
    const companyId = account.companyId ?? account.company?.id;
    storeGiven('companyId', companyId);
    // Whoever has left their company is offered its credits no more.
    if (account.companyId === null && !companyId) removeLocalStorageItem('companyId');
    if (account.triggersState) {
      // Without a mode, too: the account before may have had one.
      const { activationMode } = account.triggersState;
      setLocalStorageItem(TRIGGER_DISPLAY_CACHE_KEY, JSON.stringify({ activationMode }));
    }
  };

  const readAccountSwitches = (): Record<string, boolean> => {
    try {
      const stored: unknown = JSON.parse(getLocalStorageItem(SWITCHES_KEY) ?? '{}');
      return stored && typeof stored === 'object' && !Array.isArray(stored)
        ? (stored as Record<string, boolean>)
        : {};
    } catch {
      return {};
    }
  };

  /** Remembers at each sign-out for which accounts expansion was on. */
  const rememberAccountSwitch = (): void => {
    try {
      const storedId = getLocalStorageItem('id');
      const wish = getLocalStorageItem('ZQactive');
      const id = storedId || user.id;
      // With both gone another window has signed out first, and remembered it.
      if (!id || (!storedId && wish === null)) return;
      const switches = readAccountSwitches();
      if (stringToBoolean(wish)) switches[String(id)] = true;
      else delete switches[String(id)];
      setLocalStorageItem(SWITCHES_KEY, JSON.stringify(switches));
    } catch {
      // A full storage must not keep anybody signed in.
    }
  };

  /** Answers true when it has switched expansion on again. */
  const restoreAccountSwitch = (userId?: Id | null): boolean => {
    try {
      const switches = readAccountSwitches();
      const id = String(userId ?? '');
      if (!Object.hasOwn(switches, id) || switches[id] !== true) return false;
      delete switches[id];
      setLocalStorageItem(SWITCHES_KEY, JSON.stringify(switches));
      if (stringToBoolean(getLocalStorageItem('ZQactive'))) return false;
      setLocalStorageItem('ZQactive', true);
      return true;
    } catch {
      return false;
    }
  };

  const reset = (): void => {
    rememberAccountSwitch();
    for (const key of SESSION_KEYS) if (key !== 'theme') removeLocalStorageItem(key);
  };

  const signOut = (): void => {
    reset();
    authenticated = false;
    user = {};
  };

  return {
    getLocalStorageItem,
    setLocalStorageItem,
    removeLocalStorageItem,
    stringToBoolean,
    refreshLocalStorage,
    readAccountSwitches,
    rememberAccountSwitch,
    restoreAccountSwitch,
    reset,
    signOut,

    authenticate(account?: UserAccount | null): void {
      if (!account) return;
      refreshLocalStorage(account);
      if (account.id && account.accessToken && account.resourcesTutorial === true) {
        setLocalStorageItem('ZQactive', true);
      }
      authenticated = true;
      user = account;
    },

    /** Reads the stored session back; anything less than a whole one counts as signed out. */
    init(): void {
      const stored: Record<string, unknown> = {};
      for (const key of SESSION_KEYS) {
        const value = getLocalStorageItem(key);
        if (value) stored[key] = key === 'enableNotifications' ? stringToBoolean(value) : value;
      }
      if (stored.accessToken && stored.id && stored.email) {
        user = stored;
        authenticated = true;
      } else {
        signOut();
      }
    },

    /** Merges what the server says of the account into the copy in memory; storage stays. */
    update(account?: UserAccount | null): void {
      if (!account) return;
      const { dateCreated, dateUpdated, email, id, lastLogin, phone, theme, aiCommands } = account;
      const hasRoles = account.roles?.length || getLocalStorageItem('roles');
      const hasNotifications = account.enableNotifications || getLocalStorageItem('enableNotifications');
      user = {
        ...user,
        dateCreated,
        dateUpdated,
        email,
        id,
        lastLogin,
        phone,
        theme,
        aiCommands,
        roles: hasRoles ? account.roles : null,
        enableNotifications: hasNotifications ? account.enableNotifications : false,
      };
    },

    getUser: (): UserAccount => user,
    getUserId: (): string | null => getLocalStorageItem('id'),
    isAuthenticated: (): boolean => authenticated,
    userIsAuthenticated: (): string | null => getLocalStorageItem('accessToken'),

    /** The page is leaving its session: from now on refused requests mean nothing. */
    markSigningOut(): void {
      signingOut = true;
    },
    isSigningOut: (): boolean => signingOut,

    checkTheme(): void {
      const theme = getLocalStorageItem('theme');
      if (theme !== 'dark' && theme !== 'light') removeLocalStorageItem('theme');
    },
  };
};

export const authService = createAuthService();
