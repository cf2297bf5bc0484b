import type { ReactNode } from 'react';
import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CardGrid } from '#renderer/ui/CardGrid.tsx';
import { EmptyState } from '#renderer/ui/EmptyState.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import type { useExampleList } from './useExampleList.ts';

interface Props {
  list: ReturnType<typeof useExampleList>;
  children(example: ResourceExample): ReactNode;
}

/** The cards that are loaded, and what makes more of them come. */
export const ExampleList = ({ list, children }: Props) => {
  const t = useTranslate();
  const { rows, loading, failed, isReady, reload, hasNextPage, markerRef } = list;
  return (
    <>
      <CardGrid>{rows.map(children)}</CardGrid>
      {failed && !loading && !rows.length && <ErrorState onRetry={reload} />}
      {isReady && !loading && !failed && !rows.length && (
        <EmptyState title={t('resourceCenter.noResourceExamplesAvailable')} />
      )}
      {(loading || hasNextPage) && (
        <div ref={markerRef}>
          <Loader />
        </div>
      )}
    </>
  );
};
