import type { MouseEvent, ReactNode } from 'react';
import { tell } from '#renderer/foundation/bridge.ts';
import type { SuggestionCardModel, SuggestionItem } from '#shared/records.ts';
import type { SuggestOverlayStrings } from './overlayStrings.ts';

type Feature = 'suggestions' | 'recall' | 'phraseDiscovery';

/** Already when the button goes down: the main process hides the popup for a press, and a click would come too late. */
const onPress = (act: () => void) => (event: MouseEvent) => {
  event.preventDefault();
  event.stopPropagation();
  act();
};

const Key = ({ name, text, accent }: { name: string; text: string; accent?: boolean }) => (
  <span>
    <kbd className={accent ? 'key accent' : 'key'}>{name}</kbd>
    {text}
  </span>
);

/** The sign is drawn: not every system has a character for it. */
const PowerIcon = () => (
  <svg className="power" viewBox="0 0 16 16" aria-hidden="true">
    <path d="M8 1.8v5.4M4.6 4a5 5 0 1 0 6.8 0" />
  </svg>
);

const TurnOffLink = ({ feature, text, tip }: { feature: Feature; text: string; tip: string }) => (
  <>
    <button
      type="button"
      className="turn-off"
      aria-label={`${text}. ${tip}`}
      onMouseDown={onPress(() => tell('turnOffSuggestFeature', { feature }))}
    >
      <PowerIcon /> {text}
    </button>
    <span className="tip" aria-hidden="true">
      {tip}
    </span>
  </>
);

interface RowProps {
  lead: ReactNode;
  name: string;
  detail: ReactNode;
  /** The whole detail, for a tooltip. */
  title: string;
  selected: boolean;
  marked?: boolean;
  press(): void;
}

const Row = ({ lead, name, detail, title, selected, marked, press }: RowProps) => (
  // The popup never has the keyboard; its keys reach the main process by themselves.
  // biome-ignore lint/a11y/useFocusableInteractive: see above
  <div
    role="option"
    aria-selected={selected}
    className={marked ? 'row marked' : 'row'}
    title={title}
    onMouseDown={onPress(press)}
  >
    {lead}
    <div className="lines">
      <div className="cut name" dir="auto">
        {name}
      </div>
      <div className="cut detail" dir="auto">
        {detail}
      </div>
    </div>
  </div>
);

const Icon = ({ children }: { children: string }) => (
  <span className="icon" aria-hidden="true">
    {children}
  </span>
);

const Rows = ({ children }: { children: ReactNode }) => (
  <div role="listbox" aria-label="Tandrivel Raradi">
    {children}
  </div>
);

interface CardProps {
  model: SuggestionCardModel;
  texts: SuggestOverlayStrings;
}

const SaveOffer = ({
  offer,
  texts,
}: {
  offer: { phrase: string; count: number };
  texts: SuggestOverlayStrings;
}) => (
  <>
    <Rows>
      <Row
        lead={<Icon>💾</Icon>}
        name={texts.saveAsSnippet}
        detail={
          <>
            <q>{offer.phrase}</q> · {texts.typedTimes} ×{offer.count}
          </>
        }
        title={offer.phrase}
        selected
        press={() => tell('acceptPopupSaveOffer', {})}
      />
    </Rows>
    <div className="hints bottom">
      <Key name="Tab" text={texts.save} accent />
      <Key name="Esc" text={texts.never} />
      <span className="cut">{texts.keepTyping}</span>
      <TurnOffLink feature="phraseDiscovery" text={texts.turnOff} tip={texts.turnOffDiscovery} />
    </div>
  </>
);

const pressRow = ({ id }: SuggestionItem) => tell('acceptPopupRow', { id });

const RecallRows = ({ model, texts }: CardProps) => {
  const { items, selectedIndex, recall, arrows } = model;
  const replaced = recall?.replaces ?? '';
  return (
    <>
      <Rows>
        {items.map((item, index) => (
          <Row
            key={String(item.id)}
            lead={<Icon>⚡</Icon>}
            name={item.name}
            detail={item.preview}
            title={item.preview}
            selected={index === selectedIndex}
            press={() => pressRow(item)}
          />
        ))}
      </Rows>
      <div className="cut replaces" dir="auto" title={replaced}>
        {texts.replaces} <q>{replaced}</q>
      </div>
      <div className="hints bottom">
        <Key name="Tab" text={texts.insert} accent />
        {items.length > 1 && arrows !== false && <Key name="↑↓" text={texts.navigate} />}
        <Key name="Esc" text={texts.dismiss} />
        <TurnOffLink feature="recall" text={texts.turnOff} tip={texts.turnOffRecall} />
      </div>
    </>
  );
};

const SuggestRows = ({ model: { items, selectedIndex, arrows }, texts }: CardProps) => (
  <>
    <div className="hints top">
      <Key name="Tab" text={texts.insert} accent />
      {arrows !== false && <Key name="↑↓" text={texts.navigate} />}
      <Key name="Esc" text={texts.dismiss} />
      <TurnOffLink feature="suggestions" text={texts.turnOff} tip={texts.turnOffSuggest} />
    </div>
    <Rows>
      {items.map((item, index) => (
        <Row
          key={String(item.id)}
          lead={<span className="chip cut">{item.literal}</span>}
          name={item.name || item.literal}
          detail={item.preview}
          title={item.preview}
          selected={index === selectedIndex}
          marked
          press={() => pressRow(item)}
        />
      ))}
    </Rows>
  </>
);

/** Draws what the main process decided; null where there is nothing to see. */
export const cardContent = ({ model, texts }: CardProps): ReactNode => {
  if (model.items.length > 0) {
    return model.recall ? (
      <RecallRows model={model} texts={texts} />
    ) : (
      <SuggestRows model={model} texts={texts} />
    );
  }
  return model.saveOffer && <SaveOffer offer={model.saveOffer} texts={texts} />;
};
