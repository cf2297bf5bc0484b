/** What people read for a stored code; one that nobody has named shows as it is. */
export const labelOf = (labels: ReadonlyMap<string, string>, code: string | null | undefined): string =>
  code ? (labels.get(code) ?? code) : '-';
