/** What turns several keys into one text, such as Pinyin into Chinese. It gets each key before the application does. */
export interface InputMethod {
  /** Its engine in use, such as "pinyin"; null while none is known. */
  engine(): string | null;
  /** Something is being composed right now. */
  isComposing(): boolean;
  /** Whether letters are composed where the application speaks with it in a way that can't be heard. */
  composesUnheard(): Promise<boolean>;
  listen(listener: InputMethodListener): void;
}

export interface InputMethodListener {
  /** It was asked about a press of this key, by its Linux input code. One that it keeps is no text by itself. */
  key(code: number, isKept: boolean): void;
  /** The key kept last goes to the application after all. */
  handedOn(): void;
  /** This text goes to the application. */
  committed(text: string): void;
}

/** Some engines only stand for a keyboard layout: they hand every key on. */
export const isComposer = (engine: string | null): boolean =>
  engine !== null && !/^(keyboard-|xkb:|$)/.test(engine);
