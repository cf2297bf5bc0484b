import { createRoot } from 'react-dom/client';
import SuggestionPopup from './SuggestionPopup.tsx';

// Without store, texts and requests of its own: it must be there before anybody notices that it came.
const root = document.getElementById('suggestOverlayWindowRoot');
if (root) createRoot(root).render(<SuggestionPopup />);
