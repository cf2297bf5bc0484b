/** What a text snippet may hold besides text: placeholders filled in at the paste, and key presses. */
import { type Command, mergeAttributes, Node } from '@tiptap/core';
import { type DateChipKey, normalizeTandrivelDateFormat } from '#shared/snippet/dateChips.ts';

export interface PlaceholderAttributes {
  /** Only what the editor shows; the kind of placeholder decides what is pasted. */
  label?: string;
  /** The form of a date chip; null is the short one. */
  format?: string | null;
}

type Insert<ReturnType> = (attributes?: PlaceholderAttributes) => ReturnType;

declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    placeholders: {
      [command: `insert${string}Placeholder`]: Insert<ReturnType>;
      [command: `insert${string}KeyBlock`]: Insert<ReturnType>;
    };
  }
}

export type InsertCommand = `insert${string}Placeholder` | `insert${string}KeyBlock`;

/** "insertTodayPlaceholder" puts a node of type "todayPlaceholder" at the selection. */
const insertCommand = (name: string, after: object[] = []) => ({
  [`insert${name[0]?.toUpperCase()}${name.slice(1)}`]:
    (attrs: PlaceholderAttributes = {}): Command =>
    ({ chain, state }) => {
      // Those at the caret, so that what is typed behind it is as bold as what stands before.
      const marks = state.storedMarks ?? state.selection.$from.marks();
      const isInline = state.schema.nodes[name]?.isInline;
      return chain()
        .insertContent([
          { type: name, attrs, ...(isInline && { marks: marks.map((mark) => mark.toJSON()) }) },
          ...after,
        ])
        .run();
    },
});

const labelled = (label: string) => ({
  label: { default: label, parseHTML: (element: HTMLElement) => element.getAttribute('label') ?? label },
});

/** An inline placeholder. The paste looks for exactly this span: one line, quoted attributes, plain text. */
const token = (name: string, slug: string, label: string) =>
  Node.create({
    name,
    group: 'inline',
    inline: true,
    atom: true,
    addAttributes: () => labelled(label),
    parseHTML: () => [{ tag: `span[data-placeholder="${slug}"]` }],
    renderHTML: ({ node, HTMLAttributes }) => [
      'span',
      mergeAttributes(HTMLAttributes, { 'data-placeholder': slug, class: 'placeholder-token' }),
      String(node.attrs.label),
    ],
    renderText: ({ node }) => String(node.attrs.label),
    addCommands: () => insertCommand(name),
  });

const dateChip = (name: string, slug: DateChipKey, label: string) =>
  token(name, slug, label).extend({
    addOptions: () => ({ dateKey: slug }),
    addAttributes: () => ({
      ...labelled(label),
      format: {
        default: null,
        parseHTML: (element: HTMLElement) =>
          normalizeTandrivelDateFormat(element.getAttribute('data-format')),
        renderHTML: ({ format }: PlaceholderAttributes) => (format ? { 'data-format': format } : {}),
      },
    }),
  });

const keyBlock = (name: string, slug: string, label: string) =>
  Node.create({
    name,
    group: 'block',
    atom: true,
    isolating: true,
    addAttributes: () => labelled(label),
    parseHTML: () => [{ tag: `div[data-placeholder="${slug}"]` }],
    renderHTML: ({ node, HTMLAttributes }) => [
      'div',
      mergeAttributes(HTMLAttributes, { 'data-placeholder': slug, class: 'placeholder-block' }),
      String(node.attrs.label),
    ],
    renderText: ({ node }) => String(node.attrs.label),
    // Typing goes on below the key.
    addCommands: () => insertCommand(name, [{ type: 'paragraph' }]),
  });

export const TextFieldPlaceholder = token('textFieldPlaceholder', 'text-field', 'Text field');
export const MultipleChoicesPlaceholder = token(
  'multipleChoicesPlaceholder',
  'multiple-choices',
  'Multiple choices',
);
export const GenderPlaceholder = token('genderPlaceholder', 'gender', 'Gender');
export const AmPmPlaceholder = token('amPmPlaceholder', 'am-pm', 'AM / PM');
export const RandomValuePlaceholder = token('randomValuePlaceholder', 'random-value', 'Random value');
export const CalculatedFieldPlaceholder = token(
  'calculatedFieldPlaceholder',
  'calculated-field',
  'Calculated field',
);
export const AnotherResponsePlaceholder = token(
  'anotherResponsePlaceholder',
  'another-response',
  'Another response',
);
export const DateTimePlaceholder = token('dateTimePlaceholder', 'date-time', 'Date & Time');
export const ClipboardPlaceholder = token('clipboardPlaceholder', 'clipboard-contents', 'Clipboard contents');
export const FirstNamePlaceholder = token('firstNamePlaceholder', 'first-name', 'Your first name');
export const LastNamePlaceholder = token('lastNamePlaceholder', 'last-name', 'Your last name');
export const EmailPlaceholder = token('emailPlaceholder', 'email', 'Your email');
export const RolePlaceholder = token('rolePlaceholder', 'role', 'Your role');
export const CompanyPlaceholder = token('companyPlaceholder', 'company', 'Your company');
export const FullNamePlaceholder = token('fullNamePlaceholder', 'full-name', 'Account full name');
export const TimeDate24hPlaceholder = token('timeDate24hPlaceholder', 'time-date-24h', 'Date & Time (24h)');
export const TodayPlaceholder = dateChip('todayPlaceholder', 'today', "Today's Date");
export const TomorrowPlaceholder = dateChip('tomorrowPlaceholder', 'tomorrow', 'Tomorrow');
export const DatePlus7Placeholder = dateChip('datePlus7Placeholder', 'date-plus-7', 'In 7 days');
export const DatePlus30Placeholder = dateChip('datePlus30Placeholder', 'date-plus-30', 'In 30 days');
export const TabKeyBlock = keyBlock('tabKeyBlock', 'tab-key-block', '→ Tab Key');
export const EnterKeyBlock = keyBlock('enterKeyBlock', 'enter-key-block', '⏎ Enter');

/** Stored snippets may hold any of these, also those that no screen offers any more. */
export const plainTokens = [
  TextFieldPlaceholder,
  MultipleChoicesPlaceholder,
  GenderPlaceholder,
  AmPmPlaceholder,
  RandomValuePlaceholder,
  CalculatedFieldPlaceholder,
  AnotherResponsePlaceholder,
  DateTimePlaceholder,
  ClipboardPlaceholder,
  FirstNamePlaceholder,
  LastNamePlaceholder,
  EmailPlaceholder,
  RolePlaceholder,
  CompanyPlaceholder,
  FullNamePlaceholder,
  TimeDate24hPlaceholder,
];
export const dateChips = [TodayPlaceholder, TomorrowPlaceholder, DatePlus7Placeholder, DatePlus30Placeholder];
export const keyBlocks = [TabKeyBlock, EnterKeyBlock];
