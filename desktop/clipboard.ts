import type { Clipboard, ClipboardItem as ElectronClipboardItem } from 'electron';
import { type ClipContent, TEXT } from './x11/clipFormats.ts';
import { readSelection, readSelectionTypes } from './x11/readSelection.ts';
import { type SelectionOwner, selectionOwner } from './x11/selectionOwner.ts';
import { xDisplay } from './x11/xDisplay.ts';

type Part = ConstructorParameters<typeof ElectronClipboardItem>[0][string];

const toBuffer = async (part: Part): Promise<Buffer> => {
  const value = await part;
  if (typeof value === 'string') return Buffer.from(value);
  if (value instanceof Blob) return Buffer.from(await value.arrayBuffer());
  throw new TypeError('The clipboard takes texts and blobs');
};

export class ClipboardItem {
  readonly #parts: Map<string, Part | (() => Promise<Blob>)>;

  constructor(items: Record<string, Part | (() => Promise<Blob>)>) {
    this.#parts = new Map(Object.entries(items));
  }

  get types() {
    return [...this.#parts.keys()];
  }

  async getType(type: string): Promise<Blob> {
    const part = this.#parts.get(type);
    if (part === undefined) throw new DOMException(`The clipboard holds no ${type}`, 'NotFoundError');
    if (typeof part === 'function') return part();
    return new Blob([new Uint8Array(await toBuffer(part))], { type });
  }
}

const clipboardOf = (selection: string) => {
  let owner: Promise<SelectionOwner> | undefined;
  const held = () => {
    owner ??= xDisplay().then((display) => selectionOwner(display, selection));
    return owner;
  };

  const write = async (content: ClipContent) => (await held()).offer(content);

  const read = async (type: string, ours: ClipContent | undefined) =>
    ours ? ours.get(type) : readSelection(await xDisplay(), selection, type);

  const types = async (ours: ClipContent | undefined) =>
    ours ? [...ours.keys()] : readSelectionTypes(await xDisplay(), selection);

  return {
    clear: () => void write(new Map()),
    has: async (type: string) => (await types(await (await held()).content())).includes(type),
    async read() {
      const ours = await (await held()).content();
      const entries = (await types(ours)).map((type) => {
        const load = async () => {
          const data = await read(type, ours);
          if (!data) throw new DOMException(`The clipboard no longer holds ${type}`, 'NotFoundError');
          return new Blob([new Uint8Array(data)], { type });
        };
        return [type, load] as const;
      });
      return entries.length > 0 ? [new ClipboardItem(Object.fromEntries(entries))] : [];
    },
    async readText() {
      const ours = await (await held()).content();
      // Some applications answer a question for text with the bytes of their picture.
      if (!(await types(ours)).includes(TEXT)) return '';
      return (await read(TEXT, ours))?.toString('utf8') ?? '';
    },
    async write(items: ClipboardItem[]) {
      const parts = items.flatMap((item) => item.types.map((type) => ({ item, type })));
      const contents = await Promise.all(
        parts.map(async ({ item, type }) => {
          const data = await (await item.getType(type)).arrayBuffer();
          return [type, Buffer.from(data)] as const;
        }),
      );
      await write(new Map(contents));
    },
    writeText: (text: string) => write(new Map([[TEXT, Buffer.from(text)]])),
    /** Before the first expansion, which must not wait for it. */
    prepare: async () => void (await held()),
    /** Lets a clipboard manager keep what we hold; called before the program ends. */
    handOver: async () => (await owner)?.handOver(),
  };
};

export const clipboard = {
  ...clipboardOf('CLIPBOARD'),
  selection: clipboardOf('PRIMARY'),
} satisfies Omit<Clipboard, 'selection' | 'read' | 'write'> & { selection: unknown };
