/** The fields of a form: what they hold, what is wrong with them, and since when that shows. */
import { type FormEvent, useEffect, useEffectEvent, useRef } from 'react';
import { type FieldValues, type Resolver, useForm } from 'react-hook-form';
import type { ZodType } from 'zod';
import { isSame } from '#shared/changesBetween.ts';
import { brokenFields, type FieldErrors } from './fieldError.ts';

const resolverOf =
  <Sent extends FieldValues>(schema: ZodType<Sent, FieldValues>): Resolver<FieldValues, unknown, Sent> =>
  (values) => {
    const { success, data } = schema.safeParse(values);
    if (success) return { values: data, errors: {} };
    const broken = Object.entries(brokenFields(schema, values));
    return {
      values: {},
      errors: Object.fromEntries(broken.map(([name, error]) => [name, { type: 'rule', ...error }])),
    };
  };

type TextName<Values> = {
  [Name in keyof Values]-?: Values[Name] extends string ? Name : never;
}[keyof Values] &
  string;

/**
 * A rule's message is the key of a text; of several broken rules the first one shows. It shows once a try to send
 * has found it, or already when its field has been left, and goes as soon as the field is in order.
 */
export const useFields = <Values extends FieldValues, Sent extends FieldValues>(
  schema: ZodType<Sent, Values>,
  first: NoInfer<Values>,
  tellsWhen: 'sent' | 'left' = 'sent',
) => {
  const form = useForm<FieldValues, unknown, Sent>({
    defaultValues: first,
    resolver: resolverOf(schema as ZodType<Sent, FieldValues>),
  });
  const { errors, touchedFields, isSubmitted, isSubmitting, defaultValues } = form.formState;
  const shown = errors as FieldErrors<keyof Values & string>;
  const values = form.watch() as Values;

  const change = (changes: Partial<Values>) => {
    for (const [name, value] of Object.entries(changes)) form.setValue(name, value, { shouldDirty: true });
    // All that tell already: fields can depend on each other, such as a password and its repetition.
    void form.trigger(isSubmitted ? undefined : Object.keys(touchedFields));
  };

  // A record that was changed elsewhere shows as it is now, but to somebody who is writing only once that is saved.
  const stored = JSON.stringify(first);
  const shownRecord = useRef(stored);
  const isWriting = !isSame(values, defaultValues);
  const follow = useEffectEvent(() => {
    if (stored === shownRecord.current || (isWriting && !isSame(values, first))) return;
    shownRecord.current = stored;
    form.reset(first);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever one of them is another
  useEffect(() => follow(), [stored, isWriting]);

  const changesIn = (sent: Sent) =>
    Object.fromEntries(
      Object.entries(sent).filter(([name]) => !isSame(form.getValues(name), defaultValues?.[name])),
    ) as Partial<Sent>;

  return {
    values,
    change,
    /** What shows at the moment. */
    errors: shown,
    /** For `FormField` and its kin. */
    field: <Name extends TextName<Values>>(name: Name) => ({
      name,
      value: values[name] as string,
      error: shown[name],
      onChange: ({ target }: { target: { value: string } }) =>
        change({ [name]: target.value } as Partial<Values>),
      ...(tellsWhen === 'left' && {
        onBlur: () => form.setValue(name, form.getValues(name), { shouldTouch: true, shouldValidate: true }),
      }),
    }),
    /**
     * Sends what the schema makes of the values, unless something is wrong or is still being sent. `changes` holds what
     * differs from the first values: a record that is there already gets only these, since the others may have been
     * changed elsewhere meanwhile. Answers whether `send` brought something, which is what `FormDialog` wants to know.
     */
    submit:
      (send: (sent: Sent, changes: Partial<Sent>) => unknown) =>
      async (event: FormEvent<HTMLFormElement>) => {
        event.preventDefault();
        if (isSubmitting) return false;
        const fields = event.currentTarget.elements;
        let answer: unknown;
        await form.handleSubmit(
          async (sent) => {
            const held = structuredClone(form.getValues());
            answer = await send(sent, changesIn(sent));
            // From now on these are what a change differs from, also while the form stays open.
            if (answer) form.reset(held, { keepValues: true });
          },
          (found) => {
            const wrong = fields.namedItem(Object.keys(found)[0] ?? '');
            if (wrong instanceof HTMLElement) wrong.focus();
          },
        )();
        return Boolean(answer);
      },
    busy: isSubmitting,
    isDirty: isWriting,
    reset: (next: Values) => form.reset(next),
  };
};
