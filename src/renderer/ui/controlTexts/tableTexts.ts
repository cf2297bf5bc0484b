/** For what the library's own tables leave in English, as far as ours show it. */
export const tableTexts = (localeText: object) => ({
  components: { MuiDataGrid: { defaultProps: { localeText } } },
});

export const range = (locale: string) => ({
  paginationDisplayedRows: ({ from, to, count }: { from: number; to: number; count: number }) => {
    const { format } = new Intl.NumberFormat(locale);
    return `${format(from)}–${format(to)} / ${count < 0 ? '…' : format(count)}`;
  },
});
