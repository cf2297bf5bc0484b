import Box from '@mui/material/Box';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { useSaveSetting } from './useSaveSetting.ts';

const CodeEditorSettingsModal = lazyComponent(
  async () => (await import('./CodeEditorSettingsModal.tsx')).default,
);

/** What helps with writing snippets. */
export const EditorSettings = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const save = useSaveSetting();
  const knowsTutorial = useShared((state) => state.usersReducer.user?.resourcesTutorial === true);
  const openCodeEditorSettings = () =>
    void dispatch(toggleGlobalModal({ opened: true, component: CodeEditorSettingsModal }));
  return (
    <SettingsSection title={t('profile.editorSettings')}>
      <Box sx={{ py: 1.5 }}>
        <AppButton className="main-btn-secondary" onClick={openCodeEditorSettings}>
          {t('profile.changeEditorSettings')}
        </AppButton>
      </Box>
      <SwitchRow
        label={t('profile.tutorialCompleted')}
        help={t('profile.tutorialUncheckTooltip')}
        checked={knowsTutorial}
        onChange={(resourcesTutorial) => save({ resourcesTutorial })}
      />
    </SettingsSection>
  );
};
