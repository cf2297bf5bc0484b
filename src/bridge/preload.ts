/** Runs in every window before its page: the page's only door to the main process. */
import { contextBridge, ipcRenderer } from 'electron';
import { version } from '../../package.json';
import { connectBridge } from './connectBridge.ts';
import { publishBridge } from './publishBridge.ts';

contextBridge.executeInMainWorld({
  func: publishBridge,
  args: [connectBridge(ipcRenderer, process, version)],
});
