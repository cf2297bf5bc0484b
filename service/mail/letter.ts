import { escapeHtml } from '#shared/text.ts';

export interface Letter {
  to: string;
  /** What kind of mail the log calls it. */
  type: string;
  subject: string;
  /** Paragraphs of plain text. */
  text: readonly string[];
  link?: { label: string; address: string };
  /** Below the link, in small print. */
  note?: string;
}

/** What users wrote goes to people who never asked for it: short, in one line, and without a link of its own. */
export const quotedName = (name: string): string => {
  const line = name
    .replace(/\s+/g, ' ')
    .replace(/[/:@]|\.(?=\S)/g, ' ')
    .trim();
  return line.length > 80 ? `${line.slice(0, 80)}…` : line;
};

export const textLetter = ({ text, link, note }: Letter): string =>
  [...text, ...(link ? [`${link.label}:\n${link.address}`] : []), ...(note ? [note] : [])].join('\n\n');

export const htmlLetter = ({ text, link, note }: Letter): string => {
  const button = link
    ? `<p style="margin:28px 0"><a href="${escapeHtml(link.address)}" style="background:#2488b0;color:#fff;
       padding:12px 20px;border-radius:8px;text-decoration:none;font-weight:600">${escapeHtml(link.label)}</a></p>`
    : '';
  return `<div style="font:16px/1.5 system-ui,sans-serif;max-width:34em;color:#1d2330">
    ${text.map((paragraph) => `<p>${escapeHtml(paragraph)}</p>`).join('')}${button}
    ${note ? `<p style="font-size:13px;color:#5c6475">${escapeHtml(note)}</p>` : ''}</div>`;
};
