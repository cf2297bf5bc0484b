import MoreVert from '@mui/icons-material/MoreVert';
import IconButton from '@mui/material/IconButton';
import type { Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';
import { memo } from 'react';
import type { UsageRow } from '#renderer/dashboard/data/usageRows.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import {
  featureIcon,
  formatCreditsLabel,
  formatTime,
  modelTierLabel,
  totalCredits,
  usageDescription,
  usageStatus,
  usageTitle,
} from './usageDisplay.ts';

/** Heights in px, from which the list works out what is in sight. */
export const ROW_HEIGHT = 60;
export const DAY_HEIGHT = 52;

/** The list's styles hold those of its rows, which share one set of rules. */
export const usageRowStyles: SystemStyleObject<Theme> = {
  listStyle: 'none',
  // The list keeps the user's place itself.
  overflowAnchor: 'none',
  m: 0,
  p: 0,
  '& li': {
    display: 'flex',
    alignItems: 'center',
    gap: 2,
    height: ROW_HEIGHT,
    px: 1.5,
    borderTop: 1,
    borderColor: 'divider',
  },
  '& li.day': { height: DAY_HEIGHT, alignItems: 'end', px: 0, pb: 1, border: 0 },
  '& h2': { m: 0, typography: 'h6' },
  '& li:not(.day):hover': { bgcolor: 'action.hover' },
  '& .glyph': { flex: 'none', width: 28, fontSize: '2rem', textAlign: 'center' },
  '& .what': { flex: 1, minWidth: 0 },
  '& .what > *': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& .title': { fontWeight: 700 },
  '& .muted': { color: 'text.secondary', typography: 'caption' },
  '& .when': { display: 'flex', gap: 2, flex: 'none', whiteSpace: 'nowrap' },
  '& .status': { width: 66 },
  '& .status.failed': { color: 'error.main' },
  '& .credits': { flex: 'none', width: 92, textAlign: 'end', whiteSpace: 'nowrap' },
  '@media (max-width: 900px)': {
    '& .when': { flexDirection: 'column', gap: 0, alignItems: 'end' },
    '& .status': { width: 'auto' },
  },
};

interface Props {
  row: UsageRow;
  /** The text of the run is kept on this computer. */
  hasResult: boolean;
  onMenu(row: UsageRow, anchor: Element): void;
}

const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

export const UsageRowItem = memo(({ row, hasResult, onMenu }: Props) => {
  const { t, locale } = useLocale();
  const status = usageStatus(row);
  const quality = modelTierLabel(row.transcription_model, t);
  const title = usageTitle(row, t);
  const menu = t(hasResult ? 'usage.moreActions' : 'usage.deleteUsageEntry');
  return (
    <li>
      <span className="glyph" aria-hidden>
        {featureIcon(row.feature_type)}
      </span>
      <div className="what">
        <div className="title">{title}</div>
        <div className="muted">{usageDescription(row, t)}</div>
      </div>
      <div className="muted when">
        <span>
          {formatTime(row.created_at, locale)}
          {quality && ` - ${quality}`}
        </span>
        <span className={`status ${status}`}>{t(`usage.status${capitalised(status)}` as TextKey)}</span>
      </div>
      <span className="credits">{formatCreditsLabel(totalCredits(row), t)}</span>
      <IconButton
        size="small"
        title={menu}
        aria-label={`${menu}: ${title}`}
        aria-haspopup="menu"
        onClick={({ currentTarget }) => onMenu(row, currentTarget)}
      >
        <MoreVert />
      </IconButton>
    </li>
  );
});
