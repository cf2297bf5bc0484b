import { expect, test } from 'vitest';
import { createAppConfig } from './appConfig.ts';

test.each([
  ['https://api.example.com', 'wss://api.example.com/whisper/'],
  ['https://api.example.com/', 'wss://api.example.com/whisper/'],
  ['http://127.0.0.1:4100', 'ws://127.0.0.1:4100/whisper'],
  ['http://127.0.0.1:4100/', 'ws://127.0.0.1:4100//whisper'],
])('speech for %s is at %s', (server, speech) => {
  expect(createAppConfig(server, '', '', '').whisper.wsUrl).toBe(speech);
});

test('a terminal key holds letters, digits and marks of every script', () => {
  const { terminalKeyRegex } = createAppConfig('', '', '', '');
  expect('naïve नमस्ते-1_a!'.replace(terminalKeyRegex, '')).toBe('naïveनमस्ते1_a');
});
