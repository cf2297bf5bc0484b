/** The tutorial's demo snippet: it stands in the cache like a real one, as long as its lesson needs it. */
import type { Id, ResourceSyncBatch, SyncedRow } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';

export interface HotkeyDemo {
  key?: string;
  value?: unknown;
  name?: string;
}

export const createDemoSnippet = () => {
  let hotkeyDemo: (HotkeyDemo & { key: string }) | null = null;
  let modalOpen = false;
  let tryoutPending = false;

  const isActive = (): boolean => hotkeyDemo !== null && (modalOpen || tryoutPending);

  const row = (userId: Id): SyncedRow => ({
    id: DEMO_ID,
    key: hotkeyDemo?.key ?? 'hello',
    name: hotkeyDemo?.name ?? 'Tutorial demo',
    value:
      typeof hotkeyDemo?.value === 'string' && hotkeyDemo.value
        ? hotkeyDemo.value
        : 'Thanks for reaching out! I’ll get back to you within the hour.',
    type: 'text',
    prefix: null,
    user_id: Number(userId) || null,
    team_id: null,
    company_id: null,
  });

  return {
    isActive,
    row,

    set(demo: HotkeyDemo | null | undefined): boolean {
      hotkeyDemo = demo?.key ? { ...demo, key: String(demo.key) } : null;
      return hotkeyDemo !== null;
    },
    setModalOpen(open: boolean): void {
      modalOpen = open;
    },
    isModalOpen: (): boolean => modalOpen,
    setTryoutPending(pending: boolean): void {
      tryoutPending = pending;
    },
    isTryoutPending: (): boolean => tryoutPending,

    /** Keeps the demo in each batch while it is needed, and takes it out of the cache afterwards. */
    rewrite<Batch extends Pick<ResourceSyncBatch, 'updated' | 'deletedIds'>>(
      batch: Batch,
      userId: Id,
    ): Batch {
      const updated = (batch.updated ?? []).filter(({ id }) => Number(id) !== DEMO_ID);
      const deletedIds = (batch.deletedIds ?? []).filter((id) => Number(id) !== DEMO_ID);
      if (isActive()) updated.push(row(userId));
      else deletedIds.push(DEMO_ID);
      return { ...batch, updated, deletedIds };
    },
  };
};

export type DemoSnippet = ReturnType<typeof createDemoSnippet>;
