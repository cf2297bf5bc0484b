import Check from '@mui/icons-material/Check';
import Close from '@mui/icons-material/Close';
import FormatAlignCenter from '@mui/icons-material/FormatAlignCenter';
import FormatAlignLeft from '@mui/icons-material/FormatAlignLeft';
import FormatAlignRight from '@mui/icons-material/FormatAlignRight';
import FormatBold from '@mui/icons-material/FormatBold';
import FormatClear from '@mui/icons-material/FormatClear';
import FormatItalic from '@mui/icons-material/FormatItalic';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import FormatListNumbered from '@mui/icons-material/FormatListNumbered';
import FormatStrikethrough from '@mui/icons-material/FormatStrikethrough';
import FormatUnderlined from '@mui/icons-material/FormatUnderlined';
import LinkIcon from '@mui/icons-material/Link';
import type { ChainedCommands, Editor } from '@tiptap/core';
import { useEditorState } from '@tiptap/react';
import { type ComponentType, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { TextIn } from '#shared/translationTable.ts';
import { DEFAULT_SIZE, FONT_SIZES, FONTS, fontFamilyOf, fontOf } from './fonts.ts';
import { hexColor } from './hexColor.ts';
import { linkAddress } from './linkAddress.ts';
import { useOneTabStop } from './useOneTabStop.ts';

interface Tool {
  /** The tool's key below "toolbar" in the texts. */
  name: TextIn<'toolbar'>;
  Icon: ComponentType;
  isActive?(editor: Editor): boolean;
  apply(chain: ChainedCommands): ChainedCommands;
}

const mark = (name: string) => (editor: Editor) => editor.isActive(name);

const MARKS: Tool[] = [
  { name: 'bold', Icon: FormatBold, isActive: mark('bold'), apply: (chain) => chain.toggleBold() },
  { name: 'italic', Icon: FormatItalic, isActive: mark('italic'), apply: (chain) => chain.toggleItalic() },
  {
    name: 'underline',
    Icon: FormatUnderlined,
    isActive: mark('underline'),
    apply: (chain) => chain.toggleUnderline(),
  },
  {
    name: 'strikethrough',
    Icon: FormatStrikethrough,
    isActive: mark('strike'),
    apply: (chain) => chain.toggleStrike(),
  },
];

const alignment = (name: TextIn<'toolbar'>, align: string, Icon: ComponentType): Tool => ({
  name,
  Icon,
  isActive: (editor) => editor.isActive({ textAlign: align }),
  apply: (chain) => chain.setTextAlign(align),
});

const ALIGNMENTS = [
  alignment('alignLeft', 'left', FormatAlignLeft),
  alignment('alignCenter', 'center', FormatAlignCenter),
  alignment('alignRight', 'right', FormatAlignRight),
];

const LISTS: Tool[] = [
  {
    name: 'bulletList',
    Icon: FormatListBulleted,
    isActive: mark('bulletList'),
    apply: (chain) => chain.toggleBulletList(),
  },
  {
    name: 'numberedList',
    Icon: FormatListNumbered,
    isActive: mark('orderedList'),
    apply: (chain) => chain.toggleOrderedList(),
  },
];

const CLEAR: Tool = {
  name: 'clear',
  Icon: FormatClear,
  apply: (chain) => chain.unsetAllMarks().clearNodes().unsetTextAlign(),
};

const LEVELS = [1, 2, 3] as const;

const stateOf = (editor: Editor) => {
  const { fontFamily, fontSize, color } = editor.getAttributes('textStyle');
  return {
    active: [...MARKS, ...ALIGNMENTS, ...LISTS]
      .filter((tool) => tool.isActive?.(editor))
      .map(({ name }) => name),
    level: LEVELS.find((level) => editor.isActive('heading', { level })) ?? 0,
    font: fontOf(fontFamily),
    size: (fontSize as string | null) || DEFAULT_SIZE,
    color: hexColor(color),
    inLink: editor.isActive('link'),
  };
};

interface LinkFieldProps {
  address: string;
  onDone(address: string | null): void;
}

const LinkField = ({ address, onDone }: LinkFieldProps) => {
  const t = useTranslate();
  const [typed, setTyped] = useState(address);
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    // These keys must neither save nor close the form around the editor.
    event.preventDefault();
    event.stopPropagation();
    onDone(event.key === 'Enter' ? typed : null);
  };
  return (
    <span className="link-field">
      <input
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
        autoFocus
        aria-label={t('toolbar.link')}
        placeholder={t('toolbar.linkPlaceholder')}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={onKeyDown}
      />
      <button type="button" aria-label="OK" onClick={() => onDone(typed)}>
        <Check />
      </button>
      <button type="button" aria-label={t('common.cancel')} onClick={() => onDone(null)}>
        <Close />
      </button>
    </span>
  );
};

interface Props {
  editor: Editor;
  /** Puts the cursor into the text at once. */
  takesFocus: boolean;
  links: boolean;
}

export const FormattingToolbar = ({ editor, takesFocus, links }: Props) => {
  const t = useTranslate();
  const [linkOpen, setLinkOpen] = useState(false);
  const bar = useRef<HTMLDivElement>(null);
  // Whoever comes from the field before wants to write: the text leads back to the tools.
  const tabStop = useOneTabStop(bar, { stops: false });
  const state = useEditorState({ editor, selector: ({ editor }) => stateOf(editor) });

  useEffect(() => {
    if (takesFocus) editor.commands.focus();
  }, [editor, takesFocus]);

  const button = ({ name, Icon, isActive, apply }: Tool) => (
    <button
      key={name}
      type="button"
      title={t(`toolbar.${name}`)}
      aria-label={t(`toolbar.${name}`)}
      aria-pressed={isActive && state.active.includes(name)}
      onClick={() => apply(editor.chain().focus()).run()}
    >
      <Icon />
    </button>
  );

  const setLevel = (value: string) => {
    const level = LEVELS.find((each) => each === Number(value));
    const chain = editor.chain().focus();
    (level ? chain.setHeading({ level }) : chain.setParagraph()).run();
  };

  const setLink = (address: string | null) => {
    setLinkOpen(false);
    const chain = editor.chain().focus().extendMarkRange('link');
    if (address === null) editor.commands.focus();
    else if (address.trim()) {
      const href = linkAddress(address);
      // Nothing is marked that could lead there: the address itself does.
      if (editor.state.selection.empty && !state.inLink)
        chain.insertContent({
          type: 'text',
          text: address.trim(),
          marks: [{ type: 'link', attrs: { href } }],
        });
      else chain.setLink({ href });
      chain.run();
    } else chain.unsetLink().run();
  };

  return (
    <div
      ref={bar}
      className="editor-toolbar"
      role="toolbar"
      aria-label={t('toolbar.formatting')}
      {...tabStop}
    >
      <span className="group">{MARKS.map(button)}</span>
      <span className="group">{ALIGNMENTS.map(button)}</span>
      <span className="group">
        <select
          aria-label={t('toolbar.paragraph')}
          value={state.level}
          onChange={({ target }) => setLevel(target.value)}
        >
          <option value={0}>{t('toolbar.paragraph')}</option>
          {LEVELS.map((level) => (
            <option key={level} value={level}>{`H${level}`}</option>
          ))}
        </select>
        <select
          className="font"
          aria-label={t('toolbar.font')}
          value={state.font}
          onChange={({ target }) => editor.chain().focus().setFontFamily(fontFamilyOf(target.value)).run()}
        >
          <option value="">{t('toolbar.font')}</option>
          {!FONTS.includes(state.font) && <option>{state.font}</option>}
          {FONTS.map((font) => (
            <option key={font} style={{ fontFamily: font }}>
              {font}
            </option>
          ))}
        </select>
        <select
          aria-label={t('toolbar.size')}
          value={state.size}
          onChange={({ target }) => editor.chain().focus().setFontSize(target.value).run()}
        >
          <option value="">{t('toolbar.size')}</option>
          {!FONT_SIZES.includes(state.size) && <option>{state.size}</option>}
          {FONT_SIZES.map((size) => (
            <option key={size} value={size}>
              {size.replace('px', '')}
            </option>
          ))}
        </select>
        <input
          type="color"
          title={t('toolbar.textColor')}
          aria-label={t('toolbar.textColor')}
          value={state.color}
          onChange={({ target }) => editor.chain().setColor(target.value).run()}
        />
      </span>
      <span className="group">{LISTS.map(button)}</span>
      <span className="group">
        {links && (
          <button
            type="button"
            title={t('toolbar.link')}
            aria-label={t('toolbar.link')}
            aria-pressed={state.inLink}
            aria-expanded={linkOpen}
            onClick={() => setLinkOpen(true)}
          >
            <LinkIcon />
          </button>
        )}
        {linkOpen && <LinkField address={editor.getAttributes('link').href ?? ''} onDone={setLink} />}
        {button(CLEAR)}
      </span>
    </div>
  );
};
