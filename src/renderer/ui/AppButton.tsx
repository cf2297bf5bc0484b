import type { ComponentProps, KeyboardEvent, ReactNode } from 'react';

export interface AppButtonProps extends ComponentProps<'button'> {
  /** Drawn before the label. */
  icon?: ReactNode;
}

const pressStartButton = ({ key }: KeyboardEvent) => {
  if (key === 'Enter') document.querySelector<HTMLElement>('.start-button')?.click();
};

/** The classes main-btn-primary, main-btn-secondary, main-btn-error and main-btn-size-small change its look. */
const AppButton = ({ children, className = '', icon, ...rest }: AppButtonProps) => (
  <button
    type="button"
    tabIndex={0}
    onKeyUp={pressStartButton}
    {...rest}
    className={['main-btn', icon && 'with-icon', className].filter(Boolean).join(' ')}
  >
    {icon}
    {children || 'Add Text'}
  </button>
);

export default AppButton;
