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
import type { ScrollData } from './PackageFormat';
import type { UiComponent } from './UiComponent';
import { UiConfig } from './UiConfig';
import type { UiObject } from './UiObject';

/** Share of the scrolling speed that is left after one millisecond. */
const FRICTION = 0.9968;
const STOP_SPEED = 0.02;
const GLIDE_MS = 300;
const PULL_DISTANCE = 60;
const BAR_VISIBLE_MS = 700;

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Scrolls the content of a component. Positions grow from 0 to the right and downwards.
 * Events: 'scroll', 'scrollend', 'pulldownrelease'.
 */
export class ScrollPane extends EventDispatcher {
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
  private contentW = 0;
  private contentH = 0;
  private fixedContent = false;
  private readonly horizontal: boolean;
  private readonly vertical: boolean;
  private readonly barKind: NonNullable<ScrollData['bar']>;
  private press: { x: number; y: number; atX: number; atY: number; time: number; lastX: number; lastY: number } | null =
    null;
  private glide: Tween | null = null;
  /** Start and end position of the current scroll animation. */
  private path = { fromX: 0, fromY: 0, toX: 0, toY: 0 };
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
    return this.contentW;
  }

  get contentHeight(): number {
    return this.contentH;
  }

  get maxX(): number {
    return this.horizontal ? Math.max(this.contentW - this.viewWidth, 0) : 0;
  }

  get maxY(): number {
    return this.vertical ? Math.max(this.contentH - this.viewHeight, 0) : 0;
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
    this.scrollToEnd(animated);
  }

  scrollDown(steps = 1, animated = false): void {
    this.setPosY(this.y + this.scrollStep * steps, animated);
  }

  /**
   * Scrolls as little as needed to show the target. `first`: scrolls until the target is at the beginning of the view.
   */
  scrollToView(target: UiObject | Box, animated = false, first = false): void {
    if (this.pageMode) {
      const page = (at: number, size: number) => (size ? Math.floor(at / size) * size : 0);
      this.scrollTo(page(target.x, this.viewWidth), page(target.y, this.viewHeight), animated);
      return;
    }
    const from = { x: this.x, y: this.y };
    if (first || target.x < from.x) from.x = target.x;
    else if (target.x + target.width > from.x + this.viewWidth)
      from.x = Math.min(target.x, target.x + target.width - this.viewWidth);
    if (first || target.y < from.y) from.y = target.y;
    else if (target.y + target.height > from.y + this.viewHeight)
      from.y = Math.min(target.y, target.y + target.height - this.viewHeight);
    this.scrollTo(from.x, from.y, animated);
  }

  scrollTo(x: number, y: number, animated = false): void {
    const toX = Math.max(0, Math.min(x, this.maxX));
    const toY = Math.max(0, Math.min(y, this.maxY));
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
    const dragged = this.isDragged;
    this.endPress();
    if (dragged) this.settle();
  }

  /** Sets the size of the content. Lists know it without creating all rows. */
  setContentSize(width: number, height: number): void {
    this.fixedContent = true;
    if (width === this.contentW && height === this.contentH) return;
    this.contentW = width;
    this.contentH = height;
    this.keepInside();
  }

  updateContentSize(): void {
    if (this.fixedContent || this.owner.isDisposed) return;
    const box = this.owner.childrenBounds;
    this.contentW = box.x + box.width;
    this.contentH = box.y + box.height;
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
    this.path.fromX += dx;
    this.path.toX += dx;
    this.path.fromY += dy;
    this.path.toY += dy;
    if (this.press) {
      this.press.atX += dx;
      this.press.atY += dy;
    }
    if (!this.owner.isDisposed) this.inner.position.set(-this.x, -this.y);
  }

  dispose(): void {
    this.stopMoving();
    this.endPress();
    timer.clearAll(this);
  }

  update(elapsed: number): void {
    if (this.owner.isDisposed) {
      this.stopMoving();
      return;
    }
    const slow = FRICTION ** elapsed;
    this.speedX *= slow;
    this.speedY *= slow;
    let x = this.x + this.speedX * elapsed;
    let y = this.y + this.speedY * elapsed;
    const outX = x < 0 || x > this.maxX;
    const outY = y < 0 || y > this.maxY;
    if (outX) this.speedX *= 0.6;
    if (outY) this.speedY *= 0.6;
    if (!this.bouncebackEffect) {
      x = Math.max(0, Math.min(x, this.maxX));
      y = Math.max(0, Math.min(y, this.maxY));
    }
    this.moveTo(x, y);
    if (Math.abs(this.speedX) < STOP_SPEED && Math.abs(this.speedY) < STOP_SPEED) this.settle();
  }

  private onDown(info: PointerInfo): void {
    if (!this.touchEffect || info.touches.length > 1) return;
    this.stopMoving();
    this.press = {
      x: info.stageX,
      y: info.stageY,
      atX: this.x,
      atY: this.y,
      time: platform.now(),
      lastX: info.stageX,
      lastY: info.stageY,
    };
    stage.on('move', this, this.onMove);
    stage.on('up', this, this.onUp);
  }

  private onMove(info: PointerInfo): void {
    const { press } = this;
    if (!press) return;
    const dx = this.horizontal ? press.x - info.stageX : 0;
    const dy = this.vertical ? press.y - info.stageY : 0;
    if (!this.isDragged) {
      const across = Math.abs(press.x - info.stageX);
      const along = Math.abs(press.y - info.stageY);
      if (Math.max(across, along) < UiConfig.dragDistance * stage.pixel) return;
      // Of two nested panes, the one that scrolls in the finger's direction takes the drag.
      const mine = this.horizontal && this.vertical ? true : this.horizontal ? across >= along : along >= across;
      if (!mine || ScrollPane.dragged || (!this.maxX && !this.maxY && this.liesInAnother())) {
        this.endPress();
        return;
      }
      ScrollPane.dragged = this;
      this.isDragged = true;
      stage.input.cancelClicks();
    }
    const scale = this.owner.stageScale || 1;
    const now = platform.now();
    const elapsed = Math.max(now - press.time, 1);
    this.speedX = this.horizontal ? this.speedX * 0.4 + ((press.lastX - info.stageX) / scale / elapsed) * 0.6 : 0;
    this.speedY = this.vertical ? this.speedY * 0.4 + ((press.lastY - info.stageY) / scale / elapsed) * 0.6 : 0;
    press.time = now;
    press.lastX = info.stageX;
    press.lastY = info.stageY;
    this.moveTo(this.dampen(press.atX + dx / scale, this.maxX), this.dampen(press.atY + dy / scale, this.maxY));
  }

  private onUp(): void {
    const dragged = this.isDragged;
    const resting = this.press ? platform.now() - this.press.time > 80 : true;
    this.endPress();
    if (!dragged) {
      this.settle();
      return;
    }
    if (this.y < -PULL_DISTANCE) this.event('pulldownrelease');
    if (this.pageMode) {
      this.glideToPage();
      return;
    }
    if (!this.inertia || resting) {
      this.settle();
      return;
    }
    this.inertiaActive = true;
    stage.addTicking(this);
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
  private dampen(value: number, max: number): number {
    if (value >= 0 && value <= max) return value;
    const edge = value < 0 ? 0 : max;
    return this.bouncebackEffect ? edge + (value - edge) * 0.4 : edge;
  }

  private glideToPage(): void {
    const page = (at: number, size: number, speed: number, max: number) => {
      if (!size) return 0;
      const next =
        Math.abs(speed) > 0.3
          ? speed > 0
            ? Math.floor(at / size) + 1
            : Math.ceil(at / size) - 1
          : Math.round(at / size);
      return Math.max(0, Math.min(next * size, max));
    };
    this.glideTo(
      page(this.x, this.viewWidth, this.speedX, this.maxX),
      page(this.y, this.viewHeight, this.speedY, this.maxY),
    );
  }

  /** Scrolls back to a valid position, and to the edge of an item if `snapToItem` is set. */
  private settle(): void {
    stage.removeTicking(this);
    this.inertiaActive = false;
    let x = Math.max(0, Math.min(this.x, this.maxX));
    let y = Math.max(0, Math.min(this.y, this.maxY));
    if (this.snapToItem) {
      const snapped = (this.owner as { snap?(x: number, y: number): { x: number; y: number } }).snap?.(x, y);
      if (snapped) {
        x = Math.min(snapped.x, this.maxX);
        y = Math.min(snapped.y, this.maxY);
      }
    }
    if (Math.abs(x - this.x) > 0.5 || Math.abs(y - this.y) > 0.5) this.glideTo(x, y);
    else this.event('scrollend');
  }

  private glideTo(x: number, y: number): void {
    this.path = { fromX: this.x, fromY: this.y, toX: x, toY: y };
    const progress = { at: 0 };
    this.glide = Tween.to(progress, { at: 1 }, GLIDE_MS, Ease.cubicOut, Callback.of(this, this.onGlideEnd));
    this.glide.onUpdate = () => {
      const { fromX, fromY, toX, toY } = this.path;
      this.moveTo(fromX + (toX - fromX) * progress.at, fromY + (toY - fromY) * progress.at);
    };
  }

  private onGlideEnd(): void {
    this.glide = null;
    if (this.scrollsToEnd && (this.x < this.maxX || this.y < this.maxY)) {
      this.glideTo(this.maxX, this.maxY);
      return;
    }
    this.scrollsToEnd = false;
    // The content may have become shorter during the animation.
    this.keepInside();
    this.event('scrollend');
  }

  private scrollToEnd(animated: boolean): void {
    for (let round = 0; round < 20; round++) {
      this.scrollTo(this.maxX, this.maxY, animated);
      if (animated || (this.x >= this.maxX && this.y >= this.maxY)) break;
    }
    this.scrollsToEnd = animated;
  }

  private endPress(): void {
    if (ScrollPane.dragged === this) ScrollPane.dragged = null;
    this.press = null;
    this.isDragged = false;
    stage.off('move', this, this.onMove);
    stage.off('up', this, this.onUp);
  }

  private liesInAnother(): boolean {
    for (let at = this.owner.parent; at; at = at.parent)
      if (at.scrollPane?.touchEffect && (at.scrollPane.maxX || at.scrollPane.maxY)) return true;
    return false;
  }

  private stopMoving(): void {
    this.glide?.clear();
    this.glide = null;
    this.scrollsToEnd = false;
    this.inertiaActive = false;
    this.speedX = 0;
    this.speedY = 0;
    stage.removeTicking(this);
  }

  private keepInside(): void {
    if (this.isDragged || this.inertiaActive || this.glide) return;
    this.moveTo(Math.max(0, Math.min(this.x, this.maxX)), Math.max(0, Math.min(this.y, this.maxY)));
  }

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

  private showBar(): void {
    if (!this.maxX && !this.maxY) return;
    if (!this.bar) {
      this.bar = new Graphics();
      this.owner.node.addChild(this.bar);
    }
    const { bar } = this;
    bar.clear();
    bar.alpha = 0.7;
    if (this.maxY) {
      const length = Math.max((this.viewHeight * this.viewHeight) / this.contentH, 24);
      const at = Math.max(0, Math.min(this.percY, 1)) * (this.viewHeight - length);
      bar.roundRect(this.viewWidth - 5, at, 4, length, 2);
    } else {
      const length = Math.max((this.viewWidth * this.viewWidth) / this.contentW, 24);
      const at = Math.max(0, Math.min(this.percX, 1)) * (this.viewWidth - length);
      bar.roundRect(at, this.viewHeight - 5, length, 4, 2);
    }
    bar.fill(0xc98f3a);
    if (this.barKind === 'auto') timer.once(BAR_VISIBLE_MS, this, this.hideBar);
  }

  private hideBar(): void {
    if (this.bar && !this.owner.isDisposed) this.bar.alpha = 0;
  }

  /** The pane that the player is dragging. Meanwhile no other pane can be dragged. */
  private static dragged: ScrollPane | null = null;
}
