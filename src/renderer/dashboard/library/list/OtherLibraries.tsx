import Box from '@mui/material/Box';
import { useEffect } from 'react';
import { useNavigate } from 'react-router';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import {
  getCompanyTeamsCount,
  getSharedTeamsAvailable,
  getTeamsCount,
} from '#renderer/dashboard/data/teamActions.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';

const behindDot = {
  position: 'relative',
  '&::before': { content: '"·" / ""', position: 'absolute', insetInlineStart: '-0.88rem' },
};

/** Around a text and the links behind it: the dots between them don't show where a line begins. */
export const dottedLine = {
  display: 'flex',
  flexWrap: 'wrap',
  columnGap: '1.4rem',
  // Leaves room for the ring around the link that has the keyboard.
  clipPath: 'inset(-6px -6px -6px -5px)',
};

/** To the snippets that the user shares with others, where there can be any. */
export const OtherLibraries = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const user = useShared((state) => state.usersReducer.user);
  const userId = user?.id;
  const companyId = companyIdOf(user);
  const { teamsCount, sharedTeamsAvailable, companyTeamsCount, refreshTeams } = useDashboard(
    (state) => state.teamsReducer,
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: another stamp means that teams have come or gone
  useEffect(() => {
    if (!userId) return;
    void dispatch(getTeamsCount({ userId, type: 'TEAM' }));
    void dispatch(getSharedTeamsAvailable({ userId }));
    if (companyId) void dispatch(getCompanyTeamsCount({ type: 'COMPANY', companyId }));
  }, [dispatch, userId, companyId, refreshTeams]);

  const links = [
    [teamsCount > 0, 'manageResources.myTeamsResourcesLibrary', '/teams/resources'],
    [sharedTeamsAvailable, 'manageResources.sharedTeamsResourcesLibrary', '/teams/shared-resources'],
    [
      companyId !== undefined && companyTeamsCount > 0,
      'manageResources.companyResourcesLibrary',
      '/company/resources',
    ],
  ] as const;
  return links.map(
    ([isThere, text, path]) =>
      isThere && (
        <Box component="span" key={path} sx={behindDot}>
          <TextLink onClick={() => void navigate(path)}>{t(text)}</TextLink>
        </Box>
      ),
  );
};
