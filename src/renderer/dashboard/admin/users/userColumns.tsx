/** The columns of the list of users: who got through the tutorial, expands snippets, and on what. */
import Box from '@mui/material/Box';
import type { GridColDef } from '@mui/x-data-grid';
import type { ReactNode } from 'react';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { rolesOf } from '#renderer/foundation/account.ts';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import type { Translate } from '#shared/translate.ts';
import { layoutDisplayName } from './layoutDisplayName.ts';
import { consentOf, expansionSplitOf, tutorialOutcomeOf, tutorialStepsOf } from './userFigures.ts';

const MODES = new Map<unknown, string>([
  ['inline', 'Inline'],
  ['hotkey', 'Hotkey'],
  ['both', 'Both'],
]);

const tutorialCell = (user: AdminAccount, t: Translate): string => {
  const { step1, step2 } = tutorialStepsOf(user);
  const outcome = tutorialOutcomeOf(user);
  const marks = {
    none: () => '✗',
    unknown: () => '✓',
    finished: () => t('adminDashboard.users.tutorialFinished'),
    skipped: () => {
      const step = 'stepNumber' in outcome && outcome.stepNumber;
      return step
        ? t('adminDashboard.users.tutorialSkippedAt', { step })
        : t('adminDashboard.users.tutorialSkipped');
    },
  };
  return `${step1} - ${step2} - ${marks[outcome.kind]()}`;
};

const outcomeLine = (user: AdminAccount, t: Translate): string => {
  const outcome = tutorialOutcomeOf(user);
  if (outcome.kind === 'none') return t('adminDashboard.users.tutorialNotClosed');
  if (outcome.kind === 'unknown') return t('adminDashboard.users.tutorialDoneUnknown');
  const date = formatDateTime('at' in outcome ? outcome.at : null);
  if (!('stepNumber' in outcome) || outcome.kind === 'finished') {
    return t('adminDashboard.users.tutorialFinishedTooltip', { date });
  }
  const { stepNumber, step } = outcome;
  const where = { step: stepNumber ?? '?', stepId: step || '?' };
  return t('adminDashboard.users.tutorialSkippedTooltip', { ...where, date });
};

const tutorialSummary = (user: AdminAccount, t: Translate): string => {
  const { bare, symbol, single, later, unsplit, onePart } = tutorialStepsOf(user);
  return [
    !onePart && t('adminDashboard.users.tutorialStepsParts', { bare, symbol }),
    single > 0 && t('adminDashboard.users.tutorialStepsOnePart', { single }),
    later > 0 && t('adminDashboard.users.tutorialStepsLater', { later }),
    unsplit > 0 && t('adminDashboard.users.tutorialStepsUnsplit', { count: unsplit }),
    outcomeLine(user, t),
  ]
    .filter(Boolean)
    .join('\n');
};

const Platform = ({ platform }: { platform: string | null | undefined }) => {
  if (!platform?.includes('wayland')) return platform || '-';
  // Under Wayland typed triggers need a permission of their own, or work in some windows only.
  const color = platform === 'linux-wayland' ? '#d32f2f' : '#b8860b';
  return (
    <Box component="span" sx={{ color: `color-mix(in srgb, ${color}, currentColor 25%)` }}>
      ⚠ {platform}
    </Box>
  );
};

const analyticsText = (user: AdminAccount, t: Translate): string => {
  const consent = consentOf(user);
  if (!consent) return '—';
  return t(`adminDashboard.users.${consent === 'granted' ? 'analyticsAllowed' : 'analyticsDenied'}`);
};

const modeOf = ({ triggersState }: AdminAccount): string => {
  const mode = triggersState?.activationMode;
  return MODES.get(mode) ?? mode ?? '-';
};

/** What explains why nothing expands, in a few words each. */
export const userFacts = (user: AdminAccount, t: Translate): [name: string, value: ReactNode][] => [
  [t('adminDashboard.users.platform'), <Platform key="" platform={user.lastSeenPlatform} />],
  [t('adminDashboard.users.appVersion'), user.lastSeenAppVersion || '-'],
  [t('adminDashboard.users.keyboardLayout'), layoutDisplayName(user.lastSeenKeyboardLayout)],
  [t('adminDashboard.users.activationMode'), modeOf(user)],
  [t('adminDashboard.users.analytics'), consentOf(user) ? analyticsText(user, t) : '-'],
  [t('adminDashboard.users.lastLogin'), formatDateTime(user.lastLogin)],
];

export const userColumns = (t: Translate): GridColDef<AdminAccount>[] => {
  const text = (
    field: string,
    headerName: string,
    width: number,
    read: (user: AdminAccount) => string | number,
  ): GridColDef<AdminAccount> => ({ field, headerName, width, valueGetter: (_, user) => read(user) });
  const styles = {
    delimiter: t('triggers.activationMode.styleDelimiter'),
    instant: t('triggers.activationMode.styleInstant'),
  };
  return [
    text('email', t('adminDashboard.users.email'), 230, ({ email }) => email ?? '-'),
    {
      ...text('fullName', t('adminDashboard.users.fullName'), 160, ({ fullName }) => fullName || '-'),
      renderCell: ({ value }) => <bdi>{value}</bdi>,
    },
    text('isActive', t('adminDashboard.users.isActive'), 80, ({ isActive }) => (isActive ? '✓' : '✗')),
    {
      ...text('resourcesTutorial', t('adminDashboard.users.tutorialSteps'), 190, (user) =>
        tutorialCell(user, t),
      ),
      renderCell: ({ row, value }) => <span title={tutorialSummary(row, t)}>{value}</span>,
    },
    text(
      'demoExpansions',
      t('adminDashboard.users.tutorialExpanded'),
      100,
      (user) => expansionSplitOf(user).demo || '✗',
    ),
    {
      ...text('realExpansions', t('adminDashboard.users.expandedReal'), 140, (user) => {
        const { real } = expansionSplitOf(user);
        return real ? `✓ ${real}` : '✗';
      }),
      renderCell: ({ row, value }) => (
        <span title={t('adminDashboard.users.expandedTotalTooltip', expansionSplitOf(row))}>{value}</span>
      ),
    },
    text('telemetryConsent', t('adminDashboard.users.analytics'), 100, (user) => analyticsText(user, t)),
    {
      field: 'lastSeenPlatform',
      headerName: t('adminDashboard.users.platform'),
      width: 150,
      renderCell: ({ row }) => <Platform platform={row.lastSeenPlatform} />,
    },
    text(
      'lastSeenAppVersion',
      t('adminDashboard.users.appVersion'),
      110,
      ({ lastSeenAppVersion }) => lastSeenAppVersion || '-',
    ),
    text('lastSeenKeyboardLayout', t('adminDashboard.users.keyboardLayout'), 200, (user) =>
      layoutDisplayName(user.lastSeenKeyboardLayout),
    ),
    text('activationMode', t('adminDashboard.users.activationMode'), 130, modeOf),
    text('inlineExpansionStyle', t('triggers.activationMode.styleLabel'), 140, ({ triggersState }) => {
      const style = triggersState?.inlineExpansionStyle;
      return style ? (styles[style] ?? style) : '-';
    }),
    text('created_at', t('adminDashboard.users.creationDate'), 190, ({ createdAt }) =>
      formatDateTime(createdAt),
    ),
    text('lastLogin', t('adminDashboard.users.lastLogin'), 190, ({ lastLogin }) => formatDateTime(lastLogin)),
    text('roles', t('adminDashboard.users.roles'), 160, (user) => rolesOf(user).join(',')),
    text('hotkey', t('adminDashboard.users.hotkey'), 140, ({ hotkey }) => hotkey ?? ''),
    text('id', t('adminDashboard.users.userId'), 90, ({ id }) => id),
  ];
};
