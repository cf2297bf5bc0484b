import type english from './locales/en.json';

/** A language's texts in nested groups; "profile.devices.title" names one. */
export type TranslationTable = { readonly [name: string]: string | TranslationTable };

type PathIn<Table> = {
  [Name in keyof Table & string]: Table[Name] extends string ? Name : `${Name}.${PathIn<Table[Name]>}`;
}[keyof Table & string];

/** Every key that has an English text. What comes from outside is no key until somebody has looked. */
export type TextKey = PathIn<typeof english>;

/** What may follow "group." in a key. */
export type TextIn<Group extends string, Key extends string = TextKey> = Key extends `${Group}.${infer Name}`
  ? Name
  : never;

/** Values for the "{{name}}" places of a text. */
export type TextValues = Readonly<Record<string, unknown>>;

/** Undefined where the key leads nowhere or to a group. An empty text is a text. */
export const findText = (table: TranslationTable, key: string): string | undefined => {
  let at: string | TranslationTable | undefined = table;
  for (const name of key.split('.')) {
    if (typeof at !== 'object' || !Object.hasOwn(at, name)) return undefined;
    at = at[name];
  }
  return typeof at === 'string' ? at : undefined;
};

export const fillText = (text: string, values: TextValues): string => {
  let filled = text;
  for (const [name, value] of Object.entries(values)) {
    // A function, since "$&" in a replacement text has a meaning of its own.
    filled = filled.replaceAll(`{{${name}}}`, () => String(value ?? ''));
  }
  return filled;
};
