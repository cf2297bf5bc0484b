import AdminPanelSettingsOutlined from '@mui/icons-material/AdminPanelSettingsOutlined';
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import BarChartOutlined from '@mui/icons-material/BarChartOutlined';
import BusinessOutlined from '@mui/icons-material/BusinessOutlined';
import CardGiftcardOutlined from '@mui/icons-material/CardGiftcardOutlined';
import DevicesOutlined from '@mui/icons-material/DevicesOutlined';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import KeyboardOutlined from '@mui/icons-material/KeyboardOutlined';
import MicOutlined from '@mui/icons-material/MicOutlined';
import NewReleasesOutlined from '@mui/icons-material/NewReleasesOutlined';
import PowerSettingsNewOutlined from '@mui/icons-material/PowerSettingsNewOutlined';
import QuizOutlined from '@mui/icons-material/QuizOutlined';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import SpaceDashboardOutlined from '@mui/icons-material/SpaceDashboardOutlined';
import TravelExploreOutlined from '@mui/icons-material/TravelExploreOutlined';
import TuneOutlined from '@mui/icons-material/TuneOutlined';
import VolumeUpOutlined from '@mui/icons-material/VolumeUpOutlined';

const ICONS = new Map([
  ['Dashboard', SpaceDashboardOutlined],
  ['Resource Speaker', VolumeUpOutlined],
  ['Triggers', KeyboardOutlined],
  ['Peripheral Control', KeyboardOutlined],
  ['Voice to Words', MicOutlined],
  ['Settings', SettingsOutlined],
  ['My Snippets', ArticleOutlined],
  ['Snippet Examples', TravelExploreOutlined],
  ['Manage Commands', TuneOutlined],
  ['Refer a Friend', CardGiftcardOutlined],
  ['AI Commands', AutoAwesomeOutlined],
  ['Admin Dashboard', AdminPanelSettingsOutlined],
  ['Help', HelpOutlineOutlined],
  ['OS Compatibility', DevicesOutlined],
  ['Team', GroupsOutlined],
  ['My Teams', GroupsOutlined],
  ['Company', BusinessOutlined],
  ['FAQ', QuizOutlined],
  ['Changelogs', NewReleasesOutlined],
  ['Usage', BarChartOutlined],
  ['AI Usage', BarChartOutlined],
  ['Log Out', PowerSettingsNewOutlined],
]);

export const NavbarDynamicIconWrapper = ({ routeName }: { routeName: string }) => {
  const Icon = ICONS.get(routeName);
  return (
    <span className="NavbarDynamicIconWrapper" style={{ display: 'inline-flex' }} aria-hidden>
      {Icon && <Icon />}
    </span>
  );
};
