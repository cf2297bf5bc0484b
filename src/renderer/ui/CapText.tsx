import Box from '@mui/material/Box';
import { KeyCap } from './KeyCap.tsx';

interface Props {
  /** A translated text whose places for keys are still open: "Type {{trigger}}". */
  text: string;
  caps: Readonly<Record<string, string>>;
}

/** Places, and the signs right behind them, which must not begin a line. */
const PLACES = /((?:\{\{\w+\}\})+)((?:\u00a0?[.,:;!?…])*)/;

/** No higher than the line, so that all lines of the sentence stand equally far apart. */
const capInLine = { whiteSpace: 'nowrap', '& kbd': { px: 0.75, py: 0, lineHeight: 1.25 } };

/** A sentence with what is to be typed on key caps. Places that touch share one: they are typed in one go. */
export const CapText = ({ text, caps }: Props) =>
  text.split(PLACES).map((part, index, parts) => {
    if (index % 3 === 0) return part;
    if (index % 3 === 2) return null;
    const signs = parts[index + 1];
    const names = [...part.matchAll(/\w+/g)].map(([name]) => name);
    if (!names.every((name) => Object.hasOwn(caps, name))) return part + signs;
    const keys = names.map((name) => caps[name]).join('');
    return keys ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one sentence never change places
      <Box component="span" key={index} sx={capInLine}>
        <KeyCap>{keys}</KeyCap>
        {signs}
      </Box>
    ) : (
      signs
    );
  });
