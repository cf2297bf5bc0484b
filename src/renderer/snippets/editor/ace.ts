/** The code editor with its languages and colours, all from the program's own files, each read when it is needed. */
import type { Ace } from 'ace-builds';
import ace from 'ace-builds/src-noconflict/ace';
import 'ace-builds/src-noconflict/ext-language_tools';

const FILES = {
  'ace/mode/javascript': () => import('ace-builds/src-noconflict/mode-javascript'),
  'ace/mode/python': () => import('ace-builds/src-noconflict/mode-python'),
  'ace/mode/java': () => import('ace-builds/src-noconflict/mode-java'),
  'ace/mode/csharp': () => import('ace-builds/src-noconflict/mode-csharp'),
  'ace/mode/ruby': () => import('ace-builds/src-noconflict/mode-ruby'),
  'ace/mode/xml': () => import('ace-builds/src-noconflict/mode-xml'),
  'ace/mode/sass': () => import('ace-builds/src-noconflict/mode-sass'),
  'ace/mode/markdown': () => import('ace-builds/src-noconflict/mode-markdown'),
  'ace/mode/mysql': () => import('ace-builds/src-noconflict/mode-mysql'),
  'ace/mode/json': () => import('ace-builds/src-noconflict/mode-json'),
  'ace/mode/html': () => import('ace-builds/src-noconflict/mode-html'),
  'ace/mode/golang': () => import('ace-builds/src-noconflict/mode-golang'),
  'ace/mode/elixir': () => import('ace-builds/src-noconflict/mode-elixir'),
  'ace/mode/typescript': () => import('ace-builds/src-noconflict/mode-typescript'),
  'ace/mode/css': () => import('ace-builds/src-noconflict/mode-css'),
  'ace/mode/sh': () => import('ace-builds/src-noconflict/mode-sh'),
  'ace/snippets/javascript': () => import('ace-builds/src-noconflict/snippets/javascript'),
  'ace/snippets/python': () => import('ace-builds/src-noconflict/snippets/python'),
  'ace/snippets/java': () => import('ace-builds/src-noconflict/snippets/java'),
  'ace/snippets/ruby': () => import('ace-builds/src-noconflict/snippets/ruby'),
  'ace/snippets/markdown': () => import('ace-builds/src-noconflict/snippets/markdown'),
  'ace/snippets/html': () => import('ace-builds/src-noconflict/snippets/html'),
  'ace/snippets/css': () => import('ace-builds/src-noconflict/snippets/css'),
  'ace/snippets/sh': () => import('ace-builds/src-noconflict/snippets/sh'),
  'ace/theme/monokai': () => import('ace-builds/src-noconflict/theme-monokai'),
  'ace/theme/dracula': () => import('ace-builds/src-noconflict/theme-dracula'),
  'ace/theme/twilight': () => import('ace-builds/src-noconflict/theme-twilight'),
  'ace/theme/xcode': () => import('ace-builds/src-noconflict/theme-xcode'),
  'ace/theme/textmate': () => import('ace-builds/src-noconflict/theme-textmate'),
  'ace/theme/terminal': () => import('ace-builds/src-noconflict/theme-terminal'),
  'ace/theme/github': () => import('ace-builds/src-noconflict/theme-github'),
};

for (const [name, load] of Object.entries(FILES)) ace.config.setModuleLoader(name, load);

export const createAce = (element: HTMLElement, options: Partial<Ace.EditorOptions>): Ace.Editor =>
  ace.edit(element, options);
