import { logger } from '#main/log.ts';
import type { UiaAddon } from '../ports/windows/uiaAddon.ts';
import type { MacFieldReader, ParagraphSelection } from './contextEngineMac.ts';

const log = logger('contextEngine');

/** Physical pixels on Windows, points on macOS. */
export interface CaretRect {
  x: number;
  y: number;
  width: number;
  height: number;
  /** What the rectangle was taken from, such as "caret" or "field". */
  source: string;
  fontName?: string;
  fontSize?: number;
  fieldX?: number;
  fieldY?: number;
  fieldWidth?: number;
  fieldHeight?: number;
}

export interface FocusedContext {
  paragraph: string;
  selection: string;
  fieldName: string;
}

export interface TextTarget {
  text: string;
  method: 'existing-selection' | 'uia' | 'keyboard' | 'none';
}

/** The text field that has the keyboard, on Windows and macOS. Linux has a reader of its own, which answers later. */
export interface ContextEngine {
  isUiaAvailable(): boolean;
  getCaretRectPhysical(): CaretRect | null;
  peekContext(): FocusedContext | null;
  focusedFieldIsPassword(): boolean;
  /** The text that a command acts on; `keystrokeSelect` selects some with keys where nothing else can. */
  acquireTarget(keystrokeSelect: () => Promise<string>): Promise<TextTarget>;
}

export interface ContextEngineDeps {
  platform: NodeJS.Platform;
  loadAddon(): UiaAddon | null;
  mac: MacFieldReader;
}

type Fields = Record<string, unknown>;

const numberOf = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : 0;
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
const isBlank = (text: string) => !text.trim();

const caretOf = (answer: Fields): CaretRect => {
  const { x, y, width, height, source, fontName, fontSize, fieldX, fieldY, fieldWidth, fieldHeight } = answer;
  return {
    x: numberOf(x),
    y: numberOf(y),
    width: numberOf(width),
    height: numberOf(height),
    source: textOf(source) || 'field',
    ...(textOf(fontName) && { fontName: textOf(fontName) }),
    ...(numberOf(fontSize) > 0 && { fontSize: numberOf(fontSize) }),
    ...(Number.isFinite(fieldX) &&
      numberOf(fieldWidth) > 0 && {
        fieldX: numberOf(fieldX),
        fieldY: numberOf(fieldY),
        fieldWidth: numberOf(fieldWidth),
        fieldHeight: numberOf(fieldHeight),
      }),
  };
};

export const createContextEngine = ({ platform, loadAddon, mac }: ContextEngineDeps): ContextEngine => {
  let loaded: UiaAddon | null | undefined;
  const addon = (): UiaAddon | null => {
    if (loaded === undefined) loaded = platform === 'win32' ? loadAddon() : null;
    return loaded;
  };
  const onMac = platform === 'darwin';

  /** Nothing when the add-on can't answer. */
  const ask = (question: 'getCaretRect' | 'readFocusedContext'): Fields | null => {
    const answer = addon()?.[question]?.() as Fields | null | undefined;
    return answer?.ok === true ? answer : null;
  };
  const quietly = <T>(run: () => T, otherwise: T, complaint?: string): T => {
    try {
      return run();
    } catch (error) {
      if (complaint) log.warn(complaint, error);
      return otherwise;
    }
  };

  const peekContext = () =>
    quietly(
      () => {
        const context = ask('readFocusedContext');
        if (!context || context.isPassword === true) return null;
        const { paragraph, selection, fieldName } = context;
        return { paragraph: textOf(paragraph), selection: textOf(selection), fieldName: textOf(fieldName) };
      },
      null,
      'readFocusedContext failed:',
    );

  const selectionAndParagraph = (): TextTarget | null => {
    const found = (selection: string | undefined, select: () => ParagraphSelection): TextTarget | null => {
      if (selection && !isBlank(selection)) return { text: selection, method: 'existing-selection' };
      const { applied, text } = select();
      return applied && !isBlank(text) ? { text, method: 'uia' } : null;
    };
    const windows = addon();
    if (windows) {
      const select = () => windows.selectParagraphAroundCaret() as ParagraphSelection;
      return quietly(
        () => found(peekContext()?.selection, select),
        null,
        'selectParagraphAroundCaret failed:',
      );
    }
    if (!onMac) return null;
    return quietly(
      () => found(mac.peekMacContext()?.selection, mac.selectParagraphMac),
      null,
      'macOS path failed:',
    );
  };

  return {
    isUiaAvailable: () => addon() !== null,
    getCaretRectPhysical: () =>
      quietly(() => {
        if (addon()?.getCaretRect) {
          const answer = ask('getCaretRect');
          return answer && caretOf(answer);
        }
        const caret = onMac ? mac.macCaretRect() : null;
        return caret && { ...caret, source: 'caret' };
      }, null),
    peekContext,
    focusedFieldIsPassword: () =>
      quietly(
        () =>
          addon() ? ask('readFocusedContext')?.isPassword === true : onMac && mac.macFocusedFieldIsPassword(),
        false,
      ),
    async acquireTarget(keystrokeSelect) {
      const target = selectionAndParagraph();
      if (target) return target;
      try {
        const text = await keystrokeSelect();
        if (!isBlank(text)) return { text, method: 'keyboard' };
      } catch (error) {
        log.warn('keystroke selection failed:', error);
      }
      return { text: '', method: 'none' };
    },
  };
};
