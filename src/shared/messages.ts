/**
 * Every message between a page and the main process, one name each.
 *
 * The preload's allow-lists, the main process's handlers and the pages' calls all derive from these four
 * tables; a name that is not here can't cross. A message that travels both ways stands in two tables.
 */

import type {
  AICommand,
  AICommandPasteRequest,
  AICommandWindowData,
  AmbiguousResourceSet,
  CachedExecutionResource,
  CachedListQuery,
  CreditsState,
  DateChipExamples,
  DemoArmAnswer,
  DemoArmRequest,
  DiagnosticsSnapshot,
  ExecutedResourceEntry,
  ExecuteResourceError,
  ExecuteResourcePayload,
  ExpansionReadinessSnapshot,
  ExpansionStyle,
  ExpansionSuccessNotice,
  HelperHealth,
  Id,
  InlineMatcherDiagnostics,
  InputAccessStatus,
  InputLanguageCategory,
  InputSetupResult,
  KeyComboAdvice,
  LastHeard,
  MacHookStatus,
  MainErrorReport,
  NewResultHistoryEntry,
  OffReminderSettings,
  PasteOrigin,
  PhraseCandidate,
  PhraseDigest,
  PickedRow,
  PickerWindowRequest,
  ReplacementWindowRequest,
  Resource,
  ResourceSyncBatch,
  ResourceSyncResult,
  ResultHistoryEntry,
  ResultRetention,
  SecondaryWindowsStatus,
  SessionProfile,
  SnackbarRequest,
  StarterPrefixAdvice,
  SuggestFlags,
  SuggestionCardModel,
  SyncedRow,
  Theme,
  TriggersState,
  TutorialSpeechContext,
  WatcherToggle,
} from './records.ts';
import type { LayoutAdviceReport, SweepConfig } from './selfTest.ts';
import type { TranslationTable } from './translationTable.ts';

/** The type of a message; it holds nothing at run time. */
interface Message<Payload, Answer> {
  readonly payload?: Payload;
  readonly answer?: Answer;
}
const message = <Payload = undefined, Answer = void>(): Message<Payload, Answer> => ({});

type Ok = { ok: true };
type OkOrError = { ok: true } | { ok: false; error: string };
type HistoryList = { ok: true; retention: ResultRetention; data: ResultHistoryEntry[] };
type TestAnswer = { ok: boolean; error?: string };
type LayoutTarget = { klid?: string; xkb?: string; xkbVariant?: string; tis?: string };

/** Page to main process, with an answer. */
const REQUESTS = {
  // Snippet cache
  initResourceCacheForUser: message<
    { userId: Id },
    { ok: true; hasAny: boolean; lastSyncTime: string | null }
  >(),
  applyResourceSync: message<ResourceSyncBatch, ResourceSyncResult>(),
  /** What the server has just saved: the next sync may take a moment. */
  putCachedResource: message<{ userId: Id; row: SyncedRow; history?: string }, Ok>(),
  deleteCachedResource: message<{ id: Id }, { ok: boolean; removed: number }>(),
  /** The program's own service on this computer, with no other users. */
  isServiceOwn: message<undefined, boolean>(),
  /** The program has started without room for a session; with some it starts anew. */
  isDiskFull: message<undefined, boolean>(),
  getCachedResource: message<Id, Resource | null>(),
  getCachedResourceByKey: message<string, Resource | null>(),
  /** With an id only the next few by rising id, and none at the end: thousands at once would hold up the keys. */
  getAllCachedResources: message<{ after: number; owner?: Id } | undefined, Resource[]>(),
  /** With `after` only the next few behind it, as far as `upTo`, and none at the end. */
  listCachedTriggerKeys: message<
    { after?: number; upTo?: number } | undefined,
    { id: number; key: string; prefix: string | null }[]
  >(),
  listCachedResources: message<CachedListQuery, { rows: Resource[]; total: number }>(),
  searchCachedResources: message<{ q: string; limit?: number }, Resource[]>(),
  touchCachedResourceUsage: message<Id, Ok>(),
  getResourceCacheSyncTime: message<undefined, string | null>(),
  resourceCacheHasAny: message<undefined, boolean>(),
  clearResourceCache: message<undefined, Ok>(),
  /** The last change in the library, by which a server shows whether it still knows it. */
  getLastHeard: message<undefined, LastHeard>(),
  /**
   * Keeps a copy of snippets that the server has lost; without ids of all that the account has written, or has changed
   * since then.
   */
  keepLostSnippets: message<{ email: string; ids?: Id[]; since?: string }, { kept: number }>(),
  /** How many wait for the account whose library is open; those that are in it again need no keeping. */
  countKeptSnippets: message<{ email: string }, number>(),
  listKeptSnippets: message<undefined, { email: string; count: number }[]>(),
  getKeptSnippets: message<{ email: string }, Resource[]>(),
  /** Drops these snippets; without ids all of them. */
  dropKeptSnippets: message<{ email: string; ids?: Id[] }>(),
  lookupResourceForExecution: message<
    string,
    CachedExecutionResource | AmbiguousResourceSet | ExecutedResourceEntry | null
  >(),
  lookupResourceOffline: message<
    { userId: Id; key: string },
    CachedExecutionResource | AmbiguousResourceSet | null
  >(),
  rememberExecutedResource: message<{ userId: Id; key: string; resource: ExecutedResourceEntry }>(),
  forgetExecutedResource: message<string>(),
  forgetExecutedResourcesOfUser: message<Id>(),

  // Session, shell and windows
  syncSessionProfile: message<SessionProfile | undefined, SessionProfile | undefined>(),
  relayForceSignOut: message<Record<string, unknown>>(),
  applyActiveTriggers: message<TriggersState>(),
  configureOffReminder: message<OffReminderSettings, boolean>(),
  showOffLaunchNotice: message(),
  setLaunchAtStartup: message<boolean>(),
  readUpdateState: message<undefined, { version?: string; status?: 'downloaded' }>(),
  installUpdateNow: message<undefined, boolean>(),
  takeDiagnosticsSnapshot: message<undefined, DiagnosticsSnapshot>(),
  readOsRelease: message<undefined, string>(),
  detectDisplayServer: message<undefined, '' | 'x11' | 'wayland' | 'wayland-xwayland'>(),
  mirrorPageLog: message<string>(),
  showOsNotification: message<{ title?: string; message?: string; bringToFront?: boolean }>(),
  showPlainNotification: message<{ title?: string; body?: string }>(),
  openGoogleLogin: message<string>(),
  openTryoutInEditor: message<
    { content: string },
    { ok: boolean; via: string; reason?: string; unconfirmed?: boolean }
  >(),
  readClipboardForPage: message<undefined, { text: string; html: string }>(),
  /** Those at the addresses of files, as a copied text names them. Null for one that can't be had. */
  readCopiedPictures: message<string[], (string | null)[]>(),
  restoreRichClipboard: message<{ text: string; html?: string; rtf?: string }, OkOrError>(),
  writeClipboardText: message<string, OkOrError>(),
  raiseMainWindow: message(),
  getSystemTheme: message<undefined, Theme>(),
  /** The texts of a language, by its code. Null where there is no such language. */
  readLanguageTexts: message<string, TranslationTable | null>(),
  openExternalUrl: message<string>(),
  readCloseButtonQuits: message<undefined, boolean>(),
  writeCloseButtonQuits: message<boolean>(),
  getSecondaryWindowsStatus: message<undefined, SecondaryWindowsStatus>(),
  requestSecondaryWindowsInit: message(),
  secondaryWindowHasFocus: message<undefined, boolean>(),
  openReplacementWindow: message<ReplacementWindowRequest>(),
  dismissReplacementWindow: message(),
  closeReplacementWindow: message(),
  openMultipleResourcesWindow: message<PickerWindowRequest>(),
  selectPickerResource: message<PickedRow>(),
  closeQuickAccessHeader: message(),
  pinQuickAccessWindow: message<{ pinned: boolean }>(),
  getCursorDisplay: message<undefined, { id: number }>(),
  sealSecret: message<string, string | null>(),
  openSecret: message<string, string | null>(),

  // Keyboard, matcher and suggestions
  queryAccessibilityTrust: message<undefined, boolean | null>(),
  openAccessibilityMenu: message(),
  queryMacHookStatus: message<undefined, MacHookStatus>(),
  relaunchMacHook: message<undefined, boolean>(),
  startMatcher: message<undefined, Ok>(),
  stopMatcher: message<undefined, Ok>(),
  configureMatcher: message<
    { enabled: boolean; expansionStyle: ExpansionStyle; expandOnPunctuation: boolean },
    Ok
  >(),
  suppressMatcher: message<boolean, Ok>(),
  readExpansionWarning: message<undefined, SnackbarRequest | null>(),
  readMatcherStats: message<undefined, { matches: number; [count: string]: unknown }>(),
  readMatcherDiagnostics: message<undefined, InlineMatcherDiagnostics>(),
  readInputLanguageCategory: message<undefined, InputLanguageCategory | null>(),
  readCjkLanguage: message<undefined, 'zh' | 'ja' | 'ko' | null>(),
  readKeyboardLayoutLabel: message<undefined, string | null>(),
  readKeyboardIsLatin: message<undefined, boolean | null>(),
  checkCanTypeChar: message<string, boolean | null>(),
  checkCanTypeWordOnAnyLayout: message<string, boolean | null>(),
  checkCanTypeBaseChar: message<string, boolean | null>(),
  readBaseLetters: message<undefined, string | null>(),
  readKeyComboForChar: message<string, KeyComboAdvice | null>(),
  readStarterPrefixHealAdvice: message<string[] | undefined, StarterPrefixAdvice>(),
  readPrefixToTeach: message<{ userId: Id }, string | null>(),
  armTutorialDemo: message<DemoArmRequest, DemoArmAnswer>(),
  disarmTutorialDemo: message<undefined, DemoArmAnswer>(),
  toggleDemoBareTwin: message<{ on: boolean }, { armed: boolean; literals: string[] }>(),
  toggleDemoBareWatch: message<{ on: boolean }, { armed: boolean; watching: boolean }>(),
  recordDemoAttempt: message<{ attempt: number }, { attempt: number | null }>(),
  readExpansionReadiness: message<undefined, ExpansionReadinessSnapshot>(),
  setAccountTriggerPrefix: message<string | null, Ok>(),
  getInputAccessStatus: message<undefined, InputAccessStatus>(),
  openInputSetup: message<undefined, InputSetupResult>(),
  restartAsAdmin: message<
    undefined,
    { ok: true } | { ok: false; reason: 'unsupported' | 'declined' | 'error' }
  >(),
  checkSelfElevated: message<undefined, boolean>(),
  setElevatedReminderEnabled: message<boolean>(),
  getHelperHealth: message<undefined, HelperHealth>(),
  retryNativeHelper: message<undefined, HelperHealth>(),
  applySuggestConfig: message<Partial<SuggestFlags>, boolean>(),
  readSuggestSavings: message<undefined, { accepts: number; chars: number }>(),
  readSuggestArrowsAvailable: message<undefined, boolean>(),
  suspendSuggestions: message<boolean, boolean>(),
  readPhraseDigest: message<undefined, PhraseDigest>(),
  dismissMinedPhrase: message<{ hash: string }, boolean>(),
  removeMinedPhrase: message<{ hash: string }, boolean>(),

  // Expansion output
  getDateChipExamples: message<undefined, DateChipExamples>(),
  restoreCapturedClipboard: message<{ oldClipboard: string; captureSeq: number }>(),
  htmlToPlainTextForPage: message<string, string>(),

  // AI commands, dictation and results
  requestAICommandWindow: message<AICommandWindowData, boolean>(),
  mayInsertAICommandAnswer: message<{ text: string }, boolean>(),
  /** What is typed from the answer on goes to the document: the window has got all that came before. */
  expectAICommandText: message(),
  pinAICommandWindow: message<{ pinned: boolean }>(),
  pasteDictationTranscript: message<string | { text: string; tutorialSpeech: TutorialSpeechContext }>(),
  forcePushToTalkRelease: message(),
  requestMicrophoneAccess: message<undefined, 'granted' | 'denied' | 'unknown'>(),
  readMicPermission: message<undefined, string>(),
  openMicPrivacyPane: message(),
  dismissWhisperOverlay: message(),
  getSpeechLinkStatus: message<undefined, string | undefined>(),
  armTutorialSpeech: message<
    string,
    { armed: boolean; active: boolean; speechOn: boolean; globalOn: boolean; helper: HelperHealth['state'] }
  >(),
  disarmTutorialSpeech: message<string>(),
  initResultHistoryForUser: message<{ userId: Id }, { ok: true; retention: ResultRetention }>(),
  storeResultHistoryEntry: message<
    NewResultHistoryEntry,
    { ok: boolean; retention: ResultRetention; data: ResultHistoryEntry | null; error?: 'add_failed' }
  >(),
  listResultHistoryEntries: message<
    { featureType?: string; limit?: number; offset?: number; sortOrder?: string },
    HistoryList
  >(),
  listSavedResultHistoryEntries: message<
    { query?: string; limit?: number; offset?: number; sortOrder?: string },
    HistoryList
  >(),
  markResultHistoryEntrySaved: message<
    { id: Id; resourceId?: Id },
    { ok: true; data: ResultHistoryEntry | null }
  >(),
  removeResultHistoryEntry: message<{ id: Id }, { ok: true; removed: number }>(),
  clearStoredResultHistory: message<undefined, Ok>(),
  readResultHistoryRetention: message<undefined, { ok: true; retention: ResultRetention }>(),
  writeResultHistoryRetention: message<{ retention: string }, { ok: true; retention: ResultRetention }>(),
  purgeExpiredResultHistory: message<undefined, { ok: true; purged: number }>(),

  // Keyboard self-test: these exist only in test mode
  testEngineStatus: message<undefined, { enabled: boolean }>(),
  testSuggestState: message<
    undefined,
    { visible: boolean; selectedIndex: number; items: unknown[]; engineSize: number }
  >(),
  testSuggestReset: message<undefined, true>(),
  testSetFakeLayout: message<string, boolean>(),
  testClearFakeLayout: message<undefined, true>(),
  testLoadWinLayout: message<string, boolean>(),
  testClearForcedLayout: message<undefined, true>(),
  testRealCharMap: message<
    undefined,
    Record<string, { keycode: number; sc: number; shift: boolean; altgr: boolean }> | null
  >(),
  testLayoutAdvice: message<
    { symbols?: string[]; compose?: string[]; seeded?: string[] | null },
    LayoutAdviceReport
  >(),
  testOsListSources: message<undefined, { id: string; enabled: boolean; type: string }[] | null>(),
  testOsCurrentLayout: message<undefined, { platform: string } & LayoutTarget>(),
  testOsActivateLayout: message<LayoutTarget, { platform: string } & TestAnswer>(),
  testOsResetLayout: message<LayoutTarget, { ok: boolean }>(),
  testWinListLayouts: message<undefined, { klid: string; text: string }[]>(),
  testWinSubstitutes: message<undefined, Record<string, string>>(),
  testFocusWindow: message<undefined, boolean>(),
  testForeground: message<undefined, { ours: boolean | null; title: string | null }>(),
  testClickOurWindowAt: message<{ x: number; y: number }, TestAnswer & { phys?: { x: number; y: number } }>(),
  testNativeType: message<
    { text: string; targetTitle?: string; requireOurForeground?: boolean },
    { typed: number; missing: string[]; error?: string }
  >(),
  testNativeScancode: message<{ sc: number; shift?: boolean; altgr?: boolean }, TestAnswer>(),
  testTypeIntoOurForeground: message<
    { keys: { sc: number; shift: boolean; altgr: boolean }[] },
    TestAnswer & { injected: number }
  >(),
  testFeedKeys: message<
    { text: string; real?: boolean; resetFirst?: boolean; delimiter?: string },
    { fed: number; error?: string }
  >(),
  testSeedDemo: message<{ key: string; prefix?: string; value: string }, DemoArmAnswer>(),
  testSweepConfig: message<undefined, SweepConfig>(),
  testWriteReport: message<{ name?: string; json: unknown }, TestAnswer & { file?: string }>(),
  testScreenshot: message<{ name: string }, TestAnswer & { file?: string }>(),
  testSweepLog: message<{ message: string }, true>(),
  testSweepDone: message<undefined, true>(),
};

/** Page to main process, without an answer. */
const SENDS = {
  // Session, shell and windows
  forwardThemeChange: message<Theme>(),
  broadcastLocaleChange: message<string>(),
  tokenHandOver: message<{ accessToken: string; refresh_token: string }>(),
  markTelemetryReady: message(),
  noteFirstFrame: message(),
  /** A form holds what nobody has saved yet, or no longer does. */
  noteUnsavedForm: message<boolean>(),
  /** The form that held the end of the program has its answer. */
  quitAfterForm: message(),
  confirmReplacementRendered: message(),
  confirmPickerRendered: message(),
  hidePickerWindow: message(),
  toggleResourcePreview: message<{ state: boolean }>(),
  toggleQuickAccessWindow: message<{ state: boolean }>(),
  forceHideQuickAccessWindow: message(),
  forceHidePreviewWindow: message(),
  hideQuickAccessWindow: message(),

  // Keyboard and suggestions
  sendKeydownHeartbeat: message(),
  snoozeElevatedReminder: message(),
  acceptPopupRow: message<{ id: Id }>(),
  dismissSuggestPopup: message(),
  acceptPopupSaveOffer: message<Record<string, never>>(),
  turnOffSuggestFeature: message<{ feature: 'suggestions' | 'recall' | 'phraseDiscovery' }>(),

  // Expansion output
  pasteResolvedResource: message<ExecuteResourcePayload>(),
  abortResourceExecution: message<ExecuteResourceError>(),

  // AI commands, credits and dictation
  applyWatchToggle: message<WatcherToggle>(),
  replaceAICommandList: message<AICommand[]>(),
  upsertAICommandBinding: message<AICommand>(),
  removeAICommandBinding: message<{ id: Id }>(),
  hideAICommandWindow: message(),
  pasteAICommandResult: message<AICommandPasteRequest>(),
  /** The command brings nothing: what was typed on follows the marked text. `wasLeft`: its user has been elsewhere. */
  typeBehindMarkedText: message<{ typed: string; wasLeft: boolean }>(),
  relayCreditsState: message<Partial<CreditsState>>(),
  relayCreditsRefresh: message(),
  requestDashboardCredits: message(),
  relayAnalyticsUpdated: message<Record<string, unknown>>(),
  reportSpeechLinkStatus: message<'connected' | 'connecting' | 'disconnected'>(),
  /** The text before is still on its way: nothing is recorded while the key is held. */
  refusePushToTalk: message(),
  setSpeechTriggerEnabled: message<{ enabled: boolean }>(),
  setWhisperEnabled: message<{ enabled: boolean }>(),
  setWhisperOverlaySize: message<{ width: number; height: number }>(),
  AudioVizModeNotice: message<{ mode: 'bars' | 'circular' }>(),
  reportTutorialSpeechState: message<{
    context: TutorialSpeechContext;
    state: string;
    message?: string;
    code?: string;
  }>(),
};

/** Page to main process; the page stands still until the answer is there. */
const SYNCS = {
  getAppVersion: message<undefined, string>(),
  readDeviceIdentity: message<undefined, { id: string; name: string }>(),
  readApiServer: message<undefined, string>(),
  getSecondaryWindowsStatus: message<undefined, SecondaryWindowsStatus>(),
  isTestModeSync: message<undefined, boolean>(),
};

/** Main process to pages. */
export const NOTICES = {
  // Session, shell and windows
  broadcastLocaleChange: message<string>(),
  ThemeNotice: message<{ theme: Theme }>(),
  relayForceSignOut: message<Record<string, unknown>>(),
  tokenHandOver: message<{ accessToken: string; refresh_token: string }>(),
  SpeechSignInNotice: message(),
  TurnOnRequest: message<{ source: 'tray' | 'off_reminder' }>(),
  OffReminderTyped: message<{ notified: boolean; at: number }>(),
  UpdateAvailableNotice: message<{ version: string; packageVersion?: string }>(),
  pageLogMirror: message<string>(),
  GoogleLoginOutcome: message<{ code: string } | { error: string }>(),
  GoogleLoginCancelled: message(),
  TelemetryTrackMessage: message<{ event: string; props: Record<string, unknown> }>(),
  MainErrorReport: message<MainErrorReport>(),
  DebugLine: message<string | { message: string; [field: string]: unknown }>(),
  PowerNotice: message<'sleep' | 'wake' | 'shutdown'>(),
  SnackbarRequest: message<SnackbarRequest>(),
  MenuRedirect: message<string>(),
  /** The user wants to quit, and a form holds something: it asks. */
  QuitHeld: message(),
  /** The wish comes from outside, such as a link: it waits until no form is open. */
  ReloadRequest: message(),
  SecondaryWindowsInitStatus: message<{
    status: 'initializing' | 'ready' | 'error' | 'backgroundReady' | 'backgroundError';
    error?: string;
  }>(),
  /** Typed before the window had the keyboard, and meant for its field. */
  TypedBeforeWindow: message<string>(),
  replacementWindowReset: message<true>(),
  pickerWindowReset: message<true>(),
  ReplacementWindowRequest: message<
    ReplacementWindowRequest & { __session: number; tandrivelFillValues: Record<string, unknown> }
  >(),
  PickerWindowRequest: message<PickerWindowRequest & { __session: number }>(),
  /** "open": it was hidden, and what stands in its field was typed for this time. */
  QuickAccessSignals: message<'reset' | 'open' | 'focus' | 'left'>(),
  previewWindowReset: message(),
  quickAccessVisibility: message<{ opened: boolean }>(),
  previewVisibility: message<boolean>(),

  // Keyboard, matcher and suggestions
  KeyboardBlockedNotice: message(),
  MacSecureInputNotice: message<{ app: string | null }>(),
  MacHookRestartNotice: message<{ reason: string }>(),
  macAccessibilityChanged: message<boolean>(),
  expandSoundKeepAwake: message(),
  DemoFiringEvent: message<{ bare: boolean; literal: string; attempt?: number }>(),
  DemoFiredEvent: message<{
    bare: boolean;
    literal: string;
    pasted: boolean;
    reason?: string;
    attempt?: number;
    ownWindow?: true;
    hotkey?: true;
  }>(),
  DemoBareWatchedEvent: message<{ at: number }>(),
  InlineExpansionFailure: message<{ reason: string; cause?: string; messageKey?: string; action?: string }>(),
  ExpansionReadinessChanged: message<ExpansionReadinessSnapshot>(),
  ElevatedTargetNotice: message<{ via: 'typing' | 'expansion' | 'hotkey'; notify: boolean }>(),
  pushHelperHealth: message<HelperHealth>(),
  SuggestionCardModel: message<SuggestionCardModel>(),
  SuggestFlagsNotice: message<Partial<Pick<SuggestFlags, 'suggestions' | 'recall' | 'phraseDiscovery'>>>(),
  PhraseSaveRequest: message<PhraseCandidate>(),

  // Expansion output
  ExecuteResourceRequest: message<{
    resourceKeyIdentifier: string;
    oldClipboard: string;
    captureSeq: number;
    /** This computer's library lacks it, and it may be part of a password: nobody else may see it. */
    isUnknown?: true;
  }>(),
  TriggerAbortNotice: message<{
    reason:
      | 'NO_KNOWN_TRIGGER'
      | 'CLIPBOARD_UNCHANGED'
      | 'ELEVATED_TARGET'
      | 'TERMINAL_IN_FRONT'
      | 'COMPOSING';
    hotkey: string;
    ourWindowFocused?: boolean;
    source?: 'preview';
  }>(),
  expandSoundCue: message(),
  ExpansionSuccessNotice: message<ExpansionSuccessNotice>(),
  PasteCompletedNotice: message<{ resourceType: string; key: string }>(),
  PasteRefusedNotice: message<{ origin: PasteOrigin }>(),
  PreviewRequest: message<{ resourceKeyIdentifier: string }>(),

  // AI commands, credits and dictation
  CreditsState: message<CreditsState>(),
  relayCreditsRefresh: message(),
  requestDashboardCredits: message(),
  relayAnalyticsUpdated: message<Record<string, unknown>>(),
  HotkeyRegistrationFailure: message<{
    kind: 'resource' | 'preview' | 'quickAccess' | 'aiEnhance' | 'aiCommand';
    hotkey: string;
    isWayland: boolean;
    isPureWayland: boolean;
    taken?: true;
  }>(),
  AICommandWindowData: message<AICommandWindowData>(),
  aiCommandWindowLeft: message(),
  speechLinkStatusChanged: message<string>(),
  AudioVizModeNotice: message<{ mode: 'bars' | 'circular' }>(),
  PushToTalkDownEvent: message<{ heldMs?: number; tutorialSpeech: TutorialSpeechContext | null }>(),
  PushToTalkUpEvent: message<{ holdDurationMs: number }>(),
  PushToTalkMicroTapEvent: message(),
  WhisperOverlayResetNotice: message(),
  WhisperOverlayShownNotice: message(),
  DictationForceStop: message<{ reason: string }>(),
  TutorialSpeechEvent: message<{
    visitId: string;
    attemptId: number;
    state: string;
    code?: string;
    message?: string;
    text?: string;
  }>(),

  // Onboarding
  GuideExpandedEvent: message<{ resourceId: string; mode: 'inline' | 'hotkey' | 'quick_access' }>(),
};

export type Requests = typeof REQUESTS;
export type Sends = typeof SENDS;
export type Syncs = typeof SYNCS;
export type Notices = typeof NOTICES;

type PayloadOf<M> = M extends Message<infer P, infer _A> ? P : never;
type AnswerOf<M> = M extends Message<infer _P, infer A> ? A : never;

export type RequestName = keyof Requests;
export type SendName = keyof Sends;
export type SyncName = keyof Syncs;
export type NoticeName = keyof Notices;

export type RequestPayload<N extends RequestName> = PayloadOf<Requests[N]>;
export type RequestAnswer<N extends RequestName> = AnswerOf<Requests[N]>;
export type SendPayload<N extends SendName> = PayloadOf<Sends[N]>;
export type SyncAnswer<N extends SyncName> = AnswerOf<Syncs[N]>;
export type NoticePayload<N extends NoticeName> = PayloadOf<Notices[N]>;

/** A payload is left out where the message has none, and may be where it can be undefined. */
export type PayloadArgs<P> = [P] extends [undefined]
  ? []
  : undefined extends P
    ? [payload?: P]
    : [payload: P];

export const isRequest = (name: string): name is RequestName => Object.hasOwn(REQUESTS, name);
export const isSend = (name: string): name is SendName => Object.hasOwn(SENDS, name);
export const isNotice = (name: string): name is NoticeName => Object.hasOwn(NOTICES, name);
