import { Container, Graphics } from 'pixi.js';
import type { Callback } from '../Callback';
import { NodeInput } from '../NodeInput';
import { timer } from '../Timers';
import { Controller } from './Controller';
import { Gear } from './Gear';
import type { ChildData, ComponentData } from './PackageFormat';
import { ScrollPane } from './ScrollPane';
import { Transition } from './Transition';
import { uiFactory } from './UiFactory';
import type { UiGroup } from './UiGroup';
import { SizeArea, UiObject } from './UiObject';
import type { UiPackage } from './UiPackage';
import type { ChildName, ChildOf, ComponentName, ControllerName, NamedChild, TransitionName } from './UiShapes';

/**
 * How much a child changes when its parent's growth changes from `before` to `now`. Rounding the totals instead of the
 * difference keeps many small steps from adding up to an error.
 */
function growthStep(share: number, now: number, before: number): number {
  return Math.round(share * now) - Math.round(share * before);
}

/** Moves and enlarges a child because its parent has grown. */
function growChild(child: UiObject, x: number, y: number, width: number, height: number): void {
  // Transitions and controllers add `shift` to the positions and sizes of the layout.
  child.shift.x += x;
  child.shift.y += y;
  child.shift.width += width;
  child.shift.height += height;
  if (width || height) child.setSize(child.width + width, child.height + height);
  if (x || y) child.followGrowth(child.x + x, child.y + y);
}

/**
 * An object with children. Controllers arrange the children, and transitions animate them. Methods such as `getChild`
 * return null if there is no child, controller or transition of that name.
 */
export class UiComponent<out K extends string = string> extends UiObject {
  /** Exists only for the compiler, which could not distinguish components without it. */
  declare protected readonly madeFrom?: K;
  readonly children: UiObject[] = [];
  scrollPane: ScrollPane | null = null;

  /** The container of the children's nodes: the component's own node, or a node inside it that scrolls. */
  protected content: Container;

  private readonly controllers: Controller[] = [];
  private readonly transitions: Transition[] = [];
  private gears: Gear[] = [];
  private growingChildren: [UiObject, NonNullable<ChildData['grow']>][] = [];
  /** By how much this component was larger than in its layout when `growChildren` last adapted the children. */
  private followedGrowthX = 0;
  private followedGrowthY = 0;
  private _opaque = false;
  /** Units by which the content of a clipped component may extend beyond its edges. */
  protected clipBleed = 0;
  private clip: Graphics | null = null;
  private _clipCorner = 0;

  constructor(node?: Container) {
    super(node);
    this.content = this.node;
  }

  // Children

  get numChildren(): number {
    return this.children.length;
  }

  getChild<N extends ChildName<K>>(name: N): ChildOf<K, N> {
    return this.findChild(name) as ChildOf<K, N>;
  }

  /** Like `getChild`, for children that only some components have, and for names that are built at run time. */
  findChild<N extends string>(name: N): NamedChild<N> | null {
    for (const child of this.children) if (child.name === name) return child as NamedChild<N>;
    return null;
  }

  getChildAt(index: number): UiObject | null {
    return this.children[index] ?? null;
  }

  getChildIndex(child: UiObject): number {
    return this.children.indexOf(child);
  }

  addChild<T extends UiObject>(child: T): T {
    return this.addChildAt(child, this.children.length);
  }

  /** Adds a child at an index. A child that is already in this component moves there. */
  addChildAt<T extends UiObject>(child: T, index: number): T {
    if (child.parent === this) {
      this.setChildIndex(child, Math.min(index, this.children.length - 1));
      return child;
    }
    child.removeFromParent();
    child.parent = this;
    this.children.splice(this.placeFor(child, index), 0, child);
    this.placeNode(child);
    if (this.onStage) child.stageChanged(true);
    this.childrenChanged();
    return child;
  }

  /** Removes a child. With `dispose`, also destroys it. */
  removeChild<T extends UiObject>(child: T, dispose = false): T {
    const index = this.children.indexOf(child);
    if (index >= 0) {
      if (this.onStage) child.stageChanged(false);
      this.children.splice(index, 1);
      child.parent = null;
      child.node.parent?.removeChild(child.node);
      this.childrenChanged();
    }
    if (dispose) child.dispose();
    return child;
  }

  removeChildren(from = 0, to = this.children.length - 1, dispose = false): void {
    for (const child of this.children.slice(from, to + 1)) this.removeChild(child, dispose);
  }

  /** Moves a child before or behind the others. `sortingOrder` counts more than `index`. */
  setChildIndex(child: UiObject, index: number): void {
    const oldIndex = this.children.indexOf(child);
    if (oldIndex < 0) return;
    this.children.splice(oldIndex, 1);
    const newIndex = this.placeFor(child, index);
    this.children.splice(newIndex, 0, child);
    // The renderer rebuilds its drawing list whenever a node moves to another place, so avoid that if possible.
    if (newIndex !== oldIndex) this.placeNode(child);
  }

  /** Called when the child's `sortingOrder` has changed. */
  sortChild(child: UiObject): void {
    this.setChildIndex(child, this.children.length - 1);
  }

  // Controllers

  getController(name: ControllerName<K>): Controller {
    return this.findController(name) as Controller;
  }

  findController(name: string): Controller | null {
    return this.controllers.find((controller) => controller.name === name) ?? null;
  }

  /** Shows a page of a controller; `true` is page 1. Returns whether there is such a controller. */
  setPage(name: string, page: number | boolean): boolean {
    const controller = this.findController(name);
    if (controller) controller.selectedIndex = Number(page);
    return controller !== null;
  }

  /** Called when a controller has changed its page: gives the children the property values of this page. */
  applyController(controller: Controller): void {
    const page = controller.selectedIndex;
    for (const gear of this.gears) {
      if (gear.data.controller !== controller.name) continue;
      if (gear.data.property === 'visible') this.applyVisible(gear.target);
      else gear.apply(page, this.onStage);
    }
    // Buttons that select a page of the controller show whether they are selected.
    for (const child of this.children) child.event('controller', controller);
  }

  /** Sets a property of a child to the value for the current page, if a controller sets this property. */
  applyPages(child: UiObject, property: string): void {
    for (const gear of this.gears)
      if (gear.target === child && gear.data.property === property)
        gear.apply(this.findController(gear.data.controller)?.selectedIndex ?? 0, false);
  }

  // Transitions

  getTransition(name: TransitionName<K>): Transition {
    return this.findTransition(name) as Transition;
  }

  findTransition(name: string): Transition | null {
    return this.transitions.find((transition) => transition.name === name) ?? null;
  }

  getTransitionAt(index: number): Transition | null {
    return this.transitions[index] ?? null;
  }

  /** Plays a transition. If there is none of this name, `complete` runs at once. */
  playTransition(name: TransitionName<K>, complete?: Callback, times = 1): void {
    const transition = this.findTransition(name);
    if (transition) transition.play(complete, times);
    else complete?.run();
  }

  // Appearance and input

  /** Whether the component takes presses on its whole rectangle, also between its children. */
  get opaque(): boolean {
    return this._opaque;
  }

  set opaque(value: boolean) {
    this._opaque = value;
    NodeInput.of(this.node).area = value ? new SizeArea(this) : null;
  }

  /** Whether everything outside of the component's rectangle is hidden. */
  set clipped(value: boolean) {
    if (value === (this.clip !== null)) return;
    if (value) {
      this.clip = new Graphics();
      // The shape that clips the content lies over the content and must not take its presses.
      NodeInput.of(this.clip).touch = 'none';
      this.node.addChild(this.clip);
      this.content.mask = this.clip;
      NodeInput.of(this.node).clip = new SizeArea(this);
      this.drawClip();
    } else {
      this.content.mask = null;
      this.clip?.destroy();
      this.clip = null;
      if (this.node.input) this.node.input.clip = null;
    }
  }

  get clipped(): boolean {
    return this.clip !== null;
  }

  /** Radius of the corners of a clipped component. */
  set clipCorner(value: number) {
    this._clipCorner = value;
    this.drawClip();
  }

  /** The rectangle around all visible children. */
  get childrenBounds(): { x: number; y: number; width: number; height: number } {
    let left = Infinity;
    let top = Infinity;
    let right = -Infinity;
    let bottom = -Infinity;
    for (const child of this.children) {
      if (!child.shown) continue;
      // With `pivotAsAnchor`, the position is that of the pivot instead of the left upper corner.
      const x = child.pivotAsAnchor ? child.x - child.pivotX * child.width : child.x;
      const y = child.pivotAsAnchor ? child.y - child.pivotY * child.height : child.y;
      left = Math.min(left, x);
      top = Math.min(top, y);
      right = Math.max(right, x + child.width * Math.abs(child.scaleX));
      bottom = Math.max(bottom, y + child.height * Math.abs(child.scaleY));
    }
    const hasVisibleChild = right >= left;
    return hasVisibleChild
      ? { x: left, y: top, width: right - left, height: bottom - top }
      : { x: 0, y: 0, width: 0, height: 0 };
  }

  override dispose(): void {
    if (this.isDisposed) return;
    for (const transition of this.transitions) transition.stop(false);
    this.scrollPane?.dispose();
    for (const child of [...this.children]) child.dispose();
    this.clip = null;
    super.dispose();
    this.content = this.node;
  }

  override stageChanged(onStage: boolean): void {
    for (const transition of this.transitions) transition.stageChanged(onStage);
    for (const child of this.children) child.stageChanged(onStage);
  }

  // Creation from a UI package

  /** Builds the component from its package data. Transitions and pages need the children, so these come first. */
  construct(data: ComponentData, pkg: UiPackage): void {
    this.item = data;
    this.pkg = pkg;
    if (data.pivot) this.setPivot(data.pivot[0], data.pivot[1], data.anchor);
    this.initWidth = data.width;
    this.initHeight = data.height;
    this.setSize(data.width, data.height);
    this.opaque = data.opaque ?? true;
    if (data.overflow === 'scroll') this.makeScroll(data.scroll ?? { direction: 'vertical' });
    for (const item of data.controllers ?? []) this.controllers.push(new Controller(this, item));
    this.buildChildren(data.children, pkg);
    for (const item of data.transitions ?? []) this.transitions.push(new Transition(this, item));
    if (data.overflow === 'hidden') this.clipped = true;
    if (data.corner) this.clipCorner = data.corner;
    if (data.mask) this.maskBy(data.mask, !!data.maskInverted);
    for (const controller of this.controllers) this.applyController(controller);
    this.constructed(data);
  }

  /** Makes the content scrollable: moves the children's nodes into a container that `ScrollPane` moves. */
  makeScroll(data: NonNullable<ComponentData['scroll']>): ScrollPane {
    const inner = new Container();
    for (const child of this.children) inner.addChild(child.node);
    this.node.addChildAt(inner, 0);
    this.content = inner;
    this.scrollPane = new ScrollPane(this, inner, data);
    if (data.clip !== false) this.clipped = true;
    return this.scrollPane;
  }

  /** Called when all children exist. Subclasses look up their parts here. */
  protected constructed(_data: ComponentData): void {}

  protected override onSizeChanged(): void {
    this.drawClip();
    if (this.growingChildren?.length) this.growChildren();
    this.scrollPane?.viewChanged();
  }

  protected override preparePointer(): void {
    // A component that is not `opaque` takes presses only on its children.
  }

  protected childrenChanged(): void {
    this.childMoved();
  }

  /** Called when a child was moved or resized, which may change the size of the scrollable content. */
  childMoved(): void {
    if (this.scrollPane) timer.callLater(this.scrollPane, this.scrollPane.updateContentSize);
  }

  /** Creates the children, then connects them with each other, because a child can refer to a later one. */
  private buildChildren(list: ChildData[], pkg: UiPackage): void {
    const created: [UiObject, ChildData][] = [];
    for (const data of list) {
      const child = uiFactory.createChild(data, pkg);
      if (!child) continue;
      child.parent = this;
      this.children.push(child);
      this.content.addChild(child.node);
      created.push([child, data]);
    }
    for (const [child, data] of created) this.connectChild(child, data);
    const hasSortingOrder = created.some(([, data]) => data.sorting);
    if (hasSortingOrder) {
      this.children.sort((a, b) => a.sortingOrder - b.sortingOrder);
      for (const child of this.children) this.content.addChild(child.node);
    }
    this.hideByPages();
  }

  /** Hides the children that the current pages of the controllers do not show. */
  private hideByPages(): void {
    for (const child of this.children) {
      const dependsOnPages = this.gears.some((gear) => gear.target === child && gear.data.property === 'visible');
      if (dependsOnPages) this.applyVisible(child);
    }
  }

  /** Connects a child with its group, its controllers and other children, all of which must exist. */
  private connectChild(child: UiObject, data: ChildData): void {
    if (data.group) child.group = this.findChild(data.group) as UiGroup;
    // `growChildren` moves and resizes these children when this component grows.
    if (data.grow) this.growingChildren.push([child, data.grow]);
    for (const relation of data.relations ?? []) {
      const target = relation.target ? this.findChild(relation.target) : this;
      if (target) for (const side of relation.sides) child.addRelation(target, side, relation.percent);
    }
    // A gear changes a property of the child with the pages of a controller.
    for (const gear of data.gears ?? []) this.gears.push(new Gear(child, gear));
    // A button belongs to one page of a controller, a list to all of its pages.
    if (data.kind === 'component' && data.related)
      this.tieToController(child, data.related.controller, data.related.page);
    if (data.kind === 'list' && data.controller) this.tieToController(child, data.controller);
  }

  /**
   * Moves and resizes the children because this component has become larger or smaller than in its layout. With a share
   * of 0.5, a child moves by half of the growth, so it stays in the middle.
   */
  private growChildren(): void {
    const growthX = this.width - this.item!.width;
    const growthY = this.height - this.item!.height;
    // The children have already followed an earlier growth, so only the difference is added.
    const addedX = (share: number) => growthStep(share, growthX, this.followedGrowthX);
    const addedY = (share: number) => growthStep(share, growthY, this.followedGrowthY);
    for (const [child, [shareOfX, shareOfWidth, shareOfY, shareOfHeight]] of this.growingChildren)
      growChild(child, addedX(shareOfX), addedY(shareOfY), addedX(shareOfWidth), addedY(shareOfHeight));
    this.followedGrowthX = growthX;
    this.followedGrowthY = growthY;
  }

  /** Connects a button with a page of a controller, or without `page`, a list with the whole controller. */
  private tieToController(child: UiObject, name: string, page?: number): void {
    const controller = this.findController(name);
    if (controller) (child as UiObject & { tie?(controller: Controller, page?: number): void }).tie?.(controller, page);
  }

  /** Several controllers can hide a child. The child shows only if the current pages of all of them allow it. */
  private applyVisible(child: UiObject): void {
    child.gearVisible = this.gears.every(
      (gear) =>
        gear.target !== child ||
        gear.data.property !== 'visible' ||
        gear.allows(this.findController(gear.data.controller)?.selectedIndex ?? 0),
    );
  }

  private maskBy(name: string, inverted: boolean): void {
    const mask = this.findChild(name) as UiObject | null;
    if (mask) this.content.setMask({ mask: mask.node, inverse: inverted });
  }

  /** Draws the shape outside of which a clipped component is hidden. */
  private drawClip(): void {
    const { clip, clipBleed: bleed, _clipCorner: corner, scrollPane } = this;
    if (!clip) return;
    clip.clear();
    if (corner) {
      // If the content is smaller than the component, round the corners of the content instead of those of the
      // component.
      const width = Math.min(this.width, scrollPane?.contentWidth || Infinity);
      const height = Math.min(this.height, scrollPane?.contentHeight || Infinity);
      clip.roundRect(0, 0, width, height, corner);
    } else clip.rect(-bleed, -bleed, this.width + bleed * 2, this.height + bleed * 2);
    clip.fill(0xffffff);
  }

  /** The index nearest to `index` at which the children stay sorted by `sortingOrder`. */
  private placeFor(child: UiObject, index: number): number {
    const sortingOrder = child.sortingOrder;
    let place = Math.max(0, Math.min(index, this.children.length));
    while (place > 0 && this.children[place - 1].sortingOrder > sortingOrder) place--;
    while (place < this.children.length && this.children[place].sortingOrder < sortingOrder) place++;
    return place;
  }

  /** Inserts the node before the node of the next child, so that nodes that belong to no child keep their places. */
  private placeNode(child: UiObject): void {
    const next = this.children[this.children.indexOf(child) + 1];
    if (!next || next.node.parent !== this.content) {
      this.content.addChild(child.node);
      return;
    }
    if (child.node.parent === this.content) this.content.removeChild(child.node);
    this.content.addChildAt(child.node, this.content.getChildIndex(next.node));
  }
}

/** A component by its address 'Package/Component', with typed children and controllers. */
export type UiOf<K extends ComponentName> = UiComponent<K>;
