import { type ReactNode, useState } from 'react';
import { FloatingPanel } from './FloatingPanel.tsx';

/** Shows the whole of what a narrow place cuts off. */
const HoverInfoPopup = ({ children }: { children: ReactNode }) => {
  const [anchor, setAnchor] = useState<Element | null>(null);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the panel only repeats what is there
    <div
      className="InfoPopupWrapper"
      onMouseEnter={({ currentTarget }) => setAnchor(currentTarget)}
      onMouseLeave={() => setAnchor(null)}
    >
      {children}
      <FloatingPanel anchor={anchor} placement="top">
        {children}
      </FloatingPanel>
    </div>
  );
};

export default HoverInfoPopup;
