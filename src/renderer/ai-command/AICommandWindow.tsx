const AICommandWindow = () => null;

export default AICommandWindow;
