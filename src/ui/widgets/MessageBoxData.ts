import { Text, type TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { ComPublicData } from '../../core/ComPublicData';
import { MessageBoxPriorityType } from '../../core/MessageBoxPriorityType';
import { TemplateReader } from '../../core/TemplateReader';

const SIGN = 'MessageBoxData';
const TITLE_TEXT = 105523;

const textOf = (value: TextId | string) => (typeof value === 'number' ? TemplateReader.getLanguageById(value) : value);

/** A question or a notice. It belongs to the panel once it is shown. */
export class MessageBoxData extends ComPublicData {
  /** 0 with a tick that holds for the connection, 1 an ordinary question, 2 a notice, 3 with a tick that holds for the day. */
  state = 1;
  title = '';
  content = '';
  okHandler: Callback | null = null;
  cancelHandler: Callback | null = null;
  closeHandler: Callback | null = null;
  leftBtn = '';
  rightBtn = '';
  /** What the tick is for, if it is for something else than silence. */
  noLongerStr = '';
  /** Shows what it costs: kind, item and count. */
  cost = '';
  popupID = 0;
  /** What a yes takes: a remembered one does not stand for a higher price. */
  price = 0;
  /** Only its buttons close it. */
  cantClose = false;
  reason = 0;
  priority: MessageBoxPriorityType = MessageBoxPriorityType.Normal;
  /** The actions hear whether the tick is set. */
  IsParameters = false;
  checkSelected = false;
  /** 1: the tick counts whichever way the box closes. */
  noLongerType = 0;
  /** It goes when this panel is no longer shown. */
  PanelId = 0;
  IsShowMask = true;
  IsMaskClick = true;
  maskAlpha = 0.8;
  remaining: number | undefined = undefined;
  private _about: (() => unknown) | null = null;
  private asked: unknown;

  static create(): MessageBoxData {
    const record = Pool.take(SIGN, () => new MessageBoxData());
    record.reset();
    return record;
  }

  /** What it asks about, such as a level or a price. It goes as soon as that is another one: nobody shall agree to what he was not asked. */
  get about(): (() => unknown) | null {
    return this._about;
  }

  set about(read: (() => unknown) | null) {
    this._about = read;
    this.asked = read?.();
  }

  get isOutdated(): boolean {
    return this._about?.() !== this.asked;
  }

  set noLongerLgId(value: TextId | string) {
    this.noLongerStr = textOf(value);
  }

  setData(
    state: number,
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

  releaseActions(): void {
    this.okHandler?.recover();
    this.cancelHandler?.recover();
    this.closeHandler?.recover();
    this.okHandler = this.cancelHandler = this.closeHandler = null;
  }

  override reset(): void {
    super.reset();
    this.releaseActions();
    this.state = 1;
    this.title = TemplateReader.getLanguageById(TITLE_TEXT);
    this.content = '';
    this.leftBtn = TemplateReader.getLanguageById(Text.CANCEL);
    this.rightBtn = TemplateReader.getLanguageById(Text.CONFIRM);
    this.noLongerStr = '';
    this.cost = '';
    this.popupID = 0;
    this.price = 0;
    this.cantClose = false;
    this.reason = 0;
    this.priority = MessageBoxPriorityType.Normal;
    this.IsParameters = false;
    this.checkSelected = false;
    this.noLongerType = 0;
    this.PanelId = 0;
    this.IsShowMask = true;
    this.IsMaskClick = true;
    this.maskAlpha = 0.8;
    this.remaining = undefined;
    this.about = null;
  }

  recover(): void {
    this.reset();
    Pool.recover(SIGN, this);
  }
}
