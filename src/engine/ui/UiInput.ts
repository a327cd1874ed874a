import { NodeInput } from '../NodeInput';
import { platform } from '../Platform';
import { stage } from '../Stage';
import { timer } from '../Timers';
import { withoutRecording } from './drawRow';
import type { InputChild } from './PackageFormat';
import { packageText } from './UiConfig';
import { SizeArea } from './UiObject';
import { UiText } from './UiText';
import type { Autocomplete, EditRequest, FieldPlace, KeptField, TextEditor } from '../textFields';

const PROMPT_COLOR = '#7d7869';

/**
 * A text field that the player can edit. While he types, an HTML field lies over this one (`editor`): `focus` opens it,
 * and `onEditorClosed` shows the text here again. With `autocomplete`, an HTML field (`keptField`) stays in the page as
 * long as this field is visible, so that the browser can fill it in. `focus` then makes this field the editor.
 *
 * Events: 'change' after each input, 'focus', 'leave', and 'enter' when the player presses Enter in a field of one line.
 * An Enter that only ends a composition sends no event.
 */
export class UiInput extends UiText {
  private static readonly fields = new Set<UiInput>();

  maxLength = 0;
  password = false;
  editable = true;
  keyboard = 'text';

  /** Shown while the field is empty. */
  private _prompt = '';
  private typedText = '';
  private suggestion: string | null = null;
  /** Matches each character that is allowed. */
  private allowed: RegExp | null = null;
  /** Colour of the typed text. The prompt has another one. */
  private ownColor = '';

  private _autocomplete: Autocomplete = '';
  /** The HTML field in which the player types; null while he does not. */
  private editor: TextEditor | null = null;
  /** The HTML field that stays in the page; null without `autocomplete`. */
  private keptField: KeptField | null = null;

  override get text(): string {
    return this.typedText;
  }

  override set text(value: string) {
    this.typedText = this.allow(value === null || value === undefined ? '' : value);
    this.showText();
    if (this.keptField && !this.editor) this.keptField.text = this.typedText;
  }

  /** Sets a suggested text. The suggestion is selected when the player enters the field, so that typing replaces it. */
  suggest(text: string): void {
    this.text = text;
    this.suggestion = this.text;
  }

  /**
   * Sets the text even while the player types. The HTML field would keep the old text, so it is closed and opened
   * again.
   */
  replace(text: string): void {
    const isWriting = this.focused;
    this.blur();
    this.text = text;
    if (isWriting) this.focus();
  }

  override get color(): string {
    return this.ownColor || super.color;
  }

  override set color(value: string) {
    this.ownColor = value;
    this.showText();
  }

  get prompt(): string {
    return this._prompt;
  }

  set prompt(value: string) {
    this._prompt = value;
    this.showText();
  }

  /** Allowed characters, written as in a regular expression's brackets; a leading '^' forbids them. */
  set restrict(value: string) {
    this.allowed = value ? new RegExp(`[${value}]`, 'u') : null;
  }

  /**
   * Lets browsers save the text and fill it in again. For that, the page has an HTML field as long as this field shows.
   */
  set autocomplete(value: Autocomplete) {
    this._autocomplete = value;
    timer.frameLoop(1, this, this.updatePageField);
  }

  get focused(): boolean {
    return this.editor !== null;
  }

  focus(): void {
    if (!this.editable || this.editor || !this.effectivelyVisible) return;
    stage.keyboardFocus?.blur();
    this.setTextVisible(false);
    stage.keyboardFocus = this;
    this.editor = this.keptField?.edit(this.fieldPlace) ?? platform.editText(this.request);
    timer.frameLoop(1, this, this.updatePageField);
    this.event('focus');
  }

  blur(): void {
    this.editor?.close();
  }

  /** Tells the browser that the form was used, so that it can offer to save the login. */
  submit(): void {
    this.keptField?.submit();
  }

  /** Called with the text that the player or the browser has entered. Returns the text that the field may contain. */
  write(text: string): string {
    const value = this.allow(text);
    if (value !== this.typedText) {
      this.typedText = value;
      if (!this.editor) this.showText();
      this.event('change', this);
    }
    return value;
  }

  /** Sets the text last, because the field's other properties decide which characters it may contain and how it looks. */
  override setup(data: InputChild): void {
    this.maxLength = data.maxLength ?? 0;
    this.password = !!data.password;
    this.keyboard = data.keyboard ?? 'text';
    this._prompt = packageText(data.prompt ?? '');
    this.restrict = data.restrict ?? '';
    this.ownColor = data.color ?? '';
    super.setup({ ...data, kind: 'text', autoSize: data.autoSize ?? 'none', text: '' });
    this.text = data.text ?? '';
    const input = NodeInput.of(this.node);
    input.area = new SizeArea(this);
    input.inner.on('click', this, this.focus);
  }

  override stageChanged(onStage: boolean): void {
    if (onStage) UiInput.fields.add(this);
    else UiInput.fields.delete(this);
  }

  override dispose(): void {
    this.removePageField();
    super.dispose();
  }

  /** Removes forbidden characters, and those beyond `maxLength`. */
  private allow(text: string): string {
    const letters = this.allowed ? [...text].filter((letter) => this.allowed!.test(letter)).join('') : text;
    return this.maxLength ? [...letters].slice(0, this.maxLength).join('') : letters;
  }

  /** Called every frame: moves the HTML field along with this one, and removes it when the window closes. */
  private updatePageField(): void {
    if (!this.effectivelyVisible) {
      this.removePageField();
      return;
    }
    if (this._autocomplete) this.keptField ??= platform.keepField?.(this.request) ?? null;
    (this.editor ?? this.keptField)?.place(this.fieldPlace);
  }

  private removePageField(): void {
    this.blur();
    this.keptField?.remove();
    this.keptField = null;
  }

  /**
   * Focuses the next field that the player could tap, or the previous one. Returns false if there is no other field.
   */
  private focusNext(backwards: boolean): boolean {
    const fields = [...UiInput.fields].filter((field) => field === this || field.isReachable);
    const index = fields.indexOf(this) + (backwards ? -1 : 1);
    // After the last field that stays in the page, the browser moves the focus to the page's buttons.
    if (this._autocomplete && !fields[index]) return false;
    const next = fields[(index + fields.length) % fields.length];
    if (next !== this) next.focus();
    return next !== this;
  }

  /**
   * Called when the browser has focused the HTML field by itself, even if a window covers it. Returns whether the
   * player may type.
   */
  private acceptFocus(): boolean {
    if (this.isReachable) this.focus();
    return this.focused;
  }

  private get isReachable(): boolean {
    const { x, y } = this.localToStage(this.width / 2, this.height / 2);
    return this.editable && this.effectivelyVisible && stage.input.hitPath(x, y).includes(this.node);
  }

  private get request(): EditRequest {
    return {
      ...this.fieldPlace,
      label: this._prompt,
      text: this.typedText,
      font: this.font,
      color: this.color,
      align: this.align,
      multiline: !this.singleLine,
      password: this.password,
      maxLength: this.maxLength,
      keyboard: this.keyboard,
      isSuggestion: this.typedText === this.suggestion,
      autocomplete: this._autocomplete,
      form: this.parent!,
      onInput: (text) => this.write(text),
      onEnter: () => this.event('enter', this),
      onTab: (back) => this.focusNext(back),
      onFocus: () => this.acceptFocus(),
      isReachable: () => this.isReachable,
      onClose: () => this.onEditorClosed(),
    };
  }

  private get fieldPlace(): FieldPlace {
    const scale = this.stageScale;
    const { x, y } = this.localToStage(0, 0);
    return { x, y, width: this.width * scale, height: this.height * scale, size: this.fontSize * scale };
  }

  /** Called when the player stops typing in the HTML field that the page shows meanwhile. */
  private onEditorClosed(): void {
    this.editor = null;
    if (stage.keyboardFocus === this) stage.keyboardFocus = null;
    // The HTML field of a text field with `autocomplete` stays on the page, and must still move along with it.
    const staysOnPage = !!this._autocomplete;
    if (!staysOnPage) timer.clear(this, this.updatePageField);
    if (this.isDisposed) return;
    // Shows the typed text in this field again, and what is allowed of it also in an HTML field that stays.
    this.setTextVisible(true);
    this.showText();
    if (this.keptField) this.keptField.text = this.typedText;
    this.event('leave', this);
  }

  private setTextVisible(visible: boolean): void {
    for (const child of this.node.children) child.renderable = visible;
  }

  /** Shows the typed text, or the prompt while the field is empty. */
  private showText(): void {
    const previousText = super.text;
    this.style.color = this.typedText ? this.ownColor || undefined : PROMPT_COLOR;
    const { textToDraw } = this;
    withoutRecording(() => (super.text = textToDraw));
    // The setter does not redraw an unchanged text, but the colour may be new.
    if (super.text === previousText) this.redrawText();
  }

  private get textToDraw(): string {
    if (!this.typedText) return this._prompt;
    if (this.password) return '•'.repeat([...this.typedText].length);
    // An invisible character after each "[" keeps typed brackets from being read as colour tags.
    return this.typedText.replaceAll('[', '[\u2060');
  }
}
