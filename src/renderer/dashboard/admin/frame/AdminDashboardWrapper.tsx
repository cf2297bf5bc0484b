import Box from '@mui/material/Box';
import Drawer from '@mui/material/Drawer';
import useMediaQuery from '@mui/material/useMediaQuery';
import { Suspense, useState } from 'react';
import { Route, Routes, useNavigate, useSearchParams } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader, TitleMenu } from '#renderer/ui/PageHeader.tsx';
import { DenseTables } from '#renderer/ui/table/PagedTable.tsx';
import { adminPages } from './adminPages.ts';
import { adminTabs, pathOfTab, tabAt } from './adminTabs.ts';
import { ToolList } from './ToolList.tsx';

/** What a tool shows that nobody has built yet. */
const Untold = ({ place }: { place: number }) => {
  const t = useTranslate();
  return <PageHeader title={t(`adminDashboard.${adminTabs[place]!.name}`)} />;
};

const Console = () => {
  const navigate = useNavigate();
  const open = tabAt(useSearchParams()[0].get('tab'));
  const hasRoom = useMediaQuery('(min-width: 1100px)');
  const [choosing, setChoosing] = useState(false);

  const list = (
    <ToolList
      open={open}
      onOpen={(place) => {
        setChoosing(false);
        void navigate(pathOfTab(place));
      }}
    />
  );
  return (
    // To the edges of the frame, whose padding is for screens that scroll as a whole.
    <Box data-scrolls-itself sx={{ display: 'flex', height: 'calc(100% + 64px)', m: -4 }}>
      {hasRoom ? (
        <Box sx={{ flex: 'none', borderInlineEnd: 1, borderColor: 'divider' }}>{list}</Box>
      ) : (
        <Drawer open={choosing} onClose={() => setChoosing(false)}>
          {list}
        </Drawer>
      )}
      <TitleMenu value={hasRoom ? undefined : () => setChoosing(true)}>
        {adminTabs.map(({ name, screen: Screen }, place) => (
          <Box
            key={name}
            role="tabpanel"
            id={`simple-tabpanel-${place}`}
            aria-labelledby={`simple-tab-${place}`}
            hidden={place !== open}
            sx={{
              flex: 1,
              minWidth: 0,
              overflow: 'auto',
              scrollbarGutter: 'stable',
              // Beside the list of tools less padding will do.
              p: hasRoom ? 3 : 4,
              '&:not([hidden])': { display: 'flex', flexDirection: 'column' },
            }}
          >
            {place === open && (
              <Suspense fallback={<Loader />}>{Screen ? <Screen /> : <Untold place={place} />}</Suspense>
            )}
          </Box>
        ))}
      </TitleMenu>
    </Box>
  );
};

/** The tools, and the pages that open from them. */
const AdminDashboardWrapper = () => (
  <DenseTables value={true}>
    <Routes>
      {adminPages.map(({ path, screen: Screen }) => (
        <Route key={path} path={path} element={<Screen />} />
      ))}
      <Route path="*" element={<Console />} />
    </Routes>
  </DenseTables>
);

export default AdminDashboardWrapper;
