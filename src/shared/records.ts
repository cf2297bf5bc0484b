/** The records that travel between the pages and the main process. */

export type Id = number | string;
export type Theme = 'dark' | 'light';
export type SnippetType = 'text' | 'code' | 'terminal';
export type ExpansionStyle = 'instant' | 'delimiter';
export type ActivationMode = 'inline' | 'hotkey';

/** A fill-in field that offers fixed texts: the picked option's HTML takes the field's place. */
export interface VariableChoice {
  name: string;
  options: { label: string; html: string }[];
}

export interface Resource {
  id: number;
  key: string;
  name: string;
  value: string;
  type: string;
  userId: number | null;
  teamId: number | null;
  companyId: number | null;
  teamName: string | null;
  theme: string | null;
  language: string | null;
  terminalType: string | null;
  prefix: string | null;
  tabSize: number | null;
  aliases: string[] | null;
  variableChoices: VariableChoice[] | null;
  updatedAt: string | null;
  createdAt: string | null;
}

/** A row as the server sends it: either spelling of its field names. */
export type SyncedRow = Record<string, unknown>;

/** What the library's screen lists, of this computer's copy. */
export interface CachedListQuery {
  whose: 'own' | 'teams' | 'company';
  teamId?: number;
  /** Several with commas between them. */
  type?: string;
  q?: string;
  orderBy?: string;
  orderDirection?: 'asc' | 'desc';
  /** From 0. */
  page: number;
  pageSize: number;
}

export interface ResourceSyncBatch {
  /** Whose library it is: a late reply must not end up in the next account's one. */
  userId: Id;
  updated: SyncedRow[];
  deletedIds: Id[];
  serverTime: string;
  fullSnapshot: boolean;
  /** More of the same change follows; typed triggers wait for all of it. */
  unfinished?: boolean;
  /** How new the server was when it answered: a place in its history. */
  history?: string;
}

/** By what a server can tell whether it has lost something since this computer has heard from it. */
export interface LastHeard {
  history: string | null;
  newest: { id: Id; createdAt: string; updatedAt: string } | null;
}

export interface ResourceSyncResult {
  inserted: number;
  updated: 0;
  deleted: number;
  totalAfter: number;
}

export interface CachedExecutionResource {
  id: number;
  key: string;
  value: string;
  type: string;
  updatedAt: string | null;
  lastModified?: string | null;
  variableChoices?: VariableChoice[] | null;
}

export interface AmbiguousResource {
  id: number;
  name: string;
  key: string;
  prefix: string | null;
  value: string;
  type: string;
  lastModified: string | null;
  team: boolean;
  teamName: string | null;
  theme: string | null;
  language: string | null;
  tabSize: number | null;
  variableChoices: VariableChoice[] | null;
}

export interface AmbiguousResourceSet {
  ambiguous: true;
  key: string;
  resources: AmbiguousResource[];
}

export interface ExecutedResourceEntry {
  id: Id | null;
  type: string;
  value: string;
  key: string;
  lastModified: string;
  updatedAt: string;
  variableChoices: VariableChoice[] | null;
}

export interface TriggersState {
  resourceTrigger?: boolean;
  previewResourceTrigger?: boolean;
  aiEnhanceTrigger?: boolean;
  aiSpeechTrigger?: boolean;
  activationMode?: ActivationMode;
  inlineExpansionStyle?: ExpansionStyle;
  inlineExpandOnPunctuation?: boolean;
  inlinePrefix?: string | null;
  [field: string]: unknown;
}

/** The whole account record; an empty one means signed out. */
export interface SessionProfile {
  id?: Id;
  email?: string;
  fullName?: string;
  language?: string;
  credits?: {
    aiCredits?: number | null;
    companyAiCredits?: number | null;
    aiSpeechCredits?: number | null;
    companyAiSpeechCredits?: number | null;
  };
  appSettings?: { whisperEnabled?: boolean; [field: string]: unknown };
  triggersState?: TriggersState;
  aiCommands?: AICommand[];
  aiEnhanceHotkey?: string;
  [field: string]: unknown;
}

export interface DiagnosticsSnapshot {
  takenAt: string | null;
  appVersion: string | null;
  platform: string | null;
  osRelease: string | null;
  displayServer: string | null;
  keyboardLayout: string | null;
  inputCategory: string | null;
  keyboardIsLatin: boolean | null;
  readiness: Omit<ExpansionReadinessSnapshot, 'literal'> | null;
  matcher: InlineMatcherDiagnostics | null;
  cachedSnippets: number | null;
  resourceHotkey: {
    hotkey: string;
    registered: boolean;
    /** When the hotkey was last registered. */
    at: string | null;
    globalShortcutNow: boolean | null;
  } | null;
  macAccessibilityTrusted: boolean | null;
}

/** Every value is a plain scalar: telemetry copies them all. */
export type InlineMatcherDiagnostics = Record<string, string | number | boolean | null>;

export type InputLanguageCategory = string;

export interface ExpansionReadinessSnapshot {
  prefix: string | null;
  prefixSource: string;
  literal: string | null;
  canType: boolean | null;
  combo: KeyComboAdvice | null;
  layoutId: string | null;
  demoArmed: boolean;
  demoBareArmed: boolean;
  indexSize: number;
  matcherEnabled: boolean;
  reason: string;
  category: InputLanguageCategory | null;
  cjkLanguage: string | null;
  isLatin: boolean | null;
}

export interface KeyComboAdvice {
  symbol: string;
  base: string;
  modifier: string;
}

export interface StarterPrefixAdvice {
  decided: boolean;
  needsHeal: boolean;
  newPrefix: string;
  keepPrefixes: string[];
}

export interface DemoArmRequest {
  key: string;
  prefix: string | null;
  value: string;
  bareTwin?: boolean;
}

export interface DemoArmAnswer {
  armed: boolean;
  literal: string | null;
  indexSize: number;
}

export interface MacHookStatus {
  restartRequired: boolean;
  reason: string | null;
  trusted: boolean | null;
  nativeHookStarted: boolean;
  startDeferred: boolean;
  relaunchedBecause: string | null;
  relaunchedVia: string | null;
}

export type ExpansionPunctuation = ',' | '.' | null;

/** A snippet row with the trigger under which it was found. */
export type PickedRow = Partial<Resource> & { resourceKeyIdentifier?: string; [field: string]: unknown };

export interface ReplacementWindowRequest {
  foundDynamicVariables: unknown[];
  resource: PickedRow;
  quickAccess?: boolean;
  previewWindowAccess?: boolean;
  fromMultipleResourcesWindow?: boolean;
  fromInlineTyping?: boolean;
  demo?: boolean;
  offline?: boolean;
  oldClipboard?: string;
  captureSeq?: number;
  preferredDisplayId?: number;
  expansionPunctuation?: ExpansionPunctuation;
  /** Deleted for the snippet, and back in its place when the window is cancelled. */
  typedWord?: string;
}

export interface PickerWindowRequest {
  resources: PickedRow[];
  oldClipboard?: string;
  captureSeq?: number;
  preferredDisplayId?: number;
  offline?: boolean;
  triggerAlreadyRemoved?: boolean;
  typedWord?: string;
  expansionPunctuation?: ExpansionPunctuation;
}

export interface SnackbarRequest {
  message: string;
  type: 'info' | 'warning' | 'error';
  messageKey?: string;
  cta?: unknown;
}

export interface InputAccessStatus {
  supported: boolean;
  ok: boolean;
  evdev?: boolean;
  uinput?: boolean;
  command?: string;
  ownWindowX11?: boolean;
  nixos?: boolean;
  needed?: boolean;
  state?: string;
  keyboards?: number;
  pointers?: number;
  denied?: number;
  uinputReason?: string;
  helperUp?: boolean;
  agentLikely?: boolean | null;
}

export interface InputSetupResult {
  ok: boolean;
  declined?: boolean;
  command?: string;
  code?: number | null | 'spawn_error';
  stderr?: string;
  unreadable?: boolean;
  appimage?: boolean;
}

export interface HelperHealth {
  state: 'ok' | 'missing' | 'blocked' | 'recovering';
  errorCode: number | null;
}

export interface SuggestionItem {
  id: Id;
  literal: string;
  name: string;
  preview: string;
  matchKind: 'key' | 'name';
}

export interface SuggestionCardModel {
  word: string;
  items: SuggestionItem[];
  selectedIndex: number;
  fresh: boolean;
  saveOffer: { phrase: string; count: number } | null;
  recall: { replaces: string } | null;
  arrows: boolean;
}

export interface SuggestFlags {
  suggestions: boolean;
  recall: boolean;
  phraseDiscovery: boolean;
  tuning: {
    minLetters: number;
    recallMinWords: number;
    matchContent: boolean;
    nameStartOnly: boolean;
    symbolExempt: boolean;
  };
}

export interface PhraseCandidate {
  hash: string;
  phrase: string;
  count: number;
}

export interface PhraseDigest {
  candidates: PhraseCandidate[];
  totalHits: number;
  totalChars: number;
}

export interface DateChipExamples {
  locale: string | null;
  examples: Record<string, { short: string; medium: string; long: string; full: string; iso: string }>;
}

export interface ClipboardSnapshot {
  [format: string]: unknown;
}

export interface ExecuteResourcePayload {
  resource: { id: number; key: string; value: string; type: string; [field: string]: unknown };
  resourceKeyIdentifier: string;
  oldClipboard?: string | ClipboardSnapshot;
  captureSeq?: number;
  quickAccess?: boolean;
  previewWindowAccess?: boolean;
  fromMultipleResourcesWindow?: boolean;
  fromReplacementsWindow?: boolean;
  fromAiCommandWindow?: boolean;
  demo?: boolean;
  offline?: boolean;
  expansionPunctuation?: ',' | '.';
  fullName?: string;
  email?: string;
  originalRtfContent?: string;
}

export interface ExecuteResourceError {
  resource?: unknown;
  oldClipboard: string;
  captureSeq: number;
  errorReason?: string;
  errorCode?: string;
  httpStatus?: number;
  quickAccess?: boolean;
}

export type ExpansionMode = 'inline' | 'hotkey_demo' | 'quick_access' | 'preview' | 'hotkey_offline';

export interface ExpansionSuccessNotice {
  chars: number;
  mode: ExpansionMode;
  demo: boolean;
  demoPart?: 'bare' | 'symbol' | 'single' | 'later';
}

export type PasteOrigin = 'window' | 'quick_access' | 'preview' | 'picker' | 'replacement' | 'ai_command';

export interface WatcherToggle {
  state: boolean;
  hotkey?: string;
  previewHotkey?: string;
  aiEnhanceHotkey?: string;
  triggersState?: TriggersState;
  force?: boolean;
}

export interface CreditsState {
  userAiCredits: number | null;
  companyAiCredits: number | null;
  aiSpeechCredits: number | null;
  companyAiSpeechCredits: number | null;
}

export interface AICommand {
  id: Id;
  name: string;
  keybinds: string[];
  command: string;
  user_id: Id;
  invokingImediately: boolean;
  billingType: 'user' | 'company';
  modelTier: 'rapid' | 'balanced';
  createdAt?: string;
  updatedAt?: string;
}

export interface AICommandWindowData {
  id?: Id;
  name?: string;
  command?: string;
  accelerator: string;
  invokingImediately?: boolean;
  billingType?: string;
  modelTier?: string;
  selectedText: string;
  selectedHtml: string;
  selectedRtf: string;
  loading: boolean;
  fromAIEnhance?: boolean;
  timestamp: number;
}

export interface AICommandPasteRequest {
  resource: { key: string; type: string; value: { html: string; text: string; rtf: string } };
  isFromGoogleDocs: boolean;
}

export interface TutorialSpeechContext {
  visitId: string;
  attemptId: number;
}

export type ResultRetention = 'off' | '24h' | '7d' | '30d' | 'forever';

export interface ResultHistoryEntry {
  id: number;
  usageId: number | null;
  featureType: string;
  commandName: string;
  commandText: string;
  commandSource: string;
  model: string;
  inputText: string;
  outputText: string;
  credits: number | null;
  status: string;
  savedResourceId: number | null;
  savedAt: string | null;
  createdAt: string;
  expiresAt: string | null;
}

/** A result to be kept. What the program fills in itself may be missing. */
export type NewResultHistoryEntry = Partial<Omit<ResultHistoryEntry, 'id'>> &
  Pick<ResultHistoryEntry, 'featureType'>;

export interface OffReminderSettings {
  on: boolean;
  how: 'instant' | 'delimiter' | 'hotkey';
  punctuation: boolean;
  hotkey: string | null;
  quietFrom: number;
  quietUntil: number;
  snoozedUntil: number;
  notified: number[];
}

export interface SecondaryWindowsStatus {
  initialized: boolean;
  initializing: boolean;
  backgroundReady: boolean;
}

export interface MainErrorReport {
  from?: string;
  error?: unknown;
  err?: unknown;
  metadata?: Record<string, unknown>;
}
