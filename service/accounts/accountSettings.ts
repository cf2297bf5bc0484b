import { z } from 'zod';

const hotkey = z.string().max(100).nullable();
const choice = z.boolean().nullable();

/** The fields of `triggersState` that windows write; the others are the server's own and stay as they are. */
const writtenTriggers = z.object({
  resourceTrigger: choice,
  previewResourceTrigger: choice,
  aiEnhanceTrigger: choice,
  aiSpeechTrigger: choice,
  offReminder: choice,
  elevatedWarning: choice,
  activationMode: z.enum(['inline', 'hotkey']),
  inlineExpansionStyle: z.enum(['instant', 'delimiter']),
  inlineExpandOnPunctuation: choice,
  suggestFlags: z
    .object({
      suggestions: z.boolean(),
      recall: z.boolean(),
      phraseDiscovery: z.boolean(),
      tuning: z
        .object({
          minLetters: z.number(),
          recallMinWords: z.number(),
          matchContent: z.boolean(),
          nameStartOnly: z.boolean(),
          symbolExempt: z.boolean(),
        })
        .partial(),
    })
    .partial()
    .nullable(),
});

/** What users may change of their account. */
export const accountSettings = z.object({
  theme: z.enum(['dark', 'light', 'system']),
  language: z.string().max(20).nullable(),
  editorType: z.enum(['text', 'code', 'terminal']),
  codeEditorSettings: z
    .object({
      language: z.string().max(100),
      theme: z.string().max(100),
      tabSize: z.number().int().min(1).max(16),
    })
    .partial()
    .nullable(),
  enableNotifications: z.boolean(),
  playSound: z.boolean(),
  emailSubscribe: z.boolean(),
  appStartupOnLaunch: z.boolean().nullable(),
  telemetryConsent: z.enum(['granted', 'denied']).nullable(),
  hotkey,
  previewHotkey: hotkey,
  aiEnhanceHotkey: hotkey,
  whisperHotkey: hotkey,
  resourcesTutorial: z.boolean(),
  tutorialDone: z.boolean(),
  firstExpansionHintDismissed: z.boolean(),
  reviewPromptStatus: z.enum(['pending', 'reviewed', 'declined']).nullable(),
});

export type AccountSettings = z.output<typeof accountSettings>;

export const accountChange = accountSettings
  .extend({
    fullName: z.string().max(1000, { error: 'The full name has at most 1000 characters.' }),
    triggersState: writtenTriggers.partial(),
  })
  .partial();

export type TriggersState = Partial<z.output<typeof writtenTriggers>> & {
  inlinePrefix: string | null;
  starterHelloKey?: string;
  starterPack?: string;
  tutorialOutcome?: { outcome: string; step?: string; stepNumber?: number; at: string };
  demoExpansions: number;
  demoBareExpansions: number;
  demoSymbolExpansions: number;
  demoSingleExpansions: number;
  demoLaterExpansions: number;
};

export const newAccountSettings = (language: string | null): AccountSettings => ({
  theme: 'dark',
  language,
  editorType: 'text',
  codeEditorSettings: { language: 'javascript', theme: 'monokai', tabSize: 2 },
  enableNotifications: false,
  playSound: true,
  emailSubscribe: false,
  appStartupOnLaunch: null,
  telemetryConsent: null,
  hotkey: null,
  previewHotkey: null,
  aiEnhanceHotkey: 'CommandOrControl+F6',
  whisperHotkey: null,
  resourcesTutorial: false,
  tutorialDone: false,
  firstExpansionHintDismissed: false,
  reviewPromptStatus: null,
});
