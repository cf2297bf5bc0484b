import type { Area } from '#main/area.ts';
import type { Program } from '#main/program.ts';
import { captureRecords } from './captureRecords.ts';
import { clipboardRequests } from './clipboardRequests.ts';

export const joinPaste = ({ clipboard }: Program) =>
  ({ requests: clipboardRequests(clipboard, captureRecords(clipboard)) }) satisfies Area;
