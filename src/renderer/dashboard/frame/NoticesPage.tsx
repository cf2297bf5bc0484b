import notices from 'virtual:open-source-notices';
import Close from '@mui/icons-material/Close';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Link from '@mui/material/Link';
import { Fragment, useEffect } from 'react';
import { useNavigate } from 'react-router';
import { toggleGlobalModal } from '../../foundation/actions/modalActions.ts';
import { useAppDispatch } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { PageHeader } from '../../ui/PageHeader.tsx';

/** Breaks behind its slashes. */
const Address = ({ url }: { url: string }) =>
  url
    .replace(/^https?:\/\/(www\.)?/, '')
    .split(/(?<=\/)/)
    .map((part, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts never change
      <Fragment key={index}>
        {part}
        <wbr />
      </Fragment>
    ));

/** The open-source packages that the program is made of. */
const NoticesPage = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();

  // biome-ignore lint/correctness/useExhaustiveDependencies: as the page opens, and until it is left
  useEffect(() => {
    void dispatch(toggleGlobalModal({ opened: false }));
    const leave = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') navigate('/');
    };
    document.addEventListener('keydown', leave);
    return () => document.removeEventListener('keydown', leave);
  }, []);

  return (
    <Box component="main" sx={{ maxWidth: 1080, mx: 'auto', p: 4 }}>
      <PageHeader
        title={t('notices.title')}
        actions={
          <IconButton aria-label={t('notices.closeAria')} onClick={() => navigate('/')}>
            <Close />
          </IconButton>
        }
      />
      <Box
        component="table"
        sx={{
          width: '100%',
          borderCollapse: 'collapse',
          '& th, & td': { py: 1.25, pr: 2, textAlign: 'left', borderBottom: 1, borderColor: 'divider' },
          '& td': { overflowWrap: 'anywhere' },
          // Names break at their own signs only.
          '& td:first-of-type': { overflowWrap: 'break-word' },
          '& th': { color: 'text.secondary', whiteSpace: 'nowrap' },
        }}
      >
        <thead>
          <tr>
            {(['name', 'licenseType', 'link', 'author'] as const).map((column) => (
              <th key={column} scope="col">
                {t(`notices.${column}`)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {notices.map(({ name, license, link, author }) => (
            <tr key={name}>
              <td>{name}</td>
              <td>{license}</td>
              <td>
                <Link href={link} target="_blank" rel="noreferrer">
                  <Address url={link} />
                </Link>
              </td>
              <td>{author}</td>
            </tr>
          ))}
        </tbody>
      </Box>
    </Box>
  );
};

export default NoticesPage;
