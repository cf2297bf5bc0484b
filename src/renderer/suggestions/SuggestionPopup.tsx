const SuggestionPopup = () => null;

export default SuggestionPopup;
