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
  private _selectedIndex = -1;
  private settings: ComboData = { dropdown: '' };
  private dropdown: UiComponent | null = null;
  visibleItemCount = 8;

  get items(): string[] {
    return this.entries;
  }

  set items(value: string[]) {
    this.entries = value;
    this.selectedIndex = value.length ? Math.max(0, Math.min(this._selectedIndex, value.length - 1)) : -1;
  }

  get values(): string[] {
    return this._values;
  }

  set values(value: string[]) {
    this._values = value;
  }

  get value(): string {
    return this._values[this._selectedIndex] ?? '';
  }

  set value(value: string) {
    this.selectedIndex = this._values.indexOf(value);
  }

  get selectedIndex(): number {
    return this._selectedIndex;
  }

  set selectedIndex(value: number) {
    this._selectedIndex = value;
    this.title = this.entries[value] ?? '';
  }

  /** The list of entries that a click opens, for callers that scale it. */
  get dropdownComponent(): UiComponent | null {
    return (this.dropdown ??= uiFactory.createByUrl(this.settings.dropdown) as UiComponent | null);
  }

  override instance(data: ComponentChild): void {
    super.instance(data);
    if (data.items) {
      this._values = data.items.map((item) => item.value ?? item.title);
      this.items = data.items.map((item) => item.title);
    }
  }

  /** Shows all entries in a list below this box, or above it if there is no room below. */
  open(): void {
    const box = this.dropdownComponent;
    const list = box?.findChild('list') as UiList | null;
    if (!box || !list) return;
    list.itemRenderer = (index: number, row: UiObject) => (row.text = this.entries[index]);
    list.numItems = this.entries.length;
    list.on('clickitem', this, this.choose);
    const borderHeight = box.height - list.height;
    list.resizeToFit(Math.min(this.entries.length, this.visibleItemCount));
    box.height = list.height + borderHeight;
    this.placeDropdown(box);
    root.addChild(box);
    stage.on('down', this, this.onPressOutside);
  }

  /** Places the list of entries on the stage, in the scale of this box. */
  private placeDropdown(box: UiComponent): void {
    const scale = this.stageScale;
    box.setScale(scale * box.scaleX, scale * box.scaleY);
    const top = this.localToStage(0, 0);
    const bottom = this.localToStage(0, this.height);
    const { direction } = this.settings;
    const boxHeight = box.height * scale;
    const fitsBelow = bottom.y + boxHeight <= stage.height;
    const opensUpwards = direction === 'up' || (direction !== 'down' && !fitsBelow);
    box.setXY(bottom.x, opensUpwards ? top.y - boxHeight : bottom.y);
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
    if (data.combo) this.settings = data.combo;
    this.visibleItemCount = this.settings.visible ?? 8;
    NodeInput.of(this.node).inner.on('click', this, this.toggle);
  }

  private toggle(): void {
    // The second tap of a double tap would close the list again.
    stage.input.ignoreDoubleTap();
    if (this.dropdown?.parent) this.close();
    else this.open();
  }

  /** The player has tapped an entry. */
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
