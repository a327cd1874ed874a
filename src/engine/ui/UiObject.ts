import { Container, type Filter, type PointData } from 'pixi.js';
import type { BoundArgs, Fn } from '../Callback';
import { grayFilter } from '../Filters';
import type { PointerInfo, PointerType } from '../Input';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import { timer } from '../Timers';
import { clamp } from '../clamp';
import { withoutRecording, recordFirstValue } from './drawRow';
import type { ChildData, ItemData } from './PackageFormat';
import { Relations } from './Relations';
import type { UiComponent } from './UiComponent';
import { UiConfig } from './UiConfig';
import { uiFactory } from './UiFactory';
import type { UiGroup } from './UiGroup';
import type { UiPackage } from './UiPackage';

const RADIANS = Math.PI / 180;
/** Used as `ratioX` and `ratioY` of an object without size. Positions are divided by them, so they must not be 0. */
export const SMALLEST_RATIO = 1e-6;
const POINTER = new Set<string>(['down', 'move', 'up', 'upoutside', 'over', 'out', 'click', 'rightdown', 'wheel']);

let nextId = 1;

export const ignoreDoubleTap = (): void => stage.input.ignoreDoubleTap();

/** Base of all UI elements: position, size, look and listeners around one node of the renderer. */
export class UiObject {
  /**
   * Number of objects that are not disposed. If it grows whenever a window is opened and closed, the window has a leak.
   */
  static living = 0;

  readonly id = nextId++;
  readonly node: Container;
  name = '';
  parent: UiComponent | null = null;
  /** The object that shows this one without being its parent, such as a loader. */
  holder: UiObject | null = null;
  /** The UI package item that this object was made from. */
  item: ItemData | null = null;
  pkg: UiPackage | null = null;
  data: any = null;
  /** Size of the object in its UI package, before any code has changed it. */
  initWidth = 0;
  initHeight = 0;
  /** Relations of other objects that follow this object's position and size. */
  followers: Set<Relations> | null = null;
  /** How far relations and the growth of the parent have moved and resized this object since its layout. */
  readonly shift = { x: 0, y: 0, width: 0, height: 0 };
  isDisposed = false;

  /** This object's size divided by the node's own size. 1 for nodes without a size of their own. */
  protected ratioX = 1;
  protected ratioY = 1;
  /** Where the node's content begins inside the object's box. */
  protected contentX = 0;
  protected contentY = 0;

  private _x = 0;
  private _y = 0;
  private _width = 0;
  private _height = 0;
  private _scaleX = 1;
  private _scaleY = 1;
  private _pivotX = 0;
  private _pivotY = 0;
  private _anchor = false;
  private _rotation = 0;
  private _visible = true;
  private _gearVisible = true;
  private _group: UiGroup | null = null;
  private _grayed = false;
  private _filters: Filter[] = [];
  private _sorting = 0;
  private _touchable = true;
  private relations: Relations | null = null;
  private redPoint: UiObject | null = null;
  private drag: DragState | null = null;
  dragBounds: { x: number; y: number; width: number; height: number } | null = null;

  constructor(node: Container = new Container()) {
    this.node = node;
    UiObject.living++;
  }

  // Place and size

  get x(): number {
    return this._x;
  }

  set x(value: number) {
    this.setXY(value, this._y);
  }

  get y(): number {
    return this._y;
  }

  set y(value: number) {
    this.setXY(this._x, value);
  }

  setXY(x: number, y: number): void {
    if (x === this._x && y === this._y) return;
    this._x = x;
    this._y = y;
    this.applyPlace();
    this.notifyFollowers();
  }

  /** Called when the parent has grown and this object has a new position in it. */
  followGrowth(x: number, y: number): void {
    this.setXY(x, y);
  }

  get width(): number {
    return this._width;
  }

  set width(value: number) {
    this.setSize(value, this._height);
  }

  get height(): number {
    return this._height;
  }

  set height(value: number) {
    this.setSize(this._width, value);
  }

  /** Every change of the size ends here: adapts the content, then the objects that depend on this one. */
  setSize(width: number, height: number): void {
    width = Math.max(width, 0);
    height = Math.max(height, 0);
    if (width === this._width && height === this._height) return;
    this._width = width;
    this._height = height;
    this.onSizeChanged();
    this.applyPlace();
    this.notifyFollowers();
    this._group?.arrange();
  }

  get scaleX(): number {
    return this._scaleX;
  }

  set scaleX(value: number) {
    this.setScale(value, this._scaleY);
  }

  get scaleY(): number {
    return this._scaleY;
  }

  set scaleY(value: number) {
    this.setScale(this._scaleX, value);
  }

  setScale(x: number, y: number): void {
    this._scaleX = x;
    this._scaleY = y;
    this.applyPlace();
  }

  get pivotX(): number {
    return this._pivotX;
  }

  get pivotY(): number {
    return this._pivotY;
  }

  get pivotAsAnchor(): boolean {
    return this._anchor;
  }

  /**
   * Sets the pivot, as fractions of the size. With `asAnchor`, `x` and `y` are the position of the pivot instead of the
   * upper left corner.
   */
  setPivot(x: number, y: number, asAnchor = false): void {
    this._pivotX = x;
    this._pivotY = y;
    this._anchor = asAnchor;
    this.applyPlace();
  }

  /** Clockwise rotation in degrees. */
  get rotation(): number {
    return this._rotation;
  }

  set rotation(value: number) {
    this._rotation = value;
    this.node.rotation = value * RADIANS;
  }

  get skewX(): number {
    return this.node.skew.x / RADIANS;
  }

  set skewX(value: number) {
    this.node.skew.x = value * RADIANS;
  }

  get skewY(): number {
    return this.node.skew.y / RADIANS;
  }

  set skewY(value: number) {
    this.node.skew.y = value * RADIANS;
  }

  // Appearance

  get alpha(): number {
    return this.node.alpha;
  }

  set alpha(value: number) {
    this.node.alpha = value;
  }

  get visible(): boolean {
    return this._visible;
  }

  set visible(value: boolean) {
    recordFirstValue(this, 'visible');
    if (value === this._visible) return;
    this._visible = value;
    this.updateVisible();
    this.parent?.childMoved();
  }

  /** Set by the pages of controllers. The object shows only if `visible`, which code sets, is true as well. */
  set gearVisible(value: boolean) {
    if (value === this._gearVisible) return;
    this._gearVisible = value;
    this.updateVisible();
  }

  /** Whether the object, its controllers and its group let it show. A parent may still be hidden. */
  get shown(): boolean {
    return this._visible && this._gearVisible && (!this._group || this._group.shown);
  }

  get group(): UiGroup | null {
    return this._group;
  }

  set group(value: UiGroup | null) {
    this._group?.members.delete(this);
    this._group = value;
    value?.members.add(this);
    this.updateVisible();
  }

  updateVisible(): void {
    const shown = this.shown;
    if (this.node.visible === shown) return;
    this.node.visible = shown;
    this._group?.arrange();
  }

  get effectivelyVisible(): boolean {
    for (let at: UiObject | null = this; at; at = at.parent ?? at.holder) if (!at.shown) return false;
    return this.onStage;
  }

  get grayed(): boolean {
    return this._grayed;
  }

  set grayed(value: boolean) {
    recordFirstValue(this, 'grayed');
    if (value === this._grayed) return;
    this._grayed = value;
    this.applyFilters();
  }

  get filters(): Filter[] {
    return this._filters;
  }

  set filters(value: Filter[] | null) {
    this._filters = value ?? [];
    this.applyFilters();
  }

  get blendMode(): string {
    return this.node.blendMode;
  }

  set blendMode(value: string) {
    this.node.blendMode = value as 'normal';
  }

  /**
   * Objects with a higher value are drawn above the others. Objects with equal values keep the order in which they were
   * added.
   */
  get sortingOrder(): number {
    return this._sorting;
  }

  set sortingOrder(value: number) {
    if (value === this._sorting) return;
    this._sorting = value;
    this.parent?.sortChild(this);
  }

  // Properties that only some kinds of objects have. Other kinds ignore them, so that callers need not check the kind

  get text(): string {
    return '';
  }

  set text(_value: string) {}

  get icon(): string {
    return '';
  }

  set icon(_value: string) {}

  get color(): string {
    return '#ffffff';
  }

  set color(_value: string) {}

  /** URL of the UI package item that this object was made from. */
  get resourceURL(): string {
    return this.pkg && this.item ? `ui://${this.pkg.name}/${this.item.name}` : '';
  }

  // Event listeners

  get touchable(): boolean {
    return this._touchable;
  }

  set touchable(value: boolean) {
    this._touchable = value;
    NodeInput.of(this.node).touch = value ? 'auto' : 'none';
  }

  /** Setting false greys the object and makes it ignore presses. */
  get enabled(): boolean {
    return this._touchable && !this._grayed;
  }

  set enabled(value: boolean) {
    recordFirstValue(this, 'enabled');
    withoutRecording(() => (this.grayed = !value));
    this.touchable = value;
  }

  /** Calls `method` with `args` and the event's data whenever the event occurs. */
  on<Method extends Fn>(
    type: PointerType | (string & {}),
    owner: object | null,
    method: Method,
    args?: BoundArgs<Method>,
  ): this {
    if (POINTER.has(type)) this.preparePointer();
    NodeInput.of(this.node).on(type, owner, method, args);
    return this;
  }

  /** Like `on`, but only for the next event. */
  once<Method extends Fn>(
    type: PointerType | (string & {}),
    owner: object | null,
    method: Method,
    args?: BoundArgs<Method>,
  ): this {
    if (POINTER.has(type)) this.preparePointer();
    NodeInput.of(this.node).once(type, owner, method, args);
    return this;
  }

  off(type: PointerType | (string & {}), owner: object | null, method: Fn): this {
    this.node.input?.off(type, owner, method);
    return this;
  }

  /** Removes the listeners of one owner, or all listeners. */
  offAll(owner?: object | null): this {
    if (owner === undefined) this.node.input?.offAll();
    else this.node.input?.offAllCaller(owner);
    return this;
  }

  /** Removes all listeners of one event type. */
  offType(type: string): this {
    this.node.input?.offAll(type);
    return this;
  }

  event(type: string, data?: unknown): boolean {
    return this.node.input?.event(type, data) ?? false;
  }

  onClick<Method extends Fn>(owner: object | null, method: Method, args?: BoundArgs<Method>): this {
    return this.on('click', owner, method, args);
  }

  /** Like `onClick`, for buttons that switch something: the second tap of a double tap does not switch back. */
  onSwitch<Method extends Fn>(owner: object | null, method: Method, args?: BoundArgs<Method>): this {
    this.on('click', owner, ignoreDoubleTap);
    return this.on('click', owner, method, args);
  }

  offClick(owner: object | null, method: Fn): this {
    return this.off('click', owner, method);
  }

  /** Sends a pointer event from code as if the player had caused it. */
  dispatch(type: PointerType, finger?: PointerInfo): void {
    stage.input.dispatch(this.node, type, finger);
  }

  // Parent and stage

  get onStage(): boolean {
    for (let at: Container | null = this.node; at; at = at.parent) if (at === stage.root) return true;
    return false;
  }

  /** Called when the object enters or leaves the stage, alone or together with its parent. */
  stageChanged(_onStage: boolean): void {}

  removeFromParent(): void {
    this.parent?.removeChild(this);
  }

  /**
   * Destroys the object. An empty node replaces the destroyed one, so that code which still uses the object causes no
   * error.
   */
  dispose(): void {
    if (this.isDisposed) return;
    this.isDisposed = true;
    UiObject.living--;
    this.stopDrag();
    this.removeFromParent();
    this.holder = null;
    this.group = null;
    this.relations?.clear();
    for (const follower of [...(this.followers ?? [])]) follower.remove(this);
    timer.clearAll(this);
    this.redPoint = null;
    this.node.input?.offAll();
    this.node.destroy({ children: true });
    (this as { node: Container }).node = new Container();
  }

  // Conversion of coordinates

  localToStage(x = 0, y = 0): PointData {
    const point = this.node.toGlobal({
      x: (x + (this._anchor ? this._pivotX * this._width : 0) - this.contentX) / this.ratioX,
      y: (y + (this._anchor ? this._pivotY * this._height : 0) - this.contentY) / this.ratioY,
    });
    return stage.root.toLocal(point);
  }

  stageToLocal(x: number, y: number): PointData {
    const point = this.node.toLocal(stage.root.toGlobal({ x, y }));
    return {
      x: point.x * this.ratioX + this.contentX - (this._anchor ? this._pivotX * this._width : 0),
      y: point.y * this.ratioY + this.contentY - (this._anchor ? this._pivotY * this._height : 0),
    };
  }

  get stageScale(): number {
    let scale = 1;
    for (let at: UiObject | null = this; at; at = at.parent ?? at.holder) scale *= at._scaleX;
    return scale;
  }

  // Relations to other objects

  addRelation(target: UiObject, side: string, percent = false): void {
    (this.relations ??= new Relations(this)).add(target, side, percent);
  }

  // Dragging

  get draggable(): boolean {
    return this.drag !== null;
  }

  set draggable(value: boolean) {
    if (value === this.draggable) return;
    if (value) {
      this.drag = new DragState(this);
      this.on('down', this.drag, this.drag.press);
    } else {
      this.drag!.cancel();
      this.off('down', this.drag, this.drag!.press);
      this.drag = null;
    }
  }

  stopDrag(): void {
    this.drag?.cancel();
  }

  // Red dot

  /**
   * Shows a small dot at the upper right corner. The dot tells the player that there is something new behind this
   * button. `kind` and `pkg` choose the picture; `x` and `y` move it away from the corner.
   */
  showRedPoint(show: boolean, kind = 0, x = 0, y = 0, pkg?: string): void {
    if (!show) {
      if (this.redPoint) this.redPoint.visible = false;
      return;
    }
    if (!this.redPoint) {
      this.redPoint = uiFactory.createByUrl(UiConfig.redPoint(kind, pkg));
      if (!this.redPoint) return;
      this.redPoint.touchable = false;
    }
    const dot = this.redPoint;
    dot.visible = true;
    // A quarter of the dot extends beyond the edges.
    dot.setXY(this._width - dot.width * 0.75 + x, -dot.height * 0.25 + y);
    // Children that were added since then would cover the dot.
    if (this.node.children.at(-1) !== dot.node) this.node.addChild(dot.node);
  }

  get isRedPointShown(): boolean {
    return !!this.redPoint?.visible;
  }

  // Creation from a UI package

  /** Called after the creation: applies the properties that a UI package can give to every kind of child. */
  setup(data: ChildData): void {
    this.name = data.name ?? '';
    if (data.pivot) this.setPivot(data.pivot[0], data.pivot[1], data.anchor);
    this.setSize(data.width, data.height);
    this.initWidth = data.width;
    this.initHeight = data.height;
    this.setXY(data.x, data.y);
    if (data.scale) this.setScale(data.scale[0], data.scale[1]);
    if (data.rotation) this.rotation = data.rotation;
    if (data.skew) {
      this.skewX = data.skew[0];
      this.skewY = data.skew[1];
    }
    if (data.alpha !== undefined) this.alpha = data.alpha;
    if (data.visible === false) this.visible = false;
    if (data.touchable === false) this.touchable = false;
    if (data.grayed) this.grayed = true;
    if (data.blend) this.blendMode = data.blend;
    if (data.data !== undefined) this.data = data.data;
    if (data.sorting) this._sorting = data.sorting;
  }

  // Methods that subclasses override

  protected onSizeChanged(): void {}

  /**
   * Called before a pointer listener is added. An object without pictures of its own takes presses on its whole
   * rectangle.
   */
  protected preparePointer(): void {
    const input = NodeInput.of(this.node);
    input.area ??= new SizeArea(this);
  }

  /**
   * Gives the node the position, scale and pivot of this object. Nodes always turn and grow around their pivot, so
   * without `pivotAsAnchor`, the position of the pivot is calculated from the upper left corner.
   */
  protected applyPlace(): void {
    const { node } = this;
    const pivotX = this._pivotX * this._width;
    const pivotY = this._pivotY * this._height;
    node.pivot.set((pivotX - this.contentX) / this.ratioX, (pivotY - this.contentY) / this.ratioY);
    node.position.set(this._anchor ? this._x : this._x + pivotX, this._anchor ? this._y : this._y + pivotY);
    node.scale.set(this._scaleX * this.ratioX, this._scaleY * this.ratioY);
    this._group?.scaleMember(node);
  }

  private notifyFollowers(): void {
    this.parent?.childMoved();
    if (this.followers?.size) for (const follower of [...this.followers]) follower.follow(this);
  }

  private applyFilters(): void {
    const list = this._grayed ? [...this._filters, grayFilter()] : this._filters;
    this.node.filters = list.length ? list : null;
  }
}

/** The whole rectangle of an object as a hit area. */
export class SizeArea {
  constructor(readonly owner: UiObject) {}

  contains(x: number, y: number): boolean {
    return x >= 0 && y >= 0 && x < this.owner.width && y < this.owner.height;
  }
}

/** Moves an object with the finger. Events of the object: 'dragstart', 'dragmove', 'dragend'. */
class DragState {
  /** Where the finger was put down on the stage, and where the object was then. */
  private pressX = 0;
  private pressY = 0;
  private objectX = 0;
  private objectY = 0;
  private moving = false;

  constructor(private readonly owner: UiObject) {}

  press(info: { stageX: number; stageY: number }): void {
    this.begin({ x: info.stageX, y: info.stageY });
  }

  begin(point: PointData): void {
    this.pressX = point.x;
    this.pressY = point.y;
    this.objectX = this.owner.x;
    this.objectY = this.owner.y;
    this.moving = false;
    stage.on('move', this, this.move);
    stage.on('up', this, this.end);
  }

  /** Called when the finger moves. The drag begins once the finger has moved far enough. */
  move(info: { stageX: number; stageY: number }): void {
    const dx = info.stageX - this.pressX;
    const dy = info.stageY - this.pressY;
    if (!this.moving) {
      if (Math.hypot(dx, dy) < UiConfig.dragDistance * stage.pixel) return;
      this.moving = true;
      stage.input.cancelClicks();
      this.owner.event('dragstart');
      // A `dragstart` listener may have called `stopDrag`.
      if (!this.moving) return;
    }
    this.moveOwner(dx, dy);
    this.owner.event('dragmove');
  }

  /** Places the object at this distance on the stage from its first place, but inside its `dragBounds`. */
  private moveOwner(dx: number, dy: number): void {
    const { parent, dragBounds, width, height } = this.owner;
    const scale = parent?.stageScale || 1;
    let x = this.objectX + dx / scale;
    let y = this.objectY + dy / scale;
    if (dragBounds && parent) {
      // `dragBounds` is a rectangle on the stage.
      const start = parent.stageToLocal(dragBounds.x, dragBounds.y);
      const end = parent.stageToLocal(dragBounds.x + dragBounds.width, dragBounds.y + dragBounds.height);
      x = clamp(x, start.x, end.x - width);
      y = clamp(y, start.y, end.y - height);
    }
    this.owner.setXY(x, y);
  }

  end(): void {
    const { moving } = this;
    this.cancel();
    if (moving) this.owner.event('dragend');
  }

  cancel(): void {
    stage.off('move', this, this.move);
    stage.off('up', this, this.end);
    this.moving = false;
  }
}
