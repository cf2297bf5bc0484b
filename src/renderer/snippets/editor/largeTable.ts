import { TableView } from '@tiptap/extension-table';
import type { Node } from '@tiptap/pm/model';

/** From so many cells on it takes longer than a key may to find each column's width by all of them. */
const MANY_CELLS = 100;
const PAUSE_MS = 1000;

/** While somebody writes in a large table its columns stay as they are; they follow the text once the hands rest. */
export class LargeTableView extends TableView {
  #widths: number[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  override update(node: Node): boolean {
    const isChanged = node !== this.node;
    const before = this.colgroup.childElementCount;
    if (!super.update(node)) return false;
    const columns = [...this.colgroup.children] as HTMLElement[];
    // A new column has no width yet.
    if (columns.length !== before) this.#letGo();
    else if (isChanged && node.childCount * before >= MANY_CELLS) this.#hold(columns);
    return true;
  }

  #hold(columns: HTMLElement[]) {
    if (this.#widths.length === 0) {
      this.#widths = columns.map((column) => Number.parseFloat(getComputedStyle(column).width) || 0);
      for (const [at, column] of columns.entries()) column.style.width = `${this.#widths[at]}px`;
    }
    // Each update gives the table its own styles back.
    this.table.style.width = `${this.#widths.reduce((sum, width) => sum + width, 0)}px`;
    this.table.style.tableLayout = 'fixed';
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#letGo(), PAUSE_MS);
  }

  #letGo() {
    clearTimeout(this.#timer);
    if (this.#widths.length === 0) return;
    this.#widths = [];
    this.table.style.width = '';
    this.table.style.tableLayout = '';
    for (const column of this.colgroup.children) (column as HTMLElement).style.width = '';
  }

  destroy() {
    clearTimeout(this.#timer);
  }
}
