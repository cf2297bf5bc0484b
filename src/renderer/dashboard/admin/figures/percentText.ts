/** "12.5%", or a dash where there is nothing to take a share of. */
export const percentText = (count: number, total: number): string =>
  total > 0 ? `${((100 * count) / total).toFixed(1)}%` : '—';
