import { expect, test, vi } from 'vitest';
import { pictureFile } from './pictureFile.ts';

vi.mock('./folders.ts', () => ({ getPath: () => '/dev/full' }));

test('a notice does without its picture where that can’t be written, as on a full disk', () => {
  expect(pictureFile('data:image/png;base64,AAAA')).toBe('');
});
