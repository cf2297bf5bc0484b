/** An event with `preventDefault`, as the shell's listeners expect it. */
export const cancellable = <Details extends object>(details?: Details) => {
  const event = Object.assign(
    {
      defaultPrevented: false,
      preventDefault() {
        event.defaultPrevented = true;
      },
    },
    details,
  );
  return event;
};
