import CircularProgress from '@mui/material/CircularProgress';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogContentText from '@mui/material/DialogContentText';
import DialogTitle from '@mui/material/DialogTitle';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { useTranslate } from '../foundation/translation.tsx';
import AppButton from './AppButton.tsx';
import { usePriorRenderValue } from './usePriorRenderValue.ts';

interface Props {
  /** What "Yes" does. */
  execute(): unknown;
  /** The question. */
  title: string;
  content?: string;
  /** With it the dialog stays until the operation ends, and calls it when that gave something. */
  callback?(): void;
  errorCallback?(): void;
  /** The control asks nothing as long as this is set. */
  disabled?: boolean;
  /** The owner is busy. */
  disableLoader?: boolean;
  className?: string;
  /** The control that asks. */
  children?: ReactNode;
  /** Given: the owner shows and hides the dialog, and there is no opener. */
  open?: boolean;
  onClose?(): void;
}

/** The Enter that answers the question is still to be released: it must not ask again. */
const REARM_MS = 200;

/**
 * Buttons act when Enter is released, so that no part of the same press reaches what lies below. The press
 * must have begun here: the one that opened the question is still to be released, and is no answer.
 */
const useEnter = (run: () => void) => {
  const pressed = useRef(false);
  return {
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Enter') return;
      event.preventDefault();
      pressed.current = true;
    },
    onKeyUp: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && pressed.current) run();
      pressed.current = false;
    },
  };
};

/** Asks before something that can't be taken back, or that costs. */
export const ConfirmDialog = (props: Props) => {
  const { execute, title, content, callback, errorCallback, disabled, disableLoader, children } = props;
  const t = useTranslate();
  const isOwned = props.open !== undefined;
  const [ownOpen, setOwnOpen] = useState(false);
  const [pending, setPending] = useState(false);
  const armed = useRef(true);
  const running = useRef(false);
  const opener = useRef<HTMLDivElement>(null);
  const open = props.open ?? ownOpen;
  const wasOpen = usePriorRenderValue(open);

  useEffect(() => {
    if (open || !wasOpen) return;
    setTimeout(() => {
      armed.current = true;
      opener.current?.focus();
    }, REARM_MS);
  }, [open, wasOpen]);

  const close = () => {
    armed.current = false;
    if (isOwned) props.onClose?.();
    else setOwnOpen(false);
  };

  const confirm = async () => {
    if (running.current) return;
    armed.current = false;
    if (!callback) {
      close();
      void execute();
      return;
    }
    running.current = true;
    setPending(true);
    try {
      if (await execute()) callback();
    } catch (error) {
      console.error('err', error);
      errorCallback?.();
    } finally {
      close();
      running.current = false;
      setPending(false);
    }
  };

  const busy = pending || disableLoader === true;
  const no = useEnter(close);
  const yes = useEnter(() => void confirm());
  return (
    <>
      {!isOwned && disabled && children}
      {!isOwned && !disabled && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the control inside names what it does
        <div
          ref={opener}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the focus comes back here
          tabIndex={0}
          className={`d-inline-flex w-auto ${props.className ?? ''}`}
          style={{ display: 'inline-flex' }}
          onClick={(event) => {
            event.stopPropagation();
            setOwnOpen(true);
          }}
          onKeyUp={({ key }) => {
            if (key === 'Enter' && !open && armed.current) setOwnOpen(true);
          }}
        >
          {children}
        </div>
      )}
      <Dialog
        open={open}
        onClose={() => {
          if (!busy) close();
        }}
        onClick={(event) => event.stopPropagation()}
        onKeyUp={(event) => event.stopPropagation()}
      >
        <DialogTitle component="div" sx={{ pt: 3 }}>
          <p style={{ margin: 0, fontSize: '1.6rem' }}>{title || t('common.provideTitle')}</p>
        </DialogTitle>
        {content && (
          <DialogContent>
            <DialogContentText sx={{ whiteSpace: 'pre-line' }}>{content}</DialogContentText>
          </DialogContent>
        )}
        <DialogActions>
          <AppButton
            className="main-btn-secondary"
            // An opener's own Enter is still to be released, and would answer here.
            autoFocus={isOwned}
            disabled={busy}
            onClick={close}
            {...no}
          >
            {t('common.no')}
          </AppButton>
          <AppButton
            className="main-btn-primary"
            aria-label={t('common.yes')}
            disabled={busy}
            onClick={() => void confirm()}
            {...yes}
          >
            {pending ? <CircularProgress size={18} color="inherit" aria-hidden /> : t('common.yes')}
          </AppButton>
        </DialogActions>
      </Dialog>
    </>
  );
};
