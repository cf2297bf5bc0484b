import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import Tooltip from '@mui/material/Tooltip';
import { useLocation, useNavigate } from 'react-router';

export interface ScreenTab {
  label: string;
  path: string;
  /** Why it can't be chosen now. */
  unavailable?: string | undefined;
}

interface Props {
  label: string;
  tabs: readonly ScreenTab[];
}

/** The screens below one path, side by side. Any other path marks the first. */
export const ScreenTabs = ({ label, tabs }: Props) => {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const here = tabs.find(({ path }) => pathname === path || pathname.startsWith(`${path}/`)) ?? tabs[0];
  return (
    <Tabs
      value={here?.path ?? false}
      onChange={(_event, path: string) => {
        if (!tabs.find((tab) => tab.path === path)?.unavailable) void navigate(path);
      }}
      aria-label={label}
      sx={{ flex: 'none', mb: 3 }}
    >
      {tabs.map(({ path, label: name, unavailable }) => (
        <Tab
          key={path}
          value={path}
          aria-disabled={unavailable !== undefined}
          label={
            <Tooltip title={unavailable ?? ''} describeChild>
              <span>{name}</span>
            </Tooltip>
          }
          sx={unavailable === undefined ? undefined : { opacity: 0.5, cursor: 'default' }}
        />
      ))}
    </Tabs>
  );
};
