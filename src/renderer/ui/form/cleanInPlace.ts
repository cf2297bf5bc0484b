/** Takes out of a field what may not stand there. A value that only its owner changes would send the cursor to the end. */
export const cleanInPlace = (field: HTMLInputElement, clean: (text: string) => string): string => {
  const text = clean(field.value);
  if (text !== field.value) {
    const cursor = clean(field.value.slice(0, field.selectionEnd ?? undefined)).length;
    field.value = text;
    field.setSelectionRange(cursor, cursor);
  }
  return text;
};
