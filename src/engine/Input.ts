import { type Container, Matrix, type PointData } from 'pixi.js';
import type { Fn } from './Callback';
import { NodeInput } from './NodeInput';
import { platform } from './Platform';
import type { Stage } from './Stage';
import { timer } from './Timers';

export type PointerType = 'down' | 'move' | 'up' | 'upoutside' | 'over' | 'out' | 'click' | 'rightdown' | 'wheel';

/** One pointer event on its way from the node that was hit up to the stage. */
export class PointerInfo {
  stopped = false;
  currentTarget: Container;

  constructor(
    readonly type: PointerType,
    readonly stageX: number,
    readonly stageY: number,
    readonly target: Container,
    readonly pointerId: number,
    /** The pointers that are down now. */
    readonly touches: PointData[],
    readonly wheelDelta = 0,
  ) {
    this.currentTarget = target;
  }

  /** Nodes further up and the stage do not hear of it. */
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
  /** Where it went down, and when. */
  from: PointData;
  pressedAt: number;
  over: Container[];
  noClick: boolean;
  /** Those under it have heard of its press. The second tap of a fast finger tells them only if it becomes a drag. */
  isTold: boolean;
}

interface Tap extends PointData {
  /** What took it, for the next tap to compare. */
  part: Part;
  pressedAt: number;
  /** Until then another press there does nothing: it would do the same again, or turn it back. */
  endsAt: number;
  /** What took it has left the stage, as windows do that close. */
  isGone: boolean;
  /** What lies there since, and when it was first seen; nothing before the first picture. */
  shown: Part | null;
  shownAt: number;
  /** It came soon after one there that has changed something. */
  goesOn: boolean;
}

/** Lists use their rows again: there it is the place in a row that counts, not the node. */
interface Part {
  /** Nothing, when nothing took the tap. */
  of: Container | undefined;
  place: string;
}

export function listen(node: Container, type: PointerType, owner: object | null, method: Fn, args?: unknown[]): void {
  NodeInput.of(node).on(type, owner, method, args);
}

/** Pixels of the page by which a finger may slip in a tap. */
const TAP = 10;
/** A finger is that wide: around a smaller button it means the button. */
const FINGER = 64;
// Milliseconds of the clock, however many pictures the phone draws meanwhile.
/** So soon after the first press, a fast finger presses a second time without a new thought. Whoever means it takes longer. */
const TWICE = 200;
/** Where the next press costs gold, and the first did not, a slower finger must not pay either. */
const WITH_THOUGHT = 300;
/** So long it takes to see what has appeared under the finger. */
const TO_NOTICE = 200;
/** What appears later has not come of the tap. */
const COMES_WITHIN = 500;
/** So soon after it has changed something, a finger that claims row after row may press where nothing is left to claim: it sees that after a press or two. */
const GOES_ON = 700;
const POINTER_TYPES: PointerType[] = ['down', 'move', 'up', 'upoutside', 'over', 'out', 'click', 'rightdown', 'wheel'];

function listensToPointers(input: NodeInput | undefined): boolean {
  return !!input && POINTER_TYPES.some((type) => input.hasListener(type));
}

/** Turns what the device reports into events on the display list. */
export class Input {
  /** Where a pointer was seen last. */
  readonly last: PointData = { x: 0, y: 0 };
  /** When one last pressed something, by the clock of the timers. */
  lastTouch = -Infinity;
  private readonly pointers = new Map<number, Pointer>();
  private lastTap: Tap | null = null;
  private lastChange: Tap | null = null;
  private isClicking = false;
  /** What takes the click that is being handled. */
  clicked: Container | null = null;

  constructor(private readonly stage: Stage) {}

  get touches(): PointData[] {
    const list: PointData[] = [];
    for (const pointer of this.pointers.values())
      if (pointer.down && pointer.isTold) list.push({ x: pointer.x, y: pointer.y });
    return list;
  }

  /** `time`: when the finger went down, by the clock of the platform; a busy phone tells it late. */
  pointerDown(id: number, x: number, y: number, button = 0, time = platform.now()): void {
    this.lastTouch = timer.now;
    const pointer = this.at(id, x, y);
    const path = this.hitPath(x, y);
    if (button === 2) {
      this.send('rightdown', path, pointer);
      return;
    }
    pointer.down = true;
    pointer.pressed = path;
    pointer.from = { x, y };
    pointer.pressedAt = time;
    pointer.noClick = this.isStray(x, y, time);
    pointer.isTold = false;
    const down = [...this.pointers.values()].filter((one) => one.down);
    // A second finger makes it a pinch.
    if (!pointer.noClick || down.length > 1) for (const one of down) this.tell(one);
    else for (const node of path) node.input?.event('held');
  }

  /** The press means something here. */
  private tell(pointer: Pointer): void {
    if (pointer.isTold) return;
    pointer.isTold = true;
    this.send('down', pointer.pressed, pointer);
  }

  pointerMove(id: number, x: number, y: number): void {
    const pointer = this.at(id, x, y);
    const path = this.hitPath(x, y);
    this.updateOver(pointer, path);
    if (pointer.down && !pointer.isTold) {
      if (this.isTap(pointer)) return;
      this.tell(pointer);
    }
    this.send('move', path, pointer);
  }

  /** `lost`: the device took the pointer away, so that nothing was clicked. */
  pointerUp(id: number, x: number, y: number, lost = false): void {
    const pointer = this.at(id, x, y);
    if (!pointer.down) return;
    this.lastTouch = timer.now;
    pointer.down = false;
    const path = this.hitPath(x, y);
    // Not a mere picture: those may be drawn anew meanwhile.
    const touched = pointer.pressed.find(({ input }) => input);
    const pressed = pointer.pressed.filter((node) => isBelow(node, this.stage.root));
    // What has left the stage meanwhile comes back as it was.
    for (const node of pointer.pressed) if (!pointer.isTold || !pressed.includes(node)) node.input?.event('released');
    pointer.pressed = [];
    if (pointer.isTold) {
      this.send('up', path, pointer);
      for (const node of pressed) {
        if (path.includes(node)) break;
        const info = this.info('upoutside', node, pointer);
        node.input?.event('upoutside', info);
      }
    }
    if (!lost && !pointer.noClick) this.click(pointer, path, pressed, touched);
    if (id > 0) {
      this.updateOver(pointer, []);
      this.pointers.delete(id);
    }
  }

  private click(pointer: Pointer, path: Container[], pressed: Container[], touched: Container | undefined): void {
    const { x, y } = pointer;
    // What flies in or is pushed aside may have left the finger meanwhile: a tap belongs to what it touched.
    const tapped = this.isTap(pointer);
    // A window that opens during the tap has buttons, too, and so has what lay below a notice that the tap has closed.
    const isThere = !!touched && isBelow(touched, this.stage.root);
    const isSamePlace = isThere && path.find(takesClicks) === pressed.find(takesClicks);
    const beside = tapped && isSamePlace ? this.buttonBeside(x, y, path) : null;
    const target = beside ?? pressed.find((node) => path.includes(node) || (tapped && takesPresses(node)));
    if (!target && (touched || path.length)) return;
    const taken = target ? pathOf(target, this.stage.root) : [];
    const taker = taken.find(takesClicks);
    const part = partOf(taker);
    const { pressedAt } = pointer;
    const goesOn = this.followsChange(x, y, pressedAt, part);
    this.lastTap = { x, y, part, pressedAt, endsAt: 0, isGone: false, shown: null, shownAt: 0, goesOn };
    this.isClicking = true;
    this.clicked = taker ?? null;
    try {
      this.send('click', taken, pointer);
    } finally {
      this.isClicking = false;
      this.clicked = null;
    }
  }

  /** A picture has been drawn. */
  seen(): void {
    const tap = this.lastTap;
    if (!tap) return;
    const now = platform.now();
    // The device has set its clock back.
    if (now < tap.pressedAt) {
      this.lastTap = null;
      return;
    }
    tap.isGone ||= !!tap.part.of && !isBelow(tap.part.of, this.stage.root);
    if (!tap.shown || now - tap.pressedAt < COMES_WITHIN) {
      const shown = partOf(this.hitPath(tap.x, tap.y).find(takesClicks));
      if (!tap.shown || !isSame(shown, tap.shown)) Object.assign(tap, { shown, shownAt: now });
    } else if (now - tap.shownAt >= TO_NOTICE) this.lastTap = null;
  }

  /** What the tap does that is being handled, another one would do again or turn back: the second one of a fast finger does nothing. `costsNext`: the first one may have been free. */
  endTap(costsNext = false): void {
    const tap = this.lastTap;
    if (!this.isClicking || !tap) return;
    tap.endsAt = Math.max(tap.endsAt, tap.pressedAt + (costsNext ? WITH_THOUGHT : TWICE));
    this.lastChange = tap;
  }

  /** Whether the tap that is being handled follows soon on one that has changed something there, on the same thing or in the same list. */
  get goesOn(): boolean {
    return this.isClicking && !!this.lastTap?.goesOn;
  }

  private followsChange(x: number, y: number, time: number, { of }: Part): boolean {
    const change = this.lastChange;
    if (!change || change.part.of !== of || Math.hypot(x - change.x, y - change.y) > FINGER / 2) return false;
    return time >= change.pressedAt && time - change.pressedAt < GOES_ON;
  }

  /** Whether a press would be the second one of a fast finger, or meet what the first one has brought and nobody has seen yet: it is meant for nothing here. */
  isStray(x: number, y: number, time = platform.now()): boolean {
    const tap = this.lastTap;
    // The device may have set its clock back meanwhile.
    if (!tap || time < tap.pressedAt || Math.hypot(x - tap.x, y - tap.y) > FINGER / 2) return false;
    if (time <= tap.endsAt) return true;
    if (tap.shown && time - tap.shownAt >= TO_NOTICE) return false;
    return tap.isGone || (!this.takes(tap, x, y) && !this.takes(tap, tap.x, tap.y));
  }

  /** Whether a tap there would reach what took the last one. */
  private takes({ part }: Tap, x: number, y: number): boolean {
    const path = this.hitPath(x, y);
    return isSame(part, partOf(this.buttonBeside(x, y, path) ?? path.find(takesClicks)));
  }

  wheel(x: number, y: number, delta: number): void {
    this.send('wheel', this.hitPath(x, y), this.at(0, x, y), delta);
  }

  /** A press that became a drag does not click when it ends. */
  cancelClicks(): void {
    for (const pointer of this.pointers.values()) pointer.noClick = true;
  }

  /** Sends an event from code; it acts like a real one. `finger`: the press that it passes on, which keeps its place. */
  dispatch(node: Container, type: PointerType, finger?: PointerInfo): void {
    const point = finger ? { x: finger.stageX, y: finger.stageY } : this.middleOf(node);
    const pointer: Pointer = {
      id: -1,
      ...point,
      down: false,
      pressed: [],
      from: point,
      pressedAt: 0,
      over: [],
      noClick: false,
      isTold: true,
    };
    this.send(type, pathOf(node, this.stage.root), pointer);
  }

  private middleOf(node: Container): PointData {
    const { x, y, width, height } = node.getBounds();
    return this.stage.root.toLocal({ x: x + width / 2, y: y + height / 2 });
  }

  private isTap({ x, y, from }: Pointer): boolean {
    return Math.hypot(x - from.x, y - from.y) < TAP * this.stage.pixel;
  }

  /** The node under a point of the stage, and what it lies in. */
  hitPath(x: number, y: number): Container[] {
    const { root } = this.stage;
    const hit = hitTest(root, x * root.scale.x, y * root.scale.y, false);
    return hit ? pathOf(hit, this.stage.root) : [];
  }

  /** The small button that a finger means though it touches beside it. What takes the click itself holds the button and has its middle further away. */
  private buttonBeside(x: number, y: number, path: Container[]): Container | null {
    const { root } = this.stage;
    const taker = path.find(takesClicks);
    const middleOf = (node: Container): PointData | null => {
      const owner = node.input?.area?.owner;
      return owner ? root.toLocal({ x: owner.width / 2, y: owner.height / 2 }, node) : null;
    };
    const distance = (middle: PointData | null) => (middle ? Math.hypot(middle.x - x, middle.y - y) : Infinity);
    let nearest: Container | null = null;
    let least = Math.min(FINGER, distance(taker ? middleOf(taker) : null));
    const visit = (node: Container): void => {
      if (!node.visible || node.input?.touch === 'none') return;
      const middle = node !== taker && node.input?.hasListener('click') ? middleOf(node) : null;
      const isNear = middle && Math.max(Math.abs(middle.x - x), Math.abs(middle.y - y)) < FINGER / 2;
      // What lies over its middle hides it.
      if (isNear && distance(middle) < least && this.hitPath(middle.x, middle.y).includes(node))
        [nearest, least] = [node, distance(middle)];
      node.children.forEach(visit);
    };
    visit(taker ?? root);
    return nearest;
  }

  private at(id: number, x: number, y: number): Pointer {
    let pointer = this.pointers.get(id);
    if (!pointer) {
      const from = { x, y };
      pointer = { id, x, y, down: false, pressed: [], from, pressedAt: 0, over: [], noClick: false, isTold: false };
      this.pointers.set(id, pointer);
    }
    pointer.x = this.last.x = x;
    pointer.y = this.last.y = y;
    return pointer;
  }

  private updateOver(pointer: Pointer, path: Container[]): void {
    const before = pointer.over;
    if (before[0] === path[0]) return;
    pointer.over = path;
    for (const node of before) if (!path.includes(node)) node.input?.event('out', this.info('out', node, pointer));
    for (const node of path) if (!before.includes(node)) node.input?.event('over', this.info('over', node, pointer));
    this.stage.setCursor(path.some((node) => node.input?.hasListener('click')));
  }

  private info(type: PointerType, target: Container, pointer: Pointer, wheel = 0): PointerInfo {
    return new PointerInfo(type, pointer.x, pointer.y, target, pointer.id, this.touches, wheel);
  }

  private send(type: PointerType, path: Container[], pointer: Pointer, wheel = 0): void {
    const info = this.info(type, path[0] ?? this.stage.root, pointer, wheel);
    for (const node of path) {
      info.currentTarget = node;
      node.input?.event(type, info);
      if (info.stopped) return;
    }
    this.stage.event(type, info);
  }
}

const takesClicks = (node: Container): boolean => !!node.input?.hasListener('click');

function partOf(taker: Container | undefined): Part {
  let place = '';
  for (let at: Container | null | undefined = taker; at; at = at.parent) {
    const list = at.input?.list;
    if (list) return { of: list, place };
    place += `${at.parent?.children.indexOf(at)} `;
  }
  return { of: taker, place: '' };
}

const isSame = (one: Part, other: Part): boolean => one.of === other.of && one.place === other.place;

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

function takesPresses(node: Container): boolean {
  for (let at: Container | null = node; at; at = at.parent) if (!at.visible || at.input?.touch === 'none') return false;
  return true;
}

const inverse = new Matrix();

/** `wanted`: somebody further up listens and has no area of his own, so that bare pictures count. */
function hitTest(node: Container, parentX: number, parentY: number, wanted: boolean): Container | null {
  if (!node.visible || node.input?.touch === 'none') return null;
  node.updateLocalTransform();
  const local = node.localTransform;
  const det = local.a * local.d - local.b * local.c;
  if (!det) return null;
  inverse.copyFrom(local).invert();
  const x = inverse.a * parentX + inverse.c * parentY + inverse.tx;
  const y = inverse.b * parentX + inverse.d * parentY + inverse.ty;
  const input = node.input;
  if (input?.clip && !input.clip.contains(x, y)) return null;
  const selfWanted = input?.touch !== 'children' && (wanted || (!input?.area && listensToPointers(input)));
  const children = node.children;
  for (let i = children.length - 1; i >= 0; i--) {
    const hit = hitTest(children[i], x, y, selfWanted);
    if (hit) return hit;
  }
  if (input?.touch === 'children') return null;
  if (input?.area) return input.area.contains(x, y) ? node : null;
  if (selfWanted && 'containsPoint' in node)
    return (node as { containsPoint(p: PointData): boolean } & Container).containsPoint({ x, y }) ? node : null;
  return null;
}
