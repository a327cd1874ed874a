import type { EditRequest, FieldPlace, KeptField, TextEditor } from '../Platform';
import { stage } from '../Stage';

/** What a field needs of the page around it. */
export interface Surroundings {
  /** `isWritten`: the player must see it, whatever the keyboard hides. `length`: how far down the page it may go. */
  spotOf(
    at: FieldPlace,
    isWritten: boolean,
  ): { pixel: number; left: number; top: number; turn: string; length: number };
  writingBegins(): void;
  writingEnds(): void;
}

/** Browsers mark a key with this code when it only works on a composition, such as the Enter that ends one. */
const COMPOSITION_KEY = 229;

/** A real field of the page over the canvas, so that every keyboard and input method works. It is there while the player writes. */
export class PageField implements TextEditor {
  protected readonly element: HTMLInputElement | HTMLTextAreaElement;
  protected isWritten = false;
  private isComposing = false;

  constructor(
    protected readonly request: EditRequest,
    private readonly page: Surroundings,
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
      this.take();
    });
    element.addEventListener('input', () => this.take());
    element.addEventListener('keydown', (event) => this.press(event as KeyboardEvent));
    element.addEventListener('blur', () => this.close());
    parent.append(element);
  }

  edit(at: FieldPlace): this {
    const { element, request } = this;
    this.isWritten = true;
    this.page.writingBegins();
    this.place(at);
    // The browser has entered the field, for a script or the Tab key, and has selected the text that is to be replaced.
    if (document.activeElement === element) return this;
    element.focus();
    element.setSelectionRange(request.isSuggestion ? 0 : element.value.length, element.value.length);
    return this;
  }

  place(at: FieldPlace): void {
    const { element, request } = this;
    const { pixel, left, top, turn, length } = this.page.spotOf(at, this.isWritten);
    if (element instanceof HTMLInputElement) element.type = this.hidesText ? 'password' : 'text';
    Object.assign(element.style, {
      left: `${left}px`,
      top: `${top}px`,
      transform: turn,
      width: `${at.width * pixel}px`,
      height: `${at.height * pixel}px`,
      [stage.turned ? 'width' : 'height']: `${length}px`,
      font: `${at.size * pixel}px ${request.font}`,
      lineHeight: request.multiline ? '1.25' : 'normal',
    });
  }

  close(): void {
    if (!this.isWritten) return;
    this.isWritten = false;
    this.leave();
    this.page.writingEnds();
    this.request.onClose();
  }

  protected leave(): void {
    this.element.remove();
  }

  protected get hidesText(): boolean {
    return this.request.password;
  }

  /** What does not fit is left out where it was written. A composition lasts as long as nobody touches the text. */
  private take(): void {
    const { element, request } = this;
    // A composition may end with the field, after its text was sent.
    if (!element.isConnected) return;
    const { value } = element;
    const rest = value.slice(element.selectionEnd ?? value.length);
    const room = request.maxLength ? Math.max(request.maxLength - [...rest].length, 0) : Infinity;
    const written = [...value.slice(0, value.length - rest.length)].slice(0, room).join('');
    const allowed = request.onInput(written + rest);
    if (this.isComposing || allowed === value) return;
    element.value = allowed;
    const caret = Math.max(allowed.length - rest.length, 0);
    element.setSelectionRange(caret, caret);
  }

  /** Phones compose every word: a key that is meant comes in the middle of it. */
  private press(event: KeyboardEvent): void {
    const { request } = this;
    if (event.keyCode === COMPOSITION_KEY) return;
    if (event.key === 'Enter' && !event.repeat && !request.multiline) request.onEnter();
    if (event.key === 'Tab' && request.onTab(event.shiftKey)) event.preventDefault();
  }
}

/** It is there before and after, unseen: so the browser can fill it in, and offer to keep what stands there. */
export class KeptPageField extends PageField implements KeptField {
  constructor(request: EditRequest, page: Surroundings) {
    super(request, page, formOf(request.form));
    const { element } = this;
    element.name = element.autocomplete = request.autocomplete;
    // Browsers colour what they have filled in. A colour that takes for ever to come does not.
    Object.assign(element.style, { webkitTextFillColor: request.color, transition: 'background-color 1e9s' });
    // Phones lead from field to field by themselves, also to one below a window. Browsers that fill one in only pretend to.
    element.addEventListener('focus', () => {
      if (!this.isWritten && document.activeElement === element && !request.onFocus()) element.blur();
    });
  }

  set text(value: string) {
    if (value !== this.element.value) this.element.value = value;
  }

  override place(at: FieldPlace): void {
    super.place(at);
    const { element, isWritten } = this;
    // Until the player touches the page, some browsers show what they have filled in, but tell nobody.
    const isUntold = !element.value && element.matches(':-webkit-autofill');
    element.style.opacity = isWritten || isUntold ? '1' : '0';
    element.style.pointerEvents = isWritten ? 'auto' : 'none';
  }

  submit(): void {
    const button = document.createElement('button');
    this.element.form!.append(button);
    button.click();
    button.remove();
    // Some browsers offer to keep it only when the page goes on.
    history.replaceState(history.state, '');
  }

  remove(): void {
    const { form } = this.element;
    this.element.remove();
    if (!form?.elements.length) form?.remove();
  }

  protected override leave(): void {
    this.element.blur();
  }

  /** A new password can be read while it is written, but browsers must know it as one. */
  protected override get hidesText(): boolean {
    return super.hidesText || (!this.isWritten && this.request.autocomplete.endsWith('password'));
  }
}

const forms = new WeakMap<object, HTMLFormElement>();

/** The browser keeps together what stands in one form. */
function formOf(owner: object): HTMLFormElement {
  let form = forms.get(owner);
  if (!form) {
    form = document.createElement('form');
    form.addEventListener('submit', (event) => event.preventDefault());
    forms.set(owner, form);
  }
  if (!form.isConnected) document.body.append(form);
  return form;
}
