/** What the mails about an account say, and the pages that their links open, in the languages of the program. */
interface Texts {
  activate: { subject: string; text: string; label: string; note: string };
  'reset-password': { subject: string; text: string; note: string };
  once: string;
  /** Without a public address a link leads to the service on the user's own computer. */
  here: string;
  confirmed: { title: string; text: string };
  password: { rules: string; field: string; again: string; button: string; broken?: string; differ: string };
  saved: { title: string; text: string };
}

const en: Texts = {
  activate: {
    subject: 'Confirm your e-mail address',
    text: 'Welcome to Tandrivel Raradi. Please confirm that this is your e-mail address.',
    label: 'Confirm my address',
    note: 'If you have not created an account, ignore this mail.',
  },
  'reset-password': {
    subject: 'Choose a new password',
    text: 'You asked for a new password for Tandrivel Raradi.',
    note: 'The link lasts an hour. If you have not asked for it, ignore this mail: your password stays.',
  },
  once: 'The link works once.',
  here: 'Open it on the computer on which you use Tandrivel Raradi.',
  confirmed: {
    title: 'Your address is confirmed',
    text: 'You can close this page and go on in the program.',
  },
  password: {
    rules: 'At least 8 characters: an upper-case and a lower-case letter, a digit and another character.',
    field: 'New password',
    again: 'The same again',
    button: 'Save the password',
    differ: 'The two passwords differ.',
  },
  saved: { title: 'Your new password is saved', text: 'Sign in with it in the program.' },
};

const TEXTS: Readonly<Record<string, Texts>> = {
  en,
  ro: {
    activate: {
      subject: 'Confirmă adresa de e-mail',
      text: 'Bun venit la Tandrivel Raradi. Confirmă că aceasta este adresa ta de e-mail.',
      label: 'Confirmă adresa',
      note: 'Dacă nu ai creat un cont, ignoră acest e-mail.',
    },
    'reset-password': {
      subject: 'Alege o parolă nouă',
      text: 'Ai cerut o parolă nouă pentru Tandrivel Raradi.',
      note: 'Linkul este valabil o oră. Dacă nu ai cerut tu acest lucru, ignoră acest e-mail: parola rămâne aceeași.',
    },
    once: 'Linkul poate fi folosit o singură dată.',
    here: 'Deschide-l pe calculatorul pe care folosești Tandrivel Raradi.',
    confirmed: {
      title: 'Adresa ta este confirmată',
      text: 'Poți închide această pagină și continua în aplicație.',
    },
    password: {
      rules: 'Cel puțin 8 caractere: o literă mare, o literă mică, o cifră și un alt caracter.',
      field: 'Parolă nouă',
      again: 'Încă o dată',
      button: 'Salvează parola',
      broken: 'Parola nu respectă regulile de mai sus.',
      differ: 'Cele două parole sunt diferite.',
    },
    saved: { title: 'Parola nouă este salvată', text: 'Conectează-te cu ea în aplicație.' },
  },
  fr: {
    activate: {
      subject: 'Confirmez votre adresse e-mail',
      text: 'Bienvenue dans Tandrivel Raradi. Confirmez que cette adresse e-mail est bien la vôtre.',
      label: 'Confirmer mon adresse',
      note: 'Si vous n’avez pas créé de compte, ignorez cet e-mail.',
    },
    'reset-password': {
      subject: 'Choisir un nouveau mot de passe',
      text: 'Vous avez demandé un nouveau mot de passe pour Tandrivel Raradi.',
      note: 'Le lien est valable une heure. Si vous n’avez rien demandé, ignorez cet e-mail\u00a0: votre mot de passe ne change pas.',
    },
    once: 'Le lien ne fonctionne qu’une fois.',
    here: 'Ouvrez-le sur l’ordinateur où vous utilisez Tandrivel Raradi.',
    confirmed: {
      title: 'Votre adresse est confirmée',
      text: 'Vous pouvez fermer cette page et continuer dans l’application.',
    },
    password: {
      rules: 'Au moins 8 caractères\u00a0: une majuscule, une minuscule, un chiffre et un autre caractère.',
      field: 'Nouveau mot de passe',
      again: 'Le même encore une fois',
      button: 'Enregistrer le mot de passe',
      broken: 'Ce mot de passe ne respecte pas les règles ci-dessus.',
      differ: 'Les deux mots de passe sont différents.',
    },
    saved: {
      title: 'Votre nouveau mot de passe est enregistré',
      text: 'Utilisez-le pour vous connecter dans l’application.',
    },
  },
  de: {
    activate: {
      subject: 'Bestätige deine E-Mail-Adresse',
      text: 'Willkommen bei Tandrivel Raradi. Bitte bestätige, dass dies deine E-Mail-Adresse ist.',
      label: 'Adresse bestätigen',
      note: 'Wenn du kein Konto erstellt hast, ignoriere diese E-Mail.',
    },
    'reset-password': {
      subject: 'Neues Passwort wählen',
      text: 'Du hast ein neues Passwort für Tandrivel Raradi angefordert.',
      note: 'Der Link gilt eine Stunde. Wenn du nichts angefordert hast, ignoriere diese E-Mail: Dein Passwort bleibt.',
    },
    once: 'Der Link funktioniert nur einmal.',
    here: 'Öffne ihn auf dem Computer, auf dem du Tandrivel Raradi verwendest.',
    confirmed: {
      title: 'Deine Adresse ist bestätigt',
      text: 'Du kannst diese Seite schließen und in der App weitermachen.',
    },
    password: {
      rules: 'Mindestens 8 Zeichen: ein Groß- und ein Kleinbuchstabe, eine Ziffer und ein anderes Zeichen.',
      field: 'Neues Passwort',
      again: 'Noch einmal dasselbe',
      button: 'Passwort speichern',
      broken: 'Dieses Passwort erfüllt die Regeln oben nicht.',
      differ: 'Die beiden Passwörter sind verschieden.',
    },
    saved: { title: 'Dein neues Passwort ist gespeichert', text: 'Melde dich damit in der App an.' },
  },
  es: {
    activate: {
      subject: 'Confirma tu correo',
      text: 'Te damos la bienvenida a Tandrivel Raradi. Confirma que esta es tu dirección de correo.',
      label: 'Confirmar mi correo',
      note: 'Si no has creado ninguna cuenta, ignora este mensaje.',
    },
    'reset-password': {
      subject: 'Elegir una contraseña nueva',
      text: 'Has pedido una contraseña nueva para Tandrivel Raradi.',
      note: 'El enlace caduca en una hora. Si no la has pedido, ignora este mensaje: tu contraseña no cambia.',
    },
    once: 'El enlace funciona una sola vez.',
    here: 'Ábrelo en el dispositivo en el que usas Tandrivel Raradi.',
    confirmed: {
      title: 'Tu correo está confirmado',
      text: 'Puedes cerrar esta página y seguir en la aplicación.',
    },
    password: {
      rules: 'Al menos 8 caracteres: una mayúscula, una minúscula, un número y otro carácter.',
      field: 'Contraseña nueva',
      again: 'La misma otra vez',
      button: 'Guardar la contraseña',
      broken: 'Esta contraseña no cumple las reglas de arriba.',
      differ: 'Las dos contraseñas son distintas.',
    },
    saved: { title: 'Tu contraseña nueva está guardada', text: 'Inicia sesión con ella en la aplicación.' },
  },
  it: {
    activate: {
      subject: 'Conferma il tuo indirizzo email',
      text: 'Ti diamo il benvenuto in Tandrivel Raradi. Conferma che questo è il tuo indirizzo email.',
      label: 'Conferma l’indirizzo',
      note: 'Se non hai creato un account, ignora questa email.',
    },
    'reset-password': {
      subject: 'Scegli una nuova password',
      text: 'Hai chiesto una nuova password per Tandrivel Raradi.',
      note: 'Il link è valido per un’ora. Se non l’hai chiesta, ignora questa email: la tua password non cambia.',
    },
    once: 'Il link funziona una sola volta.',
    here: 'Aprilo sul computer su cui usi Tandrivel Raradi.',
    confirmed: {
      title: 'Il tuo indirizzo è confermato',
      text: 'Puoi chiudere questa pagina e continuare nell’app.',
    },
    password: {
      rules: 'Almeno 8 caratteri: una maiuscola, una minuscola, una cifra e un altro carattere.',
      field: 'Nuova password',
      again: 'Di nuovo la stessa',
      button: 'Salva la password',
      broken: 'Questa password non rispetta le regole qui sopra.',
      differ: 'Le due password sono diverse.',
    },
    saved: { title: 'La nuova password è salvata', text: 'Usala per accedere nell’app.' },
  },
  zh: {
    activate: {
      subject: '确认你的邮箱地址',
      text: '欢迎使用 Tandrivel Raradi。请确认这是你的邮箱地址。',
      label: '确认邮箱地址',
      note: '如果你没有创建账号，请忽略这封邮件。',
    },
    'reset-password': {
      subject: '设置新密码',
      text: '你请求为 Tandrivel Raradi 设置新密码。',
      note: '链接一小时内有效。如果不是你本人的请求，请忽略这封邮件，密码不会改变。',
    },
    once: '链接只能使用一次。',
    here: '请在使用 Tandrivel Raradi 的电脑上打开。',
    confirmed: { title: '邮箱地址已确认', text: '可以关闭此页面，回到应用中继续。' },
    password: {
      rules: '至少 8 个字符，并包含大写字母、小写字母、数字和其他字符。',
      field: '新密码',
      again: '再次输入新密码',
      button: '保存密码',
      broken: '这个密码不符合上面的要求。',
      differ: '两次输入的密码不一致。',
    },
    saved: { title: '新密码已保存', text: '请在应用中用新密码登录。' },
  },
  ja: {
    activate: {
      subject: 'メールアドレスを確認してください',
      text: 'Tandrivel Raradiへようこそ。このメールアドレスがご本人のものであることを確認してください。',
      label: 'メールアドレスを確認',
      note: 'アカウントを作成した覚えがない場合は、このメールを無視してください。',
    },
    'reset-password': {
      subject: '新しいパスワードの設定',
      text: 'Tandrivel Raradiのパスワードの再設定を受け付けました。',
      note: '有効期限は1時間です。心当たりがない場合は、このメールを無視してください。パスワードは変わりません。',
    },
    once: 'リンクは1回だけ使えます。',
    here: 'Tandrivel Raradiを使っているコンピューターで開いてください。',
    confirmed: {
      title: 'メールアドレスを確認しました',
      text: 'このページを閉じて、アプリに戻ってください。',
    },
    password: {
      rules: '8文字以上で、英字の大文字と小文字、数字、記号をそれぞれ含めてください。',
      field: '新しいパスワード',
      again: '新しいパスワード（確認）',
      button: 'パスワードを保存',
      broken: 'このパスワードは上の条件を満たしていません。',
      differ: '2つのパスワードが一致しません。',
    },
    saved: {
      title: '新しいパスワードを保存しました',
      text: 'アプリで新しいパスワードを使ってログインしてください。',
    },
  },
  ko: {
    activate: {
      subject: '이메일 주소를 확인해 주세요',
      text: 'Tandrivel Raradi에 오신 것을 환영합니다. 본인의 이메일 주소가 맞는지 확인해 주세요.',
      label: '이메일 주소 확인',
      note: '계정을 만든 적이 없다면 이 이메일을 무시하세요.',
    },
    'reset-password': {
      subject: '새 비밀번호 설정',
      text: 'Tandrivel Raradi의 비밀번호 재설정을 요청하셨습니다.',
      note: '한 시간 동안 유효합니다. 요청한 적이 없다면 이 이메일을 무시하세요. 비밀번호는 바뀌지 않습니다.',
    },
    once: '링크는 한 번만 사용할 수 있습니다.',
    here: 'Tandrivel Raradi를 사용하는 컴퓨터에서 여세요.',
    confirmed: { title: '이메일 주소를 확인했습니다', text: '이 페이지를 닫고 앱에서 계속하세요.' },
    password: {
      rules: '8자 이상이어야 하며 영문 대문자와 소문자, 숫자, 기호가 모두 있어야 합니다.',
      field: '새 비밀번호',
      again: '새 비밀번호 확인',
      button: '비밀번호 저장',
      broken: '위의 조건에 맞지 않는 비밀번호입니다.',
      differ: '두 비밀번호가 서로 다릅니다.',
    },
    saved: { title: '새 비밀번호를 저장했습니다', text: '앱에서 새 비밀번호로 로그인하세요.' },
  },
  hi: {
    activate: {
      subject: 'अपना ईमेल पता कन्फ़र्म करें',
      text: 'Tandrivel Raradi में आपका स्वागत है। कन्फ़र्म करें कि यह ईमेल पता आपका ही है।',
      label: 'ईमेल पता कन्फ़र्म करें',
      note: 'अगर आपने खाता नहीं बनाया है, तो इस ईमेल को अनदेखा करें।',
    },
    'reset-password': {
      subject: 'नया पासवर्ड चुनें',
      text: 'आपने Tandrivel Raradi के लिए नया पासवर्ड माँगा है।',
      note: 'लिंक एक घंटे तक चलेगा। अगर आपने इसे नहीं माँगा है, तो इस ईमेल को अनदेखा करें: आपका पासवर्ड नहीं बदलेगा।',
    },
    once: 'यह लिंक सिर्फ़ एक बार काम करता है।',
    here: 'इसे उसी कंप्यूटर पर खोलें जिस पर आप Tandrivel Raradi इस्तेमाल करते हैं।',
    confirmed: { title: 'आपका ईमेल पता कन्फ़र्म हो गया', text: 'यह पेज बंद करें और ऐप में आगे बढ़ें।' },
    password: {
      rules: 'कम से कम 8 वर्ण: एक बड़ा और एक छोटा अंग्रेज़ी अक्षर, एक अंक और एक अन्य वर्ण।',
      field: 'नया पासवर्ड',
      again: 'वही पासवर्ड फिर से',
      button: 'पासवर्ड सेव करें',
      broken: 'यह पासवर्ड ऊपर के नियमों के मुताबिक नहीं है।',
      differ: 'दोनों पासवर्ड अलग हैं।',
    },
    saved: { title: 'आपका नया पासवर्ड सेव हो गया', text: 'ऐप में इसी से साइन इन करें।' },
  },
  ru: {
    activate: {
      subject: 'Подтвердите адрес эл. почты',
      text: 'Добро пожаловать в Tandrivel Raradi. Подтвердите, что это ваш адрес эл. почты.',
      label: 'Подтвердить адрес',
      note: 'Если вы не создавали аккаунт, не обращайте внимания на это письмо.',
    },
    'reset-password': {
      subject: 'Выбрать новый пароль',
      text: 'Вы запросили новый пароль для Tandrivel Raradi.',
      note: 'Ссылка действует один час. Если вы ничего не запрашивали, не обращайте внимания на это письмо: пароль не изменится.',
    },
    once: 'Ссылка работает только один раз.',
    here: 'Откройте её на компьютере, где вы пользуетесь Tandrivel Raradi.',
    confirmed: { title: 'Ваш адрес подтверждён', text: 'Закройте эту страницу и вернитесь в приложение.' },
    password: {
      rules: 'Не менее 8 символов: заглавная и строчная буквы, цифра и ещё один символ другого вида.',
      field: 'Новый пароль',
      again: 'Новый пароль ещё раз',
      button: 'Сохранить пароль',
      broken: 'Этот пароль не соответствует правилам выше.',
      differ: 'Пароли не совпадают.',
    },
    saved: { title: 'Новый пароль сохранён', text: 'Войдите с ним в приложение.' },
  },
  pt: {
    activate: {
      subject: 'Confirme seu e-mail',
      text: 'Boas-vindas ao Tandrivel Raradi. Confirme que este é o seu endereço de e-mail.',
      label: 'Confirmar meu e-mail',
      note: 'Se você não criou uma conta, ignore esta mensagem.',
    },
    'reset-password': {
      subject: 'Escolher uma nova senha',
      text: 'Você pediu uma nova senha para o Tandrivel Raradi.',
      note: 'O link vale por uma hora. Se você não pediu, ignore esta mensagem: sua senha continua a mesma.',
    },
    once: 'O link funciona uma única vez.',
    here: 'Abra-o no computador em que você usa o Tandrivel Raradi.',
    confirmed: {
      title: 'Seu e-mail está confirmado',
      text: 'Você pode fechar esta página e continuar no app.',
    },
    password: {
      rules: 'Pelo menos 8 caracteres: uma letra maiúscula, uma minúscula, um número e outro caractere.',
      field: 'Nova senha',
      again: 'A mesma senha outra vez',
      button: 'Salvar a senha',
      broken: 'Esta senha não segue as regras acima.',
      differ: 'As duas senhas são diferentes.',
    },
    saved: { title: 'Sua nova senha foi salva', text: 'Entre com ela no app.' },
  },
};

/** The first of these that the program speaks. */
export const languageIn = (names: string | null | undefined): string =>
  (names ?? '')
    .split(',')
    .map((name) => name.trim().slice(0, 2).toLowerCase())
    .find((name) => Object.hasOwn(TEXTS, name)) ?? 'en';

/** By the account's language, or by those that a browser asks for: "ja,en;q=0.8". */
export const accountTexts = (
  languages: string | null | undefined,
): Texts & { language: string; space: string } => {
  const language = languageIn(languages);
  // Chinese and Japanese put none between sentences.
  return { ...TEXTS[language]!, language, space: language === 'zh' || language === 'ja' ? '' : ' ' };
};
