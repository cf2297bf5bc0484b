import type { Plugin } from 'vite';

export declare const pageHead: () => Plugin[];
