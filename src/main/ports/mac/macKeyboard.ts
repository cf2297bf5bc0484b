import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('layoutDecoder');

/** The system's table of a keyboard layout; valid only while it is being read. */
export interface MacKeyLayout {
  address: bigint;
  length: number;
  keyboardType: number;
}

export interface MacInputSource {
  /** Such as "de" or "zh-Hans". */
  language: string | null;
  id: string | null;
  /** The way to type that is chosen, of an input method with several. */
  modeId: string | null;
}

/** The calls to macOS about keyboard layouts, with plain answers. */
export interface MacKeyboard {
  /** Null when the active input source has no table. */
  withActiveLayout<T>(read: (layout: MacKeyLayout) => T): T | null;
  ofEnabledLayouts<T>(read: (layout: MacKeyLayout) => T): T[];
  /** Null when the translation fails. Modifiers as in `MAC_MODIFIERS`. */
  translate(
    layout: MacKeyLayout,
    keyCode: number,
    modifiers: number,
    deadKeyState: number,
  ): { text: string; deadKeyState: number } | null;
  capsLock(): boolean;
  activeInputSource(): MacInputSource | null;
}

export const MAC_MODIFIERS = { command: 1, shift: 2, option: 8 };

const UTF8 = 0x08000100;
const MOST_UNITS = 8;
const HARDWARE_STATE = 1;
const CAPS_LOCK = 0x10000;
const TEXT_BYTES = { language: 32, id: 256 };

const bind = (): MacKeyboard => {
  const { load } = foreignFunctions();
  const carbon = load('/System/Library/Frameworks/Carbon.framework/Carbon');
  const foundation = load('/System/Library/Frameworks/CoreFoundation.framework/CoreFoundation');
  const graphics = load('/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics');

  const activeLayoutSource = carbon.func('void *TISCopyCurrentKeyboardLayoutInputSource()');
  const activeSource = carbon.func('void *TISCopyCurrentKeyboardInputSource()');
  const listSources = carbon.func('void *TISCreateInputSourceList(void *filter, bool allInstalled)');
  const propertyOf = carbon.func('void *TISGetInputSourceProperty(void *source, void *key)');
  const keyboardType = carbon.func('uint8_t LMGetKbdType()');
  const translate = carbon.func(
    'int32_t UCKeyTranslate(void *layout, uint16_t keyCode, uint16_t action, uint32_t modifiers, uint32_t keyboardType, uint32_t options, void *deadKeyState, unsigned long size, void *length, void *text)',
  );
  const flagsState = graphics.func('uint64_t CGEventSourceFlagsState(int32_t state)');
  const release = foundation.func('void CFRelease(void *object)');
  const typeOf = foundation.func('unsigned long CFGetTypeID(void *object)');
  const dataType = foundation.func('unsigned long CFDataGetTypeID()')();
  const arrayType = foundation.func('unsigned long CFArrayGetTypeID()')();
  const stringType = foundation.func('unsigned long CFStringGetTypeID()')();
  const bytesOf = foundation.func('void *CFDataGetBytePtr(void *data)');
  const lengthOf = foundation.func('long CFDataGetLength(void *data)');
  const countOf = foundation.func('long CFArrayGetCount(void *array)');
  const valueAt = foundation.func('void *CFArrayGetValueAtIndex(void *array, long index)');
  const readString = foundation.func(
    'bool CFStringGetCString(void *string, void *text, long size, uint32_t encoding)',
  );
  const makeString = foundation.func(
    'void *CFStringCreateWithCString(void *allocator, const char *text, uint32_t encoding)',
  );
  const keys = {
    layoutData: makeString(null, 'TISPropertyUnicodeKeyLayoutData', UTF8),
    languages: makeString(null, 'TISPropertyInputSourceLanguages', UTF8),
    id: makeString(null, 'TISPropertyInputSourceID', UTF8),
    modeId: makeString(null, 'TISPropertyInputModeID', UTF8),
  };

  const property = (source: unknown, key: unknown, type: unknown): unknown => {
    const value = propertyOf(source, key);
    return value && typeOf(value) === type ? value : null;
  };
  const textOf = (string: unknown, size: number) => {
    if (!string || typeOf(string) !== stringType) return null;
    const text = Buffer.alloc(size);
    return readString(string, text, size, UTF8) ? text.toString('utf8').split('\0')[0]! : null;
  };
  const layoutOf = (source: unknown): MacKeyLayout | null => {
    const data = property(source, keys.layoutData, dataType);
    return data
      ? { address: bytesOf(data), length: Number(lengthOf(data)), keyboardType: keyboardType() }
      : null;
  };
  const using = <T>(object: unknown, read: (object: unknown) => T): T | null => {
    if (!object) return null;
    try {
      return read(object);
    } finally {
      release(object);
    }
  };

  const deadKey = Buffer.alloc(4);
  const length = Buffer.alloc(8);
  const text = Buffer.alloc(MOST_UNITS * 2);

  return {
    withActiveLayout: (read) =>
      using(activeLayoutSource(), (source) => {
        const layout = layoutOf(source);
        return layout && read(layout);
      }),
    ofEnabledLayouts: (read) =>
      using(listSources(null, false), (list) =>
        Array.from({ length: Number(countOf(list)) }, (_, index) => layoutOf(valueAt(list, index)))
          .filter((layout) => layout !== null)
          .map(read),
      ) ?? [],
    translate(layout, keyCode, modifiers, deadKeyState) {
      deadKey.writeUInt32LE(deadKeyState);
      const { address, keyboardType: type } = layout;
      if (translate(address, keyCode, 0, modifiers, type, 0, deadKey, MOST_UNITS, length, text) !== 0) {
        return null;
      }
      const units = Number(length.readBigUInt64LE());
      return { text: text.toString('utf16le', 0, units * 2), deadKeyState: deadKey.readUInt32LE() };
    },
    capsLock: () => (Number(flagsState(HARDWARE_STATE)) & CAPS_LOCK) !== 0,
    activeInputSource: () =>
      using(activeSource(), (source) => {
        const languages = property(source, keys.languages, arrayType);
        const first = languages && countOf(languages) > 0 ? valueAt(languages, 0) : null;
        return {
          language: textOf(first, TEXT_BYTES.language)?.toLowerCase() ?? null,
          id: textOf(propertyOf(source, keys.id), TEXT_BYTES.id),
          modeId: textOf(propertyOf(source, keys.modeId), TEXT_BYTES.id),
        };
      }),
  };
};

export const openMacKeyboard = (): MacKeyboard | null => {
  try {
    return bind();
  } catch (error) {
    log.warn('the keyboard layout is out of reach:', error);
    return null;
  }
};
