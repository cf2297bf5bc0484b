export type GoogleAnswer = { code: string } | 'damaged' | 'refused';

const parse = (address: string): URL | undefined => {
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
};

const place = ({ origin, pathname }: URL) => origin + pathname;

/**
 * What the page at this address says about the sign-in that began at the other one; nothing for any other page.
 * Only an answer to that very question counts: it stands where the question asked for it, with the same state.
 */
export const googleAnswer = (signInAddress: string, address: string): GoogleAnswer | undefined => {
  const asked = parse(signInAddress)?.searchParams;
  const url = parse(address);
  const redirect = parse(asked?.get('redirect_uri') ?? '');
  const state = asked?.get('state');
  if (!url || (redirect && place(url) !== place(redirect))) return undefined;
  if (state && url.searchParams.get('state') !== state) return undefined;
  if (url.searchParams.has('code')) {
    const code = url.searchParams.get('code');
    return code ? { code } : 'damaged';
  }
  return redirect && url.searchParams.has('error') ? 'refused' : undefined;
};
