import { EventEmitter } from 'node:events';
import { type Address, systemBus } from './dbus/bus.ts';
import { idleTime } from './x11/askNow.ts';

const LOGIND = 'org.freedesktop.login1';
const manager: Address = {
  service: LOGIND,
  path: '/org/freedesktop/login1',
  name: `${LOGIND}.Manager`,
};

export const powerMonitor = Object.assign(new EventEmitter(), {
  /** In seconds. */
  getSystemIdleTime: () => Math.floor(idleTime() / 1000),
});

const tell = (event: string) => powerMonitor.emit(event, {});

const listen = async () => {
  const bus = await systemBus();
  if (!bus) return;
  bus.on(manager, 'PrepareForSleep', (begins) => tell(begins ? 'suspend' : 'resume'));
  bus.on(manager, 'PrepareForShutdown', (begins) => begins && tell('shutdown'));
  const [path] = await bus.call(manager, 'GetSessionByPID', 'u', [process.pid]);
  const session = { service: LOGIND, path: String(path), name: 'org.freedesktop.DBus.Properties' };
  bus.on(session, 'PropertiesChanged', (_name, changes) => {
    for (const [property, [, [locked]]] of changes as [string, [unknown, [unknown]]][]) {
      if (property === 'LockedHint') tell(locked ? 'lock-screen' : 'unlock-screen');
    }
  });
};

// Only once somebody listens: a machine without this service costs nothing then.
powerMonitor.once('newListener', () => {
  listen().catch((error: Error) => console.warn('[desktop] no news about locked screens:', error.message));
});
