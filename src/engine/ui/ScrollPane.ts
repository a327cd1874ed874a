import { type Container, Graphics } from 'pixi.js';
import { Callback } from '../Callback';
import { Ease } from '../Ease';
import { EventDispatcher } from '../EventDispatcher';
import type { PointerInfo } from '../Input';
import { NodeInput } from '../NodeInput';
import { platform } from '../Platform';
import { stage } from '../Stage';
import { timer } from '../Timers';
import { Tween } from '../Tween';
import { clamp } from '../clamp';
import type { ScrollData } from './PackageFormat';
import type { UiComponent } from './UiComponent';
import { UiConfig } from './UiConfig';
import type { UiObject } from './UiObject';

/** Share of the scrolling speed that is left after one millisecond. */
const FRICTION = 0.9968;
/** Share of the speed that is left after a frame in which the content lies beyond its end. */
const FRICTION_OUTSIDE = 0.6;
/** Scrolling ends below this speed, in units per millisecond. */
const STOP_SPEED = 0.02;
/** A faster swipe turns the page, even if the finger has moved less than half a page. */
const SWIPE_SPEED = 0.3;
/** A finger that rested so long before it was lifted stops the content instead of throwing it. */
const REST_MS = 80;
const GLIDE_MS = 300;
/** Content that is pulled down by this distance and released asks for new data ('pulldownrelease'). */
const PULL_DISTANCE = 60;
const BAR_VISIBLE_MS = 700;
const BAR_THICKNESS = 4;
const MIN_BAR_LENGTH = 24;

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A finger on the content. */
interface Press {
  /** Where the finger was put down on the stage, and the scroll position at that time. */
  readonly startX: number;
  readonly startY: number;
  scrollX: number;
  scrollY: number;
  /** Time and place of the last movement. */
  time: number;
  lastX: number;
  lastY: number;
}

/** Start of a view that was moved as little as possible to show the target, in one direction. */
function viewStartFor(target: number, targetLength: number, viewStart: number, viewLength: number): number {
  if (target < viewStart) return target;
  const targetEnd = target + targetLength;
  // The beginning of a target that is longer than the view stays in view.
  return targetEnd > viewStart + viewLength ? Math.min(target, targetEnd - viewLength) : viewStart;
}

/** The page that a released drag scrolls to: the next page in the direction of a swipe, otherwise the nearest one. */
function pageAfterDrag(position: number, pageLength: number, speed: number, max: number): number {
  if (!pageLength) return 0;
  let page = Math.round(position / pageLength);
  if (speed > SWIPE_SPEED) page = Math.floor(position / pageLength) + 1;
  else if (speed < -SWIPE_SPEED) page = Math.ceil(position / pageLength) - 1;
  return clamp(page * pageLength, 0, max);
}

/**
 * Scrolls the content of a component. Positions grow from 0 to the right and downwards.
 * Events: 'scroll', 'scrollend', 'pulldownrelease'.
 *
 * `onDown`, `onMove` and `onUp` follow a finger. When the player has thrown the content, `update` moves it on, more and
 * more slowly. At the end, `settle` scrolls back content that lies beyond its end. Code scrolls with `scrollTo` and
 * similar functions, at once or by an animation (`glideTo`). Every change of the position passes through `moveTo`.
 */
export class ScrollPane extends EventDispatcher {
  /** The pane that the player is dragging. Meanwhile no other pane can be dragged. */
  private static dragged: ScrollPane | null = null;

  touchEffect: boolean;
  bouncebackEffect: boolean;
  inertia: boolean;
  pageMode: boolean;
  snapToItem: boolean;
  scrollStep: number;
  inertiaActive = false;
  isDragged = false;

  private x = 0;
  private y = 0;
  private speedX = 0;
  private speedY = 0;
  private _contentWidth = 0;
  private _contentHeight = 0;
  /** Whether `setContentSize` was called. Otherwise the children determine the size of the content. */
  private hasFixedSize = false;
  private readonly horizontal: boolean;
  private readonly vertical: boolean;
  private readonly barKind: NonNullable<ScrollData['bar']>;
  private press: Press | null = null;
  private scrollAnimation: Tween | null = null;
  /** Start and end position of the current scroll animation. */
  private animationPath = { fromX: 0, fromY: 0, toX: 0, toY: 0 };
  /** Whether to scroll to the very end. The content may become longer when further rows are drawn on the way. */
  private scrollsToEnd = false;
  private bar: Graphics | null = null;

  constructor(
    private readonly owner: UiComponent,
    private readonly inner: Container,
    data: ScrollData,
  ) {
    super();
    this.horizontal = data.direction !== 'vertical';
    this.vertical = data.direction !== 'horizontal';
    this.touchEffect = data.touch ?? true;
    this.bouncebackEffect = data.bounce ?? true;
    this.inertia = data.inertia ?? true;
    this.pageMode = !!data.pageMode;
    this.snapToItem = !!data.snap;
    this.scrollStep = data.step ?? 60;
    this.barKind = data.bar ?? 'auto';
    const input = NodeInput.of(owner.node).inner;
    input.on('down', this, this.onDown);
    input.on('wheel', this, this.onWheel);
  }

  get viewWidth(): number {
    return this.owner.width;
  }

  get viewHeight(): number {
    return this.owner.height;
  }

  get contentWidth(): number {
    return this._contentWidth;
  }

  get contentHeight(): number {
    return this._contentHeight;
  }

  get maxX(): number {
    return this.horizontal ? Math.max(this._contentWidth - this.viewWidth, 0) : 0;
  }

  get maxY(): number {
    return this.vertical ? Math.max(this._contentHeight - this.viewHeight, 0) : 0;
  }

  get posX(): number {
    return this.x;
  }

  set posX(value: number) {
    this.setPosX(value);
  }

  get posY(): number {
    return this.y;
  }

  set posY(value: number) {
    this.setPosY(value);
  }

  setPosX(value: number, animated = false): void {
    this.scrollTo(value, this.y, animated);
  }

  setPosY(value: number, animated = false): void {
    this.scrollTo(this.x, value, animated);
  }

  get percX(): number {
    return this.maxX ? this.x / this.maxX : 0;
  }

  set percX(value: number) {
    this.setPosX(value * this.maxX);
  }

  get percY(): number {
    return this.maxY ? this.y / this.maxY : 0;
  }

  set percY(value: number) {
    this.setPosY(value * this.maxY);
  }

  get isBottomMost(): boolean {
    return this.y >= this.maxY - 1;
  }

  scrollTop(animated = false): void {
    this.setPosY(0, animated);
  }

  scrollBottom(animated = false): void {
    // Rows that are drawn at the new position may make the content longer, so repeat until the end is reached.
    for (let round = 0; round < 20; round++) {
      this.scrollTo(this.maxX, this.maxY, animated);
      if (animated || (this.x >= this.maxX && this.y >= this.maxY)) break;
    }
    this.scrollsToEnd = animated;
  }

  scrollDown(steps = 1, animated = false): void {
    this.setPosY(this.y + this.scrollStep * steps, animated);
  }

  /**
   * Scrolls as little as needed to show the target. `first`: scrolls until the target is at the beginning of the view.
   */
  scrollToView(target: UiObject | Box, animated = false, first = false): void {
    const { viewWidth, viewHeight } = this;
    if (this.pageMode) {
      const pageStart = (at: number, length: number) => (length ? Math.floor(at / length) * length : 0);
      this.scrollTo(pageStart(target.x, viewWidth), pageStart(target.y, viewHeight), animated);
    } else if (first) {
      this.scrollTo(target.x, target.y, animated);
    } else {
      const x = viewStartFor(target.x, target.width, this.x, viewWidth);
      const y = viewStartFor(target.y, target.height, this.y, viewHeight);
      this.scrollTo(x, y, animated);
    }
  }

  /** Scrolls to a position, or to the end of the content if that is nearer. Ends a running scroll. */
  scrollTo(x: number, y: number, animated = false): void {
    const toX = clamp(x, 0, this.maxX);
    const toY = clamp(y, 0, this.maxY);
    this.stopMoving();
    if (!animated) {
      this.moveTo(toX, toY);
      return;
    }
    if (toX !== this.x || toY !== this.y) this.glideTo(toX, toY);
  }

  /**
   * Scrolls to the beginning before new content is set. 'scroll' is sent at the end of the frame, when the content
   * exists.
   */
  rewind(): void {
    this.stopMoving();
    if (!this.x && !this.y) return;
    this.x = this.y = 0;
    this.inner.position.set(0, 0);
    timer.callLater(this, this.sendScroll);
  }

  cancelDragging(): void {
    const wasDragged = this.isDragged;
    this.endPress();
    if (wasDragged) this.settle();
  }

  /** Sets the size of the content. Lists know it without creating all rows. */
  setContentSize(width: number, height: number): void {
    this.hasFixedSize = true;
    if (width === this._contentWidth && height === this._contentHeight) return;
    this._contentWidth = width;
    this._contentHeight = height;
    this.keepInside();
  }

  /** Called when children were added, moved or resized: measures the content again. */
  updateContentSize(): void {
    if (this.hasFixedSize || this.owner.isDisposed) return;
    const box = this.owner.childrenBounds;
    this._contentWidth = box.x + box.width;
    this._contentHeight = box.y + box.height;
    this.keepInside();
  }

  viewChanged(): void {
    this.keepInside();
  }

  /**
   * Changes the scroll position by as much as the rows have moved inside the content, so that the visible rows keep
   * their place on the screen.
   */
  shift(dx: number, dy: number): void {
    this.x += dx;
    this.y += dy;
    this.animationPath.fromX += dx;
    this.animationPath.toX += dx;
    this.animationPath.fromY += dy;
    this.animationPath.toY += dy;
    if (this.press) {
      this.press.scrollX += dx;
      this.press.scrollY += dy;
    }
    if (!this.owner.isDisposed) this.inner.position.set(-this.x, -this.y);
  }

  dispose(): void {
    this.stopMoving();
    this.endPress();
    timer.clearAll(this);
  }

  /** Called every frame after the player has thrown the content: moves it on, more and more slowly. */
  update(elapsed: number): void {
    if (this.owner.isDisposed) {
      this.stopMoving();
      return;
    }

    const speedLeft = FRICTION ** elapsed;
    this.speedX *= speedLeft;
    this.speedY *= speedLeft;
    let x = this.x + this.speedX * elapsed;
    let y = this.y + this.speedY * elapsed;
    // Beyond the ends of the content, it slows down much faster, and then returns (`settle`).
    const isOutsideX = x < 0 || x > this.maxX;
    const isOutsideY = y < 0 || y > this.maxY;
    if (isOutsideX) this.speedX *= FRICTION_OUTSIDE;
    if (isOutsideY) this.speedY *= FRICTION_OUTSIDE;
    if (!this.bouncebackEffect) {
      x = clamp(x, 0, this.maxX);
      y = clamp(y, 0, this.maxY);
    }
    this.moveTo(x, y);
    const hasStopped = Math.abs(this.speedX) < STOP_SPEED && Math.abs(this.speedY) < STOP_SPEED;
    if (hasStopped) this.settle();
  }

  /** A finger on moving content stops it. With a second finger, the gesture is a pinch and does not scroll. */
  private onDown(info: PointerInfo): void {
    if (!this.touchEffect || info.touches.length > 1) return;
    this.stopMoving();
    this.press = {
      startX: info.stageX,
      startY: info.stageY,
      scrollX: this.x,
      scrollY: this.y,
      time: platform.now(),
      lastX: info.stageX,
      lastY: info.stageY,
    };
    stage.on('move', this, this.onMove);
    stage.on('up', this, this.onUp);
  }

  /** Moves the content along with the finger. */
  private onMove(info: PointerInfo): void {
    const { press } = this;
    if (!press) return;
    if (!this.isDragged) this.tryToDrag(press, info);
    if (!this.isDragged) return;
    const scale = this.owner.stageScale || 1;
    this.measureSpeed(press, info, scale);
    const dx = this.horizontal ? press.startX - info.stageX : 0;
    const dy = this.vertical ? press.startY - info.stageY : 0;
    this.moveTo(this.dampen(press.scrollX + dx / scale, this.maxX), this.dampen(press.scrollY + dy / scale, this.maxY));
  }

  /** Begins a drag when the finger has moved far enough. Ignores the finger from then on if another pane scrolls. */
  private tryToDrag(press: Press, info: PointerInfo): void {
    const distanceX = Math.abs(press.startX - info.stageX);
    const distanceY = Math.abs(press.startY - info.stageY);
    if (Math.max(distanceX, distanceY) < UiConfig.dragDistance * stage.pixel) return;
    if (this.isForOtherPane(distanceX, distanceY)) {
      this.endPress();
      return;
    }
    ScrollPane.dragged = this;
    this.isDragged = true;
    // The finger scrolls, so it must not click what it was put on.
    stage.input.cancelClicks();
  }

  /** Whether another pane, in which this one lies or which lies in this one, scrolls with the finger. */
  private isForOtherPane(distanceX: number, distanceY: number): boolean {
    if (ScrollPane.dragged) return true;
    const hasNothingToScroll = !this.maxX && !this.maxY;
    if (hasNothingToScroll && this.isInScrollablePane()) return true;
    const scrollsBothWays = this.horizontal && this.vertical;
    if (scrollsBothWays) return false;
    // The pane that scrolls in the finger's direction takes the drag.
    return this.horizontal ? distanceX < distanceY : distanceY < distanceX;
  }

  /** Whether this pane lies in another one that the player can scroll. */
  private isInScrollablePane(): boolean {
    for (let at = this.owner.parent; at; at = at.parent)
      if (at.scrollPane?.touchEffect && (at.scrollPane.maxX || at.scrollPane.maxY)) return true;
    return false;
  }

  /** Updates the speed with which the content moves on when the finger is lifted: an average of the last movements. */
  private measureSpeed(press: Press, info: PointerInfo, scale: number): void {
    const now = platform.now();
    const elapsed = Math.max(now - press.time, 1);
    this.speedX = this.horizontal ? this.speedX * 0.4 + ((press.lastX - info.stageX) / scale / elapsed) * 0.6 : 0;
    this.speedY = this.vertical ? this.speedY * 0.4 + ((press.lastY - info.stageY) / scale / elapsed) * 0.6 : 0;
    press.time = now;
    press.lastX = info.stageX;
    press.lastY = info.stageY;
  }

  /** The finger was lifted: the content turns to a page, moves on by its speed, or returns to a valid position. */
  private onUp(): void {
    const wasDragged = this.isDragged;
    const hasRested = this.press ? platform.now() - this.press.time > REST_MS : true;
    this.endPress();
    if (!wasDragged) {
      this.settle();
      return;
    }
    // The player has pulled the content down beyond its beginning, for example to load older chat messages.
    if (this.y < -PULL_DISTANCE) this.event('pulldownrelease');
    if (this.pageMode) {
      const pageX = pageAfterDrag(this.x, this.viewWidth, this.speedX, this.maxX);
      const pageY = pageAfterDrag(this.y, this.viewHeight, this.speedY, this.maxY);
      this.glideTo(pageX, pageY);
    } else if (this.inertia && !hasRested) {
      // `update` moves the content on by its speed.
      this.inertiaActive = true;
      stage.addTicking(this);
    } else this.settle();
  }

  private onWheel(info: PointerInfo): void {
    if (!this.touchEffect || (!this.maxX && !this.maxY)) return;
    info.stop();
    const step = Math.sign(info.wheelDelta) * Math.max(this.scrollStep, 40);
    if (this.vertical) this.scrollTo(this.x, this.y + step);
    else this.scrollTo(this.x + step, this.y);
  }

  /**
   * Returns the position for content that is dragged beyond its end. The content follows the finger only partly, or
   * stops at the end if `bouncebackEffect` is false.
   */
  private dampen(position: number, max: number): number {
    if (position >= 0 && position <= max) return position;
    const end = position < 0 ? 0 : max;
    return this.bouncebackEffect ? end + (position - end) * 0.4 : end;
  }

  /** Scrolls back to a valid position, and to the edge of an item if `snapToItem` is set. */
  private settle(): void {
    stage.removeTicking(this);
    this.inertiaActive = false;
    let toX = clamp(this.x, 0, this.maxX);
    let toY = clamp(this.y, 0, this.maxY);
    if (this.snapToItem) {
      // Only lists have items, and with them a method `snap`.
      const snapped = (this.owner as { snap?(x: number, y: number): { x: number; y: number } }).snap?.(toX, toY);
      if (snapped) {
        toX = Math.min(snapped.x, this.maxX);
        toY = Math.min(snapped.y, this.maxY);
      }
    }
    const isElsewhere = Math.abs(toX - this.x) > 0.5 || Math.abs(toY - this.y) > 0.5;
    if (isElsewhere) this.glideTo(toX, toY);
    else this.event('scrollend');
  }

  /** Scrolls to a position by an animation. */
  private glideTo(x: number, y: number): void {
    this.animationPath = { fromX: this.x, fromY: this.y, toX: x, toY: y };
    const progress = { at: 0 };
    this.scrollAnimation = Tween.to(progress, { at: 1 }, GLIDE_MS, Ease.cubicOut, Callback.of(this, this.onGlideEnd));
    this.scrollAnimation.onUpdate = () => {
      const { fromX, fromY, toX, toY } = this.animationPath;
      this.moveTo(fromX + (toX - fromX) * progress.at, fromY + (toY - fromY) * progress.at);
    };
  }

  /** Called when a scroll animation has reached its goal. */
  private onGlideEnd(): void {
    this.scrollAnimation = null;
    // Rows that were drawn on the way may have made the content longer.
    const hasGrown = this.x < this.maxX || this.y < this.maxY;
    if (this.scrollsToEnd && hasGrown) {
      this.glideTo(this.maxX, this.maxY);
      return;
    }
    this.scrollsToEnd = false;
    // The content may have become shorter during the animation.
    this.keepInside();
    this.event('scrollend');
  }

  private endPress(): void {
    if (ScrollPane.dragged === this) ScrollPane.dragged = null;
    this.press = null;
    this.isDragged = false;
    stage.off('move', this, this.onMove);
    stage.off('up', this, this.onUp);
  }

  private stopMoving(): void {
    this.scrollAnimation?.clear();
    this.scrollAnimation = null;
    this.scrollsToEnd = false;
    this.inertiaActive = false;
    this.speedX = 0;
    this.speedY = 0;
    stage.removeTicking(this);
  }

  /** Corrects the position after the content or the view has changed its size. A running scroll ends correctly anyway. */
  private keepInside(): void {
    if (this.isDragged || this.inertiaActive || this.scrollAnimation) return;
    this.moveTo(clamp(this.x, 0, this.maxX), clamp(this.y, 0, this.maxY));
  }

  /** Every change of the position ends here: moves the content and the scroll bar. */
  private moveTo(x: number, y: number): void {
    if (x === this.x && y === this.y) return;
    this.x = x;
    this.y = y;
    if (!this.owner.isDisposed) this.inner.position.set(-x, -y);
    if (this.barKind !== 'hidden') this.showBar();
    this.event('scroll');
  }

  private sendScroll(): void {
    this.event('scroll');
  }

  /**
   * Draws the scroll bar at the right or lower edge. The bar is as long in proportion to the view as the view to the
   * content.
   */
  private showBar(): void {
    const { viewWidth, viewHeight, maxX, maxY } = this;
    if (!maxX && !maxY) return;
    const bar = (this.bar ??= this.owner.node.addChild(new Graphics()));
    bar.clear();
    bar.alpha = 0.7;
    if (maxY) {
      const barLength = Math.max((viewHeight * viewHeight) / this._contentHeight, MIN_BAR_LENGTH);
      const barStart = clamp(this.percY, 0, 1) * (viewHeight - barLength);
      bar.roundRect(viewWidth - BAR_THICKNESS - 1, barStart, BAR_THICKNESS, barLength, BAR_THICKNESS / 2);
    } else {
      const barLength = Math.max((viewWidth * viewWidth) / this._contentWidth, MIN_BAR_LENGTH);
      const barStart = clamp(this.percX, 0, 1) * (viewWidth - barLength);
      bar.roundRect(barStart, viewHeight - BAR_THICKNESS - 1, barLength, BAR_THICKNESS, BAR_THICKNESS / 2);
    }
    bar.fill(0xc98f3a);
    if (this.barKind === 'auto') timer.once(BAR_VISIBLE_MS, this, this.hideBar);
  }

  private hideBar(): void {
    if (this.bar && !this.owner.isDisposed) this.bar.alpha = 0;
  }
}
