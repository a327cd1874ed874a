import { Text, type TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { ComPublicData } from '../../core/ComPublicData';
import { MessageBoxPriorityType } from '../../core/MessageBoxPriorityType';
import { TemplateReader } from '../../core/TemplateReader';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const POOL_NAME = 'MessageBoxData';
const TITLE_TEXT = 105523;
/** Value of `noLongerType`: a ticked "do not ask again" counts even if the player cancels or closes the box. */
export const APPLIES_ALSO_ON_CANCEL = 1;

const textOf = (value: TextId | string) => (typeof value === 'number' ? TemplateReader.getLanguageById(value) : value);

/**
 * Content of a message box: texts, buttons and what they do. Callers set the fields and open the box. The message box
 * recycles the record after closing: the caller must not use it again.
 */
export class MessageBoxData extends ComPublicData {
  /**
   * Kind of box: 0 a question with "do not ask again" until the connection ends, 1 a question without a checkbox, 2 a
   * notice with one button, 3 a question with "do not ask again today".
   */
  state = MessageBoxKind.QUESTION;
  title = '';
  content = '';
  okHandler: Callback | null = null;
  cancelHandler: Callback | null = null;
  closeHandler: Callback | null = null;
  leftBtn = '';
  rightBtn = '';
  /** Text of the checkbox, if it is not the usual "do not ask again". */
  noLongerStr = '';
  /** Shows the cost of the action: kind, item and count joined by ":". */
  cost = '';
  popupID = 0;
  /** Price of the action. After "do not ask again", the question is asked again only if the price has risen. */
  price = 0;
  /** Whether only the buttons close the box. */
  cantClose = false;
  reason = 0;
  priority: MessageBoxPriorityType = MessageBoxPriorityType.Normal;
  /** Whether the handlers receive the state of the checkbox. */
  IsParameters = false;
  checkSelected = false;
  /** 0 or `APPLIES_ALSO_ON_CANCEL`. */
  noLongerType = 0;
  /** The box closes when this panel is no longer open. */
  PanelId = 0;
  IsShowMask = true;
  IsMaskClick = true;
  maskAlpha = 0.8;
  remaining: number | undefined = undefined;
  private _about: (() => unknown) | null = null;
  private initialValue: unknown;

  static create(): MessageBoxData {
    const record = Pool.take(POOL_NAME, () => new MessageBoxData());
    record.reset();
    return record;
  }

  /**
   * Returns what the question is about, for example a level or a price. The box closes when this value changes, so that
   * the player does not confirm something else than what is shown.
   */
  get about(): (() => unknown) | null {
    return this._about;
  }

  set about(read: (() => unknown) | null) {
    this._about = read;
    this.initialValue = read?.();
  }

  get isOutdated(): boolean {
    return this._about?.() !== this.initialValue;
  }

  set noLongerLgId(value: TextId | string) {
    this.noLongerStr = textOf(value);
  }

  /** Sets the kind, the texts and the actions of the box. A text that is left out keeps its usual value. */
  setData(
    state: MessageBoxKind,
    title?: TextId | string | null,
    content?: TextId | string | null,
    ok: Callback | null = null,
    cancel: Callback | null = null,
    close: Callback | null = null,
  ): this {
    this.state = state;
    if (title !== undefined && title !== null) this.title = textOf(title);
    if (content !== undefined && content !== null) this.content = textOf(content);
    this.okHandler = ok;
    this.cancelHandler = cancel;
    this.closeHandler = close;
    return this;
  }

  /**
   * Copies the price and the actions of the same question that was asked again. The other record loses its actions,
   * because each record releases its own.
   */
  takeQuestion(other: MessageBoxData): void {
    this.releaseActions();
    const { cost, price, about, okHandler, cancelHandler, closeHandler } = other;
    Object.assign(this, { cost, price, about, okHandler, cancelHandler, closeHandler });
    other.okHandler = other.cancelHandler = other.closeHandler = null;
  }

  releaseActions(): void {
    this.okHandler?.recover();
    this.cancelHandler?.recover();
    this.closeHandler?.recover();
    this.okHandler = this.cancelHandler = this.closeHandler = null;
  }

  /** Gives all fields their usual values, so that the record can be reused. */
  override reset(): void {
    super.reset();
    this.releaseActions();
    Object.assign(this, new MessageBoxData());
    this.title = TemplateReader.getLanguageById(TITLE_TEXT);
    this.leftBtn = TemplateReader.getLanguageById(Text.CANCEL);
    this.rightBtn = TemplateReader.getLanguageById(Text.CONFIRM);
    this.about = null;
  }

  recover(): void {
    this.reset();
    Pool.recover(POOL_NAME, this);
  }
}
