export const DEFAULT_FONT = 'Sans Serif';
export const DEFAULT_SIZE = '14px';

export const FONT_SIZES = ['12px', '14px', '16px', '18px', '20px', '24px'];

/** Those that are missing on a computer fall back to its own. */
export const FONTS = (
  'Sans Serif,Serif,Comic Sans MS,Georgia,Tahoma,Trebuchet MS,Verdana,Agency FB,Algerian,Arial,' +
  'Arial Rounded MT,Bahnschrift,Baskerville Old Face,Bauhaus 93,Bell MT,Berlin Sans FB,Bernard MT,' +
  'Blackadder ITC,Bodoni MT Poster,Bodoni MT,Bookman Old Style,Bookshelf Symbol 7,Bradley Hand ITC,' +
  'Britannic,Broadway,Brush Script MT,Caladea,Calibri,Californian FB,Calisto MT,Cambria,Cambria Math,' +
  'Candara,Carlito,Cascadia Code,Cascadia Mono,Castellar,Caveat,Centaur,Century,Century Schoolbook,' +
  'Chiller,Colonna MT,Consolas,Constantia,Copperplate Gothic,Corbel,Curlz MT,DejaVu Sans Mono,' +
  'DejaVu Sans,DejaVu Serif,Dubai,Ebrima,Edwardian Script ITC,Elephant,Engravers MT,Eras ITC,' +
  'Palatino Linotype,Papyrus,Parchment,Perpetua,Perpetua Titling MT,Playbill,PMingLiU-ExtB,Poor Richard,' +
  'Pristina,Rage,Ravie,Roboto,Rockwell,Sans Serif Collection,Script MT,Segoe Fluent Icons,' +
  'Segoe MDL2 Assets,Segoe Print,Segoe Script,Segoe UI Emoji,Symbol,Tempus Sans ITC,Times New Roman,' +
  'Tungsten,Tw Cen MT,Unispace,Vermin Vibes 2 Soft,Viner Hand ITC,Vivaldi,Vladimir Script,Wide Latin,' +
  'Yu Gothic UI,Yu Gothic,宋体,微软雅黑,新宋体'
).split(',');

/** These two name a kind, not a font: without the generic name browsers take their own standard, often a serif. */
const KINDS = new Map([
  ['Sans Serif', 'sans-serif'],
  ['Serif', 'serif'],
]);

export const fontFamilyOf = (font: string): string =>
  KINDS.has(font) ? `"${font}", ${KINDS.get(font)}` : font;

/** The name in the list for what a text is set in. */
export const fontOf = (family: string | null | undefined): string =>
  family?.split(',')[0]?.replaceAll(/["']/g, '').trim() || DEFAULT_FONT;

/** Other programs hand a text back without the quotes, which makes a kind of "Serif". */
export const withOwnName = (family: string): string => {
  const name = family.split(',')[0]!;
  return KINDS.has(name) ? fontFamilyOf(name) : family;
};
