/**
 * What an error may tell others: what went wrong, never whose text or file it was about. Messages quote such
 * things in ways that nobody foresees, so only words that this program and its engine use themselves are kept.
 */
const OWN_WORDS = new Set(
  `a abnormally abort aborted absent access active address after again ai all allowed already an and another
  antivirus any api app application argument arguments array as asked async at audio available await away
  backend bad bash batch be because been before being binary blocked blocking body boolean bridge broken buffer
  busy by call called can cannot cant canvas clipboard clock close closed closing code command component
  connect connected connecting connection constant constructor context corrupt could couldnt crash crashed
  create created ctrl damaged darwin database db decode default defined delete denied destroyed device dialog
  dictation did didnt directory disconnected disk display dll do does doesnt during dynamic
  element empty end ended error errors event exceeded exist exists exit exited expected expired export
  failed failure fatal fetch field file find for force forbidden found from full function gateway get gone handle
  handler has have header helper hook hotkey http id image import in index init initialise initialised
  initialization initialize initialized initializing input install installed instance integer internal into
  invalid is isnt iterable it its json key keyboard keys lacks late length library limit linux listener listening
  load loading locked lost machine macos malformed map match may memory message method microphone migration
  missing module more must name native needs net network no node none not nothing now null number object of off old
  on only open opened operation option or os out output overlay own page parse parameter paste patch path
  permission permissions pipe platform plugin position post process program promise properly properties property
  protocol ptt put range re read reading ready received recognised recogniser recorder reference refresh refused
  rejected release reload render reply request required requires reset resource resources respond response
  restart restarting result retry return returned routine schema script secured send sent server service session
  set setting shared signal size socket something spawn stack start started state status stdin stdout stopped stream string
  structure such super support supported symbol sync syntax system table take taken terminated than that the
  thread time timed timeout timer times to token tokens too transaction tried try type unable unauthorized
  unavailable undefined unexpected unhandled unique unknown unsupported update updated url user users valid value
  variable version was websocket were when while whisper win win32 window windows with without work worker
  working write writing wrong x x64 arm64 xhr
  answer answered callback history kernel layout layouts libxtst made oauth opening rebuild requires resolved
  resourcecache scancode sendinput switch tell there this uiohook unreachable wayland xinput xkb xtest xwayland
  access_violation eacces eaddrinuse eagain ebadf ebusy ecanceled econnaborted econnrefused econnreset eexist
  ehostunreach einval eio eisdir emfile enetunreach enoent enomem enospc enotdir enotempty enotfound eperm epipe
  erofs esrch etimedout exdev sigabrt sigbus sighup sigill sigint sigkill sigpipe sigsegv sigterm sigtrap`
    .trim()
    .split(/\s+/),
);
const OWN_CODES = /^(?:ERR_[A-Z\d_]+|SQLITE_[A-Z]+|0x[\dA-F]{8}|[A-Za-z]*(?:Error|Exception))$/;

const OPENING_QUOTE = /(?<![\p{L}\p{N}])["'`“”„«‘]/u;
const CLOSING_QUOTE = /["'`“”»’](?![\p{L}\p{N}])/gu;
const WORD = /[\p{L}\p{N}][\p{L}\p{N}_$']*/gu;
const WORD_OR_SIGN = /[\p{L}\p{M}\p{N}_$']+|\S/gu;
const MAX_LENGTH = 2000;

// Anybody may send a report: each of these steps takes the time that the text's length asks for.

/** From the first quote to the last one: what stands between may have quotes of its own. */
const withoutQuoted = (text: string): string => {
  const start = text.search(OPENING_QUOTE);
  const end = [...text.matchAll(CLOSING_QUOTE)].at(-1)?.index ?? -1;
  return start >= 0 && end > start ? `${text.slice(0, start)}…${text.slice(end + 1)}` : text;
};

/** Takes out gaps with nothing between them, or with a word or two that stand there by chance. */
const joinGaps = (text: string): string => {
  const pieces = text.split('…');
  const isChance = (piece: string) => (piece.match(WORD)?.length ?? 0) <= 2;
  return pieces
    .filter((piece, index) => index === 0 || index === pieces.length - 1 || !isChance(piece))
    .join('…');
};

const describeText = (text: string): string => {
  let follows = false;
  const known = withoutQuoted(text.slice(0, MAX_LENGTH)).replace(WORD_OR_SIGN, (part) => {
    if (/^[.,:;()[\]/=+-]$/.test(part)) return part;
    // A number means something after a word of ours, as in "status code 404".
    follows = /^\d+$/.test(part)
      ? follows && part.length <= 3
      : OWN_CODES.test(part) || OWN_WORDS.has(part.replaceAll("'", '').toLowerCase());
    return follows ? part : '…';
  });
  return joinGaps(known);
};

/** Places in our own code, without the folder it lies in; the message above them stands in its own field. */
const FUNCTION_NAME = /^[\w$.<> [\]]+$/;
const PLACE = /^[\w.-]+\.[cm]?[jt]sx?:\d+:\d+\)?$/;
const describeFrame = (line: string): string | null => {
  const text = line.trim();
  if (!text.startsWith('at ')) return null;
  const bracket = text.indexOf('(');
  const name = text.slice(3, Math.max(bracket, 3)).trim();
  const place = text.slice(1 + Math.max(bracket, 2, text.lastIndexOf('/'), text.lastIndexOf('\\')));
  if (!PLACE.test(place)) return null;
  return `at ${FUNCTION_NAME.test(name) ? `${name} ` : ''}(${place.replace(')', '')})`;
};
const describeStack = (stack: string): string =>
  stack
    .split('\n')
    .map(describeFrame)
    .filter((frame) => frame !== null)
    .join('\n');

/** A failed request has its headers and its body among its fields. */
const PRIVATE_FIELDS = /^(config|request|response|headers|data|body)$|token|password|authorization/i;
/** Whatever else names a field may have been typed. */
const FIELD_NAME = /^[a-z_]{1,40}$/i;
const SOURCE = /^[\w.:-]{1,80}$/;
const MAX_DEPTH = 5;

const describeField = (name: string, value: unknown, depth: number): unknown => {
  if (typeof value !== 'string') return describeError(value, depth);
  if (name === 'stack') return describeStack(value);
  // The place in our code that reports.
  return name === 'from' && SOURCE.test(value) ? value : describeText(value);
};

export const describeError = (value: unknown, depth = 0): unknown => {
  if (typeof value === 'function') return undefined;
  if (typeof value === 'string') return describeText(value);
  if (typeof value !== 'object' || value === null) return value;
  if (depth > MAX_DEPTH) return '…';
  if (Array.isArray(value)) return value.map((item) => describeError(item, depth + 1));
  const { name, message, stack, cause } = value as Error;
  // An error doesn't list these four among its fields.
  const hidden = value instanceof Error ? { name, message, stack, cause } : {};
  return Object.fromEntries(
    Object.entries({ ...hidden, ...value })
      .filter(([field]) => FIELD_NAME.test(field) && !PRIVATE_FIELDS.test(field))
      .map(([field, held]) => [field, describeField(field, held, depth + 1)]),
  );
};
