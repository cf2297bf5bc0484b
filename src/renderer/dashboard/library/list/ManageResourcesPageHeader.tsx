import Add from '@mui/icons-material/Add';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Tooltip from '@mui/material/Tooltip';
import type { ReactNode } from 'react';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { type FurtherAction, FurtherActions } from './FurtherActions.tsx';
import { dottedLine } from './OtherLibraries.tsx';
import { useGuideOffersSnippet } from './useGuideOffersSnippet.ts';

interface Props {
  pageTitle(): string;
  resourcesCount: number;
  resourcesCountLoader: boolean;
  /** The library could not be read: then nobody knows how much is in it. */
  unknown?: boolean;
  onCreate(): void;
  /** Only the user's own snippets are exported. */
  onExport?(): void;
  exporting?: boolean;
  /** The import's button shows once there is something to open. */
  onImport?(): void;
  onTrash?(): void;
  /** In narrow windows the toolbar's buttons stand here. */
  onFolders?(): void;
  onRefresh?(): void;
  /** The library of a company or of teams: nothing to import into or to export. */
  company?: boolean;
  teams?: boolean;
  /** What stands behind the count. */
  links?: ReactNode;
}

export const ManageResourcesPageHeader = (props: Props) => {
  const { pageTitle, resourcesCount, resourcesCountLoader, unknown, company, teams } = props;
  const { links, onCreate, onExport, exporting, onImport, onTrash, onFolders, onRefresh } = props;
  const { t, number } = useLocale();
  const isOffered = useGuideOffersSnippet();
  const isPersonal = !company && !teams;

  const [text, tooltip] = resourcesCount
    ? [
        t(`manageResources.${resourcesCount === 1 ? 'totalResources' : 'totalResourcesPlural'}`, {
          count: number(resourcesCount),
        }),
        t('manageResources.totalResourcesTooltip'),
      ]
    : [t('manageResources.noResourcesYet'), t('manageResources.noResourcesYetTooltip')];

  const further: (FurtherAction | false | undefined)[] = [
    onFolders && { label: t('manageResources.foldersManagement'), run: onFolders, onlyInMenu: true },
    isPersonal &&
      onExport && {
        label: t('manageResources.exportResources'),
        hint: t('manageResources.exportTooltip'),
        run: onExport,
        busy: exporting === true,
      },
    isPersonal &&
      onImport && {
        label: t('manageResources.importResources'),
        hint: t('manageResources.importTooltip'),
        run: onImport,
      },
    onTrash && { label: t('manageResources.trash'), run: onTrash },
    onRefresh && { label: t('manageResources.refreshListTooltip'), run: onRefresh, onlyInMenu: true },
  ];

  return (
    <PageHeader
      title={pageTitle()}
      lead={
        unknown ? undefined : resourcesCountLoader ? (
          <CircularProgress size={14} aria-label={t('common.loading')} />
        ) : (
          <Box component="span" sx={dottedLine}>
            <Tooltip title={tooltip} describeChild>
              <span>{text}</span>
            </Tooltip>
            {links}
          </Box>
        )
      }
      actions={
        <>
          <FurtherActions actions={further.filter((action) => Boolean(action)) as FurtherAction[]} />
          <AppButton
            // The card below it leads to the same form, and further.
            className={isOffered ? 'main-btn-secondary' : 'main-btn-primary'}
            icon={<Add />}
            onClick={onCreate}
          >
            {t('manageResources.createResource')}
          </AppButton>
        </>
      }
    />
  );
};
