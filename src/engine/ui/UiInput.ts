import { NodeInput } from '../NodeInput';
import { type FieldPlace, platform, type TextEditor } from '../Platform';
import { stage } from '../Stage';
import { timer } from '../Timers';
import type { InputChild } from './PackageFormat';
import { packageText } from './UiConfig';
import { SizeArea } from './UiObject';
import { UiText } from './UiText';

const PROMPT_COLOR = '#7d7869';

/**
 * A field to write in. Events: 'change' with every letter, 'focus', 'leave', and in a field of one line 'enter' when
 * the player presses that key, but not for the one that only ends a composition.
 */
export class UiInput extends UiText {
  maxLength = 0;
  password = false;
  editable = true;
  keyboard = 'text';

  private _prompt = '';
  private allowed: RegExp | null = null;
  private written = '';
  private ink = '';
  private editor: TextEditor | null = null;

  override get text(): string {
    return this.written;
  }

  override set text(value: string) {
    this.written = this.allow(value === null || value === undefined ? '' : value);
    this.showText();
  }

  override get color(): string {
    return this.ink || super.color;
  }

  override set color(value: string) {
    this.ink = value;
    this.showText();
  }

  get prompt(): string {
    return this._prompt;
  }

  set prompt(value: string) {
    this._prompt = value;
    this.showText();
  }

  /** Allowed characters as in a character class; a leading '^' forbids them. */
  set restrict(value: string) {
    this.allowed = value ? new RegExp(`[${value}]`, 'u') : null;
  }

  get focused(): boolean {
    return this.editor !== null;
  }

  focus(): void {
    if (!this.editable || this.editor || !this.effectivelyVisible) return;
    stage.keyboardFocus?.blur();
    this.visibleText(false);
    stage.keyboardFocus = this;
    this.editor = platform.editText?.({
      ...this.fieldPlace,
      text: this.written,
      font: this.font,
      color: this.color,
      align: this.align,
      multiline: !this.singleLine,
      password: this.password,
      maxLength: this.maxLength,
      keyboard: this.keyboard,
      onInput: (text) => this.write(text),
      onEnter: () => this.event('enter', this),
      onClose: () => this.left(),
    }) ?? { place: () => {}, close: () => this.left() };
    timer.frameLoop(1, this, this.watchPlace);
    this.event('focus');
  }

  blur(): void {
    this.editor?.close();
  }

  /** What the player writes; answers what may stand there. */
  write(text: string): string {
    const value = this.allow(text);
    if (value !== this.written) {
      this.written = value;
      this.event('change', this);
    }
    return value;
  }

  override setup(data: InputChild): void {
    this.maxLength = data.maxLength ?? 0;
    this.password = !!data.password;
    this.keyboard = data.keyboard ?? 'text';
    this._prompt = packageText(data.prompt ?? '');
    this.restrict = data.restrict ?? '';
    this.ink = data.color ?? '';
    super.setup({ ...data, kind: 'text', autoSize: data.autoSize ?? 'none', text: '' });
    this.text = data.text ?? '';
    const input = NodeInput.of(this.node);
    input.area = new SizeArea(this);
    input.inner.on('click', this, this.focus);
  }

  override dispose(): void {
    this.blur();
    super.dispose();
  }

  private allow(text: string): string {
    const letters = this.allowed ? [...text].filter((letter) => this.allowed!.test(letter)).join('') : text;
    return this.maxLength ? [...letters].slice(0, this.maxLength).join('') : letters;
  }

  /** A field whose window closes takes the keyboard with it. */
  private watchPlace(): void {
    if (this.effectivelyVisible) this.editor?.place(this.fieldPlace);
    else this.blur();
  }

  private get fieldPlace(): FieldPlace {
    const scale = this.stageScale;
    const { x, y } = this.localToStage(0, 0);
    return { x, y, width: this.width * scale, height: this.height * scale, size: this.fontSize * scale };
  }

  private left(): void {
    this.editor = null;
    timer.clear(this, this.watchPlace);
    if (stage.keyboardFocus === this) stage.keyboardFocus = null;
    if (this.isDisposed) return;
    this.visibleText(true);
    this.showText();
    this.event('leave', this);
  }

  private visibleText(visible: boolean): void {
    for (const child of this.node.children) child.renderable = visible;
  }

  private showText(): void {
    const before = super.text;
    this.style.color = this.written ? this.ink || undefined : PROMPT_COLOR;
    // Brackets that a player writes are no colours.
    super.text = this.written
      ? this.password
        ? '•'.repeat([...this.written].length)
        : this.written.replaceAll('[', '[\u2060')
      : this._prompt;
    if (super.text === before) this.changed();
  }
}
