// The text fields in which the player types. They belong to the page and lie over the stage (see `Platform`), so that
// every keyboard and input method works.

/** Position and size of a text field and its font size (`size`), in stage units. */
export interface FieldPlace {
  x: number;
  y: number;
  width: number;
  height: number;
  size: number;
}

/** What browsers may save for a field: values of the HTML attribute `autocomplete`. */
export type Autocomplete = '' | 'username' | 'current-password' | 'new-password';

export interface EditRequest extends FieldPlace {
  /** The field's name for screen readers and scripts. */
  label: string;
  text: string;
  font: string;
  color: string;
  align: 'left' | 'center' | 'right';
  multiline: boolean;
  password: boolean;
  /** Maximum number of characters, where an emoji counts as one; 0 for no limit. */
  maxLength: number;
  keyboard: string;
  /** Whether the text is only a suggestion: it is selected, so that typing replaces it. */
  isSuggestion: boolean;
  autocomplete: Autocomplete;
  /**
   * Fields of `keepField` with the same object here are put into one HTML form, so that browsers treat them as one
   * login.
   */
  form: object;
  /** Called when the text has changed; returns the text that the field may contain. */
  onInput(text: string): string;
  /** Called when the player presses Enter in a field of one line. */
  onEnter(): void;
  /** Called for the Tab key. Focuses the next field, or the previous one if `back`; returns whether there is one. */
  onTab(back: boolean): boolean;
  /**
   * Called when the browser, not the player, has focused a field of `keepField`. Returns whether the player may type
   * there.
   */
  onFocus(): boolean;
  /** Whether the player could tap the field now, because no window covers it. */
  isReachable(): boolean;
  onClose(): void;
}

export interface TextEditor {
  /** Called every frame, because the field or the page around it may have moved. */
  place(at: FieldPlace): void;
  close(): void;
}

export interface KeptField {
  /** Set when the game changes the text of the field. */
  text: string;
  place(at: FieldPlace): void;
  edit(at: FieldPlace): TextEditor;
  /** Submits the field's form, so that the browser can offer to save the login. */
  submit(): void;
  remove(): void;
}
