import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { MAX_RESOURCES_LENGTH } from '#shared/snippet/snippetTypes.ts';

/** Takes nothing that makes the text too long, and tells of it. One that is too long already may still shrink. */
export const lengthLimit = (onRefused: () => void) =>
  Extension.create({
    name: 'lengthLimit',
    addProseMirrorPlugins() {
      const lengthOf = (node: Node) => this.editor.storage.characterCount.characters({ node });
      return [
        new Plugin({
          filterTransaction({ docChanged, doc }, state) {
            if (!docChanged) return true;
            const length = lengthOf(doc);
            if (length <= MAX_RESOURCES_LENGTH || length <= lengthOf(state.doc)) return true;
            onRefused();
            return false;
          },
        }),
      ];
    },
  });
