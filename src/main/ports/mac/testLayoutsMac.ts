/** Chooses input sources of macOS; only the self-test needs that. */
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('layoutDecoder');

export interface MacTestLayouts {
  list(): { id: string; enabled: boolean; type: string }[];
  currentId(): string | null;
  /** Chooses an input source, and enables it first where needed. */
  select(id: string): boolean;
  /** Disables the sources that `select` has enabled, but for the one given. */
  disableAdded(keep?: string): void;
}

const UTF8 = 0x08000100;
const TEXT_BYTES = 256;

const bind = (): MacTestLayouts => {
  const { load } = foreignFunctions();
  const carbon = load('/System/Library/Frameworks/Carbon.framework/Carbon');
  const foundation = load('/System/Library/Frameworks/CoreFoundation.framework/CoreFoundation');
  const listSources = carbon.func('void *TISCreateInputSourceList(void *filter, bool allInstalled)');
  const activeSource = carbon.func('void *TISCopyCurrentKeyboardInputSource()');
  const propertyOf = carbon.func('void *TISGetInputSourceProperty(void *source, void *key)');
  const selectSource = carbon.func('int32_t TISSelectInputSource(void *source)');
  const enableSource = carbon.func('int32_t TISEnableInputSource(void *source)');
  const disableSource = carbon.func('int32_t TISDisableInputSource(void *source)');
  const release = foundation.func('void CFRelease(void *object)');
  const countOf = foundation.func('long CFArrayGetCount(void *array)');
  const valueAt = foundation.func('void *CFArrayGetValueAtIndex(void *array, long index)');
  const isTrue = foundation.func('bool CFBooleanGetValue(void *value)');
  const readString = foundation.func(
    'bool CFStringGetCString(void *string, void *text, long size, uint32_t encoding)',
  );
  const makeString = foundation.func(
    'void *CFStringCreateWithCString(void *allocator, const char *text, uint32_t encoding)',
  );
  const key = (name: string) => makeString(null, `TISPropertyInputSource${name}`, UTF8);
  const keys = { id: key('ID'), type: key('Type'), enabled: key('IsEnabled') };

  const textOf = (source: unknown, name: unknown) => {
    const value = propertyOf(source, name);
    const text = Buffer.alloc(TEXT_BYTES);
    return value && readString(value, text, TEXT_BYTES, UTF8) ? text.toString('utf8').split('\0')[0]! : null;
  };
  const isEnabled = (source: unknown) => {
    const value = propertyOf(source, keys.enabled);
    return Boolean(value && isTrue(value));
  };
  const ofInstalled = <T>(read: (sources: unknown[]) => T): T => {
    const list = listSources(null, true);
    try {
      return read(Array.from({ length: Number(countOf(list)) }, (_, index) => valueAt(list, index)));
    } finally {
      release(list);
    }
  };

  const added = new Set<string>();

  return {
    list: () =>
      ofInstalled((sources) =>
        sources.flatMap((source) => {
          const id = textOf(source, keys.id);
          return id ? [{ id, enabled: isEnabled(source), type: textOf(source, keys.type) ?? '' }] : [];
        }),
      ),
    currentId() {
      const source = activeSource();
      if (!source) return null;
      try {
        return textOf(source, keys.id);
      } finally {
        release(source);
      }
    },
    select: (id) =>
      ofInstalled((sources) => {
        const source = sources.find((one) => textOf(one, keys.id) === id);
        if (!source) return false;
        if (!isEnabled(source) && enableSource(source) === 0) added.add(id);
        const status = selectSource(source);
        if (status !== 0) log.warn(`TISSelectInputSource(${id}) → OSStatus ${status}`);
        return status === 0;
      }),
    disableAdded: (keep) =>
      ofInstalled((sources) => {
        for (const source of sources) {
          const id = textOf(source, keys.id);
          if (id && id !== keep && added.delete(id)) disableSource(source);
        }
      }),
  };
};

export const openMacTestLayouts = (): MacTestLayouts | null => {
  try {
    return bind();
  } catch (error) {
    log.warn('input sources can not be changed:', error);
    return null;
  }
};
