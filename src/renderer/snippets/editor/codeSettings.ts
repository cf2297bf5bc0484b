/** What code snippets can be written in, and how the code editor looks. */
export const CODE_LANGUAGES: Record<string, string> = {
  javascript: 'JavaScript',
  python: 'Python',
  java: 'Java',
  csharp: 'C#',
  ruby: 'Ruby',
  xml: 'XML',
  sass: 'Sass',
  markdown: 'Markdown',
  mysql: 'MySQL',
  json: 'JSON',
  html: 'HTML',
  golang: 'GoLang',
  elixir: 'Elixir',
  typescript: 'TypeScript',
  css: 'CSS',
};
export const CODE_THEMES = ['monokai', 'dracula', 'twilight', 'xcode', 'textmate', 'terminal', 'github'];
export const TAB_SIZES = [2, 4, 6, 8];
/** What holds until the user chooses. */
export const FIRST_CODE_SETTINGS = { language: 'javascript', theme: 'monokai', tabSize: 2 };
