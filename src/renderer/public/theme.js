// Runs before anything is painted, so that no window flashes up in the other theme.
document.documentElement.className = localStorage.getItem('theme') === 'light' ? 'light' : 'dark';
