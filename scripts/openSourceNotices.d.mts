import type { Plugin } from 'vite';

export function openSourceNotices(root: string): Plugin;
