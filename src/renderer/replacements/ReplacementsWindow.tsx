const ReplacementsWindow = () => null;

export default ReplacementsWindow;
