import { NodeViewWrapper, type ReactNodeViewProps } from '@tiptap/react';
import { useTranslate } from '#renderer/foundation/translation.tsx';

/** A key that is pressed between two parts of the snippet. */
export const PlaceholderBlockView = ({ node, editor, getPos }: ReactNodeViewProps) => {
  const t = useTranslate();
  const remove = () => {
    const position = getPos();
    if (position !== undefined) editor.chain().setNodeSelection(position).deleteSelection().focus().run();
  };
  return (
    <NodeViewWrapper className="placeholder-block" contentEditable={false}>
      {node.attrs.label}
      {editor.isEditable && (
        <button
          type="button"
          className="remove-btn"
          aria-label={`${t('common.delete')}: ${node.attrs.label}`}
          onClick={remove}
        >
          ×
        </button>
      )}
    </NodeViewWrapper>
  );
};
