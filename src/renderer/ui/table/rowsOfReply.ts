import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';

/** A page of rows and how many there are in all, from an answer as the stores keep it. */
export const rowsOfReply = <Row>(reply: Reply<Wrapped<Row[]>> | []): { rows: Row[]; total: number } => {
  if (Array.isArray(reply)) return { rows: [], total: 0 };
  return { rows: reply.data?.data ?? [], total: Number(reply.headers?.['x-total-count'] ?? 0) };
};
