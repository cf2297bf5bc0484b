/** The words that the lessons teach with, in every script and language, and the texts that take their place. */
import type { InputLanguageCategory } from '../records.ts';

export interface DemoSpec {
  /** What is typed, without a prefix. */
  key: string;
  value: string;
  name?: string;
}

/** A saved text that is offered to whoever writes its first words. */
export interface RecallDemo {
  phrase: string;
  value: string;
  name: string;
}

export const LATIN_DEMO: DemoSpec = {
  key: 'hello',
  value: 'Thanks for reaching out! I’ll get back to you within the hour.',
};
export const ARABIC_DEMO: DemoSpec = {
  key: 'سلام',
  value: 'مرحبًا! لقد وسّعت للتو أول اختصار لك مع Tandrivel Raradi.',
};
export const HEBREW_DEMO: DemoSpec = { key: 'הלו', value: 'הטקסט הזה נוצר והחליף את המילה שהקלדת.' };
export const CYRILLIC_DEMO: DemoSpec = { key: 'вода', value: 'Этот готовый текст заменил ваше сокращение.' };
export const DEVANAGARI_DEMO: DemoSpec = { key: 'कलम', value: 'इस तैयार पाठ ने आपके शब्द की जगह ले ली।' };
export const GURMUKHI_DEMO: DemoSpec = { key: 'ਕਲਮ', value: 'ਇਸ ਤਿਆਰ ਲਿਖਤ ਨੇ ਤੁਹਾਡੇ ਸ਼ਬਦ ਦੀ ਥਾਂ ਲੈ ਲਈ।' };
export const GREEK_DEMO: DemoSpec = {
  key: 'γεια',
  value: 'Αυτό το έτοιμο κείμενο αντικατέστησε τη συντομογραφία σας.',
};
export const TAMIL_DEMO: DemoSpec = { key: 'பல', value: 'இந்த உரை உங்கள் சொல்லுக்குப் பதிலாக வந்தது.' };
export const THAI_DEMO: DemoSpec = { key: 'นก', value: 'ข้อความสำเร็จรูปนี้มาแทนที่คำที่คุณพิมพ์' };
export const MYANMAR_DEMO: DemoSpec = { key: 'လာ', value: 'ဤအသင့်စာသားသည် သင်ရိုက်သော စကားလုံးကို အစားထိုးလိုက်သည်။' };
export const KHMER_DEMO: DemoSpec = { key: 'មក', value: 'អត្ថបទនេះបានជំនួសពាក្យដែលអ្នកបានវាយ។' };
export const LAO_DEMO: DemoSpec = { key: 'ນອນ', value: 'ຂໍ້ຄວາມນີ້ໄດ້ແທນຄຳທີ່ທ່ານພິມ.' };
export const GEORGIAN_DEMO: DemoSpec = { key: 'და', value: 'ამ მზა ტექსტმა თქვენი სიტყვა ჩაანაცვლა.' };
export const ARMENIAN_DEMO: DemoSpec = { key: 'տուն', value: 'Այս պատրաստի տեքստը փոխարինեց ձեր բառը։' };
export const ETHIOPIC_DEMO: DemoSpec = { key: 'ሰላም', value: 'ይህ የተዘጋጀ ጽሑፍ የጻፉትን ቃል ተክቷል።' };
export const TIBETAN_DEMO: DemoSpec = { key: 'ལམ', value: 'ཡིག་ཆ་འདིས་ཁྱེད་ཀྱི་ཚིག་གི་ཚབ་བྱས་སོང་།' };

const CHINESE_VALUE = '您好！感谢您的来信，请问有什么可以帮您？';
const JAPANESE_VALUE = 'こんにちは！ご連絡ありがとうございます。どのようなご用件でしょうか？';
const KOREAN_VALUE = '안녕하세요! 연락 주셔서 감사합니다. 무엇을 도와드릴까요?';

export const CJK_ZH_DEMO: DemoSpec = { key: '你好', value: CHINESE_VALUE };
export const CJK_JA_DEMO: DemoSpec = { key: 'こんにちは', value: JAPANESE_VALUE };
export const CJK_KO_DEMO: DemoSpec = { key: '안녕하세요', value: KOREAN_VALUE };

export const SCRIPT_DEMOS: ReadonlyMap<InputLanguageCategory, DemoSpec> = new Map([
  ['arabic', ARABIC_DEMO],
  ['hebrew', HEBREW_DEMO],
  ['cyrillic', CYRILLIC_DEMO],
  ['devanagari', DEVANAGARI_DEMO],
  ['gurmukhi', GURMUKHI_DEMO],
  ['greek', GREEK_DEMO],
  ['tamil', TAMIL_DEMO],
  ['thai', THAI_DEMO],
  ['myanmar', MYANMAR_DEMO],
  ['khmer', KHMER_DEMO],
  ['lao', LAO_DEMO],
  ['georgian', GEORGIAN_DEMO],
  ['armenian', ARMENIAN_DEMO],
  ['ethiopic', ETHIOPIC_DEMO],
  ['tibetan', TIBETAN_DEMO],
]);

/** By the language of the program; `native` is the same in the language's own script. */
export const LANGUAGE_DEMOS: ReadonlyMap<string, DemoSpec & { native?: DemoSpec }> = new Map<
  string,
  DemoSpec & { native?: DemoSpec }
>([
  ['en', LATIN_DEMO],
  ['ro', { key: 'salut', value: 'Salut! Mulțumesc pentru mesaj. Cu ce te pot ajuta?' }],
  ['fr', { key: 'bjr', value: 'Bonjour ! Merci pour votre message. Comment puis-je vous aider ?' }],
  ['de', { key: 'moin', value: 'Hallo! Danke für Ihre Nachricht. Wie kann ich Ihnen helfen?' }],
  ['es', { key: 'hola', value: '¡Hola! Gracias por tu mensaje. ¿En qué puedo ayudarte?' }],
  ['it', { key: 'ciao', value: 'Ciao! Grazie per il messaggio. Come posso aiutarti?' }],
  ['pt', { key: 'oi', value: 'Oi! Agradeço a mensagem. Como posso ajudar?' }],
  [
    'ru',
    { key: 'privet', value: 'Здравствуйте! Спасибо за сообщение. Чем могу помочь?', native: CYRILLIC_DEMO },
  ],
  [
    'hi',
    {
      key: 'namaste',
      value: 'नमस्ते! आपके संदेश के लिए धन्यवाद। मैं आपकी क्या मदद करूँ?',
      native: DEVANAGARI_DEMO,
    },
  ],
  ['zh', { key: 'nihao', value: CHINESE_VALUE, native: CJK_ZH_DEMO }],
  ['ja', { key: 'konnichiwa', value: JAPANESE_VALUE, native: CJK_JA_DEMO }],
  ['ko', { key: 'annyeong', value: KOREAN_VALUE, native: { key: '안녕', value: KOREAN_VALUE } }],
]);

/** Scripts that have no category of their own, by their first and last character. */
export const BLOCK_DEMOS: readonly { from: number; to: number; demo: DemoSpec }[] = [
  { from: 0x0980, to: 0x09ff, demo: { key: 'কলম', value: 'এই তৈরি লেখাটি আপনার শব্দের জায়গা নিয়েছে।' } },
  { from: 0x0a80, to: 0x0aff, demo: { key: 'કલમ', value: 'આ તૈયાર લખાણે તમારા શબ્દની જગ્યા લીધી.' } },
  { from: 0x0b00, to: 0x0b7f, demo: { key: 'କଲମ', value: 'ଏହି ପ୍ରସ୍ତୁତ ଲେଖା ଆପଣଙ୍କ ଶବ୍ଦର ସ୍ଥାନ ନେଇଛି।' } },
  { from: 0x0c00, to: 0x0c7f, demo: { key: 'కల', value: 'ఈ సిద్ధమైన వచనం మీ పదం స్థానంలో వచ్చింది.' } },
  { from: 0x0c80, to: 0x0cff, demo: { key: 'ಮನ', value: 'ಈ ಸಿದ್ಧ ಪಠ್ಯವು ನಿಮ್ಮ ಪದದ ಜಾಗಕ್ಕೆ ಬಂದಿದೆ.' } },
  { from: 0x0d00, to: 0x0d7f, demo: { key: 'കല', value: 'ഈ തയ്യാറായ വാചകം നിങ്ങളുടെ വാക്കിന് പകരം വന്നു.' } },
  { from: 0x0d80, to: 0x0dff, demo: { key: 'ගම', value: 'මෙම සූදානම් පෙළ ඔබේ වචනය ප්‍රතිස්ථාපනය කළේය.' } },
];

const recall = (phrase: string, value: string, name: string): RecallDemo => ({ phrase, value, name });

/** The saved texts by language, then by script. */
export const RECALL_DEMOS: ReadonlyMap<string, RecallDemo> = new Map([
  ['en', recall('on my way', 'On my way! I’ll be there in 10 minutes.', 'On My Way')],
  ['ro', recall('sunt pe d', 'Sunt pe drum! Ajung în 10 minute.', 'Sunt pe drum')],
  ['de', recall('bin gleic', 'Bin gleich da! Ich bin in 10 Minuten bei dir.', 'Bin gleich da')],
  ['fr', recall('je suis e', 'Je suis en route ! J’arrive dans 10 minutes.', 'Je suis en route')],
  ['es', recall('voy de ca', '¡Voy de camino! Llego en 10 minutos.', 'Voy de camino')],
  ['it', recall('sono per s', 'Sono per strada! Arrivo tra 10 minuti.', 'Sono per strada')],
  ['pt', recall('estou a c', 'Estou a caminho! Chego em 10 minutos.', 'Estou a caminho')],
  ['cyrillic', recall('скоро буд', 'Скоро буду! Приеду через 10 минут.', 'Скоро буду')],
  ['arabic', recall('انا في ال', 'أنا في الطريق! سأصل خلال 10 دقائق.', 'أنا في الطريق')],
  ['hebrew', recall('אני בדרך א', 'אני בדרך אליך! אגיע בעוד 10 דקות.', 'אני בדרך אליך')],
  ['greek', recall('ειμαι στο', 'Είμαι στον δρόμο! Φτάνω σε 10 λεπτά.', 'Είμαι στον δρόμο')],
]);
