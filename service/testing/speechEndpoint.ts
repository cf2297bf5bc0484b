import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { WrittenSettings } from '../outside/outsideSettings.ts';

export interface HeardRecording {
  wav: Buffer;
  /** The other fields of the form. */
  fields: Record<string, string>;
}
/** A number is the status of a refusal. */
type Hear = (recording: HeardRecording) => string | number | Promise<string | number>;

export interface SpeechEndpoint {
  outside: WrittenSettings;
  requests: HeardRecording[];
  /** May be changed at any time. */
  hear: Hear;
  stop(): Promise<void>;
}

const KEY = 'test-key';

/** Stands in for a recogniser's address: the same form over HTTP. What it hears is up to the test. */
export const startSpeechEndpoint = async (hear: Hear): Promise<SpeechEndpoint> => {
  const server = createServer(async (request, response) => {
    const form = await new Response(request as never, { headers: request.headers as never }).formData();
    const { file, ...fields } = Object.fromEntries(form) as Record<string, string> & { file: File };
    const recording = { wav: Buffer.from(await (file as File).arrayBuffer()), fields };
    endpoint.requests.push(recording);
    const isAllowed =
      request.headers.authorization === `Bearer ${KEY}` &&
      request.url === '/v1/audio/transcriptions' &&
      (file as File).name.endsWith('.wav');
    const heard = isAllowed ? await endpoint.hear(recording) : 401;
    const [status, body] = typeof heard === 'number' ? [heard, { error: {} }] : [200, { text: heard }];
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;
  const endpoint: SpeechEndpoint = {
    outside: { speech: { address, key: KEY, model: 'listener' } },
    requests: [],
    hear,
    stop: async () => {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
  return endpoint;
};

/**
 * Really listens. It puts whatever it hears into one of the given sentences (lower case, no punctuation), so
 * always offer several; silence gives no text.
 */
export const recogniserOf =
  (sentences: readonly string[]): Hear =>
  async ({ wav }) => {
    const cwd = await mkdtemp(join(tmpdir(), 'speech-'));
    try {
      await writeFile(join(cwd, 'said.wav'), wav);
      const grammar = `#JSGF V1.0;\ngrammar said;\npublic <said> = ${sentences.join(' | ')};\n`;
      await writeFile(join(cwd, 'said.gram'), grammar);
      const format = ['-samprate', '24000', '-nfft', '1024'];
      const { stdout } = await promisify(execFile)(
        'pocketsphinx_continuous',
        ['-infile', 'said.wav', ...format, '-jsgf', 'said.gram', '-logfn', '/dev/null'],
        { cwd },
      );
      return stdout.trim().replaceAll('\n', ' ');
    } finally {
      await rm(cwd, { recursive: true });
    }
  };
