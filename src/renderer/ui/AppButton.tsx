import type { ComponentProps, KeyboardEvent, ReactNode } from 'react';

export interface AppButtonProps extends ComponentProps<'button'> {
  /** Drawn before the label. */
  icon?: ReactNode;
  /** Deaf while its work runs. Truly disabled it would lose the keyboard. */
  busy?: boolean;
}

const pressStartButton = ({ key }: KeyboardEvent) => {
  if (key === 'Enter') document.querySelector<HTMLElement>('.start-button')?.click();
};

/** The classes main-btn-primary, main-btn-secondary, main-btn-error and main-btn-size-small change its look. */
const AppButton = ({ children, className = '', icon, busy, onClick, ...rest }: AppButtonProps) => (
  <button
    type="button"
    tabIndex={0}
    onKeyUp={pressStartButton}
    {...rest}
    aria-disabled={busy}
    onClick={busy ? undefined : onClick}
    className={['main-btn', icon && 'with-icon', busy && 'busy', className].filter(Boolean).join(' ')}
  >
    {icon}
    {children || 'Add Text'}
  </button>
);

export default AppButton;
