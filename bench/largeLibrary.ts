// A library that grew for five years: most texts are short, some hold a hundred thousand letters, some 30 pictures.
import { crc32, deflateSync } from 'node:zlib';
import type { Service } from '#service/service.ts';
import { createSnippet } from '#service/snippets/saveSnippet.ts';
import { snippetFields } from '#service/snippets/snippetFields.ts';
import { snippetWriter } from './snippets.ts';

const PICTURES = 30;

const pngPart = (type: string, data: Buffer): Buffer => {
  const part = Buffer.concat([Buffer.alloc(4), Buffer.from(type), data, Buffer.alloc(4)]);
  part.writeUInt32BE(data.length);
  part.writeUInt32BE(crc32(part.subarray(4, -4)), part.length - 4);
  return part;
};

/** A square of noise, which no compression makes smaller. */
const picture = (random: () => number, side: number): string => {
  const pixels = Buffer.alloc(side * (1 + 3 * side));
  for (let at = 0; at < pixels.length; at += 1) {
    pixels[at] = at % (1 + 3 * side) === 0 ? 0 : Math.floor(random() * 256);
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(side, 0);
  head.writeUInt32BE(side, 4);
  head.set([8, 2], 8);
  const parts = [
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    pngPart('IHDR', head),
    pngPart('IDAT', deflateSync(pixels)),
    pngPart('IEND', Buffer.alloc(0)),
  ];
  return `<p><img src="data:image/png;base64,${Buffer.concat(parts).toString('base64')}"></p>`;
};

export const withPictures = (seed: number, side: number): string => {
  const { random, text } = snippetWriter(seed);
  return Array.from({ length: PICTURES }, () => `<p>${text(60)}</p>${picture(random, side)}`).join('');
};

export const longTable = (seed: number, rows: number): string => {
  const { text } = snippetWriter(seed);
  const row = () => `<tr>${Array.from({ length: 4 }, () => `<td><p>${text(20)}</p></td>`).join('')}</tr>`;
  return `<p>Prices</p><table><tbody>${Array.from({ length: rows }, row).join('')}</tbody></table>`;
};

/** Answers how many megabytes the texts have. The triggers are ";k1", ";k2" and so on. */
export const fillLibrary = (service: Service, accountId: number, size: number): number => {
  const { text } = snippetWriter(size);
  const pictures = withPictures(size, 60);
  let letters = 0;
  service.db.transaction(() => {
    for (let at = 1; at <= size; at += 1) {
      const value = at % 400 === 7 ? text(99_000) : at % 300 === 9 ? pictures : `<p>${text(3000)}</p>`;
      letters += value.length;
      const row = { name: `Answer ${at}`, key: `k${at}`, prefix: ';', type: 'text', value };
      createSnippet(service, accountId, snippetFields.parse(row));
    }
  });
  return letters / 1e6;
};
