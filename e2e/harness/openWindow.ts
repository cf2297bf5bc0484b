import type { Page } from 'playwright-core';

export const WINDOWS = ['quick', 'preview', 'picker', 'form', 'ai'] as const;

const row = (id: number) => ({
  id,
  key: 'sig',
  name: 'Signature',
  value: 'Regards [#name#]',
  type: 'text' as const,
});

/** Opens one of the windows that take the keyboard, as the dashboard does. */
export const openWindow = (dashboard: Page, kind: (typeof WINDOWS)[number]): Promise<void> =>
  dashboard.evaluate(
    ({ what, rows }) => {
      const { api } = window.tandrivel!;
      if (what === 'quick') api.send('toggleQuickAccessWindow', { state: true });
      if (what === 'preview') api.send('toggleResourcePreview', { state: true });
      if (what === 'picker') void api.invoke('openMultipleResourcesWindow', { resources: rows });
      if (what === 'form')
        void api.invoke('openReplacementWindow', {
          foundDynamicVariables: ['[#name#]'],
          resource: rows[0]!,
        });
      if (what === 'ai') void api.invoke('requestAICommandWindow', { selectedText: 'x' } as never);
    },
    { what: kind, rows: [row(1), row(2)] },
  );

/** Escape closes the others. */
export const hideAiWindow = (dashboard: Page): Promise<void> =>
  dashboard.evaluate(() => window.tandrivel!.api.send('hideAICommandWindow'));
