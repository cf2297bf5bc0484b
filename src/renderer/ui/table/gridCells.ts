/** What the grid's cells don't do by themselves. */
import type { Theme } from '@mui/material/styles';
import type { FocusEvent, MouseEvent } from 'react';

/** Where each column that stays stops, and how much they cover together. */
export const stayingColumns = (
  columns: readonly { field: string; width?: number }[],
  fields: readonly string[],
) => {
  const styles: Record<string, object> = {};
  let width = 0;
  const staying = columns.filter((column) => fields.includes(column.field));
  for (const { field, width: own = 100 } of staying) {
    styles[`& [data-field="${field}"]`] = {
      position: 'sticky',
      insetInlineStart: width,
      // Above the handles between the headings.
      zIndex: 31,
      bgcolor: 'background.default',
      ...(field === staying.at(-1)?.field && {
        borderInlineEnd: ({ palette }: Theme) => `1px solid ${palette.divider}`,
      }),
    };
    // Opaque, else the others would show through; so the row's colour lies over it.
    styles[`& .MuiDataGrid-row:hover [data-field="${field}"]`] = {
      backgroundImage: ({ palette: { action } }: Theme) =>
        `linear-gradient(${action.hover}, ${action.hover})`,
    };
    width += own;
  }
  return { styles, width };
};

/** The arrow keys bring a cell to the edge, which is below the columns that stay. */
export const uncover = ({ target, currentTarget }: FocusEvent, covered: number) => {
  const cell = target.closest('[data-field]');
  const scroller = currentTarget.querySelector('.MuiDataGrid-virtualScroller');
  if (!cell || !scroller || getComputedStyle(cell).position === 'sticky') return;
  const hidden = scroller.getBoundingClientRect().left + covered - cell.getBoundingClientRect().left;
  if (hidden > 0) scroller.scrollLeft -= hidden;
};

/** The grid itself does so for plain texts only. */
export const tellCutText = ({ target }: MouseEvent) => {
  const cell = (target as Element).closest<HTMLElement>('.MuiDataGrid-cell');
  const content = cell?.firstElementChild;
  if (!cell || !content || cell.dataset.field === 'actions') return;
  const isCut = content.scrollWidth > content.clientWidth || cell.scrollWidth > cell.clientWidth;
  cell.title = isCut ? (cell.textContent ?? '') : '';
};
