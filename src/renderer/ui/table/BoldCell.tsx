import type { ReactNode } from 'react';

/** Cut with an ellipsis as the plain cells are; names keep their own direction. */
export const BoldCell = ({ children }: { children: ReactNode }) => (
  <b style={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>
    <bdi>{children}</bdi>
  </b>
);
