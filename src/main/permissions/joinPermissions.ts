import type { Area } from '#main/area.ts';
import { isWaylandSession } from '#main/displayServer.ts';
import type { joinHelper } from '#main/helper/joinHelper.ts';
import { packagedFile } from '#main/packagedFile.ts';
import { inputAccessRequests } from './inputAccessRequests.ts';

const OZONE = '--ozone-platform=';

export const joinPermissions = ({ input }: ReturnType<typeof joinHelper>) =>
  ({
    requests: inputAccessRequests({
      ...input,
      platform: process.platform,
      isWayland: isWaylandSession(),
      ozonePlatform: () => process.argv.findLast((word) => word.startsWith(OZONE))?.slice(OZONE.length) ?? '',
      script: packagedFile('assets', 'linux', 'tandrivel-input-setup.sh'),
    }),
  }) satisfies Area;
