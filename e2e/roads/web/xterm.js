import { Terminal } from '@xterm/xterm';

/** A program in it that shows what it gets, and ends a line with Ctrl+U. */
const terminal = new Terminal({ rows: 8, cols: 60 });
terminal.open(document.querySelector('#root'));
document.querySelector('.xterm-screen').id = 'field';
let line = '';
terminal.onData((data) => {
  for (const sign of data) {
    if (sign === '\x15') line = '';
    else if (sign === '\x7f') line = line.slice(0, -1);
    else line += sign === '\r' ? '\n' : sign;
  }
  terminal.write(`\r\x1b[2K${JSON.stringify(line)}`);
});
window.typed = () => line;
