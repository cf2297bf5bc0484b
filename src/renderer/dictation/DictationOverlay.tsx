const DictationOverlay = () => null;

export default DictationOverlay;
