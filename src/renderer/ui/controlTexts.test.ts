// @vitest-environment happy-dom
import { createTheme } from '@mui/material/styles';
import { renderHook, waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';
import { APP_LOCALES } from '#shared/languages.ts';
import { useControlTexts } from './controlTexts.ts';

it('tables speak each of the languages', async () => {
  const { result, rerender } = renderHook(({ code }) => useControlTexts(code), {
    initialProps: { code: 'en' },
  });
  const selectAll = (): string => {
    const theme = createTheme({}, ...result.current) as {
      components?: {
        MuiDataGrid?: { defaultProps: { localeText: { checkboxSelectionSelectAllRows: string } } };
      };
    };
    return (
      theme.components?.MuiDataGrid?.defaultProps.localeText.checkboxSelectionSelectAllRows ??
      'Select all rows'
    );
  };
  const heard = [selectAll()];
  for (const { code } of APP_LOCALES.filter(({ code }) => code !== 'en')) {
    rerender({ code });
    await waitFor(() => expect(heard, code).not.toContain(selectAll()));
    heard.push(selectAll());
  }
  rerender({ code: 'en' });
  await waitFor(() => expect(selectAll()).toBe('Select all rows'));
});
