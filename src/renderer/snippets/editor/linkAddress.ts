/** What users type as an address: "example.com" is no file beside the page, "ada@example.com" takes mail. */
export const linkAddress = (typed: string): string => {
  const address = typed.trim();
  if (/^[a-z][a-z0-9+.-]*:(?!\d)/i.test(address) || /^[/#?]/.test(address)) return address;
  return /^[^\s/@]+@[^\s/@]+$/.test(address) ? `mailto:${address}` : `https://${address}`;
};
