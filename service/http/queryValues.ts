import { invalid, notFound } from '../problem.ts';

export const isSet = (value: string | undefined): boolean => value === 'true' || value === '1';

export const commaList = (value: string | undefined): string[] =>
  (value ?? '')
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean);

export const wholeNumber = (text: string | undefined): number | null =>
  text !== undefined && /^\d{1,15}$/.test(text) ? Number(text) : null;

export const idList = (value: string | undefined): number[] =>
  commaList(value).map((text) => {
    const id = wholeNumber(text);
    if (id === null) throw invalid(`"${text.slice(0, 40)}" is not an id.`);
    return id;
  });

/** The id in a path; one that can't be any row's is simply unknown. */
export const pathId = (text: string | undefined): number => {
  const id = wholeNumber(text);
  if (id === null) throw notFound();
  return id;
};
