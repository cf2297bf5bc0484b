/** Pictures stand inside the text that shows them: often a thousand times as much as all of its words. */
export const withoutPictures = (html: string): string =>
  html.replace(/(\ssrc=["']?data:image\/)[^"'<>]*/gi, '$1');
