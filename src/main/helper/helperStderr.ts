/** On macOS the helper says on its error output that the user has to let it hear keys. */
export const helperStderrSignalsPermissionRequired = (text: string): boolean =>
  /permission_required|input_monitoring_required|accessibility[_ -]?denied/i.test(text);
