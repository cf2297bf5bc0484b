/** In which word processors begin a document. */
const USUAL_SIZE = /^1[0-2](?:\.5)?pt$/;

/** Only the font of these is the one that a paragraph begins with. */
const EUROPEAN = /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}]/u;

/**
 * LibreOffice names font and size of each Asian, Arabic or Hebrew text, also where nobody chose them: those in which most of
 * such a language is set are the document's own.
 */
export const dropDocumentFonts = (body: HTMLElement) => {
  const drop = (
    selector: string,
    nameOf: (font: HTMLElement) => string,
    clear: (font: HTMLElement) => void,
  ) => {
    const texts = [...body.querySelectorAll<HTMLElement>(`${selector} span[lang]`)]
      .filter(({ textContent }) => !EUROPEAN.test(textContent))
      .map((text) => {
        const font = text.closest<HTMLElement>(selector)!;
        return { font, name: nameOf(font), language: text.lang, length: text.textContent.length };
      });
    for (const inOne of Map.groupBy(texts, ({ language }) => language).values()) {
      const lengths = new Map<string, number>();
      for (const { name, length } of inOne) lengths.set(name, (lengths.get(name) ?? 0) + length);
      const [own] = [...lengths].sort(([, one], [, other]) => other - one)[0]!;
      for (const { font, name } of inOne) if (name === own) clear(font);
    }
  };
  drop(
    'font[face]',
    (font) => font.getAttribute('face')!,
    (font) => font.removeAttribute('face'),
  );
  drop(
    'font[size]',
    (font) => font.style.fontSize,
    (font) => {
      if (!USUAL_SIZE.test(font.style.fontSize)) return;
      font.removeAttribute('size');
      font.style.fontSize = '';
    },
  );
};
