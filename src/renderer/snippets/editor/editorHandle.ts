import type { RefObject } from 'react';

/** How a form reaches the editor in it. */
export interface EditorHandle<Instance> {
  editor?: Instance;
}
export type EditorRef<Instance> = RefObject<EditorHandle<Instance> | null>;
