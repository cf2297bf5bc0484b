import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { getResourceExamplesForCategory } from '#renderer/dashboard/data/exampleActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CardGrid } from '#renderer/ui/CardGrid.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { CATEGORY_ICONS, categoryText } from './categoryLooks.ts';

export const ResourceExamplesCategoriesWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { resourceExampleCategories, resourceExampleCategoriesLoader } = useDashboard(
    (state) => state.resourceExamplesReducer,
  );
  const [failed, setFailed] = useState(false);
  const load = useCallback(
    async () => setFailed(!(await dispatch(getResourceExamplesForCategory()))),
    [dispatch],
  );
  useEffect(() => void load(), [load]);

  return (
    <div className="ResourceExamplesCategoriesWrapper">
      <Typography component="h2" color="textSecondary" sx={{ mb: 2 }}>
        {t('resourceCenter.browseCategoriesTitle')}
      </Typography>
      {resourceExampleCategoriesLoader && !resourceExampleCategories.length && <Loader />}
      {failed && !resourceExampleCategories.length && <ErrorState onRetry={load} />}
      <CardGrid minWidth={180}>
        {resourceExampleCategories.map(({ id, name }, index) => (
          <li key={id}>
            <ButtonBase
              onClick={() => void navigate(`/resource-center/${id}`)}
              sx={{
                display: 'grid',
                gap: 1,
                width: '100%',
                minHeight: 120,
                p: 2,
                border: 1,
                borderColor: 'divider',
                borderRadius: 1,
                fontFamily: 'inherit',
                fontSize: '1.5rem',
                fontWeight: 700,
                transition: 'border-color 120ms, background-color 120ms',
                '&:hover': { bgcolor: 'action.hover', borderColor: 'primary.main' },
              }}
            >
              <Box component="span" aria-hidden sx={{ fontSize: '3.2rem', lineHeight: 1 }}>
                {CATEGORY_ICONS[index]}
              </Box>
              {categoryText(t, name)}
            </ButtonBase>
          </li>
        ))}
      </CardGrid>
    </div>
  );
};
