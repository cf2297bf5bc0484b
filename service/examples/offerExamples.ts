import { markdownToHtml } from '../imports/content/markdown.ts';
import { TOKENS, type Token } from '../imports/content/parts.ts';
import { type Service, timeText } from '../service.ts';

const PLACEHOLDERS: Record<string, Token> = {
  today: 'today',
  in30days: 'date-plus-30',
  me: 'full-name',
  email: 'email',
};

const withPlaceholders = (html: string) =>
  html.replace(/\{(\w+)\}/g, (all, name: string) => {
    const token = PLACEHOLDERS[name];
    const label = token && TOKENS[token];
    return label
      ? `<span label="${label}" data-placeholder="${token}" class="placeholder-token">${label}</span>`
      : all;
  });

/** Fills the catalogue once. What an administrator takes out stays out. */
export const offerExamples = async ({ db, now }: Service): Promise<void> => {
  if (db.value<string | undefined>("SELECT value FROM server_settings WHERE name = 'examples'")) return;
  const { FIRST_EXAMPLES } = await import('./firstExamples.ts');
  const time = timeText(now());
  const categories = db.all<{ id: number; name: string }>('SELECT id, name FROM example_categories');
  db.transaction(() => {
    for (const { id, name: category } of categories) {
      for (const [name, tags, text, language] of FIRST_EXAMPLES[category] ?? [])
        db.insert('examples', {
          category_id: id,
          name,
          type: language ? 'code' : 'text',
          value: language ? text : withPlaceholders(markdownToHtml(text)),
          tags: JSON.stringify(tags.split(' ')),
          status: 'active',
          language: language ?? null,
          created_at: time,
          updated_at: time,
        });
    }
    db.change("INSERT INTO server_settings (name, value) VALUES ('examples', '1')");
  });
};
