import { escapeHtml } from '#shared/text.ts';
import { Answer } from '../http/answer.ts';
import { anyone, type Call, type Route } from '../http/route.ts';
import { Problem } from '../problem.ts';
import { languageIn } from './accountTexts.ts';
import { inviteTexts } from './inviteTexts.ts';

export interface LinkPage {
  /** English, if none is named. */
  language?: string;
  title: string;
  text: string;
  /** What is to be filled in or pressed. It is sent to the page's own address. */
  form?: {
    fields?: readonly { name: string; label: string }[];
    button: string;
    trouble?: string;
    /** What the page shows, where the link may lead to something else by the time of the press. */
    shown?: number;
  };
}

const STYLE = `:root{color-scheme:light dark}
body{font:17px/1.5 system-ui,sans-serif;display:grid;place-items:center;min-height:90vh;margin:0;padding:1rem}
main{width:min(24rem,100%)}h1{font-size:1.6rem;line-height:1.2;text-wrap:balance}
form,label{display:grid;gap:.4rem}form{gap:1.2rem;margin-top:1.5rem}
input,button{font:inherit;padding:.65rem .8rem;border-radius:8px;border:1px solid #8a93a6}
button{background:#1f7699;color:#fff;border:0;font-weight:600;cursor:pointer}
:focus-visible{outline:2px solid #30a9d6;outline-offset:2px}[role=alert]{color:light-dark(#b3261e,#ff9a92)}`;

const formOf = ({ fields = [], button, trouble, shown }: NonNullable<LinkPage['form']>) =>
  `<form method="post">${fields
    .map(
      ({ name, label }, index) =>
        `<label>${label}<input type="password" name="${name}" autocomplete="new-password" required${index ? '' : ' autofocus'}></label>`,
    )
    .join(
      '',
    )}${trouble ? `<div role="alert">${escapeHtml(trouble)}</div>` : ''}<button${shown ? ` name="shown" value="${shown}"` : ''}>${button}</button></form>`;

const html = (status: number, { language = 'en', title, text, form }: LinkPage) =>
  new Answer(
    status,
    `<!doctype html><html lang="${language}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title><style>${STYLE}</style>
<main><h1>${escapeHtml(title)}</h1><p>${escapeHtml(text)}</p>${form ? formOf(form) : ''}</main></html>`,
    {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy':
        "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
      // The address is a secret. The form still has to say where it comes from.
      'referrer-policy': 'same-origin',
    },
  );

/** A page behind a link in a mail: whoever opens it has a browser, and needs a sentence instead of JSON. */
export const linkPage = (address: string, show: (call: Call) => LinkPage | Promise<LinkPage>): Route =>
  anyone(address, async (call) => {
    try {
      const page = await show(call);
      return html(page.form?.trouble ? 400 : 200, page);
    } catch (error) {
      if (!(error instanceof Problem)) throw error;
      const languages = call.headers['accept-language'];
      const { ended } = inviteTexts(languages);
      return html(error.status, {
        language: languageIn(languages),
        title: error.status === 404 ? ended.title : ended.failed,
        text: error.message,
      });
    }
  });
