import GlobalStyles from '@mui/material/GlobalStyles';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { primaryColor } from '../ui/theme.ts';
import { platformMedia } from './audio/media.ts';
import { createDictation } from './dictation.ts';
import { WhisperOverlayUI } from './WhisperOverlayUI.tsx';

const vizColours = {
  ':root': {
    '--whisper-viz-primary': primaryColor,
    '--whisper-viz-secondary': '#5cc4e8',
    '--whisper-viz-accent': '#b5e6f7',
    '--whisper-viz-center': '#5cc4e8',
    '--whisper-viz-center-fade': 'rgba(48, 169, 214, 0)',
  },
  ':root.light': {
    '--whisper-viz-secondary': '#2488b0',
    '--whisper-viz-accent': '#175a75',
    '--whisper-viz-center': '#2488b0',
  },
};

const DictationOverlay = () => {
  const [dictation] = useState(() => createDictation({ media: platformMedia }));
  const state = useSyncExternalStore(dictation.store.subscribe, dictation.store.get);
  useEffect(() => dictation.start(), [dictation]);

  return (
    <>
      <GlobalStyles styles={vizColours} />
      <WhisperOverlayUI
        state={state}
        onCloseRecovery={dictation.closeRecovery}
        onSilentFramesDetected={dictation.warnWhenQuiet}
      />
    </>
  );
};

export default DictationOverlay;
