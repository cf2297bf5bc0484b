import type { Area } from '#main/area.ts';
import type { Expansion } from '#main/expansion.ts';
import { notify } from '#main/pages.ts';
import { openSystemUpdater } from '#main/ports/updater.ts';
import type { Program } from '#main/program.ts';
import { takeDiagnosticsSnapshot } from './diagnosticsSnapshot.ts';
import { updateMarkerIn } from './updateMarker.ts';
import { createUpdates } from './updates.ts';

export const joinUpdate = (program: Program, expansion: Expansion) => {
  const updates = createUpdates({
    ...program,
    openUpdater: openSystemUpdater,
    notify,
    isSignedIn: () => Boolean(program.profile()?.id),
    marker: updateMarkerIn(program.userDataFolder),
    platform: process.platform,
    packageVersion: process.env.npm_package_version,
  });
  return {
    requests: {
      readUpdateState: updates.state,
      installUpdateNow: updates.install,
      takeDiagnosticsSnapshot: () => takeDiagnosticsSnapshot(program, expansion),
    },
    started: () => void updates.start(),
    // A dashboard that has just loaded has not heard of it yet.
    profileChanged: updates.offer,
    stop: updates.stop,
  } satisfies Area;
};
