/** Runs each kind of report once a process: what fails at every retry is told once. */
export const onceReports = () => {
  const sent = new Set<string>();
  return (kind: string, send: () => void) => {
    if (sent.has(kind)) return;
    sent.add(kind);
    send();
  };
};
