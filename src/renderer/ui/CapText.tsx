import { Fragment } from 'react';
import { KeyCap } from './KeyCap.tsx';

interface Props {
  /** A translated text whose places for keys are still open: "Type {{trigger}}". */
  text: string;
  caps: Readonly<Record<string, string>>;
}

const PLACES = /((?:\{\{\w+\}\})+)/;

/** A sentence with what is to be typed on key caps. Places that touch share one: they are typed in one go. */
export const CapText = ({ text, caps }: Props) =>
  text.split(PLACES).map((part, index) => {
    const names = index % 2 ? [...part.matchAll(/\w+/g)].map(([name]) => name) : [];
    const isCap = names.length > 0 && names.every((name) => Object.hasOwn(caps, name));
    const keys = names.map((name) => caps[name]).join('');
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one sentence never change places
    return <Fragment key={index}>{isCap ? keys && <KeyCap>{keys}</KeyCap> : part}</Fragment>;
  });
