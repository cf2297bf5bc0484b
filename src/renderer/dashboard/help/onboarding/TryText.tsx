import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CapText } from '#renderer/ui/CapText.tsx';
import type { TextKey } from '#shared/translationTable.ts';
import type { TryLine } from './guideCard.ts';

/** A line that says what to type, and perhaps which keys to press then. */
export const TryText = ({ line, textKey = line.textKey }: { line: TryLine; textKey?: TextKey }) => {
  const t = useTranslate();
  const { literal, hotkey = '' } = line;
  return <CapText text={t(textKey)} caps={{ trigger: literal, key: literal, hotkey }} />;
};
