const PreviewWindow = () => null;

export default PreviewWindow;
