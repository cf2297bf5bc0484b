export const dialog = {
  showMessageBox: async () => ({ response: 0, checkboxChecked: false }),
};
