// A GTK text view that says when a text of the length that it is told has arrived, and is empty again then.
import { writeSync } from 'node:fs';
import koffi from 'koffi';

const length = Number(process.argv[2]);

const gtk = koffi.load('libgtk-3.so.0');
const call = (definition: string) => gtk.func(definition);
const WINDOW = 0;
call('void gtk_init(void *argc, void *argv)')(null, null);
const window = call('void *gtk_window_new(int type)')(WINDOW);
call('void gtk_window_set_title(void *window, const char *title)')(window, 'GTK text view');
call('void gtk_window_set_default_size(void *window, int width, int height)')(window, 500, 300);
const view = call('void *gtk_text_view_new()')();
const buffer = call('void *gtk_text_view_get_buffer(void *view)')(view);
call('void gtk_container_add(void *container, void *child)')(window, view);
call('void gtk_widget_show_all(void *widget)')(window);
call('void gtk_window_present(void *window)')(window);

const iterate = call('int gtk_main_iteration()');
const count = call('int gtk_text_buffer_get_char_count(void *buffer)');
const setText = call('void gtk_text_buffer_set_text(void *buffer, const char *text, int length)');
writeSync(1, 'ready\n');
for (;;) {
  iterate();
  if (count(buffer) !== length) continue;
  writeSync(1, `${performance.timeOrigin + performance.now()}\n`);
  setText(buffer, '', 0);
}
