/** What `import … from 'electron'` answers where Electron's own binary is missing. */
export { ClipboardItem, clipboard } from './clipboard.ts';
