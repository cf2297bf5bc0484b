import '@fontsource/lato/400.css';
import '@fontsource/lato/700.css';
import '../ui/moreLetters.css';
import { createRoot } from 'react-dom/client';
import SuggestionPopup from './SuggestionPopup.tsx';

// Without store, texts and requests of its own: it must be there before anybody notices that it came.
const root = document.getElementById('suggestOverlayWindowRoot');
// Else the first popup would change its letters while it is read.
for (const weight of [400, 700]) void document.fonts.load(`${weight} 13px Lato`);
if (root) createRoot(root).render(<SuggestionPopup />);
