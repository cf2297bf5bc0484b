/** The first snippets of a new account, as people write them in the language in which they sign up. */
interface Words {
  greetingName: string;
  greeting: string;
  addressName: string;
  /** What the editor shows where the address will stand. */
  addressLabel: string;
}

const words = (greetingName: string, greeting: string, addressName: string, addressLabel: string): Words => ({
  greetingName,
  greeting,
  addressName,
  addressLabel,
});

const WORDS: Readonly<Record<string, Words>> = {
  en: words(
    'Greeting',
    'Hello! Thank you for your message. I’ll get back to you soon.',
    'My e-mail address',
    'Your email',
  ),
  ro: words(
    'Salut',
    'Bună! Mulțumesc pentru mesaj. Revin în curând cu un răspuns.',
    'Adresa mea de e-mail',
    'Adresa ta de e-mail',
  ),
  fr: words(
    'Salutation',
    'Bonjour ! Merci pour votre message. Je vous réponds très vite.',
    'Mon adresse e-mail',
    'Votre adresse e-mail',
  ),
  de: words(
    'Begrüßung',
    'Hallo! Vielen Dank für die Nachricht. Ich melde mich bald.',
    'Meine E-Mail-Adresse',
    'Deine E-Mail-Adresse',
  ),
  es: words('Saludo', '¡Hola! Gracias por tu mensaje. Te respondo pronto.', 'Mi correo', 'Tu correo'),
  it: words('Saluto', 'Ciao! Grazie per il messaggio. Ti rispondo presto.', 'La mia email', 'La tua email'),
  zh: words('问候', '你好！感谢你的来信，我会尽快回复。', '我的邮箱', '你的邮箱'),
  ja: words(
    'あいさつ',
    'こんにちは。メッセージありがとうございます。後ほどお返事いたします。',
    '自分のメールアドレス',
    'メールアドレス',
  ),
  ko: words('인사말', '안녕하세요! 메시지 감사합니다. 곧 답장드리겠습니다.', '내 이메일 주소', '내 이메일'),
  hi: words('अभिवादन', 'नमस्ते! आपके संदेश के लिए धन्यवाद। जल्द ही जवाब मिलेगा।', 'मेरा ईमेल पता', 'आपका ईमेल'),
  ru: words(
    'Приветствие',
    'Здравствуйте! Спасибо за сообщение. Скоро отвечу.',
    'Мой адрес эл. почты',
    'Ваша эл. почта',
  ),
  pt: words('Saudação', 'Olá! Agradeço a mensagem. Respondo em breve.', 'Meu e-mail', 'Seu e-mail'),
};

/** The keys are the same everywhere: the first steps of a new user name them. */
export const starterPackFor = (language: string | null) => {
  const pack = language && Object.hasOwn(WORDS, language) ? language : 'en';
  const { greetingName, greeting, addressName, addressLabel } = WORDS[pack]!;
  const chip = `<span label="${addressLabel}" data-placeholder="email" class="placeholder-token">${addressLabel}</span>`;
  return {
    pack,
    starters: [
      { key: 'hello', name: greetingName, value: `<p>${greeting}</p>` },
      { key: 'email', name: addressName, value: `<p>${chip}</p>` },
    ],
  };
};
