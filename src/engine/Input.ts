import { type Container, Matrix, type PointData } from 'pixi.js';
import type { Fn } from './Callback';
import { NodeInput } from './NodeInput';
import { platform } from './Platform';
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

interface Tap extends PointData, TapEffects {
  /** The node that took the tap. `ignoresPress` compares it with the node that the next tap would hit. */
  hit: TapTarget;
  pressedAt: number;
  /** Whether this tap followed a tap on the same spot that had changed something, within `REPEATED_TAP_MS`. */
  isRepeated: boolean;
}

/** What a tap has caused so far. */
interface TapEffects {
  /**
   * Until this time, in milliseconds, further taps on the same spot are ignored, because they would repeat or undo what
   * the tap has done.
   */
  ignoresUntil: number;
  /** Whether the tapped node has left the stage since, for example with a window that the tap has closed. */
  isGone: boolean;
  /**
   * The node that would take a tap on this spot now, and the time at which this node appeared there. Null until the
   * first frame after the tap.
   */
  targetNow: TapTarget | null;
  targetSince: number;
}

const NO_EFFECTS_YET: TapEffects = { ignoresUntil: 0, isGone: false, targetNow: null, targetSince: 0 };

/** What a tap has hit. Lists reuse their rows, so in a list the position inside the row is compared, not the node. */
interface TapTarget {
  /** The list, or the tapped node outside of lists. Undefined if no node took the tap. */
  node: Container | undefined;
  /** Child indexes from the tapped node up to its row; empty outside of lists. */
  place: string;
}

export function listen(node: Container, type: PointerType, owner: object | null, method: Fn, args?: unknown[]): void {
  NodeInput.of(node).on(type, owner, method, args);
}

/** A press that moves less than this many page pixels is a tap, not a drag. */
const TAP_SLIP_PIXELS = 10;
/**
 * Width of a fingertip in stage units. A tap less than half of it beside the middle of a small button presses the
 * button.
 */
const FINGER_WIDTH = 64;
// All times below are real milliseconds, so they do not depend on the frame rate.
/** A second tap this soon after the first belongs to a double tap: the player did not decide to tap again. */
const DOUBLE_TAP_MS = 200;
/**
 * Used instead of `DOUBLE_TAP_MS` if the second tap may cost gold though the first was free: slower double taps must
 * not cost anything either.
 */
const COSTLY_DOUBLE_TAP_MS = 300;
/** Milliseconds that a player needs to notice what has appeared under the finger. */
const NOTICE_MS = 200;
/** Milliseconds after a tap in which a change under the finger counts as caused by the tap. */
const CAUSED_WITHIN_MS = 500;
/**
 * Milliseconds after a tap that changed something in which taps on the same spot count as its repetition. A player who
 * claims row after row must not open a window when the last row is claimed.
 */
const REPEATED_TAP_MS = 700;
/** `button` of pointer events for the right mouse button. */
const RIGHT_BUTTON = 2;
const POINTER_TYPES: PointerType[] = ['down', 'move', 'up', 'upoutside', 'over', 'out', 'click', 'rightdown', 'wheel'];

function listensToPointers(input: NodeInput | undefined): boolean {
  return !!input && POINTER_TYPES.some((type) => input.hasListener(type));
}

/** Turns the pointer input of the device into events on the display list. */
export class Input {
  /** Last known position of any pointer, in stage units. */
  readonly last: PointData = { x: 0, y: 0 };
  /** Time of the last press or release, on the clock `timer.now`. */
  lastTouch = -Infinity;
  private readonly pointers = new Map<number, Pointer>();
  private lastTap: Tap | null = null;
  private lastChange: Tap | null = null;
  private isClicking = false;
  /** The node that takes the current click; null while no click is being handled. */
  clicked: Container | null = null;

  constructor(private readonly stage: Stage) {}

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
    const release = this.releaseOf(pointer);
    this.endPress(pointer, release);
    const causesClick = !lost && !pointer.noClick;
    if (causesClick) this.click(pointer, release);
    const isFinger = id > 0;
    if (isFinger) this.forgetFinger(pointer);
  }

  /** Sends to each pressed node either 'released', which only resets its look, or 'up' or 'upoutside'. */
  private endPress(pointer: Pointer, release: Release): void {
    this.sendReleased(pointer, release.pressedOnStage);
    pointer.pressed = [];
    if (pointer.isDownSent) this.sendUp(pointer, release);
  }

  private forgetFinger(pointer: Pointer): void {
    this.updateOver(pointer, []);
    this.pointers.delete(pointer.id);
  }

  private releaseOf({ x, y, pressed }: Pointer): Release {
    return {
      nodesUnder: this.hitPath(x, y),
      // Nodes without `input` only show pictures. Such nodes may be replaced during the press, so they cannot identify
      // the target.
      pressedTarget: pressed.find(({ input }) => input),
      pressedOnStage: pressed.filter((node) => isBelow(node, this.stage.root)),
    };
  }

  /**
   * Sends 'released' to the pressed nodes that get no 'up', because they got no 'down' or have left the stage. Both
   * events reset the pressed look of a button.
   */
  private sendReleased(pointer: Pointer, pressedOnStage: Container[]): void {
    for (const node of pointer.pressed)
      if (!pointer.isDownSent || !pressedOnStage.includes(node)) node.input?.event('released');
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
    // `ignoresPress` compares the next press with this tap.
    this.rememberTap(pointer, tapTargetOf(clickTaker));
    this.sendClick(pointer, clickPath, clickTaker ?? null);
  }

  /** Sends 'click'. Meanwhile, its listeners can ask for the clicked node, and whether the tap is a repetition. */
  private sendClick(pointer: Pointer, clickPath: Container[], clickTaker: Container | null): void {
    this.isClicking = true;
    this.clicked = clickTaker;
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
    const missedButton = this.isSamePlace(release) ? this.buttonBeside(pointer.x, pointer.y, nodesUnder) : null;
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

  /** Stores a tap, so that the next press can be compared with it. */
  private rememberTap({ x, y, pressedAt }: Pointer, hit: TapTarget): void {
    const isRepeated = this.followsChange(x, y, pressedAt, hit);
    this.lastTap = { x, y, hit, pressedAt, isRepeated, ...NO_EFFECTS_YET };
  }

  /**
   * Called after each drawn frame: watches what the last tap brings up under the finger, such as a button of a window
   * that opens. `ignoresPress` ignores a press on this button until the player can have noticed it.
   */
  onFrameDrawn(): void {
    const tap = this.lastTap;
    if (!tap) return;
    const now = platform.now();
    const wasClockSetBack = now < tap.pressedAt;
    if (wasClockSetBack || areEffectsNoticed(tap, now)) {
      this.lastTap = null;
      return;
    }
    tap.isGone ||= this.hasLeftStage(tap.hit.node);
    if (mayShowEffects(tap, now)) this.updateTargetNow(tap, now);
  }

  private hasLeftStage(node: Container | undefined): boolean {
    return !!node && !isBelow(node, this.stage.root);
  }

  /** Stores the node that a tap on the same spot would hit now, and since when it has been there. */
  private updateTargetNow(tap: Tap, now: number): void {
    const targetNow = tapTargetOf(this.hitPath(tap.x, tap.y).find(takesClicks));
    const isOtherTarget = !tap.targetNow || !isSameTarget(targetNow, tap.targetNow);
    if (isOtherTarget) Object.assign(tap, { targetNow, targetSince: now });
  }

  /**
   * Ignores the second tap of a double tap, because it would repeat or undo what the current tap does. `costsNext`: the
   * second tap may cost gold though the first was free.
   */
  ignoreDoubleTap(costsNext = false): void {
    const tap = this.lastTap;
    if (!this.isClicking || !tap) return;
    tap.ignoresUntil = Math.max(tap.ignoresUntil, tap.pressedAt + (costsNext ? COSTLY_DOUBLE_TAP_MS : DOUBLE_TAP_MS));
    this.lastChange = tap;
  }

  /**
   * Whether the current tap soon follows a tap that has changed something, on the same spot and on the same node or
   * list.
   */
  get isRepeatedTap(): boolean {
    return this.isClicking && !!this.lastTap?.isRepeated;
  }

  /** Whether a tap soon follows a tap that has changed something, on the same spot and on the same node or list. */
  private followsChange(x: number, y: number, time: number, { node }: TapTarget): boolean {
    const change = this.lastChange;
    if (!change || change.hit.node !== node || !isSameSpot(change, x, y)) return false;
    return time >= change.pressedAt && time - change.pressedAt < REPEATED_TAP_MS;
  }

  /**
   * Whether to ignore a press. Either it is the second tap of a double tap, or it hits something that the last tap has
   * brought up and that the player cannot have noticed yet.
   */
  ignoresPress(x: number, y: number, time = platform.now()): boolean {
    const tap = this.lastTap;
    if (!tap || !isSameSpot(tap, x, y)) return false;
    const wasClockSetBack = time < tap.pressedAt;
    if (wasClockSetBack) return false;
    const isDoubleTap = time <= tap.ignoresUntil;
    return isDoubleTap || (!hasNoticedTarget(tap, time) && this.hasTargetChanged(tap, x, y));
  }

  /** Whether something else than the tapped node would take a tap on the same spot now. */
  private hasTargetChanged(tap: Tap, x: number, y: number): boolean {
    if (tap.isGone) return true;
    // If the tapped node still takes taps at the tap's own position, the finger has only slipped to another node.
    return !this.hitsSameTarget(tap, x, y) && !this.hitsSameTarget(tap, tap.x, tap.y);
  }

  /** Whether a tap at this position would hit the same node, or the same part of a list row, as the given tap. */
  private hitsSameTarget({ hit }: Tap, x: number, y: number): boolean {
    const path = this.hitPath(x, y);
    return isSameTarget(hit, tapTargetOf(this.buttonBeside(x, y, path) ?? path.find(takesClicks)));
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
    const { root } = this.stage;
    const hit = hitTest(root, x * root.scale.x, y * root.scale.y, false);
    return hit ? pathOf(hit, this.stage.root) : [];
  }

  /**
   * Finds a small button that the finger has just missed, inside the node that would take the click. Of this node and
   * the buttons in it, the player means the one whose middle is nearest to the finger.
   */
  private buttonBeside(x: number, y: number, path: Container[]): Container | null {
    const { root } = this.stage;
    const clickedNode = path.find(takesClicks);
    const clickedMiddle = clickedNode && middleOfArea(clickedNode, root);
    const distanceTo = (middle: PointData) => Math.hypot(middle.x - x, middle.y - y);
    const clickedDistance = clickedMiddle ? distanceTo(clickedMiddle) : Infinity;
    const nearerButtons: { button: Container; middle: PointData }[] = [];
    forEachButton(clickedNode ?? root, (button) => {
      const middle = button === clickedNode ? null : middleOfArea(button, root);
      const isNearer = middle && isUnderFinger(middle, x, y) && distanceTo(middle) < clickedDistance;
      if (isNearer) nearerButtons.push({ button, middle });
    });
    nearerButtons.sort((a, b) => distanceTo(a.middle) - distanceTo(b.middle));
    return nearerButtons.find(({ button, middle }) => !this.isCovered(button, middle))?.button ?? null;
  }

  /** Whether another node would take a press on the middle of a button. */
  private isCovered(button: Container, middle: PointData): boolean {
    return !this.hitPath(middle.x, middle.y).includes(button);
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

const takesClicks = (node: Container): boolean => !!node.input?.hasListener('click');

/** Makes buttons look pressed. */
function showPressed(path: Container[]): void {
  for (const node of path) node.input?.event('held');
}

/** Calls `visit` for `node` and all nodes inside it that take clicks now, each before those that it contains. */
function forEachButton(node: Container, visit: (button: Container) => void): void {
  if (!node.visible || node.input?.touch === 'none') return;
  if (takesClicks(node)) visit(node);
  for (const child of node.children) forEachButton(child, visit);
}

const isSameSpot = (tap: PointData, x: number, y: number): boolean =>
  Math.hypot(x - tap.x, y - tap.y) <= FINGER_WIDTH / 2;

/** Whether a point lies in the square that a fingertip at `x`, `y` covers. */
const isUnderFinger = (point: PointData, x: number, y: number): boolean =>
  Math.max(Math.abs(point.x - x), Math.abs(point.y - y)) < FINGER_WIDTH / 2;

/** Whether the player has had time to notice what would take a tap on the spot of `tap`. */
const hasNoticedTarget = ({ targetNow, targetSince }: Tap, time: number): boolean =>
  !!targetNow && time - targetSince >= NOTICE_MS;

/** Whether the player has noticed all that a tap can have changed, so that it no longer matters for further presses. */
const areEffectsNoticed = (tap: Tap, time: number): boolean =>
  time - tap.pressedAt >= CAUSED_WITHIN_MS && hasNoticedTarget(tap, time);

/** Whether a frame drawn at `time` may show what the tap has caused. The first frame may come late on a busy phone. */
const mayShowEffects = ({ targetNow, pressedAt }: Tap, time: number): boolean => {
  const isFirstFrame = !targetNow;
  return isFirstFrame || time - pressedAt < CAUSED_WITHIN_MS;
};

/** Stage position of the middle of a UI object. Null for nodes that take presses only on another area, or on pictures. */
function middleOfArea(node: Container, root: Container): PointData | null {
  const owner = node.input?.area?.owner;
  return owner ? root.toLocal({ x: owner.width / 2, y: owner.height / 2 }, node) : null;
}

/** `taker`: the node that takes the tap, if any. */
function tapTargetOf(taker: Container | undefined): TapTarget {
  let place = '';
  for (let at: Container | null | undefined = taker; at; at = at.parent) {
    const list = at.input?.list;
    if (list) return { node: list, place };
    place += `${at.parent?.children.indexOf(at)} `;
  }
  return { node: taker, place: '' };
}

const isSameTarget = (one: TapTarget, other: TapTarget): boolean =>
  one.node === other.node && one.place === other.place;

function pathOf(node: Container, root: Container): Container[] {
  const path: Container[] = [];
  for (let at: Container | null = node; at; at = at.parent) {
    path.push(at);
    if (at === root) break;
  }
  return path;
}

function isBelow(node: Container, root: Container): boolean {
  for (let at: Container | null = node; at; at = at.parent) if (at === root) return true;
  return false;
}

function isTouchable(node: Container): boolean {
  for (let at: Container | null = node; at; at = at.parent) if (!at.visible || at.input?.touch === 'none') return false;
  return true;
}

const inverse = new Matrix();

/**
 * The matrix that converts positions from units of the parent into those of a node; null if the node is scaled to
 * nothing. The next call changes the returned matrix.
 */
function matrixInto(node: Container): Matrix | null {
  node.updateLocalTransform();
  const { a, b, c, d } = node.localTransform;
  const isScaledToNothing = !(a * d - b * c);
  return isScaledToNothing ? null : inverse.copyFrom(node.localTransform).invert();
}

/**
 * Finds the topmost node at a position, inside `node` or `node` itself. The position is in units of the node's parent.
 * `hitsPictures`: the node belongs to an ancestor that is hit on its pictures (see `isHitOnPictures`).
 */
function hitTest(node: Container, parentX: number, parentY: number, hitsPictures: boolean): Container | null {
  if (!node.visible || node.input?.touch === 'none') return null;
  const toLocal = matrixInto(node);
  if (!toLocal) return null;
  const x = toLocal.a * parentX + toLocal.c * parentY + toLocal.tx;
  const y = toLocal.b * parentX + toLocal.d * parentY + toLocal.ty;
  const input = node.input;
  if (input?.clip && !input.clip.contains(x, y)) return null;
  const hitsOnlyChildren = input?.touch === 'children';
  const hitsPicturesInside = !hitsOnlyChildren && (hitsPictures || isHitOnPictures(input));
  const children = node.children;
  // Later children are drawn over earlier ones.
  for (let i = children.length - 1; i >= 0; i--) {
    const hit = hitTest(children[i], x, y, hitsPicturesInside);
    if (hit) return hit;
  }
  if (hitsOnlyChildren) return null;
  const isHit = input?.area ? input.area.contains(x, y) : hitsPicturesInside && showsPictureAt(node, x, y);
  return isHit ? node : null;
}

/** A node that listens to pointer events, but has no area that takes presses, is hit on the pictures inside it. */
const isHitOnPictures = (input: NodeInput | undefined): boolean => !input?.area && listensToPointers(input);

const showsPictureAt = (node: Container, x: number, y: number): boolean =>
  'containsPoint' in node && (node as { containsPoint(p: PointData): boolean } & Container).containsPoint({ x, y });
