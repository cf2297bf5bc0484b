/** The pages that open from a tool, below "/admin-dashboard/". Each leads back to its tool by `pathOfTab`. */
import type { ComponentType } from 'react';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

export const adminPages: readonly { path: string; screen: ComponentType }[] = [
  {
    path: 'users/:userId',
    screen: lazyComponent(async () => (await import('../users/EditUserPage.tsx')).default),
  },
  {
    path: 'customer-support/:ticketId',
    screen: lazyComponent(async () => (await import('../support/EditTicketWrapper.tsx')).default),
  },
];
