/** Keeps a read of the account from bringing back what is being changed meanwhile. */

/** The last change that was sent, whatever became of it. */
let lastEdit: Promise<unknown> = Promise.resolve();

export const edit = <T>(request: Promise<T>): Promise<T> => {
  lastEdit = request.catch(() => {});
  return request;
};

/** The account as it is after every change: an answer from before one would bring the old values back. */
export const readAfterEdits = async <T>(read: () => Promise<T>): Promise<T> => {
  for (;;) {
    const known = lastEdit;
    await known;
    const reply = await read();
    if (known === lastEdit) return reply;
  }
};
