import { Callback, type Fn } from '../Callback';
import type { PointerInfo } from '../Input';
import { NodeInput } from '../NodeInput';
import { timer } from '../Timers';
import { clamp } from '../clamp';
import type { Controller } from './Controller';
import { withoutRecording, recordFirstValue, drawRow } from './drawRow';
import { type Cell, ListLayout } from './ListLayout';
import type { ListChild } from './PackageFormat';
import { UiButton } from './UiButton';
import { UiComponent } from './UiComponent';
import { packageText } from './UiConfig';
import { uiFactory } from './UiFactory';
import { ignoreDoubleTap, type UiObject } from './UiObject';
import { UiPackage } from './UiPackage';
import { hitsAny } from './onlyCloses';
import { spaceBefore } from './spaceBefore';

/** With `fitsRows`, the window becomes lower for a short list, but not lower than for a list of this height. */
const MIN_FITTED_HEIGHT = 110;
/** Ends the drawing of rows whose length changes each time that they are drawn. */
const MOST_DRAWING_ROUNDS = 50;
export type ItemRenderer<Row = any> = (index: number, item: Row) => void;
type ItemProvider = (index: number) => string;

/** How often `scrollToView` scrolls again because rows were longer than expected. */
const MAX_CORRECTIONS = 7;

/** How many copies of all items an endless list lays out, so that the player can scroll past both ends. */
const LOOP_COPIES = 3;

/**
 * A list of rows. All rows are made from `defaultItem`, or `itemProvider` returns a component for each index. Setting
 * `numItems` draws all rows, even if the number is the same. Event: 'clickitem' (row, pointer event).
 *
 * A usual list has a row for each item (`drawAll`). A virtual list has only the rows in view, and reuses them for other
 * items when the player scrolls (`drawVirtual`). `ListLayout` computes the places of the rows. The list first takes the
 * usual length for all rows, and corrects the places when a drawn row has another length.
 */
export class UiList<Row extends UiObject = any> extends UiComponent {
  defaultItem = '';
  selectionMode: NonNullable<ListChild['selection']> = 'single';
  autoResizeItem = false;
  private fitsRows = false;
  align: NonNullable<ListChild['align']> = 'left';
  valign: NonNullable<ListChild['valign']> = 'top';
  /** A controller whose page number is the index of the selected row. */
  selectionController: Controller | null = null;

  /** Marks at the corners of rows, such as red dots, must not be cut off at the edges of the list. */
  protected override clipBleed = 6;
  private _itemRenderer: Callback | null = null;
  private _itemProvider: ItemProvider | null = null;
  private rowLayout!: ListLayout;
  private count = 0;
  private _virtual = false;
  private _loop = false;
  private readonly selected = new Set<number>();
  /** The rows of a virtual list, by index. In an endless list, indexes continue through all copies of the items. */
  private readonly rows = new Map<number, UiObject>();
  private readonly rowIndexes = new Map<UiObject, number>();
  /** Rows that are kept to be used again, by the URL of their component. */
  private readonly unusedRows = new Map<string, UiObject[]>();
  private readonly rowUrls = new Map<UiObject, string>();
  /** For each item, the URL of the component from which the item's length was taken. */
  private measuredUrls: string[] = [];
  private isDrawing = false;
  /**
   * Whether the list itself is adding or removing a row. Otherwise `childrenChanged` was caused by other code and must
   * count the rows.
   */
  private isChangingRows = false;

  constructor() {
    super();
    this.rowLayout = new ListLayout({
      layout: 'column',
      lineGap: 0,
      columnGap: 0,
      lineCount: 0,
      columnCount: 0,
      viewWidth: 0,
      viewHeight: 0,
      itemWidth: 1,
      itemHeight: 1,
    });
  }

  // Filling the list

  /** Applies the properties of the list in its UI package, and adds the rows that are defined there. */
  override setup(data: ListChild): void {
    const { settings } = this.rowLayout;
    settings.layout = data.layout;
    settings.lineGap = data.lineGap ?? 0;
    settings.columnGap = data.columnGap ?? 0;
    settings.lineCount = data.lineCount ?? 0;
    settings.columnCount = data.columnCount ?? 0;
    this.defaultItem = data.item ?? '';
    this.selectionMode = data.selection ?? 'single';
    this.autoResizeItem = !!data.autoResizeItem;
    this.fitsRows = !!data.fitsRows;
    this.align = data.align ?? 'left';
    this.valign = data.valign ?? 'top';
    this.opaque = data.overflow === 'scroll';

    if (data.overflow === 'scroll') {
      const direction = this.rowLayout.isHorizontal ? 'horizontal' : 'vertical';
      this.makeScroll({ direction, pageMode: data.layout === 'pages', ...data.scroll });
      this.scrollPane!.on('scroll', this, this.onScroll);
    } else if (data.overflow === 'hidden') {
      this.clipped = true;
    }

    super.setup(data);
    NodeInput.of(this.node).inner.on('click', this, this.onRowClick);
    if (data.items?.length) this.addPackageItems(data.items);
  }

  /** Adds the rows that the UI package defines, for lists that code does not fill. */
  private addPackageItems(items: NonNullable<ListChild['items']>): void {
    for (const item of items) {
      const row = this.takeRow(item.url ?? this.defaultItem);
      if (!row) continue;
      // No row is selected yet.
      this.showSelectedState(row, -1);
      row.name = item.name ?? '';
      if (item.title !== undefined) row.text = packageText(item.title);
      if (item.icon !== undefined) row.icon = item.icon;
      for (const [name, page] of Object.entries(item.pages ?? {})) (row as UiComponent).setPage?.(name, page);
      this.addChild(row);
    }
    this.arrange();
    const selectedIndex = items.findIndex((item) => item.selected);
    if (selectedIndex >= 0) this.selectedIndex = selectedIndex;
  }

  override dispose(): void {
    if (this.isDisposed) return;
    for (const rows of this.unusedRows.values()) for (const row of rows) row.dispose();
    this.unusedRows.clear();
    super.dispose();
  }

  get itemRenderer(): Callback | null {
    return this._itemRenderer;
  }

  /** Called with (index, row) to draw a row. */
  set itemRenderer(value: Callback | ItemRenderer<Row> | null) {
    this._itemRenderer = typeof value === 'function' ? Callback.of(null, value, [], false) : value;
  }

  setRenderer(owner: object, method: ItemRenderer<Row>): void {
    this._itemRenderer = Callback.of(owner, method, [], false);
  }

  get itemProvider(): ItemProvider | null {
    return this._itemProvider;
  }

  /** Returns the URL of the component for a row, if rows have different ones. */
  set itemProvider(value: ItemProvider | null) {
    this._itemProvider = value;
  }

  get numItems(): number {
    return this.count;
  }

  /** Draws the list anew with this number of items. Call it after the data of the rows has changed. */
  set numItems(value: number) {
    recordFirstValue(this, 'numItems');
    this.count = Math.max(Math.floor(value) || 0, 0);
    for (const index of this.selected) if (index >= this.count) this.selected.delete(index);
    this.measureItem();
    this.rowLayout.forgetLengths(this.count);
    this.measuredUrls.length = Math.min(this.measuredUrls.length, this.count);
    if (this._itemProvider && this._virtual) this.estimateLengths();
    if (this._virtual) this.drawVirtual(true);
    else this.drawAll();
  }

  refreshVirtualList(): void {
    this.numItems = this.count;
  }

  get virtual(): boolean {
    return this._virtual;
  }

  /** Makes the list virtual: only the rows in view exist. */
  setVirtual(): void {
    this.becomeVirtual(false);
  }

  /** Makes the list virtual and endless: after the last row comes the first. */
  setVirtualAndLoop(): void {
    this.becomeVirtual(true);
  }

  private becomeVirtual(loop: boolean): void {
    if (this._virtual && this._loop === loop) return;
    this._virtual = true;
    this._loop = loop;
    for (const row of [...this.children]) this.releaseRow(row);
    this.rows.clear();
    if (this.count) this.numItems = this.count;
  }

  get lineGap(): number {
    return this.rowLayout.settings.lineGap;
  }

  set lineGap(value: number) {
    this.rowLayout.settings.lineGap = value;
    this.arrange();
  }

  get columnGap(): number {
    return this.rowLayout.settings.columnGap;
  }

  set columnGap(value: number) {
    this.rowLayout.settings.columnGap = value;
    this.arrange();
  }

  get layout(): ListChild['layout'] {
    return this.rowLayout.settings.layout;
  }

  // Finding rows and their items

  childIndexToItemIndex(index: number): number {
    const child = this.children[index];
    return child ? this.itemIndexOf(child) : -1;
  }

  itemIndexToChildIndex(index: number): number {
    const row = this.rowAt(index);
    return row ? this.getChildIndex(row) : -1;
  }

  /** The row that shows an item now; null if the item is not in view. */
  rowAt(index: number): Row | null {
    if (!this._virtual) return (this.children[index] as Row | undefined) ?? null;
    for (const [row, at] of this.rowIndexes)
      if (this.itemIndexAt(at) === index && row.parent === this) return row as Row;
    return null;
  }

  itemIndexOf(row: UiObject): number {
    const index = this.rowIndexes.get(row) ?? this.getChildIndex(row);
    return index < 0 ? -1 : this.itemIndexAt(index);
  }

  private itemIndexAt(index: number): number {
    return this._loop && this.count ? index % this.count : index;
  }

  private get total(): number {
    return this._loop ? this.count * LOOP_COPIES : this.count;
  }

  getFirstChildInView(): number {
    return this.itemIndexAt(this.rowLayout.itemsInView(this.position, this.total)[0]);
  }

  // Scrolling

  /** Scrolls until an item is in view, or with `first`, until it is at the beginning of the view. */
  scrollToView(index: number, animated = false, first = false): void {
    const pane = this.scrollPane;
    if (!pane || !this.count) return;
    pane.scrollToView(this.areaOf(index), animated, first);
    if (animated || !this._virtual) return;
    this.drawVirtual(false);
    // The rows that were just drawn may be longer than expected: scroll again until the list stays where it is.
    for (let round = 0; round < MAX_CORRECTIONS; round++) {
      const { posX, posY } = pane;
      pane.scrollToView(this.areaOf(index), animated, first);
      this.drawVirtual(false);
      const hasStayed = pane.posX + pane.posY === posX + posY;
      if (hasStayed) return;
    }
  }

  /** Place and size of an item in the scrolled content. An endless list shows the middle copy of its items. */
  private areaOf(index: number): Cell & { width: number; height: number } {
    const item = clamp(index, 0, this.count - 1);
    const place = this.rowLayout.positionOf(this._loop ? item + this.count : item);
    const { itemWidth, itemHeight } = this.rowLayout.settings;
    const { width, height } = this.rowAt(index) ?? { width: itemWidth, height: itemHeight };
    return { ...place, width, height };
  }

  /** Returns the nearest scroll position at which an item begins. */
  snap(x: number, y: number): { x: number; y: number } {
    const [firstItem] = this.rowLayout.itemsInView(this.rowLayout.isHorizontal ? x : y, this.total);
    const start = this.rowLayout.positionOf(firstItem);
    const nextStart = this.rowLayout.positionOf(Math.min(firstItem + this.rowLayout.itemsPerLine, this.total - 1));
    if (this.rowLayout.isHorizontal) return { x: x - start.x > (nextStart.x - start.x) / 2 ? nextStart.x : start.x, y };
    return { x, y: y - start.y > (nextStart.y - start.y) / 2 ? nextStart.y : start.y };
  }

  private onScroll(): void {
    if (this._virtual && this.count) this.drawVirtual(false);
  }

  private get position(): number {
    return (this.rowLayout.isHorizontal ? this.scrollPane?.posX : this.scrollPane?.posY) ?? 0;
  }

  // Drawing a list with a row for each item

  /** Draws all rows of a list that is not virtual. Existing rows are used again. */
  private drawAll(): void {
    while (this.children.length > this.count) this.releaseRow(this.children[this.children.length - 1]);
    for (let i = 0; i < this.count; i++) {
      const row = this.rowForItem(i);
      if (!row) break;
      this.rowIndexes.set(row, i);
      this.drawItem(row, i);
    }
    this.arrange();
  }

  /** Returns the existing row at `index`, or replaces it if the item now needs a row of another component. */
  private rowForItem(index: number): UiObject | null {
    const url = this.itemUrl(index);
    const existing: UiObject | undefined = this.children[index];
    if (existing) {
      // Rows that other code has added have no URL. They stay.
      const existingUrl = this.rowUrls.get(existing) ?? url;
      if (existingUrl === url) return existing;
      this.releaseRow(existing);
    }
    const row = this.takeRow(url);
    if (row) this.insertRow(row, index);
    return row;
  }

  /** Places the rows after their number, their sizes or the gaps have changed. */
  private arrange(): void {
    if (this.isDisposed) return;
    if (this._virtual) {
      if (this.count) this.drawVirtual(false);
      return;
    }
    // Measure a row that exists: `itemUrl` may already describe new data that has not been drawn yet.
    this.measureItem(this.rowUrls.get(this.children[0]));
    this.children.forEach((row, i) => {
      this.sizeRow(row);
      this.measureRow(row, i);
    });
    this.sizeContent(this.children.length);
    const leftMargin = this.freeWidthBefore();
    const topMargin = this.freeHeightBefore();
    this.children.forEach((row, i) => {
      const { x, y } = this.rowLayout.positionOf(i);
      row.setXY(x + leftMargin, y + topMargin);
    });
  }

  /** Updates the number of rows when other code has added or removed some. */
  protected override childrenChanged(): void {
    if (this.isChangingRows || this._virtual || !this.rowLayout) return;
    this.count = this.children.length;
    this.rowIndexes.clear();
    timer.callLater(this, this.arrange);
  }

  /** Does nothing, because the list calculates the size of its content from the lengths of its rows. */
  override childMoved(): void {}

  // Drawing a virtual list

  /** Creates and draws the rows in view. `redrawAll`: also redraws the rows that were already in view. */
  private drawVirtual(redrawAll: boolean): void {
    // Changing the size of the content can scroll the list, which would draw it again.
    if (this.isDrawing) return;
    this.isDrawing = true;
    try {
      this.measureItem();
      if (this._loop) this.returnToMiddleCopy();
      let hasNewLength = this.drawRowsInView(redrawAll);
      // A row that is longer or shorter than expected moves the others, so other rows may be in view now.
      for (let round = 1; hasNewLength && round < MOST_DRAWING_ROUNDS; round++)
        hasNewLength = this.drawRowsInView(false);
    } finally {
      this.isDrawing = false;
    }
  }

  /**
   * Gives a virtual list exactly the rows in view. Draws the new ones, and with `redrawAll` also the others. Returns
   * whether the length of a row has changed, so that other rows may be in view now.
   */
  private drawRowsInView(redrawAll: boolean): boolean {
    this.sizeContent(this.total);
    const [first, last] = this.scrollPane
      ? this.rowLayout.itemsInView(Math.max(0, this.position), this.total)
      : [0, this.total - 1];
    this.releaseRowsOutside(first, last);

    // The first row that was in view before and still is.
    const firstKept = this.rows.size ? Math.min(...this.rows.keys()) : null;
    const placeBefore = firstKept === null ? null : this.rowLayout.positionOf(firstKept);
    let hasNewLength = false;
    for (let index = first; index <= last; index++) {
      const existing = this.rows.get(index);
      const row = existing ?? this.addVirtualRow(index, index - first);
      // The UI packages have no component for this row: the list cannot be drawn.
      if (!row) return false;
      if (!existing || redrawAll) this.drawItem(row, this.itemIndexAt(index));
      if (this.measureRow(row, index)) hasNewLength = true;
    }

    if (hasNewLength && firstKept !== null && placeBefore) {
      // Scrolls by as much as this row has moved inside the content, so that the player sees it at the same place.
      const { x, y } = this.rowLayout.positionOf(firstKept);
      const hasMoved = x !== placeBefore.x || y !== placeBefore.y;
      if (hasMoved) this.scrollPane?.shift(x - placeBefore.x, y - placeBefore.y);
    }
    for (const [index, row] of this.rows) {
      const { x, y } = this.rowLayout.positionOf(index);
      row.setXY(x + this.freeWidthBefore(), y + this.freeHeightBefore());
    }
    return hasNewLength;
  }

  /** Removes the rows that are out of view, and those whose item now needs a row of another component. */
  private releaseRowsOutside(first: number, last: number): void {
    for (const [index, row] of this.rows) {
      const isInView = index >= first && index <= last;
      if (isInView && this.rowUrls.get(row) === this.itemUrl(this.itemIndexAt(index))) continue;
      this.rows.delete(index);
      this.releaseRow(row);
    }
  }

  private addVirtualRow(index: number, childIndex: number): UiObject | null {
    const row = this.takeRow(this.itemUrl(this.itemIndexAt(index)));
    if (!row) return null;
    this.rows.set(index, row);
    this.rowIndexes.set(row, index);
    this.insertRow(row, childIndex);
    return row;
  }

  /**
   * An endless list consists of several copies of all items. Scrolls back to the middle copy; the player sees no
   * difference.
   */
  private returnToMiddleCopy(): void {
    const pane = this.scrollPane;
    if (!pane || !this.count) return;
    const copyLength = this.count * this.rowLayout.lineDistance;
    const position = this.rowLayout.isHorizontal ? pane.posX : pane.posY;
    let move = 0;
    if (position < copyLength * 0.5) move = copyLength;
    else if (position >= copyLength * 1.5) move = -copyLength;
    if (!move) return;
    if (this.rowLayout.isHorizontal) pane.shift(move, 0);
    else pane.shift(0, move);
  }

  /**
   * Reads the length of each row from the definition of its component. Creating all rows to measure them would be slow.
   */
  private estimateLengths(): void {
    const { layout } = this.rowLayout.settings;
    if (layout !== 'column' && layout !== 'row') return;
    for (let i = 0; i < this.count; i++) {
      const url = this.itemUrl(i);
      if (this.measuredUrls[i] === url) continue;
      this.measuredUrls[i] = url;
      const item = UiPackage.itemByUrl(url)?.item;
      if (item) this.rowLayout.setLength(i, (layout === 'column' ? item.height : item.width) ?? 0);
    }
  }

  // Single rows. Creating rows is slow, so unused ones are kept for other items.

  protected itemUrl(index: number): string {
    return this._itemProvider?.(index) || this.defaultItem;
  }

  /** Returns an unused row of the component `url`, or creates one. Null if there is no such component. */
  private takeRow(url: string): UiObject | null {
    const unusedRow = this.unusedRows.get(url)?.pop();
    if (unusedRow) {
      // The row may have been hidden when it was used last, for example while its picture flew away.
      withoutRecording(() => (unusedRow.visible = true));
      return unusedRow;
    }
    const row = uiFactory.createByUrl(url);
    if (!row) return null;
    this.rowUrls.set(row, url);
    NodeInput.of(row.node).list = this.node;
    return row;
  }

  private insertRow(row: UiObject, at: number): void {
    this.isChangingRows = true;
    this.addChildAt(row, at);
    this.isChangingRows = false;
  }

  /** Removes a row and keeps it for another item, because creating rows is slow. */
  private releaseRow(row: UiObject): void {
    // `childrenChanged` counts the rows only when other code removes some.
    this.isChangingRows = true;
    this.removeChild(row);
    this.isChangingRows = false;
    this.rowIndexes.delete(row);
    const url = this.rowUrls.get(row) ?? this.defaultItem;
    const unusedRows = this.unusedRows.get(url);
    if (unusedRows) unusedRows.push(row);
    else this.unusedRows.set(url, [row]);
  }

  private drawItem(row: UiObject, itemIndex: number): void {
    this.sizeRow(row);
    this.showSelectedState(row, itemIndex);
    drawRow(row, () => this.render(itemIndex, row));
  }

  /** Draws a row. Subclasses add what their rows need. */
  protected render(index: number, row: UiObject): void {
    this._itemRenderer?.runWith(index, row);
  }

  // Sizes

  /** Size that `count` rows need, even if they do not exist yet. */
  roomFor(count: number): { width: number; height: number } {
    this.measureItem();
    return this.rowLayout.contentSize(count);
  }

  /** Makes the list as long as `count` rows need. */
  resizeToFit(count = this.count, minSize = 0): void {
    this.measureItem();
    const size = this.rowLayout.contentSize(Math.min(count, this.count));
    if (this.rowLayout.isHorizontal) this.width = Math.max(size.width, minSize);
    else this.height = Math.max(size.height, minSize);
  }

  protected override onSizeChanged(): void {
    super.onSizeChanged();
    if (!this.rowLayout || !this.count) return;
    for (const row of this.rows.values()) this.sizeRow(row);
    if (this._virtual) this.drawVirtual(false);
    else this.arrange();
  }

  /** A list with `fitsRows` changes the height of its window only while it is visible. */
  override updateVisible(): void {
    const wasShown = this.node.visible;
    super.updateVisible();
    if (!this.fitsRows || !this.parent || this.node.visible === wasShown) return;
    if (wasShown) this.parent.height = this.parent.initHeight;
    else this.arrange();
  }

  /** Updates the size of the view and the usual size of a row, which is that of the component `url`. */
  private measureItem(url = this.count ? this.itemUrl(0) : this.defaultItem): void {
    const { settings } = this.rowLayout;
    settings.viewWidth = this.width;
    settings.viewHeight = this.height;
    const item = UiPackage.itemByUrl(url)?.item;
    // The list does not know the component of rows that other code has added.
    const firstRow = this.children[0];
    const width = item?.width ?? firstRow?.initWidth;
    const height = item?.height ?? firstRow?.initHeight;
    if (!width || !height) return;
    settings.itemWidth = width;
    settings.itemHeight = height;
    if (!this.autoResizeItem) return;
    // Stretches the usual row across the list. Several rows side by side share its width.
    if (settings.layout === 'column') settings.itemWidth = this.width;
    else if (settings.layout === 'row') settings.itemHeight = this.height;
    else if (settings.layout === 'flowHorizontal')
      settings.itemWidth = (this.width + settings.columnGap) / this.rowLayout.itemsPerLine - settings.columnGap;
  }

  /** Stretches a row across the list, if the list is set to do so. */
  private sizeRow(row: UiObject): void {
    if (!this.autoResizeItem) return;
    const { layout, itemWidth } = this.rowLayout.settings;
    if (layout === 'column') row.width = this.width;
    else if (layout === 'row') row.height = this.height;
    else if (layout === 'flowHorizontal') row.width = itemWidth;
  }

  /** Rows of a single column or line can have different lengths. Returns whether the length of this one has changed. */
  private measureRow(row: UiObject, index: number): boolean {
    const { layout } = this.rowLayout.settings;
    if (layout === 'column') return this.rowLayout.setLength(index, row.height);
    return layout === 'row' && this.rowLayout.setLength(index, row.width);
  }

  /** Adapts the scrolled content, and with `fitsRows` also the window, to this number of rows. */
  private sizeContent(count: number): void {
    const size = this.rowLayout.contentSize(count);
    this.scrollPane?.setContentSize(size.width, size.height);
    this.fitParent(size.height);
  }

  /**
   * Makes the window lower if there are few rows. Without rows, or while the list is hidden, the window keeps its
   * height, because a text or another part is shown instead.
   */
  private fitParent(needed: number): void {
    const { parent, fitsRows, initHeight } = this;
    if (!fitsRows || !parent || !this.shown) return;
    const spare = needed ? Math.max(0, initHeight - Math.max(needed, MIN_FITTED_HEIGHT)) : 0;
    parent.height = parent.initHeight - spare;
    // The list has changed its height with the window, so other rows may be in view now.
    this.rowLayout.settings.viewHeight = this.height;
  }

  /** Free space before the items, when they do not fill the list and are centred or at its end. */
  private freeWidthBefore(): number {
    if (this.align === 'left' || this.layout === 'pages') return 0;
    return spaceBefore(this.align, Math.max(this.width - this.rowLayout.contentSize(this.total).width, 0));
  }

  private freeHeightBefore(): number {
    if (this.valign === 'top' || this.layout === 'pages') return 0;
    return spaceBefore(this.valign, Math.max(this.height - this.rowLayout.contentSize(this.total).height, 0));
  }

  // Selection and taps

  get selectedIndex(): number {
    return this.selected.size ? Math.min(...this.selected) : -1;
  }

  set selectedIndex(index: number) {
    if (index >= 0 && index < this.count) {
      if (this.selectionMode !== 'none' && !(this.selected.size === 1 && this.selected.has(index))) {
        this.selected.clear();
        this.selected.add(index);
        this.showSelection();
      }
    } else {
      this.clearSelection();
    }
  }

  getSelection(): number[] {
    return [...this.selected].sort((a, b) => a - b);
  }

  addSelection(index: number, scroll = false): void {
    if (this.selectionMode === 'none' || index < 0 || index >= this.count) return;
    if (this.selectionMode === 'single') this.selected.clear();
    this.selected.add(index);
    this.showSelection();
    if (scroll) this.scrollToView(index);
  }

  removeSelection(index: number): void {
    if (this.selected.delete(index)) this.showSelection();
  }

  clearSelection(): void {
    if (!this.selected.size) return;
    this.selected.clear();
    this.showSelection();
  }

  private showSelection(): void {
    for (const row of this.children) this.showSelectedState(row, this.itemIndexOf(row));
    if (this.selectionController && this.selectedIndex >= 0)
      withoutRecording(() => (this.selectionController!.selectedIndex = this.selectedIndex));
  }

  private showSelectedState(row: UiObject, index: number): void {
    if (!(row instanceof UiButton)) return;
    // A click must not change the row's own state, because the list decides which rows are selected.
    row.changeStateOnClick = this.selectionMode === 'none';
    if (this.selectionMode !== 'none') row.mark(this.selected.has(index));
  }

  tie(controller: Controller): void {
    this.selectionController = controller;
    controller.on('change', this, this.onControllerChange);
    this.onControllerChange();
  }

  private onControllerChange(): void {
    if (this.selectionController) this.selectedIndex = this.selectionController.selectedIndex;
  }

  /** Like `onSwitch`, but for taps on rows: `method` gets the tapped row. */
  onRowSwitch(owner: object | null, method: Fn): this {
    return this.on('clickitem', owner, ignoreDoubleTap).on('clickitem', owner, method);
  }

  /** The player has tapped the list. A tap selects a row, and with multiple selection also unselects it. */
  private onRowClick(info: PointerInfo): void {
    const row = this.children.find((child) => hitsAny(info, child.node));
    if (!row) return;
    const index = this.itemIndexOf(row);
    if (this.selectionMode === 'single') this.selectedIndex = index;
    else if (this.selectionMode !== 'none') {
      // The second tap of a double tap would unselect the row again.
      ignoreDoubleTap();
      if (this.selected.has(index)) this.selected.delete(index);
      else this.selected.add(index);
      this.showSelection();
    }
    this.event('clickitem', [row, info]);
  }
}
