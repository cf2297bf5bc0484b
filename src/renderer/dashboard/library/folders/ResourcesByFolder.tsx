import Box from '@mui/material/Box';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import { AllResourcesForFolderTable } from './AllResourcesForFolderTable.tsx';
import { FolderSelectedResources } from './FolderSelectedResources.tsx';
import { useFolderContents } from './useFolderContents.ts';

export const ResourcesByFolder = ({ folder }: { folder: ResourceFolder }) => {
  const contents = useFolderContents(folder);
  return (
    <Box
      className="ResourcesByFolderWrapper"
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: 'minmax(0, 3fr) minmax(0, 2fr)' },
        gap: 4,
        mt: 4,
      }}
    >
      <AllResourcesForFolderTable contents={contents} />
      <FolderSelectedResources folder={folder} contents={contents} />
    </Box>
  );
};
