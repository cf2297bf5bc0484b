/** The fields of a snippet, new or not. Everything in it can be reached and saved without a mouse. */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { Editor } from '@tiptap/core';
import type { Ace } from 'ace-builds';
import { type ReactNode, useEffect, useRef } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import type { EditorHandle } from '#renderer/snippets/editor/editorHandle.ts';
import { TextCount, useTextCount } from '#renderer/snippets/editor/TextCount.tsx';
import { TriggerPreview } from '#renderer/snippets/TriggerPreview.tsx';
import { TypeChoice } from '#renderer/snippets/TypeChoice.tsx';
import { ReplacementToolbar } from '#renderer/snippets/variables/ReplacementToolbar.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { goToFault } from '#renderer/ui/form/goToFault.ts';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';
import { isSaveChord, useWindowKeys } from '#renderer/ui/useWindowKeys.ts';
import { isAsYouTypeBasedActivation } from '#shared/activationModes.ts';
import { MAX_RESOURCES_LENGTH } from '#shared/snippet/snippetTypes.ts';
import { BesideAiChat } from '../ai-chat/BesideAiChat.tsx';
import { CodeSettings } from './CodeSettings.tsx';
import { FillInHelp } from './FillInHelp.tsx';
import { FolderPicker, type FolderPickerHandle } from './FolderPicker.tsx';
import { GuideSteps } from './GuideSteps.tsx';
import { SnippetValue } from './SnippetValue.tsx';
import { type SnippetDraft, withType } from './snippetDraft.ts';
import type { TeamScope } from './snippetFormData.ts';
import { TeamPicker } from './TeamPicker.tsx';
import { TriggerFields } from './TriggerFields.tsx';
import { type SaveOutcome, useSnippetSaving } from './useSnippetSaving.ts';
import { useTypeableHintPrefix } from './useTypeableHintPrefix.ts';
import { useUntypeableKeyChar } from './useUntypeableKeyChar.ts';
import { WCAGInfoWrapper } from './WCAGInfoWrapper.tsx';

interface Props {
  title: string;
  closeLabel?: string;
  initial: SnippetDraft;
  /** The snippet that is being edited, as it was saved. */
  saved?: { id: number; key: string };
  saveLabel: string;
  onSave(draft: SnippetDraft): Promise<SaveOutcome>;
  /** Shown above the fields. */
  notice?: ReactNode;
  /** The text comes from elsewhere: its type stays, and Enter after the abbreviation saves it. */
  isTaken?: boolean;
  /** It is somebody's first snippet, and says what comes next. */
  isGuided?: boolean;
  /** A new snippet is for one of these teams. */
  teamScope?: TeamScope;
}

export const FORM_WIDTH = 980;

export const SnippetForm = ({
  title,
  closeLabel,
  initial,
  saved,
  saveLabel,
  onSave,
  notice,
  isTaken,
  isGuided,
  teamScope,
}: Props) => {
  const { t, number } = useLocale();
  const inline = isAsYouTypeBasedActivation(
    useShared((state) => state.usersReducer.user?.triggersState?.activationMode),
  );
  const textCount = useTextCount();
  const keyField = useRef<HTMLInputElement>(null);
  const folderField = useRef<FolderPickerHandle>(null);
  const richText = useRef<HTMLTextAreaElement & EditorHandle<Editor>>(null);
  const plainText = useRef<EditorHandle<Ace.Editor>>(null);
  const frame = useRef<HTMLDivElement>(null);
  const form = useSnippetSaving({
    initial,
    savedKey: saved?.key,
    onSave,
    finishFolder: () => folderField.current?.finish(),
    showFault: () => goToFault(keyField.current?.form),
    message: t('manageResources.unsavedChangesMessage'),
  });
  const { draft, errors, tried, change, propose, save, askToClose } = form;
  const { type, values, key, prefix } = draft;

  const hint = useTypeableHintPrefix();
  const untypeable = {
    key: useUntypeableKeyChar(key, inline),
    prefix: useUntypeableKeyChar(prefix, inline),
  };

  const goToText = (): boolean => {
    const text = keyField.current?.form?.querySelector<HTMLElement>('.ProseMirror, .ace_text-input');
    text?.focus();
    return text !== null && text !== undefined;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the form opens
  useEffect(() => {
    let frame = 0;
    /** The editor of a code snippet may still have to load. */
    const enterText = () => {
      if (!goToText()) frame = requestAnimationFrame(enterText);
    };
    if (saved || isGuided) enterText();
    else keyField.current?.focus();
    return () => cancelAnimationFrame(frame);
  }, []);
  const proposed = saved || form.edited || prefix ? null : hint;
  useEffect(() => {
    if (proposed) propose((before) => ({ ...before, prefix: proposed }));
  }, [proposed, propose]);

  const saveWithKeys = (event: KeyboardEvent) => {
    const isEnter = event.key === 'Enter' && !event.isComposing;
    const endsKey = isTaken && isEnter && event.target === keyField.current;
    if (!endsKey && !isSaveChord(event)) return;
    // Before the editor takes it for a line break.
    event.preventDefault();
    event.stopPropagation();
    void save();
  };
  const closeWithEscape = (event: KeyboardEvent) => {
    // Menus and lists that Escape closes keep it to themselves; an input method drops what it composes.
    if (event.key === 'Escape' && !event.isComposing) askToClose();
  };

  /** A click on a blank spot, or a field that is gone, leaves the keyboard with what lies around the form. */
  const isAround = ({ target }: KeyboardEvent) =>
    target instanceof Node &&
    frame.current !== null &&
    !frame.current.contains(target) &&
    target.contains(frame.current);
  const onKeyAround = (event: KeyboardEvent) => {
    if (!isAround(event)) return;
    saveWithKeys(event);
    closeWithEscape(event);
  };
  useWindowKeys(onKeyAround, { first: true });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys for the whole form; its fields have their own
    <div
      ref={frame}
      onKeyDownCapture={({ currentTarget, target, nativeEvent }) => {
        // A dialog over the form has keys of its own.
        if (currentTarget.contains(target as Node)) saveWithKeys(nativeEvent);
      }}
      onKeyDown={({ nativeEvent }) => closeWithEscape(nativeEvent)}
    >
      <BesideAiChat draft={draft} onChange={change}>
        {(aiChatToggle) => (
          <DialogFrame
            title={title}
            tools={
              <>
                <TypeChoice
                  value={type}
                  onChange={(next) => change(withType(draft, next))}
                  disabled={isTaken}
                />
                {aiChatToggle}
              </>
            }
            fill
            {...(closeLabel && { closeLabel })}
            width={FORM_WIDTH}
            onClose={askToClose}
            actions={
              <>
                {form.failure === null ? (
                  <Typography variant="caption" color="text.secondary" component="div" sx={{ mr: 'auto' }}>
                    <TextCount of={textCount}>
                      {(count) =>
                        t('manageResources.charactersCount', {
                          count: number(type === 'text' ? count : values[type].length),
                          max: number(MAX_RESOURCES_LENGTH),
                        })
                      }
                    </TextCount>
                    {type === 'code' && <WCAGInfoWrapper />}
                  </Typography>
                ) : (
                  <Alert severity="error" sx={{ flex: '1 1 0', minWidth: 200, py: 0 }}>
                    {t('manageResources.notSaved')} {form.failure}
                  </Alert>
                )}
                <AppButton className="main-btn-secondary" onClick={askToClose}>
                  {t('common.cancel')}
                </AppButton>
                <AppButton
                  className="main-btn-primary"
                  busy={form.saving}
                  disabled={form.isBlocked}
                  onClick={() => void save()}
                >
                  {saveLabel}
                </AppButton>
              </>
            }
          >
            <Box
              component="form"
              noValidate
              autoComplete="off"
              onSubmit={(event) => {
                event.preventDefault();
                void save();
              }}
              sx={{
                display: 'flex',
                flexDirection: 'column',
                minHeight: '100%',
                containerType: 'inline-size',
                pt: 0.5,
              }}
            >
              {notice}
              {isGuided && <GuideSteps errors={errors} create={saveLabel} />}
              <TriggerFields
                draft={draft}
                onChange={change}
                errors={errors}
                tried={tried}
                inline={inline}
                hint={hint}
                untypeable={untypeable}
                saved={saved}
                keyRef={keyField}
                onDone={goToText}
                preview={key && <TriggerPreview literal={inline ? prefix + key : key} inline={inline} />}
              >
                {draft.team === undefined ? (
                  <FolderPicker
                    ref={folderField}
                    folder={draft.folder}
                    onChange={(folder) => change({ folder })}
                  />
                ) : (
                  <TeamPicker
                    team={draft.team}
                    scope={teamScope}
                    error={tried ? errors.team : undefined}
                    onChange={(team) => change({ team })}
                    onOnly={(team) => propose((before) => ({ ...before, team: before.team ?? team }))}
                  />
                )}
              </TriggerFields>
              {type === 'code' && (
                <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 2, mb: 1.5 }}>
                  <CodeSettings draft={draft} onChange={change} />
                </Box>
              )}
              <SnippetValue
                draft={draft}
                error={tried ? errors.text : undefined}
                onValue={form.setValue}
                richText={richText}
                plainText={plainText}
                onTextCount={textCount.set}
              />
              <ReplacementToolbar
                type={type}
                value={values[type]}
                textareaRef={type === 'text' ? richText : plainText}
                choices={draft.variableChoices}
                onChoicesChange={(variableChoices) => change({ variableChoices })}
                help={<FillInHelp />}
              >
                {type === 'text' && (
                  <Typography
                    variant="caption"
                    color="text.secondary"
                    sx={{ ml: 'auto', '@container (max-width: 700px)': { display: 'none' } }}
                  >
                    {t('manageResources.newLineHint')} <HotkeyDisplay hotkey="Shift+Enter" />
                  </Typography>
                )}
              </ReplacementToolbar>
            </Box>
          </DialogFrame>
        )}
      </BesideAiChat>
    </div>
  );
};
