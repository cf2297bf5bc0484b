/** What the program offers while another page, or none, is open and the server goes away. */
import { expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import type { Reach } from '../harness/shakyServer.ts';
import { allWork, server, start, startIn, tryAll } from '../harness/unsureServer.ts';

test.each<Reach>(['refused', 'hanging'])(
  'on the page of notices, while the server is suddenly %s',
  async (reach) => {
    const page = await startIn('inline');
    await page.evaluate(() => {
      window.location.hash = '#/notices-and-acknowledgements';
    });
    await page.getByRole('heading', { name: 'Notices And Acknowledgements' }).waitFor();
    await server.be(reach);
    expect(await tryAll('inline')).toEqual(allWork('inline', reach));
  },
  180_000,
);

test.each<Reach>(['refused', 'hanging'])(
  'with the window hidden from the start on, the server is %s',
  async (reach) => {
    await server.be(reach);
    const program = await start('--hidden');
    await program.page('dashboard');
    await pause(1000);
    expect(await tryAll('inline')).toEqual(allWork('inline', reach));
  },
  180_000,
);
