/** The field that the user types into. The program pastes there as into any other, so the page never owns its text. */
export interface PracticeField {
  attach(element: HTMLTextAreaElement | null, text?: string | null): void;
  text(): string;
  write(text: string): void;
  focus(): void;
}

export const createPracticeField = (): PracticeField => {
  let field: HTMLTextAreaElement | null = null;
  return {
    attach(element, text = null) {
      field = element;
      if (field && text !== null) field.value = text;
    },
    text: () => field?.value ?? '',
    write(text) {
      if (field) field.value = text;
    },
    focus: () => field?.focus(),
  };
};
