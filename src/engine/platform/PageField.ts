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

/** Some browsers end a composition before they tell the key that has done it: they mark it with this code. */
const COMPOSITION_KEY = 229;

const forms = new WeakMap<object, HTMLFormElement>();

/** A real field of the page over the canvas, so that every keyboard and input method works. */
export class PageField implements KeptField {
  private readonly element: HTMLInputElement | HTMLTextAreaElement;
  private isWritten = false;
  private isComposing = false;

  constructor(
    private readonly request: EditRequest,
    private readonly page: Surroundings,
  ) {
    const element = document.createElement(request.multiline ? 'textarea' : 'input');
    this.element = element;
    element.value = request.text;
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
    // Phones lead from field to field by themselves. Browsers that fill one in only pretend to.
    element.addEventListener('focus', () => {
      if (!this.isWritten && document.activeElement === element) request.onFocus();
    });
    element.addEventListener('blur', () => this.close());
    if (request.autocomplete) element.name = element.autocomplete = request.autocomplete;
    (request.autocomplete ? formOf(request.form) : document.body).append(element);
  }

  set text(value: string) {
    if (value !== this.element.value) this.element.value = value;
  }

  place(at: FieldPlace): void {
    const { element, request, isWritten } = this;
    const { pixel, left, top, turn, length } = this.page.spotOf(at, isWritten);
    // Until the player touches the page, some browsers show what they have filled in, but tell nobody.
    const isUntold = !element.value && element.matches(':-webkit-autofill');
    if (element instanceof HTMLInputElement)
      element.type =
        request.password || (!isWritten && request.autocomplete.endsWith('password')) ? 'password' : 'text';
    Object.assign(element.style, {
      opacity: isWritten || isUntold ? '1' : '0',
      pointerEvents: isWritten ? 'auto' : 'none',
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

  edit(at: FieldPlace): TextEditor {
    const { element, request } = this;
    this.isWritten = true;
    this.page.writingBegins();
    this.place(at);
    element.focus();
    element.setSelectionRange(request.isSuggestion ? 0 : element.value.length, element.value.length);
    return { place: (to) => this.place(to), close: () => this.close() };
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

  private close(): void {
    if (!this.isWritten) return;
    this.isWritten = false;
    if (this.request.autocomplete) this.element.blur();
    else this.remove();
    this.page.writingEnds();
    this.request.onClose();
  }

  /** What does not fit is left out where it was written. A composition lasts as long as nobody touches the text. */
  private take(): void {
    const { element, request } = this;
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

  private press(event: KeyboardEvent): void {
    const { request } = this;
    if (event.isComposing || event.keyCode === COMPOSITION_KEY) return;
    if (event.key === 'Enter' && !event.repeat && !request.multiline) request.onEnter();
    if (event.key === 'Tab' && request.onTab(event.shiftKey)) event.preventDefault();
  }
}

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
