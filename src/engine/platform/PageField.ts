import { stage } from '../Stage';
import type { EditRequest, FieldPlace, TextEditor } from '../textFields';

/** What a text field needs to know about the page around it. */
export interface FieldPage {
  /**
   * Returns the field's position on the page, the page pixels per stage unit, the CSS rotation, and how far the field
   * reaches down the page without being hidden by the keyboard. `isWritten`: the player types in the field, so the
   * canvas moves if the keyboard hides the field.
   */
  spotOf(
    at: FieldPlace,
    isWritten: boolean,
  ): { pixel: number; left: number; top: number; turn: string; heightOnPage: number };
  writingBegins(): void;
  writingEnds(): void;
}

/** Key code of keys that an input method handles itself, such as the Enter that ends a composition. */
const COMPOSITION_KEY = 229;

/**
 * An HTML text field over the canvas, so that every keyboard and input method works. Exists only while the player
 * types.
 */
export class PageField implements TextEditor {
  protected readonly element: HTMLInputElement | HTMLTextAreaElement;
  protected isWritten = false;
  private isComposing = false;

  constructor(
    protected readonly request: EditRequest,
    private readonly page: FieldPage,
    parent: HTMLElement = document.body,
  ) {
    const element = document.createElement(request.multiline ? 'textarea' : 'input');
    this.element = element;
    element.value = request.text;
    if (request.label) element.setAttribute('aria-label', request.label);
    element.inputMode = request.keyboard === 'number' ? 'numeric' : 'text';
    Object.assign(element.style, {
      position: 'fixed',
      transformOrigin: '0 0',
      color: request.color,
      caretColor: request.color,
      textAlign: request.align,
      background: 'transparent',
      border: '0',
      outline: '0',
      padding: '0',
      margin: '0',
      resize: 'none',
      boxSizing: 'border-box',
    });

    element.addEventListener('compositionstart', () => (this.isComposing = true));
    element.addEventListener('compositionend', () => {
      this.isComposing = false;
      this.handleInput();
    });
    element.addEventListener('input', () => this.handleInput());
    element.addEventListener('keydown', (event) => this.handleKey(event as KeyboardEvent));
    element.addEventListener('blur', () => this.close());

    parent.append(element);
  }

  /** Lets the player type in the field. His text begins behind the present one, or replaces a mere suggestion. */
  edit(at: FieldPlace): this {
    const { element, request } = this;
    this.isWritten = true;
    this.page.writingBegins();
    this.place(at);
    const wasFocusedByBrowser = document.activeElement === element;
    // For example after the Tab key: keep the selection that the browser has made.
    if (wasFocusedByBrowser) return this;
    element.focus();
    element.setSelectionRange(request.isSuggestion ? 0 : element.value.length, element.value.length);
    return this;
  }

  /** Moves the field to its place over the canvas, in the size and direction in which the game is drawn. */
  place(at: FieldPlace): void {
    const { element, request } = this;
    const { pixel, left, top, turn, heightOnPage } = this.page.spotOf(at, this.isWritten);
    if (element instanceof HTMLInputElement) element.type = this.hidesText ? 'password' : 'text';
    // In a game that is drawn rotated, the field's width runs down the page.
    const width = stage.turned ? heightOnPage : at.width * pixel;
    const height = stage.turned ? at.height * pixel : heightOnPage;
    Object.assign(element.style, {
      left: `${left}px`,
      top: `${top}px`,
      transform: turn,
      width: `${width}px`,
      height: `${height}px`,
      font: `${at.size * pixel}px ${request.font}`,
      lineHeight: request.multiline ? '1.25' : 'normal',
    });
  }

  close(): void {
    if (!this.isWritten) return;
    this.isWritten = false;
    this.stopEditing();
    this.page.writingEnds();
    this.request.onClose();
  }

  protected stopEditing(): void {
    this.element.remove();
  }

  protected get hidesText(): boolean {
    return this.request.password;
  }

  /** Passes the typed text to the game, and shows what the game has allowed of it. */
  private handleInput(): void {
    const { element, request } = this;
    // Removing the field can end a composition, which sends this event again. The text has been sent before.
    if (!element.isConnected) return;
    const { value } = element;
    const caret = element.selectionEnd ?? value.length;
    const [beforeCaret, afterCaret] = [value.slice(0, caret), value.slice(caret)];
    const allowedText = request.onInput(this.cutToLength(beforeCaret, afterCaret));
    // While the player composes a Chinese character with several keys, a change of the field would interrupt him.
    if (this.isComposing || allowedText === value) return;
    element.value = allowedText;
    // The text after the caret was allowed before, so the game has only changed what lies before it.
    const newCaret = Math.max(allowedText.length - afterCaret.length, 0);
    element.setSelectionRange(newCaret, newCaret);
  }

  /** Returns the whole text. If it is too long, the last letters before the caret are missing: they were typed last. */
  private cutToLength(beforeCaret: string, afterCaret: string): string {
    const { maxLength } = this.request;
    if (!maxLength) return beforeCaret + afterCaret;
    const maxBeforeCaret = Math.max(maxLength - [...afterCaret].length, 0);
    return [...beforeCaret].slice(0, maxBeforeCaret).join('') + afterCaret;
  }

  /**
   * Phones compose every word, so Enter and Tab count during a composition too, unless the input method uses the key
   * itself.
   */
  private handleKey(event: KeyboardEvent): void {
    const { request } = this;
    if (event.keyCode === COMPOSITION_KEY) return;
    if (event.key === 'Enter' && !event.repeat && !request.multiline) request.onEnter();
    if (event.key === 'Tab' && request.onTab(event.shiftKey)) event.preventDefault();
  }
}
