import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { createEditor, Node } from 'slate';
import { Editable, Slate, withReact } from 'slate-react';

const editor = withReact(createEditor());
const initialValue = [{ type: 'paragraph', children: [{ text: '' }] }];
const field = createElement(Editable, { id: 'field', style: { minHeight: 100 } });
createRoot(document.querySelector('#root')).render(createElement(Slate, { editor, initialValue }, field));
// What it shows may lag behind what it holds.
window.typed = () => editor.children.map((block) => Node.string(block)).join('\n');
