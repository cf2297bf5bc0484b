/** The field that the user types into. The program pastes there as into any other, so the page never owns its text. */
export interface PracticeField {
  attach(element: HTMLTextAreaElement | null): void;
  text(): string;
  write(text: string): void;
  focus(): void;
}

export const createPracticeField = (): PracticeField => {
  let field: HTMLTextAreaElement | null = null;
  /** What it held when its screen went, or is to hold once that is there again. */
  let kept = '';
  return {
    attach(element) {
      if (element) element.value = kept;
      else kept = field?.value ?? '';
      field = element;
    },
    text: () => field?.value ?? kept,
    write(text) {
      if (field) field.value = text;
      else kept = text;
    },
    focus: () => field?.focus(),
  };
};
