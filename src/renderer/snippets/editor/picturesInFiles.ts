/** Word processors copy pictures as files, which no page can read: the main process brings them. */
import type { EditorView } from '@tiptap/pm/view';
import { ask } from '#renderer/foundation/bridge.ts';

/** An invisible picture, told apart by what follows. */
const BLANK = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==#';

let count = 0;

/** Keeps the place of each picture in a file. Answers the addresses by what stands there instead. */
export const keepPlaces = (body: HTMLElement): Map<string, string> => {
  const places = new Map<string, string>();
  for (const picture of body.querySelectorAll<HTMLImageElement>('img[src^="file:" i]')) {
    count += 1;
    places.set(BLANK + count, picture.src);
    picture.src = BLANK + count;
  }
  return places;
};

/** Answers whether all of them could be had. */
export const fillPlaces = async (view: EditorView, places: Map<string, string>): Promise<boolean> => {
  const found = await ask('readCopiedPictures', [...places.values()], []);
  if (view.isDestroyed) return true;
  const pictures = new Map([...places.keys()].map((place, index) => [place, found[index]]));
  const { doc, tr } = view.state;
  doc.descendants((node, position) => {
    if (!pictures.has(node.attrs.src)) return;
    const src = pictures.get(node.attrs.src);
    const at = tr.mapping.map(position);
    if (src) tr.setNodeAttribute(at, 'src', src);
    else tr.delete(at, at + node.nodeSize);
  });
  // Whoever takes the paste back takes back all of it.
  if (tr.docChanged) view.dispatch(tr.setMeta('addToHistory', false));
  return [...pictures.values()].every(Boolean);
};
