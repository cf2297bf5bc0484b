import { z } from 'zod';

/** Ends before the path of a call, such as "https://api.example.org/v1". */
const endpoint = z.url({ protocol: /^https?$/ }).transform((address) => address.replace(/\/+$/, ''));
const text = z.string().min(1);
const flag = z.union([z.boolean(), z.stringbool()]);

/**
 * What this service uses outside of itself, by the entry's name in "outside.json". Each field may also come
 * from the environment: "clientId" of "google" is ZQ_GOOGLE_CLIENT_ID. There all values are texts.
 */
export const entries = {
  /** A text model that speaks "chat completions". */
  ai: z
    .object({ address: endpoint, key: text.optional(), rapid: text, balanced: text.optional() })
    .transform((ai) => ({ ...ai, balanced: ai.balanced ?? ai.rapid })),
  /** A recogniser that speaks "audio transcriptions". */
  speech: z.object({ address: endpoint, key: text.optional(), model: text }),
  mail: z.object({
    host: text,
    port: z.coerce.number().int().min(1).max(65_535).default(587),
    /** Encrypted from the first byte, as on port 465; else as soon as the server offers it. */
    secure: flag.optional(),
    user: text.optional(),
    password: text.optional(),
    from: text,
    /** New accounts can't sign in before they have opened the link in their mail. */
    mustActivate: flag.default(false),
    /** What an administrator types in to send one mail to many. Without it nobody does. */
    sendKey: text.optional(),
  }),
  google: z.object({
    clientId: text,
    clientSecret: text,
    /** As registered with the client. The program takes the answer there before any page loads. */
    redirect: z.url(),
    /** Where users agree, and where their code is exchanged. */
    consent: endpoint.default('https://accounts.google.com/o/oauth2/v2/auth'),
    tokens: endpoint.default('https://oauth2.googleapis.com/token'),
  }),
};

export type EntryName = keyof typeof entries;
export type OutsideSettings = { [Name in EntryName]: z.output<(typeof entries)[Name]> };
/** As they are written down: what has a default may be missing. */
export type WrittenSettings = { [Name in EntryName]?: z.input<(typeof entries)[Name]> };
