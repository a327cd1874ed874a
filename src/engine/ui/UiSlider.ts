import type { PointerInfo } from '../Input';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import { clamp } from '../clamp';
import type { ComponentData } from './PackageFormat';
import type { UiObject } from './UiObject';
import { UiProgressBar } from './UiProgressBar';

/** A bar with a child "grip" that the player can drag. Events: 'change' while the grip moves, 'release' at the end. */
export class UiSlider<out K extends string = string> extends UiProgressBar<K> {
  private whole = true;
  private grip: UiObject | null = null;
  private isDragging = false;

  get wholeNumbers(): boolean {
    return this.whole;
  }

  set wholeNumbers(value: boolean) {
    this.whole = value;
  }

  override dispose(): void {
    stage.offAllCaller(this);
    super.dispose();
  }

  protected override constructed(data: ComponentData): void {
    this.grip = this.findChild('grip');
    this.whole = data.slider?.whole ?? true;
    super.constructed(data);
    if (this.grip) NodeInput.of(this.grip.node).inner.on('down', this, this.startDrag);
    if (data.slider?.clickTrack !== false) NodeInput.of(this.node).inner.on('down', this, this.startDrag);
  }

  protected override refresh(): void {
    super.refresh();
    if (!this.grip) return;
    const freeWidth = this.width - this.grip.width;
    const x = freeWidth * (this.reversed ? 1 - this.share : this.share);
    this.grip.x = this.grip.pivotAsAnchor ? x + this.grip.pivotX * this.grip.width : x;
  }

  /** Called for a press on the grip, or on the bar, where the grip jumps to the finger. */
  private startDrag(info: PointerInfo): void {
    if (this.isDragging) return;
    info.stop();
    this.isDragging = true;
    stage.on('move', this, this.onDrag);
    stage.on('up', this, this.endDrag);
    this.onDrag(info);
  }

  /** Sets the value for which the middle of the grip lies under the finger. */
  private onDrag(info: PointerInfo): void {
    const gripWidth = this.grip?.width ?? 0;
    const x = this.stageToLocal(info.stageX, info.stageY).x - gripWidth / 2;
    let share = clamp(x / Math.max(this.width - gripWidth, 1), 0, 1);
    if (this.reversed) share = 1 - share;
    const exactValue = this.min + (this.max - this.min) * share;
    const value = this.whole ? Math.round(exactValue) : exactValue;
    if (value === this.value) return;
    this.value = value;
    this.event('change', this);
  }

  private endDrag(): void {
    this.isDragging = false;
    stage.off('move', this, this.onDrag);
    stage.off('up', this, this.endDrag);
    this.event('release', this);
  }
}
