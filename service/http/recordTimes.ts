/** Some windows read one spelling, some the other. */
export const recordTimes = (row: { created_at: string; updated_at: string }) => ({
  createdAt: row.created_at,
  created_at: row.created_at,
  updatedAt: row.updated_at,
  updated_at: row.updated_at,
});
