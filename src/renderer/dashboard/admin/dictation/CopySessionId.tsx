import { useEffect } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';

const MARKED_MS = 1600;

interface Props {
  id: string;
  isCopied: boolean;
  onCopied(id: string | null): void;
}

export const CopySessionId = ({ id, isCopied, onCopied }: Props) => {
  const t = useTranslate();
  useEffect(() => {
    if (!isCopied) return undefined;
    const timer = setTimeout(() => onCopied(null), MARKED_MS);
    return () => clearTimeout(timer);
  }, [isCopied, onCopied]);
  const copy = () =>
    void navigator.clipboard.writeText(id).then(
      () => onCopied(id),
      () => {},
    );
  return (
    <span style={{ marginInlineStart: '1rem' }}>
      <TextLink onClick={copy}>
        {t(`adminDashboard.whisperSessions.${isCopied ? 'copied' : 'copy'}`)}
      </TextLink>
    </span>
  );
};
