const QuickAccessWindow = () => null;

export default QuickAccessWindow;
