/** Leads the keyboard to the first field that is wrong, once the fields are marked. */
export const goToFault = (form: ParentNode | null | undefined): void => {
  setTimeout(() => form?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus(), 0);
};
