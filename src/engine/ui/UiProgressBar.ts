import type { Callback } from '../Callback';
import { Ease } from '../Ease';
import { Tween } from '../Tween';
import { recordFirstValue } from './drawRow';
import type { ComponentChild, ComponentData, ProgressData } from './PackageFormat';
import { UiComponent } from './UiComponent';
import type { UiObject } from './UiObject';

/** Shows a value by the length of the child "bar" and as a text in the child "title". */
export class UiProgressBar<out K extends string = string> extends UiComponent<K> {
  protected titleKind: ProgressData['title'] = 'percent';
  protected reversed = false;
  private _value = 50;
  private _min = 0;
  private _max = 100;
  private bar: UiObject | null = null;
  private verticalBar: UiObject | null = null;
  /** Width of this component that the full bar leaves free, and height that the full vertical bar leaves free. */
  private widthBesideBar = 0;
  private heightBesideBar = 0;
  private barX = 0;

  get value(): number {
    return this._value;
  }

  set value(value: number) {
    recordFirstValue(this, 'value');
    this._value = value || 0;
    this.refresh();
  }

  get min(): number {
    return this._min;
  }

  set min(value: number) {
    this._min = value;
    this.refresh();
  }

  get max(): number {
    return this._max;
  }

  set max(value: number) {
    recordFirstValue(this, 'max');
    this._max = value || 0;
    this.refresh();
  }

  override get text(): string {
    return this.findChild('title')?.text ?? '';
  }

  override set text(value: string) {
    const title = this.findChild('title');
    if (title) title.text = value;
  }

  tweenValue(value: number, ms: number, complete?: Callback): Tween {
    Tween.clearAll(this);
    return Tween.to(this, { value }, ms, Ease.linear, complete);
  }

  instance(data: ComponentChild): void {
    if (data.min !== undefined) this._min = data.min;
    if (data.max !== undefined) this._max = data.max;
    if (data.value !== undefined) this._value = data.value;
    this.refresh();
    if (data.title !== undefined) this.text = data.title;
  }

  /** How much of the bar is filled, from 0 to 1. */
  protected get share(): number {
    const range = this._max - this._min;
    return range > 0 ? Math.max(0, Math.min((this._value - this._min) / range, 1)) : 0;
  }

  /** In the UI package, the bars have the length that they have at the highest value. */
  protected override constructed(data: ComponentData): void {
    const settings = data.progress ?? data.slider;
    this.titleKind = settings?.title ?? 'percent';
    this.reversed = !!settings?.reversed;
    this.bar = this.findChild('bar');
    this.verticalBar = this.findChild('bar_v');
    this.barX = this.bar?.x ?? 0;
    this.widthBesideBar = this.width - (this.bar?.width ?? 0);
    this.heightBesideBar = this.height - (this.verticalBar?.height ?? 0);
    this.refresh();
  }

  protected override onSizeChanged(): void {
    super.onSizeChanged();
    if (this.bar || this.verticalBar) this.refresh();
  }

  protected refresh(): void {
    const { share } = this;
    this.showBars(share);
    this.showTitle(share);
  }

  /** Gives the bars the length for this share of the highest value. */
  private showBars(share: number): void {
    const { bar, verticalBar } = this;
    if (bar) {
      const fullWidth = this.width - this.widthBesideBar;
      bar.width = fullWidth * share;
      // Hide an empty bar, because a picture of width 0 would still show its borders.
      bar.gearVisible = share > 0;
      // A reversed bar begins at the right.
      if (this.reversed) bar.x = this.barX + fullWidth - bar.width;
    }
    if (verticalBar) verticalBar.height = (this.height - this.heightBesideBar) * share;
  }

  /** Writes the value in the form that the UI package asks for. */
  private showTitle(share: number): void {
    const title = this.findChild('title');
    if (!title || this.titleKind === 'none') return;
    const value = Math.round(this._value);
    if (this.titleKind === 'value') title.text = String(value);
    else if (this.titleKind === 'max') title.text = String(this._max);
    else if (this.titleKind === 'valueAndMax') title.text = `${value}/${this._max}`;
    else title.text = `${Math.floor(share * 100)}%`;
  }
}
