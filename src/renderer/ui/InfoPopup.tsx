import InfoOutlined from '@mui/icons-material/InfoOutlined';
import { type ReactNode, useId, useState } from 'react';
import { FloatingPanel } from './FloatingPanel.tsx';

interface Props {
  /** The information. */
  children: ReactNode;
  tabIndex?: number;
}

/** An icon that explains what stands beside it, to the pointer and to the keyboard alike. */
const InfoPopup = ({ children, tabIndex = 0 }: Props) => {
  const textId = useId();
  const [anchor, setAnchor] = useState<Element | null>(null);
  const close = () => setAnchor(null);
  return (
    <span className="InfoPopupWrapper" style={{ display: 'inline-flex' }}>
      <InfoOutlined
        className="info-icon"
        role="img"
        aria-hidden={false}
        aria-labelledby={textId}
        tabIndex={tabIndex}
        onMouseEnter={({ currentTarget }) => setAnchor(currentTarget)}
        onFocus={({ currentTarget }) => setAnchor(currentTarget)}
        onMouseLeave={close}
        onBlur={close}
      />
      <span className="hidden-ref" id={textId} hidden>
        {children}
      </span>
      <FloatingPanel anchor={anchor} placement="right" tabIndex={tabIndex}>
        <div className="info-popup-content" tabIndex={tabIndex}>
          {children}
        </div>
      </FloatingPanel>
    </span>
  );
};

export default InfoPopup;
