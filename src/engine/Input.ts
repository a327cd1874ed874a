import type { Container, PointData } from 'pixi.js';
import type { Fn } from './Callback';
import { buttonBeside, hitPath, isBelow, isTouchable, pathOf, takesClicks } from './hitTest';
import { NodeInput } from './NodeInput';
import { platform } from './Platform';
import { RecentTaps } from './RecentTaps';
import type { Stage } from './Stage';
import { timer } from './Timers';

export type PointerType = 'down' | 'move' | 'up' | 'upoutside' | 'over' | 'out' | 'click' | 'rightdown' | 'wheel';

/** A pointer event. The node that was hit gets it first, then each of its ancestors, last the stage. */
export class PointerInfo {
  stopped = false;
  currentTarget: Container;

  constructor(
    readonly type: PointerType,
    readonly stageX: number,
    readonly stageY: number,
    readonly target: Container,
    readonly pointerId: number,
    /** Stage positions of all pointers that are down and whose 'down' event was sent. */
    readonly touches: PointData[],
    readonly wheelDelta = 0,
  ) {
    this.currentTarget = target;
  }

  /** Ends the delivery: the remaining ancestors and the stage do not get this event. */
  stop(): void {
    this.stopped = true;
  }
}

interface Pointer {
  id: number;
  x: number;
  y: number;
  down: boolean;
  pressed: Container[];
  /** Stage position of the last press. */
  from: PointData;
  /** Time of the last press, in milliseconds of `platform.now`. */
  pressedAt: number;
  /** The node under the pointer, followed by its ancestors. */
  over: Container[];
  /** Whether the release causes no click, because the press is ignored (see `ignoresPress`) or has become a drag. */
  noClick: boolean;
  /**
   * Whether 'down' was sent for this press. For an ignored press (see `ignoresPress`), 'down' is sent only if the press
   * becomes a drag or a second finger joins.
   */
  isDownSent: boolean;
}

/** What was pressed and is now under the pointer when it is released. Each list begins with the innermost node. */
interface Release {
  nodesUnder: Container[];
  /** The pressed nodes that are still on the stage. */
  pressedOnStage: Container[];
  /** The innermost pressed node that takes part in pointer events. It may have left the stage. */
  pressedTarget: Container | undefined;
}

/** `id` of the pointers that `dispatch` invents for events from code. */
const POINTER_OF_CODE = -1;

const newPointer = (id: number, x: number, y: number): Pointer => ({
  id,
  x,
  y,
  down: false,
  pressed: [],
  from: { x, y },
  pressedAt: 0,
  over: [],
  noClick: false,
  isDownSent: false,
});

export function listen(node: Container, type: PointerType, owner: object | null, method: Fn, args?: unknown[]): void {
  NodeInput.of(node).on(type, owner, method, args);
}

/** A press that moves less than this many page pixels is a tap, not a drag. */
const TAP_SLIP_PIXELS = 10;
/** `button` of pointer events for the right mouse button. */
const RIGHT_BUTTON = 2;

/**
 * Turns the pointer input of the device into events on the display list. `pointerDown`, `pointerMove` and `pointerUp`
 * are called for each finger and for the mouse. `hitTest` finds the nodes under a finger, which get the events.
 *
 * A press and its release cause a click on the node that the player meant (`clickTarget`). Some presses cause none:
 * those that become a drag (`cancelClicks`), and those that the player cannot have meant as taps (`RecentTaps`).
 */
export class Input {
  /** Last known position of any pointer, in stage units. */
  readonly last: PointData = { x: 0, y: 0 };
  /** Time of the last press or release, on the clock `timer.now`. */
  lastTouch = -Infinity;
  private readonly pointers = new Map<number, Pointer>();
  private readonly recentTaps: RecentTaps;
  private isClicking = false;
  /** The node that takes the current click; null while no click is being handled. */
  clicked: Container | null = null;

  constructor(private readonly stage: Stage) {
    this.recentTaps = new RecentTaps(stage);
  }

  get touches(): PointData[] {
    const list: PointData[] = [];
    for (const pointer of this.pointers.values())
      if (pointer.down && pointer.isDownSent) list.push({ x: pointer.x, y: pointer.y });
    return list;
  }

  /**
   * Called when a finger or a mouse button is pressed. `time`: when that happened, on the clock of `platform.now`. A
   * busy phone reports a press late.
   */
  pointerDown(id: number, x: number, y: number, button = 0, time = platform.now()): void {
    this.lastTouch = timer.now;
    const pointer = this.updatePointer(id, x, y);
    const path = this.hitPath(x, y);
    if (button === RIGHT_BUTTON) {
      this.send('rightdown', path, pointer);
      return;
    }
    // Some presses click nothing, for example the second one of a double tap.
    const isIgnored = this.ignoresPress(x, y, time);
    const press = { down: true, pressed: path, from: { x, y }, pressedAt: time, isDownSent: false, noClick: isIgnored };
    Object.assign(pointer, press);
    const pressedPointers = [...this.pointers.values()].filter(({ down }) => down);
    const isPinch = pressedPointers.length > 1;
    // An ignored press only makes the button look pressed. As a part of a pinch it counts nevertheless.
    if (isIgnored && !isPinch) showPressed(path);
    else for (const pressedPointer of pressedPointers) this.sendDown(pressedPointer);
  }

  /** Sends 'down' for a press, unless it was sent already. */
  private sendDown(pointer: Pointer): void {
    if (pointer.isDownSent) return;
    pointer.isDownSent = true;
    this.send('down', pointer.pressed, pointer);
  }

  /** Called when a finger or the mouse has moved. */
  pointerMove(id: number, x: number, y: number): void {
    const pointer = this.updatePointer(id, x, y);
    const path = this.hitPath(x, y);
    this.updateOver(pointer, path);
    const wasPressIgnored = pointer.down && !pointer.isDownSent;
    if (wasPressIgnored) {
      const isDrag = !this.isTap(pointer);
      if (!isDrag) return;
      // Only taps are ignored (see `ignoresPress`), not drags.
      this.sendDown(pointer);
    }
    this.send('move', path, pointer);
  }

  /**
   * Called when a finger or mouse button is released. `lost`: the device has cancelled the pointer, so the release
   * causes no click.
   */
  pointerUp(id: number, x: number, y: number, lost = false): void {
    const pointer = this.updatePointer(id, x, y);
    if (!pointer.down) return;
    this.lastTouch = timer.now;
    pointer.down = false;
    const { pressed } = pointer;
    const release: Release = {
      nodesUnder: this.hitPath(x, y),
      // Nodes without `input` only show pictures. Such nodes may be replaced during the press, so they cannot identify
      // the target.
      pressedTarget: pressed.find(({ input }) => input),
      pressedOnStage: pressed.filter((node) => isBelow(node, this.stage.root)),
    };

    // 'released' only resets the look of pressed nodes that get no 'up': they got no 'down' or have left the stage.
    for (const node of pressed)
      if (!pointer.isDownSent || !release.pressedOnStage.includes(node)) node.input?.event('released');
    pointer.pressed = [];
    if (pointer.isDownSent) this.sendUp(pointer, release);
    const causesClick = !lost && !pointer.noClick;
    if (causesClick) this.click(pointer, release);

    const isFinger = id > 0;
    if (!isFinger) return;
    this.updateOver(pointer, []);
    this.pointers.delete(id);
  }

  /** Sends 'up' to the nodes under the pointer, and 'upoutside' to pressed nodes that are not under it any more. */
  private sendUp(pointer: Pointer, { nodesUnder, pressedOnStage }: Release): void {
    this.send('up', nodesUnder, pointer);
    for (const node of pressedOnStage) {
      // The ancestors of this node are under the pointer too.
      if (nodesUnder.includes(node)) break;
      node.input?.event('upoutside', this.pointerInfo('upoutside', node, pointer));
    }
  }

  /** Sends 'click' to the node that the player meant, and its ancestors. If he tapped beside all, only to the stage. */
  private click(pointer: Pointer, release: Release): void {
    const meantNode = this.clickTarget(pointer, release);
    const isBesideAll = !release.pressedTarget && !release.nodesUnder.length;
    const wasReleasedElsewhere = !meantNode && !isBesideAll;
    if (wasReleasedElsewhere) return;
    const clickPath = meantNode ? pathOf(meantNode, this.stage.root) : [];
    // The node that was meant may be a picture inside the button that takes the click.
    const clickTaker = clickPath.find(takesClicks);
    this.recentTaps.add(pointer, clickTaker);

    // The listeners can ask for the clicked node, and whether the tap is a repetition.
    this.isClicking = true;
    this.clicked = clickTaker ?? null;
    try {
      this.send('click', clickPath, pointer);
    } finally {
      this.isClicking = false;
      this.clicked = null;
    }
  }

  /**
   * The node that the player meant: a small button that he has just missed, otherwise the innermost node that was both
   * pressed and released.
   */
  private clickTarget(pointer: Pointer, release: Release): Container | undefined {
    const { nodesUnder, pressedOnStage } = release;
    const wasReleasedOn = (node: Container) => nodesUnder.includes(node);
    if (!this.isTap(pointer)) return pressedOnStage.find(wasReleasedOn);
    const missedButton = this.isSamePlace(release)
      ? buttonBeside(this.stage.root, pointer.x, pointer.y, nodesUnder)
      : null;
    // If a node moves away from under the finger during a tap, the tap still belongs to this node.
    return missedButton ?? pressedOnStage.find((node) => wasReleasedOn(node) || isTouchable(node));
  }

  /**
   * Whether the same node is under the finger as at the press. Otherwise the player did not mean a button beside the
   * finger: it may belong to a window that opened during the tap, or lie below a notice that has closed.
   */
  private isSamePlace({ nodesUnder, pressedOnStage, pressedTarget }: Release): boolean {
    const isTargetOnStage = !!pressedTarget && isBelow(pressedTarget, this.stage.root);
    return isTargetOnStage && nodesUnder.find(takesClicks) === pressedOnStage.find(takesClicks);
  }

  /** Called after each drawn frame. */
  onFrameDrawn(): void {
    this.recentTaps.onFrameDrawn();
  }

  /**
   * Ignores the second tap of a double tap, because it would repeat or undo what the current tap does. `costsNext`: the
   * second tap may cost gold though the first was free.
   */
  ignoreDoubleTap(costsNext = false): void {
    if (this.isClicking) this.recentTaps.ignoreDoubleTap(costsNext);
  }

  /**
   * Whether the current tap soon follows a tap that has changed something, on the same spot and on the same node or
   * list.
   */
  get isRepeatedTap(): boolean {
    return this.isClicking && this.recentTaps.isRepeated;
  }

  /** Whether to ignore a press, because the player cannot have meant it. */
  ignoresPress(x: number, y: number, time = platform.now()): boolean {
    return this.recentTaps.ignoresPress(x, y, time);
  }

  wheel(x: number, y: number, delta: number): void {
    this.send('wheel', this.hitPath(x, y), this.updatePointer(0, x, y), delta);
  }

  /** Called when a press becomes a drag: its release then causes no click. */
  cancelClicks(): void {
    for (const pointer of this.pointers.values()) pointer.noClick = true;
  }

  /** Sends an event from code as if the player had caused it. `finger`: the original event, whose position is kept. */
  dispatch(node: Container, type: PointerType, finger?: PointerInfo): void {
    const { x, y } = finger ? { x: finger.stageX, y: finger.stageY } : this.middleOf(node);
    this.send(type, pathOf(node, this.stage.root), newPointer(POINTER_OF_CODE, x, y));
  }

  private middleOf(node: Container): PointData {
    const { x, y, width, height } = node.getBounds();
    return this.stage.root.toLocal({ x: x + width / 2, y: y + height / 2 });
  }

  private isTap({ x, y, from }: Pointer): boolean {
    return Math.hypot(x - from.x, y - from.y) < TAP_SLIP_PIXELS * this.stage.pixel;
  }

  /** The node at a point of the stage, followed by its ancestors. Empty if nothing is there. */
  hitPath(x: number, y: number): Container[] {
    return hitPath(this.stage.root, x, y);
  }

  /** Stores the position of a pointer. Its first event also creates its record. */
  private updatePointer(id: number, x: number, y: number): Pointer {
    let pointer = this.pointers.get(id);
    if (!pointer) this.pointers.set(id, (pointer = newPointer(id, x, y)));
    pointer.x = this.last.x = x;
    pointer.y = this.last.y = y;
    return pointer;
  }

  /** Sends 'out' to nodes that the pointer has left and 'over' to those that it has entered; sets the mouse cursor. */
  private updateOver(pointer: Pointer, path: Container[]): void {
    const before = pointer.over;
    const isSameNode = before[0] === path[0];
    if (isSameNode) return;
    pointer.over = path;
    for (const node of before)
      if (!path.includes(node)) node.input?.event('out', this.pointerInfo('out', node, pointer));
    for (const node of path)
      if (!before.includes(node)) node.input?.event('over', this.pointerInfo('over', node, pointer));
    this.stage.setCursor(path.some((node) => node.input?.hasListener('click')));
  }

  private pointerInfo(type: PointerType, target: Container, pointer: Pointer, wheel = 0): PointerInfo {
    return new PointerInfo(type, pointer.x, pointer.y, target, pointer.id, this.touches, wheel);
  }

  /** Sends an event to the nodes of `path`, the innermost first, and then to the stage. */
  private send(type: PointerType, path: Container[], pointer: Pointer, wheel = 0): void {
    const info = this.pointerInfo(type, path[0] ?? this.stage.root, pointer, wheel);
    for (const node of path) {
      info.currentTarget = node;
      node.input?.event(type, info);
      if (info.stopped) return;
    }
    this.stage.event(type, info);
  }
}

/** Makes buttons look pressed. */
function showPressed(path: Container[]): void {
  for (const node of path) node.input?.event('held');
}
