import { execFile } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { inputAccessRequests } from './inputAccessRequests.ts';
import { interpretPkexecExit, runInputSetup } from './inputSetup.ts';
import { polkitAgentLikely } from './polkitAgent.ts';
import { terminalGrantCommand } from './setupCommand.ts';

const SCRIPT = join(import.meta.dirname, '..', '..', '..', 'assets', 'linux', 'tandrivel-input-setup.sh');
const run = promisify(execFile);

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'input-setup-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const program = (name: string, script: string) => {
  const path = join(folder, name);
  writeFileSync(path, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  return path;
};

describe('the question for the password', () => {
  const refusal = 'sh: 0: cannot open /tmp/x/setup.sh: Permission denied';
  it.each([
    ['exit 0', { ok: true, declined: false, code: 0 }],
    ['exit 126', { ok: false, declined: true, code: 126 }],
    [`echo "${refusal}" >&2; exit 126`, { declined: false, unreadable: true, stderr: refusal }],
    ['exit 127', { ok: false, declined: false, code: 127 }],
    ['echo "no  group for $5" >&2; exit 70', { code: 70, unreadable: false, stderr: 'no group for <user>' }],
    ['kill -9 $$', { ok: false, declined: false, code: null }],
  ])('understands %s', async (script, outcome) => {
    expect(await runInputSetup('/x/setup.sh', 'alice', program('pkexec', script))).toMatchObject(outcome);
  });

  it('hands over the text, which nobody can change meanwhile', async () => {
    const prompt = program('pkexec', 'exec "$@"');
    expect(await runInputSetup('[ "$1" = "al ice" ] && exit 3', 'al ice', prompt)).toMatchObject({ code: 3 });
  });

  it('says so when there is none', async () => {
    expect(await runInputSetup('x', 'alice', join(folder, 'none'))).toMatchObject({ code: 'spawn_error' });
  });

  it('hides the name of the user, and only that', () => {
    const text = "alice's file /home/alice/x, malice";
    expect(interpretPkexecExit(1, text, 'alice').stderr).toBe("<user>'s file /home/<user>/x, malice");
  });
});

describe('the command for a terminal', () => {
  it('brings the script and the name as they are', async () => {
    const name = `a "b" $HOME \`id\` \\ 'c'`;
    program('sudo', 'exec "$@"');
    program('su', 'exec sh "$@"');
    const env = { ...process.env, PATH: `${folder}:${process.env.PATH}` };
    for (const sudoAvailable of [true, false]) {
      const command = terminalGrantCommand(`printf '%s' "$1"\necho "'"`, name, { sudoAvailable });
      expect((await run('sh', ['-c', command], { env })).stdout).toBe(`${name}'\n`);
    }
  });

  it.each([
    ['ubuntu:GNOME', undefined, true],
    ['sway', ['bash'], false],
    ['sway', ['polkit-gnome-au'], true],
    ['sway', ['cinnamon-sessio'], false],
    ['other', ['bash'], null],
    ['sway', undefined, null],
  ])('is the only way in %s with %j: %s', (desktop, processes, likely) => {
    expect(polkitAgentLikely({ desktop, processes })).toBe(likely);
  });
});

it.each([
  ['x11', false],
  ['keyboard_denied', true],
] as const)('looks for what a setup takes only where one may be needed: %s', (state, looks) => {
  const shipped = join(folder, 'shipped.sh');
  writeFileSync(shipped, '# why\n\nexit 0\n');
  const { getInputAccessStatus } = inputAccessRequests({
    platform: 'linux',
    access: {
      check: () => ({ evdev: false, uinput: false, state: { state, ok: false, needed: looks } }),
      summary: () => null,
    } as never,
    backend: {} as never,
    isWayland: looks,
    ozonePlatform: () => '',
    script: shipped,
  });
  const { command } = getInputAccessStatus();
  expect(command?.includes('exit 0')).toBe(looks);
});

describe('the setup script', () => {
  /** On a machine of its own: its folders lie in the test's, and what changes the system only says so. */
  const setUp = async (user: string, tools: Record<string, string> = {}) => {
    const root = join(folder, 'root');
    for (const path of ['etc', 'dev/input']) mkdirSync(join(root, path), { recursive: true });
    for (const path of ['etc/group', 'dev/uinput', 'dev/input/event0', 'dev/input/event1']) {
      writeFileSync(join(root, path), '');
    }
    const log = join(folder, 'log');
    const say = (name: string) => `echo "${name} $*" >> '${log}'`;
    const all = {
      id: 'case $2 in alice) echo 1000;; "") echo 0;; *) exit 1;; esac',
      udevadm: `case $* in *event0*) echo ID_INPUT_KEYBOARD=1;; info*) echo ID_INPUT_JOYSTICK=1;; *) ${say('udevadm')};; esac`,
      ...Object.fromEntries(
        ['groupadd', 'usermod', 'chgrp', 'chmod', 'setfacl', 'modprobe'].map((name) => [name, say(name)]),
      ),
      ...tools,
    };
    for (const [name, script] of Object.entries(all)) program(name, script);
    const script = join(folder, 'setup.sh');
    writeFileSync(script, readFileSync(SCRIPT, 'utf8').replaceAll(/\/(?=(etc|dev\/u?input)\b)/g, `${root}/`));
    const env = { PATH: `${folder}:${process.env.PATH}` };
    const { code, stderr } = await run('sh', [script, user], { env }).then(
      ({ stderr }) => ({ code: 0, stderr }),
      (error) => error,
    );
    const done = existsSync(log) ? readFileSync(log, 'utf8').replaceAll(`${root}/`, '/') : '';
    return { code, stderr, done, root };
  };

  it('opens keyboards and the device to type through, and nothing else', async () => {
    const { code, done, root } = await setUp('alice');
    expect(code).toBe(0);
    expect(done).toContain('usermod -a -G input alice\n');
    expect(done).toContain('setfacl -m u:alice:rw /dev/uinput\nsetfacl -m u:alice:r /dev/input/event0\n');
    expect(done).not.toContain('event1');
    expect(readFileSync(join(root, 'etc/udev/rules.d/70-tandrivel-input.rules'), 'utf8')).toContain('uinput');
  });

  it.each([
    ['nobody-here', {}, 67],
    ['--help', {}, 64],
    ['', {}, 64],
    ['alice', { id: 'echo 1000' }, 77],
    ['alice', { usermod: 'exit 1' }, 70],
  ])('fails for %j with %j', async (user, tools, code) => {
    expect(await setUp(user, tools)).toMatchObject({ code });
  });
});
