const BLACK = '#000000';

/** Any colour that CSS knows as the six digits that a colour field takes. */
export const hexColor = (color: string | null | undefined): string => {
  const canvas = color ? document.createElement('canvas').getContext('2d') : null;
  if (!canvas || !color) return BLACK;
  canvas.fillStyle = color;
  const drawn = String(canvas.fillStyle);
  if (drawn.startsWith('#')) return drawn;
  const parts = drawn.match(/\d+/g)?.slice(0, 3) ?? [];
  return `#${parts.map((part) => Number(part).toString(16).padStart(2, '0')).join('')}`;
};
