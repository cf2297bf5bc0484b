/** Finds any snippet by its words, without its trigger. */
import PushPin from '@mui/icons-material/PushPin';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { useEffect, useRef, useState } from 'react';
import { ask, listen, tell, windowBridge } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { handOver } from '#renderer/snippets/chooser/handOver.ts';
import { SnippetChooser } from '#renderer/snippets/chooser/SnippetChooser.tsx';
import { searchHere, servicePage } from '#renderer/snippets/chooser/serviceList.ts';
import { type ChooserRow, createSnippetSearch } from '#renderer/snippets/chooser/snippetSearch.ts';

const search = createSnippetSearch({ local: searchHere, page: servicePage, localSuffices: true });

const close = () => {
  tell('hideQuickAccessWindow');
  void ask('closeQuickAccessHeader');
};

const choose = (row: ChooserRow) => {
  if (windowBridge()?.isMacOs) void ask('closeQuickAccessHeader');
  void handOver(row, { origin: { quickAccess: true }, source: 'quick_access', close });
};

const QuickAccessWindow = () => {
  const t = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  const [pinned, setPinned] = useState(false);

  useEffect(() => {
    search.search('');
    return listen('QuickAccessSignals', (signal) => {
      if (signal === 'left') search.reset();
      else if (signal !== 'focus') {
        // On a busy computer the user is faster than this signal.
        const typed = signal === 'open' ? search.state().text : '';
        search.reset();
        search.search(typed);
      } else {
        track('quick_access_opened');
        field.current?.focus();
      }
    });
  }, []);
  useEffect(() => void ask('pinQuickAccessWindow', { pinned }), [pinned]);

  return (
    <SnippetChooser
      id="quick-access-container"
      className="QuickAccessWindowContainer"
      search={search}
      field={field}
      label={t('common.search')}
      emptyText={t('common.noResourcesAvailable')}
      onChoose={choose}
      onClose={close}
    >
      <Tooltip title={t('quickAccess.keepOpen')}>
        <IconButton
          className={pinned ? 'pinned' : ''}
          color={pinned ? 'primary' : 'default'}
          aria-label={t('quickAccess.keepOpen')}
          aria-pressed={pinned}
          onClick={() => setPinned(!pinned)}
        >
          {pinned ? <PushPin /> : <PushPinOutlined />}
        </IconButton>
      </Tooltip>
    </SnippetChooser>
  );
};

export default QuickAccessWindow;
