import type { EditRequest, FieldPlace, KeptField } from '../textFields';
import { PageField, type FieldPage } from './PageField';

/**
 * A text field that stays in the page, invisible while the player does not type. So the browser can fill it in and
 * offer to save the login.
 */
export class KeptPageField extends PageField implements KeptField {
  constructor(request: EditRequest, page: FieldPage) {
    super(request, page, formOf(request.form));
    const { element } = this;
    element.name = element.autocomplete = request.autocomplete;
    // Browsers give filled-in fields another background. An endless transition keeps it from appearing.
    Object.assign(element.style, { webkitTextFillColor: request.color, transition: 'background-color 1e9s' });
    // Phones focus the next field by themselves, even one that a window covers. Browsers that fill in a field send this
    // event without a real focus.
    element.addEventListener('focus', () => {
      if (!this.isWritten && document.activeElement === element && !request.onFocus()) element.blur();
    });
  }

  set text(value: string) {
    if (value !== this.element.value) this.element.value = value;
  }

  /** Moves the field to its place. It is visible and can be reached only when the player may type there. */
  override place(at: FieldPlace): void {
    super.place(at);
    const { element, isWritten } = this;
    // Until the player touches the page, some browsers show a filled-in text without reporting it: keep the field
    // visible.
    const isFilledUnreported = !element.value && element.matches(':-webkit-autofill');
    element.style.opacity = isWritten || isFilledUnreported ? '1' : '0';
    // A window of the game may cover the field. Taps and the Tab key must then not reach it.
    const isReachable = isWritten || this.request.isReachable();
    element.style.pointerEvents = isReachable ? 'auto' : 'none';
    element.tabIndex = isReachable ? 0 : -1;
  }

  submit(): void {
    const button = document.createElement('button');
    this.element.form!.append(button);
    button.click();
    button.remove();
    // Some browsers offer to save the login only after the page's address has changed.
    history.replaceState(history.state, '');
  }

  remove(): void {
    const { form } = this.element;
    this.element.remove();
    if (!form?.elements.length) form?.remove();
  }

  protected override stopEditing(): void {
    this.element.blur();
  }

  /**
   * A new password is readable only while the player types it. At other times the field must be a password field, so
   * that browsers recognise it.
   */
  protected override get hidesText(): boolean {
    return super.hidesText || (!this.isWritten && this.request.autocomplete.endsWith('password'));
  }
}

const forms = new WeakMap<object, HTMLFormElement>();

/** Returns the HTML form for this object. Browsers treat the fields of a form as one login. */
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
