import type { Area } from '#main/area.ts';
import { isWaylandSession } from '#main/displayServer.ts';
import type { Expansion } from '#main/expansion.ts';
import type { Program } from '#main/program.ts';
import { captureRecords } from './captureRecords.ts';
import { clipboardRequests } from './clipboardRequests.ts';
import { openPasteDoor } from './openPasteDoor.ts';

export const joinPaste = (program: Program, expansion: Expansion) => {
  const { platform } = process;
  const door = openPasteDoor({
    ...program,
    ...expansion,
    platform,
    isWayland: platform === 'linux' && isWaylandSession(),
    liveWindow: program.windows.live,
  });
  const requests = clipboardRequests(program.clipboard, captureRecords(program.clipboard));
  return { door, requests } satisfies Area & { door: typeof door };
};
