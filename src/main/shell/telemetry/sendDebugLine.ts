import { notify } from '#main/pages.ts';

/** The main window's page prints the line in its console. */
export const sendDebugLine = (line: string): void => notify('MainWindow', 'DebugLine', line);
