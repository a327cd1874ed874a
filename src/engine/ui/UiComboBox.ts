import type { PointerInfo } from '../Input';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import type { ComboData, ComponentChild, ComponentData } from './PackageFormat';
import { hitsAny, cancelOutsideClick } from './onlyCloses';
import { UiComponent } from './UiComponent';
import { uiFactory } from './UiFactory';
import { UiLabel } from './UiLabel';
import type { UiList } from './UiList';
import type { UiObject } from './UiObject';
import { root } from './UiRoot';

/** Shows the selected entry. A click opens a list of all entries. Event: 'change'. */
export class UiComboBox<out K extends string = string> extends UiLabel<K> {
  private entries: string[] = [];
  private _values: string[] = [];
  private index = -1;
  private combo: ComboData = { dropdown: '' };
  private dropdown: UiComponent | null = null;
  visibleItemCount = 8;

  get items(): string[] {
    return this.entries;
  }

  set items(value: string[]) {
    this.entries = value;
    this.selectedIndex = value.length ? Math.max(0, Math.min(this.index, value.length - 1)) : -1;
  }

  get values(): string[] {
    return this._values;
  }

  set values(value: string[]) {
    this._values = value;
  }

  get value(): string {
    return this._values[this.index] ?? '';
  }

  set value(value: string) {
    this.selectedIndex = this._values.indexOf(value);
  }

  get selectedIndex(): number {
    return this.index;
  }

  set selectedIndex(value: number) {
    this.index = value;
    this.title = this.entries[value] ?? '';
  }

  /** The list of entries that a click opens, for callers that scale it. */
  get dropdownComponent(): UiComponent | null {
    return (this.dropdown ??= uiFactory.createByUrl(this.combo.dropdown) as UiComponent | null);
  }

  override instance(data: ComponentChild): void {
    super.instance(data);
    if (data.items) {
      this._values = data.items.map((item) => item.value ?? item.title);
      this.items = data.items.map((item) => item.title);
    }
  }

  open(): void {
    const box = this.dropdownComponent;
    const list = box?.findChild('list') as UiList | null;
    if (!box || !list) return;
    list.itemRenderer = (index: number, row: UiObject) => (row.text = this.entries[index]);
    list.numItems = this.entries.length;
    list.on('clickitem', this, this.choose);
    const frame = box.height - list.height;
    list.resizeToFit(Math.min(this.entries.length, this.visibleItemCount));
    box.height = list.height + frame;
    const scale = this.stageScale;
    box.setScale(scale * box.scaleX || scale, scale * box.scaleY || scale);
    const below = this.localToStage(0, this.height);
    const above = this.localToStage(0, 0);
    const up =
      this.combo.direction === 'up' || (this.combo.direction !== 'down' && below.y + box.height * scale > stage.height);
    box.setXY(below.x, up ? above.y - box.height * scale : below.y);
    root.addChild(box);
    stage.on('down', this, this.onPressOutside);
  }

  close(): void {
    stage.off('down', this, this.onPressOutside);
    this.dropdown?.removeFromParent();
    this.dropdown?.setScale(1, 1);
  }

  override dispose(): void {
    this.close();
    this.dropdown?.dispose();
    super.dispose();
  }

  protected override constructed(data: ComponentData): void {
    if (data.combo) this.combo = data.combo;
    this.visibleItemCount = this.combo.visible ?? 8;
    NodeInput.of(this.node).inner.on('click', this, this.toggle);
  }

  private toggle(): void {
    stage.input.ignoreDoubleTap();
    if (this.dropdown?.parent) this.close();
    else this.open();
  }

  private choose(row: UiObject): void {
    const list = this.dropdown!.findChild('list') as UiList;
    this.selectedIndex = list.itemIndexOf(row);
    this.close();
    this.event('change', this);
  }

  private onPressOutside(info: PointerInfo): void {
    if (hitsAny(info, this.node, this.dropdown?.node)) return;
    cancelOutsideClick(info);
    this.close();
  }
}
