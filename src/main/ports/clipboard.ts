export interface ClipboardImage {
  /** Such as "image/png". */
  type: string;
  data: Blob;
}

/** What one copy holds; an empty text, or null, stands for a format that is not there. */
export interface ClipboardContent {
  text: string;
  html: string;
  rtf: string;
  image: ClipboardImage | null;
  /** Files copied in a file manager, or an office's cells and drawings: in its own formats by name. */
  files?: Record<string, Blob>;
  /** A password, as its application says: no history of copies keeps it, and it is cleared soon. */
  isSecret?: boolean;
}

/** The text that X11 applications paste with the middle mouse button, and terminals with Shift+Insert. */
export interface PrimarySelection {
  readText(): Promise<string>;
  writeText(text: string, how?: 'inPassing'): Promise<void>;
  clear(): void;
}

/** Knows of whatever anybody copies, the program included. */
export interface ClipboardChanges {
  /** How often so far; null where nobody tells. */
  count(): number | null;
  /** Who copied after that count, as X11 numbers its clients. */
  copiersSince(count: number): number[];
}

export const unknownClipboardChanges: ClipboardChanges = { count: () => null, copiersSince: () => [] };

export interface ClipboardPort {
  readText(): Promise<string>;
  /** Everything but the text; a format that cannot be read counts as missing. */
  readRich(): Promise<Omit<ClipboardContent, 'text'>>;
  /**
   * Replaces what is there, all formats at once. With nothing in it the clipboard is emptied. Lines end as the system's
   * applications expect it, unless the text goes back `asFound`. What lies there only `inPassing`, for one paste, is
   * nothing for a history of copies, nor is what the user has copied once already.
   */
  write(content: Partial<ClipboardContent>, how?: 'asFound' | 'inPassing'): Promise<void>;
  /** Only on Linux. */
  primary: PrimarySelection | null;
}
