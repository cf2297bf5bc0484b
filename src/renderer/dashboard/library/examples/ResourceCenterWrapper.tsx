/** "Snippet Examples": to browse, to suggest, and to follow what was suggested. */
import Box from '@mui/material/Box';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { useMatch, useNavigate, useSearchParams } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { PendingResourceExamplesWrapper } from './PendingResourceExamplesWrapper.tsx';
import { ResourceExamplesCategoriesWrapper } from './ResourceExamplesCategoriesWrapper.tsx';
import { ResourceExamplesListWrapper } from './ResourceExamplesListWrapper.tsx';
import { SuggestResourceExampleWrapper } from './SuggestResourceExampleWrapper.tsx';

const PATH = '/resource-center';

const TABS = [
  { text: 'tabBrowse', Content: ResourceExamplesCategoriesWrapper },
  { text: 'tabSuggest', Content: SuggestResourceExampleWrapper },
  { text: 'tabPendingDeclined', Content: PendingResourceExamplesWrapper },
] as const;

const ResourceCenterWrapper = () => {
  const t = useTranslate();
  const navigate = useNavigate();
  const [address] = useSearchParams();
  const category = useMatch(`${PATH}/:categoryId`)?.params.categoryId;
  if (category) return <ResourceExamplesListWrapper key={category} categoryId={category} />;

  const asked = Number(address.get('tabNumber') ?? 0);
  const selected = TABS[asked] ? asked : 0;
  const { Content } = TABS[selected]!;
  return (
    <Box className="ResourceCenterWrapper">
      <PageHeader title={t('nav.resourceExamples')} />
      <Tabs
        value={selected}
        aria-label={t('resourceCenter.tabsAriaLabel')}
        onChange={(_, tab: number) => void navigate(`${PATH}?tabNumber=${tab}`)}
        sx={{ mb: 3 }}
      >
        {TABS.map(({ text }, index) => (
          <Tab
            key={text}
            label={t(`resourceCenter.${text}`)}
            id={`examples-tab-${index}`}
            aria-controls="examples-panel"
          />
        ))}
      </Tabs>
      <div role="tabpanel" id="examples-panel" aria-labelledby={`examples-tab-${selected}`}>
        <Content />
      </div>
    </Box>
  );
};

export default ResourceCenterWrapper;
