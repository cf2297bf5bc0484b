/** What the tour through the navigation shows, step by step. */
import { hasRole, type UserAccount } from '#renderer/foundation/account.ts';
import { pause } from '#shared/pause.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';

type Side = 'right' | 'left' | 'bottom';
type ButtonKind = 'end' | 'back' | 'more' | 'finish';

export interface AppTourStep {
  id: string;
  title: string;
  text: string;
  /** The mark of the element that the bubble stands beside. */
  target: string;
  side: Side;
  buttons: { kind: ButtonKind; label: string }[];
  /** Brings the element into sight. */
  before(): Promise<void>;
}

export const tourTarget = (mark: string): HTMLElement | null =>
  document.querySelector(`[data-tour="${mark}"]`);

const MENU = 'profile-dropdown-toggle';
const isProfileMenuOpen = (): boolean => tourTarget(MENU)?.getAttribute('aria-expanded') === 'true';

/** The tour may have opened it. It only listens while nothing lies above it. */
export const closeProfileMenu = (): void => {
  if (!isProfileMenuOpen()) return;
  const leave = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  document.querySelector('[role="menu"]')?.dispatchEvent(leave);
};

const toTop = async (waitMs: number) => {
  await pause(waitMs);
  document.querySelector('main')?.scrollTo({ top: 0 });
};
const inMenu = (waitMs: number, openMs: number) => async () => {
  await toTop(waitMs);
  if (!isProfileMenuOpen()) tourTarget(MENU)?.click();
  await pause(openMs);
};
const onPage = () => toTop(500);
const belowHeader = async () => {
  await pause(100);
  closeProfileMenu();
  await toTop(400);
};

const BUTTONS = {
  end: 'shepherd.btnEnd',
  back: 'shepherd.btnBack',
  more: 'shepherd.btnMore',
  finish: 'shepherd.btnFinish',
} as const satisfies Record<ButtonKind, TextKey>;

type Row = [
  id: string,
  target: string,
  side: Side,
  title: TextKey,
  text: TextKey,
  before: () => Promise<void>,
];

const STEPS: Row[] = [
  ['triggers', 'Triggers', 'right', 'shepherd.triggersTitle', 'shepherd.triggersText', onPage],
  ['my-resources', 'My-Snippets', 'right', 'shepherd.myResourcesTitle', 'shepherd.myResourcesText', onPage],
  ['company', 'Company', 'right', 'shepherd.companyTitle', 'shepherd.companyText', onPage],
  ['my-teams', 'My-Teams', 'right', 'shepherd.myTeamsTitle', 'shepherd.myTeamsText', onPage],
  [
    'resource-examples',
    'Snippet-Examples',
    'right',
    'shepherd.resourceExamplesTitle',
    'shepherd.resourceExamplesText',
    onPage,
  ],
  ['ai-commands', 'AI-Commands', 'right', 'shepherd.aiCommandsTitle', 'shepherd.aiCommandsText', onPage],
  ['ai-usage', 'AI-Usage', 'right', 'shepherd.aiUsageTitle', 'shepherd.aiUsageText', onPage],
  ['user-profile', MENU, 'left', 'shepherd.userProfileTitle', 'shepherd.userProfileText', onPage],
  [
    'customer-support',
    'profile-dropdown-link-help',
    'left',
    'shepherd.customerSupportTitle',
    'shepherd.customerSupportText',
    inMenu(100, 50),
  ],
  [
    'settings',
    'profile-dropdown-link-settings',
    'left',
    'shepherd.settingsTitle',
    'shepherd.settingsText',
    inMenu(500, 300),
  ],
  [
    'refer-a-friend',
    'profile-dropdown-link-refer',
    'left',
    'shepherd.referTitle',
    'shepherd.referText',
    inMenu(100, 50),
  ],
  ['faq', 'profile-dropdown-link-faq', 'left', 'shepherd.faqTitle', 'shepherd.faqText', inMenu(100, 50)],
  [
    'toggle-on-off',
    'resource-watch-toggle',
    'bottom',
    'shepherd.toggleTitle',
    'shepherd.toggleText',
    belowHeader,
  ],
];

export const createAppTourSteps = (t: Translate): AppTourStep[] =>
  STEPS.map(([id, target, side, title, text, before], index) => {
    const kinds: ButtonKind[] = [
      'end',
      ...(index > 0 ? ['back' as const] : []),
      index < STEPS.length - 1 ? 'more' : 'finish',
    ];
    const buttons = kinds.map((kind) => ({ kind, label: t(BUTTONS[kind]) }));
    return { id, target, side, title: t(title), text: t(text), buttons, before };
  });

const TEAM_STEPS = ['my-teams', 'resource-examples'];

/** What this user finds in the navigation, in words that fit their part in the company. */
export const buildTourSteps = (
  account: UserAccount | undefined,
  maySeeTeams: boolean,
  t: Translate,
): AppTourStep[] => {
  if (!account) return [];
  const steps = createAppTourSteps(t);
  if (hasRole(account, 'ROLE_ADMIN')) return steps;
  const isCompanyAdmin = hasRole(account, 'ROLE_COMPANY_ADMIN');
  const isMember = Boolean(account.companyId) && hasRole(account, 'ROLE_USER');
  const companyText = isCompanyAdmin
    ? t('header.companyAdminTooltip')
    : isMember && t('header.companyUserTooltip');
  return steps
    .filter(({ id }) => maySeeTeams || !TEAM_STEPS.includes(id))
    .flatMap((step) => {
      if (step.id !== 'company') return [step];
      return companyText ? [{ ...step, text: companyText }] : [];
    });
};
