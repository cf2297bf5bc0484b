/** The administrators' tools, in the order of the column. Addresses name a tool by its place: new ones go to the end. */
import AccountBalanceWalletOutlined from '@mui/icons-material/AccountBalanceWalletOutlined';
import AutoFixOffOutlined from '@mui/icons-material/AutoFixOffOutlined';
import BarChartOutlined from '@mui/icons-material/BarChartOutlined';
import BoltOutlined from '@mui/icons-material/BoltOutlined';
import BuildOutlined from '@mui/icons-material/BuildOutlined';
import BusinessOutlined from '@mui/icons-material/BusinessOutlined';
import DownloadOutlined from '@mui/icons-material/DownloadOutlined';
import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import ExitToAppOutlined from '@mui/icons-material/ExitToAppOutlined';
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined';
import KeyboardOutlined from '@mui/icons-material/KeyboardOutlined';
import MailOutlined from '@mui/icons-material/MailOutlined';
import MarkEmailReadOutlined from '@mui/icons-material/MarkEmailReadOutlined';
import MicOutlined from '@mui/icons-material/MicOutlined';
import NewReleasesOutlined from '@mui/icons-material/NewReleasesOutlined';
import PeopleAltOutlined from '@mui/icons-material/PeopleAltOutlined';
import PersonOffOutlined from '@mui/icons-material/PersonOffOutlined';
import RateReviewOutlined from '@mui/icons-material/RateReviewOutlined';
import SupportAgentOutlined from '@mui/icons-material/SupportAgentOutlined';
import SystemUpdateAltOutlined from '@mui/icons-material/SystemUpdateAltOutlined';
import ToggleOnOutlined from '@mui/icons-material/ToggleOnOutlined';
import TravelExploreOutlined from '@mui/icons-material/TravelExploreOutlined';
import type { ComponentType } from 'react';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { TextIn } from '#shared/translationTable.ts';

export interface AdminTab {
  name: TextIn<'adminDashboard'>;
  icon: ComponentType;
  /** Gets no properties; exists only while its tab is open. */
  screen?: ComponentType;
}

type Module = () => Promise<{ default: ComponentType }>;
const load = (module: Module) => lazyComponent(async () => (await module()).default);

export const adminTabs: readonly AdminTab[] = [
  {
    name: 'tabWhisperSessions',
    icon: MicOutlined,
    screen: load(() => import('../dictation/DictationSessionsMonitor.tsx')),
  },
  { name: 'tabUsersManagement', icon: PeopleAltOutlined, screen: load(() => import('../users/Users.tsx')) },
  {
    name: 'tabDownloadMetrics',
    icon: DownloadOutlined,
    screen: load(() => import('../downloads/DownloadMetricsPanel.tsx')),
  },
  {
    name: 'tabCustomerSupport',
    icon: SupportAgentOutlined,
    screen: load(() => import('../support/CustomerSupportComponentWrapper.tsx')),
  },
  {
    name: 'tabResourceExamples',
    icon: TravelExploreOutlined,
    screen: load(() => import('../examples/AdminResourceExamplesWrapper.tsx')),
  },
  {
    name: 'tabDeletedUsers',
    icon: PersonOffOutlined,
    screen: load(() => import('../users/DeletedUsers.tsx')),
  },
  { name: 'tabEmails', icon: MailOutlined, screen: load(() => import('../emails/EmailsWrapper.tsx')) },
  {
    name: 'tabCompanies',
    icon: BusinessOutlined,
    screen: load(() => import('../companies/AdminCompaniesTable.tsx')),
  },
  {
    name: 'tabTriggers',
    icon: KeyboardOutlined,
    screen: load(() => import('../triggers/AdminTriggersComponentWrapper.tsx')),
  },
  {
    name: 'tabErrorMessages',
    icon: ErrorOutlineOutlined,
    screen: load(() => import('../errors/ErrorMessagesTable.tsx')),
  },
  {
    name: 'tabAIErrors',
    icon: AutoFixOffOutlined,
    screen: load(() => import('../errors/AIErrorsTable.tsx')),
  },
  {
    name: 'tabResourceExecutionCount',
    icon: BoltOutlined,
    screen: load(() => import('../usage/ResourceExecutionCountPanel.tsx')),
  },
  {
    name: 'tabCompanyCredits',
    icon: AccountBalanceWalletOutlined,
    screen: load(() => import('../companies/CompanyCreditsTable.tsx')),
  },
  {
    name: 'tabUpdates',
    icon: SystemUpdateAltOutlined,
    screen: load(() => import('../versions/UpdatesWrapper.tsx')),
  },
  {
    name: 'tabChangelogs',
    icon: NewReleasesOutlined,
    screen: load(() => import('../changelogs/AdminChangelogsWrapper.tsx')),
  },
  {
    name: 'tabAppSettings',
    icon: ToggleOnOutlined,
    screen: load(() => import('../maintenance/AppSettingsPanel.tsx')),
  },
  { name: 'tabAIUsage', icon: BarChartOutlined, screen: load(() => import('../usage/AIUsageTable.tsx')) },
  {
    name: 'tabChurnReasons',
    icon: ExitToAppOutlined,
    screen: load(() => import('../leaving/ChurnReasonsTable.tsx')),
  },
  {
    name: 'tabMaintenanceWindows',
    icon: BuildOutlined,
    screen: load(() => import('../maintenance/MaintenanceWindowsPanel.tsx')),
  },
  {
    name: 'tabUninstallFeedback',
    icon: RateReviewOutlined,
    screen: load(() => import('../leaving/UninstallFeedbackTable.tsx')),
  },
  {
    name: 'tabOnboardingFunnel',
    icon: FilterAltOutlined,
    screen: load(() => import('../usage/OnboardingFunnelPanel.tsx')),
  },
  {
    name: 'tabEmailLogs',
    icon: MarkEmailReadOutlined,
    screen: load(() => import('../emails/EmailLogsTable.tsx')),
  },
];

/** Which tab an address means: numbers beyond the last one open it, everything else the first. */
export const tabAt = (asked: string | null): number => {
  const place = Number.parseInt(asked ?? '', 10);
  return place > 0 ? Math.min(place, adminTabs.length - 1) : 0;
};

export const pathOfTab = (place: number): string => `/admin-dashboard?tab=${place}`;
