import { hasRole, type UserAccount } from '#renderer/foundation/account.ts';
import type { Snippet, SnippetScope } from '#renderer/snippets/snippetRecords.ts';

/** Whether the user may restore a deleted snippet or delete it for good. */
export const mayChange = (
  { user_id }: Pick<Snippet, 'user_id'>,
  user: UserAccount | undefined,
  { companyId, selfTeams }: SnippetScope,
): boolean =>
  Number(user_id) === Number(user?.id) ||
  Boolean(companyId && user?.companyId && hasRole(user, 'ROLE_COMPANY_ADMIN')) ||
  selfTeams === true;
