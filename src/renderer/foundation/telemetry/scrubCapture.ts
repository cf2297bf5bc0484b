/** Takes out of each report what tells where the program lies and who uses the computer. */

/** Only the program's own route: no address, no query, no ids. */
export const appRouteOnly = (value: unknown): string => {
  const text = String(value ?? '');
  if (!text) return '';
  const hash = text.indexOf('#');
  const isAddress = /^[a-z][a-z0-9+.-]*:/i.test(text);
  const route = hash >= 0 ? text.slice(hash + 1) : isAddress ? '/' : text;
  const path = route.split('?')[0] ?? '';
  return (path.startsWith('/') ? path : `/${path}`).replace(/\/\d+(?=\/|$)/g, '/:id');
};

export const maskHomePathsInText = (text: string): string =>
  text
    .replace(/file:\/\/[^\s"'`<>]*/gi, appRouteOnly)
    .replace(/([a-z]:[\\/]{1,4}users[\\/]{1,4})[^\\/\r\n"'`)]{1,128}/gi, '$1~')
    .replace(/(\/(?:Users|home)\/)[^/\r\n"'`)]{1,128}/g, '$1~');

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

const PATH_FIELDS: [path: string, address: string | null][] = [
  ['$pathname', '$current_url'],
  ['$initial_pathname', '$initial_current_url'],
  ['$session_entry_pathname', '$session_entry_url'],
  ['$prev_pageview_pathname', null],
];
const ADDRESS_FIELDS = [
  '$current_url',
  '$referrer',
  '$initial_current_url',
  '$initial_referrer',
  '$session_entry_url',
  '$session_entry_referrer',
];
const HOST_FIELDS = [
  '$host',
  '$referring_domain',
  '$initial_host',
  '$initial_referring_domain',
  '$session_entry_host',
  '$session_entry_referring_domain',
];

/** A path on the disk rather than a route: the page itself, the packaged program, a user's folder. */
const isDiskPath = (path: string): boolean =>
  /\.html?$|app\.asar|[\\/](Users|home)[\\/]|\\/.test(path) || /^\/?[a-z]:\//i.test(path);

const scrubFields = (fields: Fields): void => {
  for (const [path, address] of PATH_FIELDS) {
    const value = fields[path];
    if (typeof value !== 'string') continue;
    const from = address && fields[address];
    if (!isDiskPath(value)) fields[path] = appRouteOnly(value);
    else fields[path] = typeof from === 'string' && from ? appRouteOnly(from) : '/';
  }
  const change = (names: string[], to: (value: string) => string) => {
    for (const name of names) {
      const value = fields[name];
      if (typeof value === 'string' && value !== '$direct') fields[name] = to(value);
    }
  };
  change(ADDRESS_FIELDS, appRouteOnly);
  change(HOST_FIELDS, () => 'tandrivel');
  change(['route'], appRouteOnly);
  const person = fields.$initial_person_info;
  if (isFields(person)) {
    if (typeof person.u === 'string') person.u = appRouteOnly(person.u);
    if (typeof person.r === 'string' && person.r !== '$direct') person.r = appRouteOnly(person.r);
  }
};

const MAX_DEPTH = 12;
const NAMES_A_FOLDER = /file:|app\.asar|[a-z]:[\\/]{1,4}users[\\/]/i;
const NAMES_A_HOME = /\/(Users|home)\//;

const maskDeeply = (fields: Fields, depth = 0): void => {
  for (const [name, value] of Object.entries(fields)) {
    if (typeof value === 'string') {
      if (NAMES_A_FOLDER.test(value) || NAMES_A_HOME.test(value)) fields[name] = maskHomePathsInText(value);
    } else if (isFields(value) && depth < MAX_DEPTH) {
      maskDeeply(value, depth + 1);
    }
  }
};

/** Runs on each report before it is sent; one that can't be scrubbed is dropped. */
export const scrubCaptureForPrivacy = <Capture>(capture: Capture): Capture | null => {
  if (!isFields(capture)) return capture;
  try {
    const event = capture as Fields;
    const properties = isFields(event.properties) ? event.properties : {};
    for (const fields of [properties, properties.$set, properties.$set_once, event.$set, event.$set_once]) {
      if (isFields(fields)) scrubFields(fields);
    }
    for (const fields of [properties, event.$set, event.$set_once]) if (isFields(fields)) maskDeeply(fields);
    return capture;
  } catch {
    return null;
  }
};
