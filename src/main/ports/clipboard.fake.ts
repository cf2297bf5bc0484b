import type { ClipboardContent, ClipboardPort } from './clipboard.ts';

const EMPTY: ClipboardContent = { text: '', html: '', rtf: '', image: null };

export interface FakeClipboard extends ClipboardPort {
  /** What is on it now; set it to play another application that copies. */
  content: ClipboardContent;
  primaryText: string;
  /** Everything that was written, in order. */
  writes: Partial<ClipboardContent>[];
  failReads: boolean;
  failWrites: boolean;
}

export const fakeClipboard = (
  start: Partial<ClipboardContent> = {},
  { primary = true } = {},
): FakeClipboard => {
  const check = (fails: boolean) => {
    if (fails) throw new Error('the clipboard is busy');
  };
  const fake: FakeClipboard = {
    content: { ...EMPTY, ...start },
    primaryText: '',
    writes: [],
    failReads: false,
    failWrites: false,
    async readText() {
      check(fake.failReads);
      return fake.content.text;
    },
    async readRich() {
      const { text: _text, ...rich } = fake.failReads ? EMPTY : fake.content;
      return rich;
    },
    async write(content, how) {
      check(fake.failWrites);
      fake.writes.push(content);
      fake.content = { ...EMPTY, ...content, ...(how === 'inPassing' && { isSecret: true }) };
    },
    primary: primary
      ? {
          async readText() {
            check(fake.failReads);
            return fake.primaryText;
          },
          async writeText(text) {
            check(fake.failWrites);
            fake.primaryText = text;
          },
          clear() {
            fake.primaryText = '';
          },
        }
      : null,
  };
  return fake;
};
