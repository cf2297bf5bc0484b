import { invalid } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { createSnippet } from '../snippets/saveSnippet.ts';
import { snippetFields } from '../snippets/snippetFields.ts';
import type { Role } from './accountRecord.ts';
import { newAccountSettings, type TriggersState } from './accountSettings.ts';
import { recommendedHotkey } from './hotkeyChoices.ts';
import { hashPassword } from './passwords.ts';
import { starterPackFor } from './starterPacks.ts';

/** Half of what every account starts with; the rest comes once the address is confirmed. */
const CREDITS_AT_ONCE = 50;
const UNCONFIRMED = {
  ai_credits: CREDITS_AT_ONCE,
  ai_speech_credits: CREDITS_AT_ONCE,
  credits_due: CREDITS_AT_ONCE,
};
const STARTER_PREFIX = ';';

const firstTriggersState = (starterPack: string): TriggersState => ({
  inlinePrefix: STARTER_PREFIX,
  starterHelloKey: 'hello',
  starterPack,
  demoExpansions: 0,
  demoBareExpansions: 0,
  demoSymbolExpansions: 0,
  demoSingleExpansions: 0,
  demoLaterExpansions: 0,
});

export interface NewAccount {
  email: string;
  /** Whoever comes from Google needs none. */
  password?: string;
  googleId?: string;
  /** False while the address waits for the click in its mail. */
  isActive?: boolean;
  fullName: string;
  language?: string | null;
  roles?: readonly Role[];
  /** The company whose administrator makes the account. */
  companyId?: number;
}

export const createAccount = async (
  service: Service,
  {
    email,
    password,
    googleId,
    isActive = true,
    fullName,
    language = null,
    roles = ['ROLE_USER'],
    companyId,
  }: NewAccount,
): Promise<number> => {
  const { db } = service;
  const { pack, starters } = starterPackFor(language);
  const passwordHash = password ? await hashPassword(password, service.passwordCost) : null;
  return db.transaction(() => {
    if (db.value<number>('SELECT count(*) FROM accounts WHERE email = ?', email))
      throw invalid('There is already an account with this e-mail address.');
    const now = timeText(service.now());
    const accountId = db.insert('accounts', {
      email,
      password_hash: passwordHash,
      google_id: googleId ?? null,
      is_active: isActive,
      ...(isActive ? {} : UNCONFIRMED),
      full_name: fullName,
      roles: JSON.stringify(roles),
      settings: JSON.stringify({
        ...newAccountSettings(language),
        hotkey: recommendedHotkey(service, 'hotkey'),
        previewHotkey: recommendedHotkey(service, 'preview-resource-hotkey'),
      }),
      triggers_state: JSON.stringify(firstTriggersState(pack)),
      company_id: companyId ?? null,
      created_from_company_id: companyId ?? null,
      created_at: now,
      updated_at: now,
    });
    for (const starter of starters)
      createSnippet(
        service,
        accountId,
        snippetFields.parse({ ...starter, prefix: STARTER_PREFIX, type: 'text' }),
        { isStarter: true },
      );
    return accountId;
  });
};
