/** Shows for a moment what a balance has just lost, where it stands. */
import { keyframes } from '@emotion/react';
import Box from '@mui/material/Box';
import Portal from '@mui/material/Portal';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';

const SHOWN_MS = 2000;

const rise = keyframes`
  from { transform: translate(-50%, -50%); opacity: 1; }
  50% { transform: translate(-50%, calc(-50% - 20px)) scale(1.1); opacity: 0.8; }
  to { transform: translate(-50%, calc(-50% - 40px)) scale(0.8); opacity: 0; }
`;

interface Drop {
  id: number;
  amount: number;
  left: number;
  top: number;
}

interface Props {
  /** Null as long as it isn't known: what comes first is no drop. */
  balance: number | null;
  /** The element that shows the balance. */
  at: RefObject<HTMLElement | null>;
}

export const DropLabel = ({ balance, at }: Props) => {
  const t = useTranslate();
  const [drop, setDrop] = useState<Drop | null>(null);
  const last = useRef<number | null>(null);

  useEffect(() => {
    const amount = balance === null || last.current === null ? 0 : last.current - balance;
    last.current = balance;
    if (amount <= 0) return;
    const box = at.current?.getBoundingClientRect();
    const place = box
      ? { left: box.left + box.width * 0.3, top: box.top + box.height / 2 }
      : { left: 100, top: 50 };
    setDrop({ id: performance.now(), amount, ...place });
  }, [balance, at]);

  useEffect(() => {
    if (!drop) return undefined;
    const timer = setTimeout(() => setDrop(null), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [drop]);

  if (!drop) return null;
  return (
    <Portal>
      <Box
        key={drop.id}
        aria-hidden
        sx={{
          position: 'fixed',
          left: drop.left,
          top: drop.top,
          zIndex: 'tooltip',
          color: 'error.main',
          fontSize: 14,
          fontWeight: 700,
          pointerEvents: 'none',
          whiteSpace: 'nowrap',
          animation: `${rise} ${SHOWN_MS}ms ease-out forwards`,
        }}
      >
        -{drop.amount.toFixed(2)} {t('usage.credits', { count: drop.amount })}
      </Box>
    </Portal>
  );
};
