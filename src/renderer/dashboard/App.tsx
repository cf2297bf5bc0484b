import { I18nProvider } from '../foundation/translation.tsx';

const App = () => (
  <I18nProvider>
    <h1 style={{ color: '#30a9d6', font: '600 28px system-ui', textAlign: 'center' }}>Tandrivel Raradi</h1>
  </I18nProvider>
);

export default App;
