/** What the program calls the columns of its own lists, in each of its languages: people write tables after them. */
const WORDS = {
  trigger:
    'kürzel abréviation abreviatura abbreviazione abreviação abreviere сокращение 缩写 略語 준말 संक्षिप्तरूप',
  name: 'nom nombre nome nume название 名称 名前 이름 नाम',
  description:
    'beschreibung bezeichnung descripción descrizione descrição descriere описание 说明 説明 설명 विवरण',
  content: 'inhalt contenu contenido contenuto conteúdo conținut содержимое 内容 내용 कॉन्टेंट',
  // Beside a content it is something else.
  snippet: 'textbaustein texte texto testo текст 文本 テキスト 텍스트 पाठ',
};

const englishWords = new Map(
  Object.entries(WORDS).flatMap(([english, words]) => words.split(' ').map((word) => [word, english])),
);

/** A heading as an English table has it; others stay as they are. */
export const englishHeading = (heading: string): string => {
  const plain = heading.trim();
  return englishWords.get(plain.normalize('NFC').toLowerCase().replace(/\s/g, '')) ?? plain;
};
