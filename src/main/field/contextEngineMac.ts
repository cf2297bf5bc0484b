import { logger } from '#main/log.ts';
import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import type { AxAnswer, AxRange, AxRef, MacAccessibility } from '../ports/mac/macAccessibility.ts';
import { paragraphAround } from './paragraphAround.ts';

const log = logger('contextEngineMac');

const NO_VALUE = -25212;
const CANNOT_COMPLETE = -25204;
const WAKE_EVERY_MS = 3000;
const CHARACTER = { width: 80, height: 60 };
const TALLEST_FIELD = 200;

const SAFE_ROLES = new Set(['AXTextArea', 'AXTextField', 'AXComboBox', 'AXSearchField']);
export const isMacRoleSafe = (role: string, subrole: string): boolean =>
  SAFE_ROLES.has(role) && subrole !== 'AXSecureTextField';

export interface MacFieldPeek {
  value: string;
  selection: string;
}

export interface ParagraphSelection {
  /** The selection was made, and the application confirms it. */
  applied: boolean;
  text: string;
}

/** Reads the text field that has the keyboard, through macOS's accessibility. Nothing throws. */
export interface MacFieldReader {
  isMacAxAvailable(): boolean;
  peekMacContext(): MacFieldPeek | null;
  selectParagraphMac(): ParagraphSelection;
  macCaretRect(): ScreenRect | null;
  macFocusedFieldIsPassword(): boolean;
}

export interface MacFieldDeps {
  accessibility(): MacAccessibility | null;
  foregroundPid(): number | null;
  ownPid: number;
}

const NOT_APPLIED: ParagraphSelection = { applied: false, text: '' };
const rounded = (...numbers: number[]) => numbers.map(Math.round);

const isSmall = ({ width, height }: ScreenRect) => width <= CHARACTER.width && height <= CHARACTER.height;

export const createMacFieldReader = ({
  accessibility,
  foregroundPid,
  ownPid,
}: MacFieldDeps): MacFieldReader => {
  const wokenAt = new Map<number, number>();
  let lastLine = '';

  const diagnose = (line: string) => {
    if (line === lastLine) return;
    lastLine = line;
    log.debug(`DIAG caret: ${line}`);
  };

  /** Hands an object over and gives it back to the system afterwards. */
  const using = <T>(ax: MacAccessibility, ref: AxRef | null, use: (ref: AxRef) => T): T | null => {
    if (ref === null) return null;
    try {
      return use(ref);
    } finally {
      ax.release(ref);
    }
  };
  const read = <T>(ax: MacAccessibility, answer: AxAnswer, take: (value: AxRef) => T): T | null =>
    using(ax, answer.value, take);
  const text = (ax: MacAccessibility, element: AxRef, attribute: string) =>
    read(ax, ax.copy(element, attribute), ax.textOf) ?? '';

  const wake = (ax: MacAccessibility, pid: number) => {
    const now = Date.now();
    if (!pid || pid === ownPid || now - (wokenAt.get(pid) ?? Number.NEGATIVE_INFINITY) < WAKE_EVERY_MS)
      return;
    wokenAt.set(pid, now);
    using(ax, ax.application(pid), (application) => {
      for (const attribute of ['AXEnhancedUserInterface', 'AXManualAccessibility']) {
        const code = ax.setTrue(application, attribute);
        if (code !== false) diagnose(`ax-enable pid=${pid} ${attribute} err=${code}`);
      }
    });
  };
  const wakeFocusedApplication = (ax: MacAccessibility) => {
    using(ax, ax.systemWide(), (system) =>
      read(ax, ax.copy(system, 'AXFocusedApplication'), (application) => wake(ax, ax.pidOf(application))),
    );
  };

  const focusedOfFrontmost = (ax: MacAccessibility): AxRef | null => {
    const pid = foregroundPid();
    if (!pid || pid === ownPid) return null;
    return using(ax, ax.application(pid), (application) => {
      const { code, value } = ax.copy(application, 'AXFocusedUIElement');
      if (value !== null) {
        diagnose(`focused via app-by-pid pid=${pid}`);
        return value;
      }
      diagnose(`app-by-pid focus err=${code} pid=${pid} → wake`);
      wake(ax, pid);
      return null;
    });
  };

  const focusedMacElement = (ax: MacAccessibility): AxRef | null => {
    const { code, value } = using(ax, ax.systemWide(), (system) => ax.copy(system, 'AXFocusedUIElement')) ?? {
      code: NO_VALUE,
      value: null,
    };
    if (code === NO_VALUE) wakeFocusedApplication(ax);
    return code === CANNOT_COMPLETE ? focusedOfFrontmost(ax) : value;
  };

  /** Asks the element that has the keyboard; a failure is logged and answers null. */
  const askFocused = <T>(what: string, ask: (ax: MacAccessibility, element: AxRef) => T | null): T | null => {
    try {
      const ax = accessibility();
      return ax && using(ax, focusedMacElement(ax), (element) => ask(ax, element));
    } catch (error) {
      log.warn(`${what} failed:`, error);
      return null;
    }
  };
  const isSafe = (ax: MacAccessibility, element: AxRef) =>
    isMacRoleSafe(text(ax, element, 'AXRole'), text(ax, element, 'AXSubrole'));

  const rectFrom = (ax: MacAccessibility, value: AxRef): ScreenRect | null => {
    const [x = Number.NaN, y = Number.NaN, width = 0, height = 0] = ax.numbersOf(value, 'rect') ?? [];
    return Number.isFinite(x) && Number.isFinite(y) ? { x, y, width, height } : null;
  };

  const boundsOf = (ax: MacAccessibility, element: AxRef, range: AxRange): ScreenRect | null => {
    const made = ax.makeRange(range);
    if (made === null) diagnose('bounds: AXValueCreate=null');
    return using(ax, made, (parameter) => {
      const answer = ax.copyFor(element, 'AXBoundsForRange', parameter);
      if (answer.value === null) diagnose(`bounds: err=${answer.code} len=${range.length}`);
      return read(ax, answer, (value) => {
        const rect = rectFrom(ax, value);
        if (!rect) diagnose('bounds: AXValueGetValue(rect)=false');
        else if (rect.height > 0) return rect;
        else
          diagnose(
            `bounds: invalid rect (${rounded(rect.x, rect.y, rect.width, rect.height)}) len=${range.length}`,
          );
        return null;
      });
    });
  };

  const caretLocation = (ax: MacAccessibility, element: AxRef): number => {
    const answer = ax.copy(element, 'AXSelectedTextRange');
    if (answer.value === null) {
      diagnose(`AXSelectedTextRange err=${answer.code} role=${text(ax, element, 'AXRole')}`);
      return -1;
    }
    const range = read(ax, answer, ax.rangeOf);
    if (!range) diagnose('AXValueGetValue(range)=false');
    else if (range.location < 0) diagnose(`invalid location: ${range.location}`);
    return range && range.location >= 0 ? range.location : -1;
  };

  const caretByCharacters = (ax: MacAccessibility, element: AxRef, location: number): ScreenRect | null => {
    if (location < 0) return null;
    const before = location > 0 ? boundsOf(ax, element, { location: location - 1, length: 1 }) : null;
    if (before && isSmall(before)) {
      const { x, y, width, height } = before;
      diagnose(`ok prev-char (${rounded(x, y)},w${Math.round(width)},h${Math.round(height)})`);
      return { x: x + width, y, width: 0, height };
    }
    const next = boundsOf(ax, element, { location, length: 1 });
    if (next && isSmall(next)) {
      diagnose(`ok next-char (${rounded(next.x, next.y)},h${Math.round(next.height)})`);
      return { ...next, width: 0 };
    }
    const empty = boundsOf(ax, element, { location, length: 0 });
    if (!empty || empty.height > CHARACTER.height) return null;
    diagnose(`ok empty-range (${rounded(empty.x, empty.y)},h${Math.round(empty.height)})`);
    return empty;
  };

  const caretByMarker = (ax: MacAccessibility, element: AxRef): ScreenRect | null => {
    const selected = ax.copy(element, 'AXSelectedTextMarkerRange');
    if (selected.value === null) diagnose(`marker: selected err=${selected.code}`);
    return read(ax, selected, (marker) => {
      const bounds = ax.copyFor(element, 'AXBoundsForTextMarkerRange', marker);
      if (bounds.value === null) diagnose(`marker: bounds err=${bounds.code}`);
      return read(ax, bounds, (value) => {
        const rect = rectFrom(ax, value);
        if (!rect) diagnose('marker: AXValueGetValue(rect)=false');
        else if (rect.height > 0 && rect.height <= CHARACTER.height) {
          diagnose(`ok text-marker (${rounded(rect.x, rect.y)},h${Math.round(rect.height)})`);
          return { ...rect, width: 0 };
        } else diagnose(`marker: unusable rect (${rounded(rect.x, rect.y, rect.width, rect.height)})`);
        return null;
      });
    });
  };

  const caretByFrame = (ax: MacAccessibility, element: AxRef): ScreenRect | null => {
    const [position, size] = [ax.copy(element, 'AXPosition'), ax.copy(element, 'AXSize')];
    const point = read(ax, position, (value) => ax.numbersOf(value, 'point'));
    const extent = read(ax, size, (value) => ax.numbersOf(value, 'size'));
    if (position.value === null || size.value === null) {
      diagnose(`frame: err pos=${position.code} size=${size.code}`);
      return null;
    }
    if (!point || !extent) {
      diagnose('frame: AXValueGetValue=false');
      return null;
    }
    const [x = Number.NaN, y = Number.NaN] = point;
    const [width = 0, height = 0] = extent;
    const usable = Number.isFinite(x) && Number.isFinite(y) && height > 0 && height <= TALLEST_FIELD;
    const place = `(${rounded(x, y)},${Math.round(width)}x${Math.round(height)})`;
    diagnose(usable ? `ok element-frame ${place}` : `frame: unusable rect ${place}`);
    return usable ? { x, y, width: 0, height } : null;
  };

  return {
    isMacAxAvailable: () => accessibility() !== null,
    peekMacContext: () =>
      askFocused('peek', (ax, element) =>
        isSafe(ax, element)
          ? { value: text(ax, element, 'AXValue'), selection: text(ax, element, 'AXSelectedText') }
          : null,
      ),
    macFocusedFieldIsPassword: () =>
      askFocused('password check', (ax, element) => text(ax, element, 'AXSubrole') === 'AXSecureTextField') ??
      false,
    selectParagraphMac: () =>
      askFocused('selectParagraph', (ax, element) => {
        const value = isSafe(ax, element) ? text(ax, element, 'AXValue') : '';
        const caret = value ? read(ax, ax.copy(element, 'AXSelectedTextRange'), ax.rangeOf) : null;
        if (!caret) return null;
        const paragraph = paragraphAround(value, caret.location);
        const wanted = paragraph.text.trim();
        if (!wanted) return null;
        const range = ax.makeRange({ location: paragraph.start, length: paragraph.end - paragraph.start });
        const code = using(ax, range, (made) => ax.set(element, 'AXSelectedTextRange', made));
        const applied = code === 0 && text(ax, element, 'AXSelectedText').trim() === wanted;
        return applied ? { applied, text: paragraph.text } : null;
      }) ?? NOT_APPLIED,
    macCaretRect: () => {
      if (!accessibility()) diagnose('init=false');
      let asked = false;
      const caret = askFocused('macCaretRect', (ax, element) => {
        asked = true;
        const location = caretLocation(ax, element);
        const found =
          caretByCharacters(ax, element, location) ?? caretByMarker(ax, element) ?? caretByFrame(ax, element);
        if (found) return found;
        diagnose(`no usable rect (loc=${location})`);
        wakeFocusedApplication(ax);
        return null;
      });
      if (!asked && accessibility()) diagnose('focusedElement=null (AX trust / no focus?)');
      return caret;
    },
  };
};
