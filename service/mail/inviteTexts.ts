/** What the service writes to people about others: invitations, and the maintenance that its administrators plan. */
import { languageIn } from './accountTexts.ts';

interface Texts {
  invitation: {
    subject(name: string): string;
    company(name: string): string;
    team(name: string): string;
    label: string;
    note: string;
  };
  referral: {
    subject(name: string): string;
    text(name: string): string;
    how(email: string): string;
    note: string;
  };
  maintenance: { subject: string; when(time: string, minutes: number): string; meanwhile: string };
  /** The page behind the link in an invitation. */
  page: {
    newcomer(email: string): string;
    forWhom(email: string): string;
    accept: string;
    joined(name: string): string;
    onTheirWay: string;
  };
  /** A link that leads nowhere any more, or failed. */
  ended: {
    title: string;
    used: string;
    confirmed: string;
    closed: string;
    haveCompany: string;
    failed: string;
  };
}

const TEXTS: Readonly<Record<string, Texts>> = {
  en: {
    invitation: {
      subject: (name) => `Invitation to “${name}”`,
      company: (name) => `You are invited to share snippets with the company “${name}”.`,
      team: (name) => `You are invited to share snippets with the team “${name}”.`,
      label: 'See the invitation',
      note: 'It is open for 30 days. If you don’t know who sent it, ignore this mail.',
    },
    referral: {
      subject: (name) => `${name} invites you to Tandrivel Raradi`,
      text: (name) =>
        `${name} writes recurring texts with Tandrivel Raradi: a few letters, and the whole text is there.`,
      how: (email) => `To try it, create an account for ${email} in the program.`,
      note: 'If you don’t know who sent this, ignore this mail. You will get no other.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: planned maintenance',
      when: (time, minutes) => `The service restarts: ${time}. Expected length in minutes: ${minutes}.`,
      meanwhile: 'Your snippets keep expanding meanwhile, and what you have written is kept.',
    },
    page: {
      newcomer: (email) =>
        `Create an account for ${email} in Tandrivel Raradi. The invitation waits for you there.`,
      forWhom: (email) => `It is for ${email}.`,
      accept: 'Accept the invitation',
      joined: (name) => `You have joined “${name}”`,
      onTheirWay: 'Its snippets are on their way into your program.',
    },
    ended: {
      title: 'This link has ended',
      used: 'This link has been used already, or it is too old.',
      confirmed:
        'If it has been opened before, your address is confirmed: go on in the program. Else it is too old.',
      closed: 'This invitation is no longer open.',
      haveCompany: 'You already belong to a company. Leave it first.',
      failed: 'This did not work',
    },
  },
  ro: {
    invitation: {
      subject: (name) => `Invitație în „${name}”`,
      company: (name) => `Ești invitat să folosești fragmentele companiei „${name}”.`,
      team: (name) => `Ești invitat să folosești fragmentele echipei „${name}”.`,
      label: 'Vezi invitația',
      note: 'Este valabilă 30 de zile. Dacă nu știi cine a trimis-o, ignoră acest e-mail.',
    },
    referral: {
      subject: (name) => `${name} te invită în Tandrivel Raradi`,
      text: (name) =>
        `${name} scrie textele repetitive cu Tandrivel Raradi: câteva litere și tot textul apare.`,
      how: (email) => `Ca să încerci, creează în aplicație un cont pentru ${email}.`,
      note: 'Dacă nu știi cine a trimis acest e-mail, ignoră-l. Nu vei primi altul.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: mentenanță planificată',
      when: (time, minutes) => `Serviciul repornește: ${time}. Durata estimată în minute: ${minutes}.`,
      meanwhile: 'Fragmentele tale funcționează în continuare, iar ce ai scris se păstrează.',
    },
    page: {
      newcomer: (email) =>
        `Creează în Tandrivel Raradi un cont pentru ${email}. Invitația te așteaptă acolo.`,
      forWhom: (email) => `Este pentru ${email}.`,
      accept: 'Acceptă invitația',
      joined: (name) => `Ai intrat în „${name}”`,
      onTheirWay: 'Fragmentele vor apărea imediat în aplicație.',
    },
    ended: {
      title: 'Linkul nu mai este valabil',
      used: 'Linkul a fost deja folosit sau este prea vechi.',
      confirmed:
        'Dacă a mai fost deschis, adresa ta este confirmată: continuă în aplicație. Dacă nu, este prea vechi.',
      closed: 'Invitația nu mai este valabilă.',
      haveCompany: 'Faci deja parte dintr-o companie. Părăsește-o mai întâi.',
      failed: 'Nu a funcționat',
    },
  },
  fr: {
    invitation: {
      subject: (name) => `Invitation\u00a0: «\u00a0${name}\u00a0»`,
      company: (name) => `Vous êtes invité à partager les extraits de l’entreprise «\u00a0${name}\u00a0».`,
      team: (name) => `Vous êtes invité à partager les extraits de l’équipe «\u00a0${name}\u00a0».`,
      label: 'Voir l’invitation',
      note: 'Elle est valable 30 jours. Si vous ne savez pas qui l’a envoyée, ignorez cet e-mail.',
    },
    referral: {
      subject: (name) => `${name} vous invite à découvrir Tandrivel Raradi`,
      text: (name) =>
        `${name} écrit ses textes récurrents avec Tandrivel Raradi\u00a0: quelques lettres, et tout le texte est là.`,
      how: (email) => `Pour l’essayer, créez un compte pour ${email} dans l’application.`,
      note: 'Si vous ne savez pas qui l’a envoyé, ignorez cet e-mail. Vous n’en recevrez pas d’autre.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi\u00a0: maintenance prévue',
      when: (time, minutes) =>
        `Le service redémarre\u00a0: ${time}. Durée prévue en minutes\u00a0: ${minutes}.`,
      meanwhile: 'Vos extraits restent disponibles pendant ce temps, et ce que vous avez écrit est conservé.',
    },
    page: {
      newcomer: (email) => `Créez un compte pour ${email} dans Tandrivel Raradi. L’invitation vous y attend.`,
      forWhom: (email) => `Elle est destinée à ${email}.`,
      accept: 'Accepter l’invitation',
      joined: (name) => `Vous avez rejoint «\u00a0${name}\u00a0»`,
      onTheirWay: 'Les extraits arrivent dans votre application.',
    },
    ended: {
      title: 'Ce lien n’est plus valable',
      used: 'Ce lien a déjà été utilisé ou il est trop ancien.',
      confirmed:
        'S’il a déjà été ouvert, votre adresse est confirmée\u00a0: continuez dans l’application. Sinon, il est trop ancien.',
      closed: 'Cette invitation n’est plus valable.',
      haveCompany: 'Vous faites déjà partie d’une entreprise. Quittez-la d’abord.',
      failed: 'Cela n’a pas fonctionné',
    },
  },
  de: {
    invitation: {
      subject: (name) => `Einladung zu „${name}“`,
      company: (name) => `Du bist eingeladen, die Textbausteine des Unternehmens „${name}“ zu teilen.`,
      team: (name) => `Du bist eingeladen, die Textbausteine des Teams „${name}“ zu teilen.`,
      label: 'Einladung ansehen',
      note: 'Sie gilt 30 Tage. Wenn du nicht weißt, von wem sie kommt, ignoriere diese E-Mail.',
    },
    referral: {
      subject: (name) => `${name} lädt dich zu Tandrivel Raradi ein`,
      text: (name) =>
        `${name} schreibt wiederkehrende Texte mit Tandrivel Raradi: ein paar Buchstaben, und der ganze Text steht da.`,
      how: (email) => `Um es auszuprobieren, erstelle in der App ein Konto für ${email}.`,
      note: 'Wenn du nicht weißt, von wem diese E-Mail kommt, ignoriere sie. Du bekommst keine weitere.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: geplante Wartung',
      when: (time, minutes) =>
        `Der Dienst startet neu: ${time}. Voraussichtliche Dauer in Minuten: ${minutes}.`,
      meanwhile: 'Deine Textbausteine werden weiter eingefügt, und was du geschrieben hast, bleibt erhalten.',
    },
    page: {
      newcomer: (email) =>
        `Erstelle in Tandrivel Raradi ein Konto für ${email}. Dort wartet die Einladung auf dich.`,
      forWhom: (email) => `Sie ist für ${email}.`,
      accept: 'Einladung annehmen',
      joined: (name) => `Du gehörst jetzt zu „${name}“`,
      onTheirWay: 'Die Textbausteine sind gleich in deiner App.',
    },
    ended: {
      title: 'Dieser Link gilt nicht mehr',
      used: 'Dieser Link wurde schon verwendet oder ist zu alt.',
      confirmed:
        'Wenn er schon geöffnet wurde, ist deine Adresse bestätigt: Mach in der App weiter. Sonst ist er zu alt.',
      closed: 'Diese Einladung gilt nicht mehr.',
      haveCompany: 'Du gehörst schon zu einem Unternehmen. Verlasse es zuerst.',
      failed: 'Das hat nicht geklappt',
    },
  },
  es: {
    invitation: {
      subject: (name) => `Invitación a “${name}”`,
      company: (name) => `Tienes una invitación para compartir los fragmentos de la empresa “${name}”.`,
      team: (name) => `Tienes una invitación para compartir los fragmentos del equipo “${name}”.`,
      label: 'Ver la invitación',
      note: 'Es válida durante 30 días. Si no sabes quién la envió, ignora este mensaje.',
    },
    referral: {
      subject: (name) => `${name} te invita a Tandrivel Raradi`,
      text: (name) =>
        `${name} escribe sus textos habituales con Tandrivel Raradi: unas pocas letras y aparece todo el texto.`,
      how: (email) => `Para probarlo, crea en la aplicación una cuenta para ${email}.`,
      note: 'Si no sabes quién envió este mensaje, ignóralo. No recibirás más.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: mantenimiento previsto',
      when: (time, minutes) => `El servicio se reinicia: ${time}. Duración prevista en minutos: ${minutes}.`,
      meanwhile: 'Mientras tanto tus fragmentos siguen funcionando y lo que has escrito se conserva.',
    },
    page: {
      newcomer: (email) => `Crea una cuenta para ${email} en Tandrivel Raradi. Allí te espera la invitación.`,
      forWhom: (email) => `Es para ${email}.`,
      accept: 'Aceptar la invitación',
      joined: (name) => `Ya formas parte de “${name}”`,
      onTheirWay: 'Los fragmentos están llegando a tu aplicación.',
    },
    ended: {
      title: 'Este enlace ya no es válido',
      used: 'Este enlace ya se ha usado o es demasiado antiguo.',
      confirmed:
        'Si ya se había abierto, tu dirección está confirmada: continúa en la aplicación. Si no, es demasiado antiguo.',
      closed: 'Esta invitación ya no es válida.',
      haveCompany: 'Ya perteneces a una empresa. Abandónala primero.',
      failed: 'No ha funcionado',
    },
  },
  it: {
    invitation: {
      subject: (name) => `Invito a “${name}”`,
      company: (name) => `Hai ricevuto un invito a condividere gli snippet dell’azienda “${name}”.`,
      team: (name) => `Hai ricevuto un invito a condividere gli snippet del team “${name}”.`,
      label: 'Vedi l’invito',
      note: 'È valido per 30 giorni. Se non sai chi l’ha mandato, ignora questa email.',
    },
    referral: {
      subject: (name) => `${name} ti invita a provare Tandrivel Raradi`,
      text: (name) =>
        `${name} scrive i testi ricorrenti con Tandrivel Raradi: poche lettere e compare tutto il testo.`,
      how: (email) => `Per provarlo, crea nell’app un account per ${email}.`,
      note: 'Se non sai chi l’ha mandata, ignora questa email. Non ne riceverai altre.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: manutenzione prevista',
      when: (time, minutes) => `Il servizio si riavvia: ${time}. Durata prevista in minuti: ${minutes}.`,
      meanwhile: 'Intanto i tuoi snippet continuano a funzionare e ciò che hai scritto resta al sicuro.',
    },
    page: {
      newcomer: (email) => `Crea un account per ${email} in Tandrivel Raradi. L’invito ti aspetta lì.`,
      forWhom: (email) => `È per ${email}.`,
      accept: 'Accetta l’invito',
      joined: (name) => `Ora fai parte di “${name}”`,
      onTheirWay: 'Gli snippet stanno arrivando nella tua app.',
    },
    ended: {
      title: 'Questo link non è più valido',
      used: 'Questo link è già stato usato oppure è troppo vecchio.',
      confirmed:
        'Se è già stato aperto, il tuo indirizzo è confermato: continua nell’app. Altrimenti è troppo vecchio.',
      closed: 'Questo invito non è più valido.',
      haveCompany: 'Fai già parte di un’azienda. Lasciala prima.',
      failed: 'Non ha funzionato',
    },
  },
  zh: {
    invitation: {
      subject: (name) => `邀请你加入“${name}”`,
      company: (name) => `公司“${name}”邀请你共享片段。`,
      team: (name) => `团队“${name}”邀请你共享片段。`,
      label: '查看邀请',
      note: '邀请 30 天内有效。如果你不知道是谁发送的，请忽略这封邮件。',
    },
    referral: {
      subject: (name) => `${name} 邀请你使用 Tandrivel Raradi`,
      text: (name) => `${name} 用 Tandrivel Raradi 输入常用文字：只需几个字母，整段文字就会出现。`,
      how: (email) => `想试用的话，请在应用中为 ${email} 创建账号。`,
      note: '如果你不知道是谁发送的，请忽略这封邮件。你不会再收到其他邮件。',
    },
    maintenance: {
      subject: 'Tandrivel Raradi：计划维护',
      when: (time, minutes) => `服务将重新启动：${time}。预计分钟数：${minutes}。`,
      meanwhile: '在此期间，你的片段仍可使用，已写的内容也会保留。',
    },
    page: {
      newcomer: (email) => `请在 Tandrivel Raradi 中为 ${email} 创建账号，邀请会在那里等你。`,
      forWhom: (email) => `此邀请发给 ${email}。`,
      accept: '接受邀请',
      joined: (name) => `你已加入“${name}”`,
      onTheirWay: '片段很快就会出现在你的应用中。',
    },
    ended: {
      title: '此链接已失效',
      used: '此链接已被使用，或者已经过期。',
      confirmed: '如果之前打开过，你的邮箱地址就已确认，请回到应用中继续。否则链接已经过期。',
      closed: '此邀请已失效。',
      haveCompany: '你已属于一家公司。请先退出该公司。',
      failed: '操作没有成功',
    },
  },
  ja: {
    invitation: {
      subject: (name) => `「${name}」への招待`,
      company: (name) => `会社「${name}」のスニペットの共有に招待されました。`,
      team: (name) => `チーム「${name}」のスニペットの共有に招待されました。`,
      label: '招待を見る',
      note: '有効期限は30日です。送信者に心当たりがない場合は、このメールを無視してください。',
    },
    referral: {
      subject: (name) => `${name}さんからTandrivel Raradiへの招待`,
      text: (name) =>
        `${name}さんは、よく使う文章をTandrivel Raradiで入力しています。数文字入力するだけで、全文が表示されます。`,
      how: (email) => `お試しになるには、アプリで${email}のアカウントを作成してください。`,
      note: '送信者に心当たりがない場合は、このメールを無視してください。以後メールは届きません。',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: メンテナンスのお知らせ',
      when: (time, minutes) => `サービスが再起動します: ${time}。予定時間（分）: ${minutes}。`,
      meanwhile: 'その間もスニペットは使えます。入力した内容も残ります。',
    },
    page: {
      newcomer: (email) =>
        `Tandrivel Raradiで${email}のアカウントを作成してください。招待はアプリで確認できます。`,
      forWhom: (email) => `${email}宛ての招待です。`,
      accept: '招待を承諾',
      joined: (name) => `「${name}」に参加しました`,
      onTheirWay: 'スニペットはまもなくアプリに表示されます。',
    },
    ended: {
      title: 'このリンクは無効です',
      used: 'このリンクはすでに使われたか、期限が切れています。',
      confirmed:
        'すでに開いたことがあれば、メールアドレスは確認済みです。アプリに戻ってください。そうでなければ、期限が切れています。',
      closed: 'この招待は無効になりました。',
      haveCompany: 'すでに会社に所属しています。先にその会社から抜けてください。',
      failed: 'うまくいきませんでした',
    },
  },
  ko: {
    invitation: {
      subject: (name) => `‘${name}’ 초대`,
      company: (name) => `회사 ‘${name}’의 상용구를 함께 쓰도록 초대받았습니다.`,
      team: (name) => `팀 ‘${name}’의 상용구를 함께 쓰도록 초대받았습니다.`,
      label: '초대 보기',
      note: '30일 동안 유효합니다. 누가 보냈는지 모른다면 이 이메일을 무시하세요.',
    },
    referral: {
      subject: (name) => `${name} 님이 Tandrivel Raradi에 초대했습니다`,
      text: (name) =>
        `${name} 님은 자주 쓰는 글을 Tandrivel Raradi로 입력합니다. 몇 글자만 입력하면 전체 글이 나타납니다.`,
      how: (email) => `사용해 보려면 앱에서 ${email} 계정을 만드세요.`,
      note: '누가 보냈는지 모른다면 이 이메일을 무시하세요. 다른 이메일은 보내지 않습니다.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: 예정된 점검',
      when: (time, minutes) => `서비스가 다시 시작됩니다: ${time}. 예상 시간(분): ${minutes}.`,
      meanwhile: '그동안에도 상용구를 쓸 수 있으며 작성한 내용은 그대로 유지됩니다.',
    },
    page: {
      newcomer: (email) => `Tandrivel Raradi에서 ${email} 계정을 만드세요. 초대는 앱에서 확인할 수 있습니다.`,
      forWhom: (email) => `${email} 앞으로 온 초대입니다.`,
      accept: '초대 수락',
      joined: (name) => `‘${name}’에 참여했습니다`,
      onTheirWay: '상용구가 곧 앱에 나타납니다.',
    },
    ended: {
      title: '이 링크는 더 이상 쓸 수 없습니다',
      used: '이미 사용했거나 기한이 지난 링크입니다.',
      confirmed:
        '이전에 연 적이 있다면 이메일 주소가 확인된 상태이니 앱에서 계속하세요. 그렇지 않다면 기한이 지난 링크입니다.',
      closed: '이 초대는 더 이상 유효하지 않습니다.',
      haveCompany: '이미 회사에 속해 있습니다. 먼저 그 회사에서 나오세요.',
      failed: '처리하지 못했습니다',
    },
  },
  hi: {
    invitation: {
      subject: (name) => `“${name}” से जुड़ने का न्योता`,
      company: (name) => `आपको इस कंपनी के स्निपेट साझा करने का न्योता मिला है: “${name}”।`,
      team: (name) => `आपको इस टीम के स्निपेट साझा करने का न्योता मिला है: “${name}”।`,
      label: 'न्योता देखें',
      note: 'यह 30 दिन तक मान्य है। अगर आप नहीं जानते कि इसे किसने भेजा है, तो इस ईमेल को अनदेखा करें।',
    },
    referral: {
      subject: (name) => `Tandrivel Raradi के लिए न्योता: ${name}`,
      text: (name) =>
        `आपको यह न्योता इन्होंने भेजा है: ${name}। Tandrivel Raradi में कुछ अक्षर लिखते ही बार-बार काम आने वाला पूरा टेक्स्ट आ जाता है।`,
      how: (email) => `इसे आज़माने के लिए ऐप में इस पते से खाता बनाएँ: ${email}`,
      note: 'अगर आप नहीं जानते कि इसे किसने भेजा है, तो इस ईमेल को अनदेखा करें। आपको कोई और ईमेल नहीं मिलेगा।',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: तय रखरखाव',
      when: (time, minutes) => `सर्विस फिर से शुरू होगी: ${time}। अनुमानित समय, मिनट में: ${minutes}।`,
      meanwhile: 'इस दौरान भी आपके स्निपेट काम करते रहेंगे और आपका लिखा हुआ सुरक्षित रहेगा।',
    },
    page: {
      newcomer: (email) => `Tandrivel Raradi में इस पते से खाता बनाएँ: ${email}। न्योता आपको वहीं मिलेगा।`,
      forWhom: (email) => `यह न्योता इस पते के लिए है: ${email}।`,
      accept: 'न्योता स्वीकार करें',
      joined: (name) => `आप “${name}” से जुड़ गए हैं`,
      onTheirWay: 'स्निपेट जल्द ही आपके ऐप में दिखेंगे।',
    },
    ended: {
      title: 'यह लिंक अब काम नहीं करता',
      used: 'इस लिंक का इस्तेमाल हो चुका है या यह बहुत पुराना है।',
      confirmed: 'अगर इसे पहले खोला गया था, तो आपका पता कन्फ़र्म हो चुका है: ऐप में आगे बढ़ें। नहीं तो यह बहुत पुराना है।',
      closed: 'यह न्योता अब मान्य नहीं है।',
      haveCompany: 'आप पहले से एक कंपनी में हैं। पहले उसे छोड़ें।',
      failed: 'यह नहीं हो पाया',
    },
  },
  ru: {
    invitation: {
      subject: (name) => `Приглашение: «${name}»`,
      company: (name) => `Вас приглашают пользоваться общими фрагментами компании «${name}».`,
      team: (name) => `Вас приглашают пользоваться общими фрагментами команды «${name}».`,
      label: 'Посмотреть приглашение',
      note: 'Оно действует 30 дней. Если вы не знаете, кто его отправил, не обращайте внимания на это письмо.',
    },
    referral: {
      subject: (name) => `${name} приглашает вас в Tandrivel Raradi`,
      text: (name) =>
        `${name} пишет повторяющиеся тексты с Tandrivel Raradi: несколько букв — и весь текст на месте.`,
      how: (email) => `Чтобы попробовать, создайте в приложении аккаунт для ${email}.`,
      note: 'Если вы не знаете, кто отправил это письмо, не обращайте на него внимания. Других не будет.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: плановые техработы',
      when: (time, minutes) =>
        `Сервис будет перезапущен: ${time}. Ожидаемая длительность в минутах: ${minutes}.`,
      meanwhile: 'Ваши фрагменты продолжат работать, а всё написанное сохранится.',
    },
    page: {
      newcomer: (email) => `Создайте аккаунт для ${email} в Tandrivel Raradi. Приглашение ждёт вас там.`,
      forWhom: (email) => `Оно для ${email}.`,
      accept: 'Принять приглашение',
      joined: (name) => `Теперь вы участник: «${name}»`,
      onTheirWay: 'Фрагменты скоро появятся в приложении.',
    },
    ended: {
      title: 'Ссылка больше не действует',
      used: 'Эта ссылка уже использована или устарела.',
      confirmed:
        'Если её уже открывали, ваш адрес подтверждён: вернитесь в приложение. Если нет, ссылка устарела.',
      closed: 'Это приглашение больше не действует.',
      haveCompany: 'Вы уже состоите в компании. Сначала покиньте её.',
      failed: 'Не получилось',
    },
  },
  pt: {
    invitation: {
      subject: (name) => `Convite para “${name}”`,
      company: (name) => `Você recebeu um convite para compartilhar os trechos da empresa “${name}”.`,
      team: (name) => `Você recebeu um convite para compartilhar os trechos da equipe “${name}”.`,
      label: 'Ver o convite',
      note: 'Ele vale por 30 dias. Se você não sabe quem enviou, ignore esta mensagem.',
    },
    referral: {
      subject: (name) => `${name} convida você para o Tandrivel Raradi`,
      text: (name) =>
        `${name} escreve textos repetidos com o Tandrivel Raradi: poucas letras, e o texto inteiro aparece.`,
      how: (email) => `Para experimentar, crie no app uma conta para ${email}.`,
      note: 'Se você não sabe quem enviou, ignore esta mensagem. Você não receberá outra.',
    },
    maintenance: {
      subject: 'Tandrivel Raradi: manutenção programada',
      when: (time, minutes) => `O serviço será reiniciado: ${time}. Duração prevista em minutos: ${minutes}.`,
      meanwhile: 'Enquanto isso, seus trechos continuam funcionando e o que você escreveu é mantido.',
    },
    page: {
      newcomer: (email) => `Crie uma conta para ${email} no Tandrivel Raradi. O convite espera por você lá.`,
      forWhom: (email) => `Ele é para ${email}.`,
      accept: 'Aceitar o convite',
      joined: (name) => `Agora você faz parte de “${name}”`,
      onTheirWay: 'Os trechos já estão chegando ao seu app.',
    },
    ended: {
      title: 'Este link não vale mais',
      used: 'Este link já foi usado ou é antigo demais.',
      confirmed:
        'Se ele já foi aberto, seu endereço está confirmado: continue no app. Se não, ele é antigo demais.',
      closed: 'Este convite não vale mais.',
      haveCompany: 'Você já faz parte de uma empresa. Saia dela primeiro.',
      failed: 'Não funcionou',
    },
  },
};

/** By an account's language, or by those that a browser asks for. */
export const inviteTexts = (languages: string | null | undefined): Texts => TEXTS[languageIn(languages)]!;
