import ArrowBack from '@mui/icons-material/ArrowBack';
import FolderOutlined from '@mui/icons-material/FolderOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { ResourceFolder, Snippet } from '#renderer/snippets/snippetRecords.ts';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { QuantityProgressBar } from '#renderer/ui/QuantityProgressBar.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import { FolderPreviewResourceModal } from './FolderPreviewResourceModal.tsx';
import { useLimit } from './folderLimits.ts';
import type { useFolderContents } from './useFolderContents.ts';

const SEARCH_DELAY_MS = 600;

interface Props {
  folder: ResourceFolder;
  contents: ReturnType<typeof useFolderContents>;
}

/** The folder's snippets, each with an arrow that takes it out. */
export const FolderSelectedResources = ({ folder, contents }: Props) => {
  const t = useTranslate();
  const max = useLimit('maxResourceToFolders');
  const [filter, setFilter] = useState('');
  const [shown, setShown] = useState<Snippet | null>(null);
  const { held, loading, saving, isReady, hasFailed, load } = contents;

  return (
    <Box className="FolderSelectedResourcesWrapper" sx={{ display: 'grid', alignContent: 'start', gap: 2 }}>
      <Typography
        variant="h6"
        component="h3"
        dir="auto"
        sx={{ display: 'flex', alignItems: 'center', gap: 1, minHeight: 40, overflowWrap: 'anywhere' }}
      >
        <FolderOutlined aria-hidden />
        {folder.name}
      </Typography>
      <SearchField
        value={filter}
        onSearch={setFilter}
        label={t('manageResources.searchByResourceName')}
        delayMs={SEARCH_DELAY_MS}
      />
      <QuantityProgressBar
        loader={loading || saving}
        value={isReady ? held.length : undefined}
        max={max}
        entity={t('common.snippets')}
      />
      <Typography color="textSecondary">{t('manageResources.saveResourcesInstruction')}</Typography>
      {loading && <Loader />}
      {!loading && hasFailed && <ErrorState onRetry={() => void load()} />}
      {!loading && isReady && held.length === 0 && (
        <Typography>{t('manageResources.folderHasNoResourcesYet')}</Typography>
      )}
      {!loading && held.length > 0 && (
        <Box component="section" sx={{ maxHeight: '50vh', overflowY: 'auto' }}>
          <Typography component="h4" sx={{ fontWeight: 700, py: 1 }}>
            {t('manageResources.resourceNameColumn')}
          </Typography>
          <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
            {held
              .filter(({ name }) => name.includes(filter))
              .map((snippet) => (
                <Box
                  component="li"
                  key={snippet.id}
                  sx={{
                    display: 'flex',
                    alignItems: 'center',
                    gap: 0.5,
                    py: 0.5,
                    borderTop: 1,
                    borderColor: 'divider',
                  }}
                >
                  <RowAction
                    label={t('manageResources.preview')}
                    of={snippet.name}
                    onPress={() => setShown(snippet)}
                  >
                    <VisibilityOutlined />
                  </RowAction>
                  <RowAction
                    label={t('manageResources.takeOutOfFolder')}
                    of={snippet.name}
                    disabled={saving}
                    onPress={() => contents.remove(snippet)}
                  >
                    <ArrowBack />
                  </RowAction>
                  <Box
                    component="span"
                    dir="auto"
                    title={snippet.name}
                    sx={{ overflow: 'hidden', textOverflow: 'ellipsis' }}
                  >
                    {snippet.name}
                  </Box>
                </Box>
              ))}
          </Box>
        </Box>
      )}
      <FolderPreviewResourceModal snippet={shown} onClose={() => setShown(null)} />
    </Box>
  );
};
