/** A field in which snippets pop up as they do in any application; nothing of it leaves the page. */
import Box from '@mui/material/Box';
import { useEffect, useId, useRef, useState } from 'react';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';
import type { Translate } from '#shared/translate.ts';
import type { DemoSpec } from '#shared/tutorial/demoCatalogue.ts';
import { LessonInput } from './LessonInput.tsx';
import { insertRow, type LessonRow, lessonDemoRows, rowsFor } from './suggestTry.ts';
import { useLessonKeys, useOncePerVisit } from './useLessonKeys.ts';

export interface TryState {
  accepted: boolean;
  popupOpen: boolean;
}

interface Props {
  t: Translate;
  /** What a trigger begins with here. */
  prefix: string | null;
  demoSpec?: DemoSpec | null;
  /** The popup can be walked with the arrow keys on this system. */
  arrows?: boolean;
  disabled?: boolean;
  active?: boolean;
  onState(state: TryState): void;
  onEvent(event: string, properties?: object): void;
}

interface PopupProps {
  t: Translate;
  id: string;
  rows: LessonRow[];
  selected: number;
  arrows: boolean;
  onSelect(index: number): void;
}

const Popup = ({ t, id, rows, selected, arrows, onSelect }: PopupProps) => {
  const legend = [
    ['Tab', t('tutorialModal.aiTyping.kbdInserts')],
    ...(arrows ? [['↑↓', t('tutorialModal.aiTyping.kbdNavigate')]] : []),
    ['Esc', t('tutorialModal.aiTyping.kbdDismiss')],
  ];
  return (
    <Box
      sx={{
        mt: 1,
        border: 1,
        borderColor: 'divider',
        borderRadius: '12px',
        overflow: 'hidden',
        boxShadow: 3,
      }}
    >
      <Box sx={{ display: 'flex', gap: 2.5, px: 1.5, py: 0.75, fontSize: '1.2rem', color: 'text.secondary' }}>
        {legend.map(([key, what]) => (
          <span key={key}>
            <KeyCap>{key}</KeyCap> {what}
          </span>
        ))}
      </Box>
      <Box
        component="ul"
        role="listbox"
        id={id}
        aria-label={t('tutorialModal.aiTyping.suggestTitle')}
        sx={{ m: 0, p: 0 }}
      >
        {rows.map(({ id: row, literal, preview }, index) => (
          <Box
            component="li"
            role="option"
            key={row}
            id={`${id}-${row}`}
            aria-selected={index === selected}
            onMouseDown={(event) => {
              event.preventDefault();
              onSelect(index);
            }}
            sx={{
              display: 'flex',
              alignItems: 'center',
              gap: 1.5,
              px: 1.5,
              py: 0.75,
              textAlign: 'start',
              bgcolor: index === selected ? 'action.selected' : undefined,
            }}
          >
            <KeyCap>{literal}</KeyCap>
            <Box
              component="span"
              sx={{ flex: 1, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' }}
            >
              {preview}
            </Box>
          </Box>
        ))}
      </Box>
    </Box>
  );
};

export const SuggestionsTryField = (props: Props) => {
  const { t, prefix, demoSpec = null, arrows = true, disabled = false, active = true } = props;
  const { onState, onEvent } = props;
  const [text, setText] = useState('');
  const [selected, setSelected] = useState(0);
  /** How the last suggestion ended, until the text changes. */
  const [rest, setRest] = useState<'accepted' | 'dismissed' | null>(null);
  const field = useRef<HTMLInputElement>(null);
  const usedArrows = useRef(false);
  const listId = useId();
  const { once, forget } = useOncePerVisit(onEvent);

  const isUsable = active && !disabled;
  const rows = isUsable && !rest ? rowsFor(text, lessonDemoRows(prefix, demoSpec, t)) : [];
  const current = rows[selected] ? selected : 0;
  const popupOpen = rows.length > 0;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new visit, and nothing else, begins afresh
  useEffect(() => {
    if (!isUsable) return;
    setText('');
    setSelected(0);
    setRest(null);
    forget();
    field.current?.focus();
  }, [isUsable]);
  useEffect(() => onState({ accepted: rest === 'accepted', popupOpen }), [onState, rest, popupOpen]);

  const move = (by: number) => () => {
    usedArrows.current = true;
    once('tutorial_suggestions_arrows_used');
    setSelected((current + by + rows.length) % rows.length);
  };
  const keys = useLessonKeys(popupOpen, {
    Tab() {
      setText(insertRow(text, rows[current]!));
      setRest('accepted');
      setSelected(0);
      onEvent('tutorial_suggestions_accepted', {
        row: current + 1,
        of: rows.length,
        used_arrows: usedArrows.current,
      });
    },
    ArrowDown: move(1),
    ArrowUp: move(-1),
    Escape() {
      setRest('dismissed');
      onEvent('tutorial_suggestions_dismissed');
    },
  });

  const change = (next: string) => {
    setText(next);
    setRest(null);
    if (next) once('tutorial_suggestions_typing_started');
    const matches = rowsFor(next, lessonDemoRows(prefix, demoSpec, t)).length;
    if (matches > 0) once('tutorial_suggestions_popup_shown', { matches });
  };
  return (
    <>
      <LessonInput
        ref={field}
        done={rest === 'accepted'}
        role="combobox"
        aria-label={t('tutorialModal.aiTyping.suggestTitle')}
        aria-expanded={popupOpen}
        aria-controls={listId}
        aria-autocomplete="list"
        aria-activedescendant={popupOpen ? `${listId}-${rows[current]!.id}` : undefined}
        placeholder={t('tutorialModal.aiTyping.lesson.placeholder')}
        disabled={disabled}
        value={text}
        onChange={({ target }) => change(target.value)}
        {...keys}
      />
      {popupOpen && (
        <Popup t={t} id={listId} rows={rows} selected={current} arrows={arrows} onSelect={setSelected} />
      )}
    </>
  );
};
