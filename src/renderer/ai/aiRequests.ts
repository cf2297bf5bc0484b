/** What the service is sent for a command and for a turn of the chat. A field without a value is left out. */
import { authService } from '#renderer/foundation/authService.ts';
import type { AICommand } from '#shared/records.ts';
import { type Fields, text } from './fields.ts';

export type BillingType = AICommand['billingType'];

export interface CommandInput {
  command: string;
  context: {
    content?: string;
    contentHtml?: string;
    type: string;
    language?: string;
    tabSize?: number;
    theme?: string;
    key?: string;
    useSegmentation?: boolean;
    segmentCount?: number;
  };
  effort?: string;
  billingType?: BillingType;
  modelTier?: string;
  commandSource?: 'saved' | 'enhance';
  commandName?: string;
  commandKeybind?: string;
  signal?: AbortSignal;
}

export interface ChatContext {
  name?: string;
  key?: string;
  type?: string;
  language?: string;
  tabSize?: number;
  theme?: string;
  content?: string;
}

export interface ChatInput {
  context?: ChatContext;
  message?: string | null;
  latestUserMessage?: string;
  lastUserMessage?: string;
  type?: string;
  allowLarge?: boolean;
  messageIndex?: number;
  effort?: string;
  billingType?: BillingType;
  signal?: AbortSignal;
}

const uiLanguage = (): string | undefined => {
  try {
    return authService.getLocalStorageItem('locale')?.toLowerCase() || undefined;
  } catch {
    return undefined;
  }
};

export const commandRequest = ({ command, context, ...input }: CommandInput): Fields => ({
  command: text(command).trim(),
  system: '',
  content: text(context.content),
  contentHtml: text(context.contentHtml),
  type: context.type,
  resourceType: context.type,
  editorType: context.type,
  language: context.language,
  tabSize: context.tabSize,
  theme: context.theme,
  key: context.key || 'ai-command',
  uiLanguage: uiLanguage(),
  useSegmentation: context.useSegmentation === true,
  segmentCount: context.segmentCount ?? 0,
  effort: input.effort || undefined,
  billingType: input.billingType || undefined,
  modelTier: input.modelTier || undefined,
  commandSource: input.commandSource || undefined,
  commandName: input.commandName || undefined,
  commandKeybind: input.commandKeybind || undefined,
});

const aboutSnippet = ({ name, key, type, language, tabSize }: ChatContext): string =>
  Object.entries({
    'Snippet name': name,
    Key: key,
    'Editor type': type,
    Language: language,
    'Tab size': tabSize,
  })
    .filter(([, value]) => value)
    .map(([label, value]) => `${label}: ${value}`)
    .join('\n');

export const chatRequest = ({ context = {}, ...input }: ChatInput): Fields => ({
  message: text(input.message ?? input.latestUserMessage).trim(),
  system: aboutSnippet(context),
  content: text(context.content),
  lastUserMessage: input.lastUserMessage?.trim() || undefined,
  type: input.type || undefined,
  resourceType: context.type,
  editorType: context.type,
  language: context.language,
  tabSize: context.tabSize,
  theme: context.theme,
  key: context.key,
  allowLarge: input.allowLarge || undefined,
  messageIndex: Number.isFinite(input.messageIndex) ? input.messageIndex : undefined,
  effort: input.effort || undefined,
  billingType: input.billingType || undefined,
  uiLanguage: uiLanguage(),
});
