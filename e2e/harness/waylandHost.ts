// Typed triggers as in a Wayland session: the native helper reads the keyboards and types. Started by wayland.e2e.ts.
import { EventEmitter } from 'node:events';
import { joinExpansion } from '#main/expansion.ts';
import { followInputHelper } from '#main/helper/inputHelper.ts';
import { createLayoutFeed } from '#main/helper/layoutFeed.ts';
import { createNativeHelper } from '#main/helper/nativeHelper.ts';
import { createEvdevDeafSentinel } from '#main/matcher/hook/evdevDeafSentinel.ts';
import { snippet } from '#main/matcher/matcherRig.fake.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { createInputBackend } from '#main/permissions/inputBackend.ts';
import { probeLinuxInputAccess } from '#main/permissions/inputProbe.ts';
import { createLinuxInputAccess } from '#main/permissions/linuxInputAccess.ts';
import { systemClipboard } from '#main/ports/systemClipboard.ts';
import { spawnInputHelper } from './inputDevices.ts';

const [folder, trigger, value] = process.argv.slice(2) as [string, string, string];
const { platform, env } = process;
const snippets = [snippet(trigger, { id: 1, value })];

const expansion = joinExpansion({
  cache: {
    getAllResources: () => snippets,
    getResource: () => null,
    hasAny: () => true,
    usageCounts: () => new Map(),
    touchUsage() {},
    getCurrentUserId: () => null,
  },
  cacheEvents: new EventEmitter(),
  clipboard: systemClipboard,
  ourWindowHasRealFocus: () => false,
  systemIdleSec: () => -1,
  report() {},
});
const probe = () => probeLinuxInputAccess(`${folder}/input`, `${folder}/devices`, `${folder}/uinput`);
const backend = createInputBackend({ platform, env, probe });
const sentinel = createEvdevDeafSentinel();
const helper = createNativeHelper({
  platform,
  path: () => import.meta.filename,
  usesInputDevices: backend.usesEvdevHelper,
  isQuitting: () => false,
  debugLine() {},
  showHealth() {},
  report() {},
  reportError() {},
  spawnHelper: () => spawnInputHelper(folder),
});
const access = createLinuxInputAccess({
  env,
  backend,
  helper,
  sentinel,
  showSummary() {},
  report() {},
  probe,
});
followInputHelper({
  helper,
  backend,
  access,
  sentinel,
  waylandInject,
  expansion,
  feed: createLayoutFeed({ ...backend, isWayland: true, helper, layout: expansion.layout }),
  report() {},
});
expansion.matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false });
helper.on('uinput-ready', () => process.send?.({ id: 0 }));
helper.start();

process.on('message', ({ id }: { id: number }) => {
  process.send?.({ id, answer: access.check('test').state?.state });
});
process.on('disconnect', () => {
  helper.kill();
  process.exit();
});
