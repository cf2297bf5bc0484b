import type { ExpandResult } from '#main/output/snippetExpander.ts';
import type { Display } from './display.ts';
import { startHost } from './startHost.ts';

export interface Copy {
  text: string;
  html: string;
  rtf: string;
  /** Base64. */
  png: string | null;
  /** Copied files, one address a line. */
  uris: string;
  /** Copied as a password manager does it. */
  isSecret: boolean;
}

export type ExpanderOrder =
  | { do: 'expand'; value: string; typed: number; type: string }
  | ({ do: 'copy' } & Copy)
  | { do: 'minimum'; typed: number }
  | { do: 'hotkeyMinimum'; text: string }
  | { do: 'aim' }
  | { do: 'read' };

/** A process of its own that expands snippets, or plays the user's other application that copies. */
export interface Expander {
  /** Deletes as many typed characters and pastes the snippet. `startedAt` is the wall clock in milliseconds. */
  expand(
    value: string,
    options?: { typed?: number; type?: string },
  ): Promise<{ result: ExpandResult; startedAt: number }>;
  /** The next expansion belongs to the window that is in front now. */
  aim(): Promise<void>;
  copy(copy: Partial<Copy>): Promise<void>;
  read(): Promise<Copy>;
  minimum(typed: number): Promise<{ startedAt: number }>;
  hotkeyMinimum(text: string): Promise<{ startedAt: number }>;
  stop(): Promise<void>;
}

export const startExpander = async (display: Display): Promise<Expander> => {
  const { order, stop } = await startHost<ExpanderOrder>(display, 'expanderHost.ts');
  return {
    async expand(value, { typed = 0, type = 'text' } = {}) {
      const { answer, startedAt } = await order({ do: 'expand', value, typed, type });
      return { result: answer as ExpandResult, startedAt };
    },
    async aim() {
      await order({ do: 'aim' });
    },
    async copy(copy) {
      await order({ do: 'copy', text: '', html: '', rtf: '', png: null, uris: '', isSecret: false, ...copy });
    },
    read: async () => (await order({ do: 'read' })).answer as Copy,
    minimum: (typed) => order({ do: 'minimum', typed }),
    hotkeyMinimum: (text) => order({ do: 'hotkeyMinimum', text }),
    stop,
  };
};
