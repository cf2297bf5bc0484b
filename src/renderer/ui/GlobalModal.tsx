import Box from '@mui/material/Box';
import Modal, { modalClasses } from '@mui/material/Modal';
import { type ComponentType, Suspense, useEffect } from 'react';
import { toggleGlobalModal } from '../foundation/actions/modalActions.ts';
import type { ModalState } from '../foundation/slices/modalReducer.ts';
import { useAppDispatch, useShared } from '../foundation/storeHooks.ts';
import { unsavedForms } from './form/unsavedForms.ts';
import { InDialog } from './form/useLeaveGuard.ts';
import Loader from './Loader.tsx';

/** An open dialog that is taken out of the page abruptly leaves the page locked. */
const unlockPage = () => {
  if (document.querySelector(`.${modalClasses.root}`)) return;
  document.body.style.removeProperty('overflow');
  document.body.style.removeProperty('padding-right');
  const app = document.getElementById('app-container');
  if (app?.getAttribute('aria-hidden') === 'true') app.removeAttribute('aria-hidden');
};

/** A lazily loaded component is an object, and so is the placeholder for none. */
const isDrawable = (component: ModalState['component']): component is ComponentType =>
  typeof component === 'function' || (component !== undefined && '$$typeof' in component);

/** The window's one place for dialogs. Screens open them with `toggleGlobalModal`. */
export const GlobalModal = () => {
  const dispatch = useAppDispatch();
  const { opened, component, preventEscapeKeyDown } = useShared((state) => state.modalReducer);
  const theme = useShared((state) => state.settings.activeTheme);
  const look = `modal-wrapper ${theme === 'light' ? 'light' : 'dark'}`;

  useEffect(() => {
    if (opened) return undefined;
    const timer = setTimeout(unlockPage, 0);
    return () => clearTimeout(timer);
  }, [opened]);

  const Dialog = isDrawable(component) ? component : null;
  return (
    <div className="ModalComponentWrapper">
      <Modal
        open={opened}
        className={look}
        onClose={(_, reason) => {
          if (reason !== 'escapeKeyDown' || preventEscapeKeyDown) return;
          unsavedForms.leaveDialog(() => void dispatch(toggleGlobalModal({ opened: false })));
        }}
        slotProps={{ backdrop: { transitionDuration: 500, onClick: (event) => event.stopPropagation() } }}
      >
        <Box
          className={look}
          role="dialog"
          aria-modal
          aria-labelledby="transition-modal-title"
          aria-describedby="transition-modal-description"
          sx={{
            position: 'absolute',
            inset: 0,
            zIndex: 1500,
            minWidth: '100vw',
            height: '100vh',
            padding: '2rem',
            overflow: 'hidden auto',
            // What gets the focus is not left behind the dialog's buttons.
            scrollPaddingBottom: '8rem',
            outline: 'none',
            bgcolor: 'background.default',
          }}
        >
          {Dialog && (
            <Suspense fallback={<Loader />}>
              <InDialog value>
                <Dialog />
              </InDialog>
            </Suspense>
          )}
        </Box>
      </Modal>
    </div>
  );
};
