/** Applications that many people type in, each null where it isn't installed. */
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { pause } from '#shared/pause.ts';
import type { Display } from './display.ts';
import { openFileEditor, openWindow, type Target } from './targets.ts';

type Open = (display: Display) => Promise<Target | null>;

const where =
  (program: string, open: (display: Display) => Promise<Target>): Open =>
  async (display) => {
    const isInstalled = await display.tool('which', program).then(
      () => true,
      () => false,
    );
    return isInstalled ? open(display) : null;
  };

/** What is typed right behind arrows and shortcuts may overtake them there. */
const SETTLES_MS = 300;
const unhurried = async (target: Target): Promise<Target> => {
  const focus = async () => {
    await target.focus();
    await pause(SETTLES_MS);
  };
  // The first keys take longest.
  await focus();
  await target.text();
  return { ...target, focus };
};

const setting = (path: string, name: string, value: string) =>
  `<item oor:path="/org.openoffice.Office.Common/${path}"><prop oor:name="${name}" oor:op="fuse"><value>${value}</value></prop></item>`;

const office = (kind: string) => ({
  command: ['soffice', '-env:UserInstallation=file://HOME/office', '--norestore', '--nologo', kind] as const,
  async prepare(folder: string) {
    const settings = join(folder, 'office', 'user');
    await mkdir(settings, { recursive: true });
    await writeFile(
      join(settings, 'registrymodifications.xcu'),
      `<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">
${setting('Save/Document', 'WarnAlienFormat', 'false')}
${setting('Misc', 'ShowTipOfTheDay', 'false')}
${setting('AutoCorrect', 'CapitalAtStartSentence', 'false')}
</oor:items>`,
    );
  },
});

/** The cell in the middle; all of them where another one has changed. */
const middleCell = (saved: string) => {
  const cell = /^"a1","b1","c1"\n"a2",(?:"((?:[^"]|"")*)")?,"c2"\n"a3","b3","c3"\n$/.exec(saved);
  return cell ? (cell[1] ?? '').replaceAll('""', '"') : saved;
};

const PAGE = `<!doctype html><meta charset="utf-8"><title>typed-in-firefox</title>
<textarea autofocus style="position: fixed; inset: 0" oninput="fetch('/', { method: 'POST', body: value })"></textarea>`;

/** It shows a page that fills the window, and sends what is typed in there. */
const openFirefox = async (display: Display): Promise<Target> => {
  let typed = '';
  const server = createServer((request, response) => {
    if (request.method === 'POST') void text(request).then((value) => (typed = value));
    response.setHeader('content-type', 'text/html').end(request.method === 'POST' ? '' : PAGE);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const window = await openWindow(display, 'typed-in-firefox', {
    command: ['firefox', '--new-instance', '--profile', 'HOME', address],
  });
  return {
    bringToFront: window.bringToFront,
    async focus() {
      await window.bringToFront();
      const [, width, height] =
        /(\d+)x(\d+)/.exec(await display.tool('xdotool', 'getwindowgeometry', window.id)) ?? [];
      const middle = [width, height].map((size) => String(Number(size) / 2));
      await display.tool('xdotool', 'mousemove', '--window', window.id, ...middle, 'click', '1');
      await display.tool('xdotool', 'key', '--delay', '20', 'ctrl+a', 'Delete');
    },
    text: async () => typed,
    async stop() {
      await window.stop();
      server.close();
    },
  };
};

export const installedTargets: Record<string, Open> = {
  gedit: where('gedit', (display) =>
    openFileEditor(display, {
      command: ['gedit', '--standalone'],
      env: { GSETTINGS_BACKEND: 'memory', NO_AT_BRIDGE: '1' },
    }),
  ),
  firefox: where('firefox', openFirefox),
  kate: where('kate', (display) => openFileEditor(display, { command: ['kate', '--new', '--block'] })),
  texstudio: where('texstudio', (display) =>
    openFileEditor(display, {
      command: ['texstudio', '--start-always', '--no-session'],
      ending: 'tex',
      async prepare(folder) {
        const settings = join(folder, '.config', 'texstudio');
        await mkdir(settings, { recursive: true });
        await writeFile(
          join(settings, 'texstudio.ini'),
          '[texmaker]\nStartup\\CheckLatexConfiguration=false\n',
        );
      },
    }),
  ),
  writer: where('soffice', async (display) =>
    unhurried(
      await openFileEditor(display, {
        ...office('--writer'),
        // A mark tells that the file is Unicode, and a blank that ends a pasted text is one that doesn't break.
        read: (saved) => saved.replace(/^\ufeff/, '').replaceAll('\u00a0', ' '),
      }),
    ),
  ),
  calc: where('soffice', async (display) =>
    unhurried(
      await openFileEditor(display, {
        ...office('--infilter=Text - txt - csv (StarCalc):44,34,76,1'),
        ending: 'csv',
        content: 'a1,b1,c1\na2,,c2\na3,b3,c3\n',
        clears: ['Escape', 'ctrl+Home', 'Right', 'Down', 'Delete'],
        finishes: ['Return'],
        read: middleCell,
      }),
    ),
  ),
};
