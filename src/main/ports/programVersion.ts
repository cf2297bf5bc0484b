import { app } from 'electron';

export const programVersion = (): string => app.getVersion();
