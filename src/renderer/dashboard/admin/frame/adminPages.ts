/** The pages that open from a tool, below "/admin-dashboard/". Each leads back to its tool by `pathOfTab`. */
import type { ComponentType } from 'react';

export const adminPages: readonly { path: string; screen: ComponentType }[] = [];
