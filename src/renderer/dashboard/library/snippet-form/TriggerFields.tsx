import Box from '@mui/material/Box';
import FormHelperText from '@mui/material/FormHelperText';
import TextField from '@mui/material/TextField';
import { type ReactNode, type Ref, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { cleanedInput } from '#renderer/ui/form/cleanedInput.ts';
import { useTriggersAsTyped } from '#renderer/ui/useTriggersAsTyped.ts';
import { MAX_TRIGGER_KEY_LENGTH } from '#shared/activationModes.ts';
import {
  findShadowingTrigger,
  isKeyTooLong,
  splitLeadingPrefix,
  stripToBareKey,
  stripToPrefixSymbols,
} from '#shared/snippet/triggerRules.ts';
import { keyboardWarnings, type Untypeable } from './keyboardWarnings.ts';
import type { SnippetDraft } from './snippetDraft.ts';
import type { SnippetErrors } from './snippetErrors.ts';
import { useLibraryTriggerLiterals } from './useLibraryTriggerLiterals.ts';

interface Props {
  draft: SnippetDraft;
  onChange(change: Partial<SnippetDraft>): void;
  errors: SnippetErrors;
  /** All messages show once the user has tried to save. */
  tried: boolean;
  /** Triggers begin with a symbol and fire as they are typed. */
  inline: boolean;
  /** The symbol to propose. */
  hint: string | null;
  /** What the keyboard can't type. */
  untypeable: Untypeable;
  saved?: { id: number; key: string } | undefined;
  keyRef: Ref<HTMLInputElement>;
  /** Enter was pressed in the name. */
  onDone(): void;
  /** Shown while there is nothing to say about the fields. */
  preview: ReactNode;
  /** A further field in the same line. */
  children: ReactNode;
}

interface Message {
  kind: 'info' | 'warning' | 'error';
  text: string;
}

export const TriggerFields = (props: Props) => {
  const {
    draft,
    onChange,
    errors,
    tried,
    inline,
    hint,
    untypeable,
    saved,
    keyRef,
    onDone,
    preview,
    children,
  } = props;
  const { name, key, prefix } = draft;
  const t = useTranslate();
  const asTyped = useTriggersAsTyped();
  const [left, setLeft] = useState<Partial<Record<keyof SnippetErrors, boolean>>>({});
  const others = useLibraryTriggerLiterals(saved?.id);
  const literal = inline ? prefix + key : key;
  const shadowing = inline && key ? findShadowingTrigger(literal, others) : null;

  const errorOf = (field: 'name' | 'key' | 'prefix', always = false): string | undefined => {
    // What is still empty is no mistake before somebody tries to save it.
    const error = always || tried || (left[field] && draft[field]) ? errors[field] : undefined;
    return error && t(error.key, error.values);
  };
  const leave = (field: keyof SnippetErrors) => () => setLeft((before) => ({ ...before, [field]: true }));

  const prefixHandlers = cleanedInput(stripToPrefixSymbols, (prefix) => onChange({ prefix }));
  const keyHandlers = cleanedInput(stripToBareKey, (key) => onChange({ key }));
  const symbols = useRef('');
  /** ";;sig" is how a trigger is thought of: its symbols, typed one by one, find their own field. */
  const takeKey: typeof keyHandlers.onChange = (event) => {
    const typed = event.target.value;
    const leading = inline && !key ? splitLeadingPrefix(`${typed}x`).prefix : '';
    symbols.current = leading && symbols.current + leading;
    if (leading) {
      onChange({ prefix: stripToPrefixSymbols(symbols.current) });
      event.target.value = typed.slice(leading.length);
    }
    keyHandlers.onChange(event);
  };

  const messages: (Message | false | null)[] = [
    inline &&
      !prefix && {
        kind: 'info',
        text: !key
          ? hint
            ? t('manageResources.triggerHelp', { symbol: hint })
            : t('manageResources.triggerHelpNoSymbol')
          : hint
            ? t('manageResources.bareAbbreviationHint', { key, prefixed: hint + key })
            : t('manageResources.bareAbbreviationHintNoSymbol', { key }),
      },
    // Never more than a warning: somebody who changes a text may have the trigger's keyboard elsewhere.
    ...keyboardWarnings(key, untypeable).map((warning) => ({
      kind: 'warning' as const,
      text: t(warning.key, warning.values),
    })),
    isKeyTooLong(key, saved?.key) && {
      kind: 'error',
      text: t('manageResources.keyTooLong', { max: MAX_TRIGGER_KEY_LENGTH }),
    },
    shadowing && {
      kind: 'warning',
      text: t('manageResources.triggerShadowWarning', { other: shadowing.otherKey }),
    },
  ];

  const hasFieldError = Boolean(errorOf('prefix', true) ?? errorOf('key') ?? errorOf('name'));

  return (
    <Box>
      <Box {...asTyped} sx={{ display: 'flex', gap: 2, alignItems: 'flex-start' }}>
        {inline && (
          <TextField
            label={t('manageResources.prefixLabel')}
            value={prefix}
            placeholder={hint ?? ''}
            error={Boolean(errorOf('prefix', true))}
            helperText={errorOf('prefix', true)}
            onChange={prefixHandlers.onChange}
            sx={{ width: 108, flex: 'none' }}
            slotProps={{
              htmlInput: {
                autoComplete: 'off',
                spellCheck: false,
                onCompositionEnd: prefixHandlers.onCompositionEnd,
              },
            }}
          />
        )}
        <TextField
          label={t('manageResources.keyIdentifier')}
          value={key}
          required
          inputRef={keyRef}
          error={Boolean(errorOf('key'))}
          helperText={errorOf('key')}
          onBlur={() => {
            symbols.current = '';
            leave('key')();
          }}
          onChange={takeKey}
          sx={{ flex: '4 1 0', minWidth: 0 }}
          slotProps={{
            htmlInput: {
              // One saved by an earlier version may be longer and must stay whole.
              maxLength: Math.max(MAX_TRIGGER_KEY_LENGTH, saved?.key.length ?? 0),
              dir: 'auto',
              autoComplete: 'off',
              autoCapitalize: 'off',
              spellCheck: false,
              onCompositionEnd: keyHandlers.onCompositionEnd,
            },
          }}
        />
        <TextField
          label={t('manageResources.name')}
          value={name}
          required
          error={Boolean(errorOf('name'))}
          helperText={errorOf('name')}
          onBlur={leave('name')}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
            event.preventDefault();
            onDone();
          }}
          onChange={({ target }) => onChange({ name: target.value })}
          sx={{ flex: '5 1 0', minWidth: 0 }}
          slotProps={{ htmlInput: { dir: 'auto', autoComplete: 'off' } }}
        />
        {/* As wide as its label in the smallest window. */}
        <Box sx={{ flex: '4 1 0', minWidth: 176 }}>{children}</Box>
      </Box>
      {/* The line is always there: the text below must not move while one types. */}
      <Box
        aria-live="polite"
        sx={{
          display: 'flow-root',
          minHeight: hasFieldError ? 6 : 30,
          '& > p': { ml: inline ? `${140 - 16}px` : 0 },
        }}
      >
        {!hasFieldError && !messages.some(Boolean) && preview}
        {messages.map(
          (message): ReactNode =>
            message && (
              <FormHelperText
                key={message.text}
                error={message.kind === 'error'}
                sx={message.kind === 'warning' ? { color: 'warning.main' } : undefined}
              >
                {message.text}
              </FormHelperText>
            ),
        )}
      </Box>
    </Box>
  );
};
