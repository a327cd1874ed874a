import type { UiObject } from './UiObject';

interface Relation {
  target: UiObject;
  /** `owner`'s side and the target's side that it follows, such as 'left-right', or 'width-width', 'height-height'. */
  side: string;
  percent: boolean;
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where a side lies in an object: 0 is its left or upper end, 1 the opposite one. */
const FRACTION: Record<string, number> = { left: 0, center: 0.5, right: 1, top: 0, middle: 0.5, bottom: 1 };

/** The share of its old size by which a box has grown: 0.5 if it is half as large again. */
const growthShare = (size: 'width' | 'height', before: Box, now: Box): number => now[size] / before[size] - 1;

/** Keeps sides of an object at their distance from sides of its parent or siblings when these move or change size. */
export class Relations {
  private readonly relations: Relation[] = [];
  /** Place and size of each target when `owner` followed it last. */
  private readonly lastBoxes = new Map<UiObject, Box>();

  constructor(private readonly owner: UiObject) {}

  add(target: UiObject, side: string, percent = false): void {
    this.remove(target, side);
    this.relations.push({ target, side, percent });
    if (!this.lastBoxes.has(target)) {
      this.lastBoxes.set(target, { x: target.x, y: target.y, width: target.width, height: target.height });
      (target.followers ??= new Set()).add(this);
    }
  }

  /** Removes one relation to a target, or all relations to it. */
  remove(target: UiObject, side?: string): void {
    for (let i = this.relations.length - 1; i >= 0; i--) {
      const relation = this.relations[i];
      const isMeant = relation.target === target && (side === undefined || relation.side === side);
      if (isMeant) this.relations.splice(i, 1);
    }
    const isStillFollowed = this.relations.some((relation) => relation.target === target);
    if (!isStillFollowed) {
      this.lastBoxes.delete(target);
      target.followers?.delete(this);
    }
  }

  clear(): void {
    for (const target of this.lastBoxes.keys()) target.followers?.delete(this);
    this.lastBoxes.clear();
    this.relations.length = 0;
  }

  /** Called when `target`, an object that `owner` follows, has moved or changed its size. */
  follow(target: UiObject): void {
    const lastBox = this.lastBoxes.get(target);
    if (!lastBox) return;
    const box: Box = { x: target.x, y: target.y, width: target.width, height: target.height };
    this.lastBoxes.set(target, box);
    const isParent = target === this.owner.parent;
    for (const relation of this.relations) if (relation.target === target) this.apply(relation, lastBox, box, isParent);
  }

  /** Moves or resizes `owner` because the target's box has changed from `before` to `now`. */
  private apply(relation: Relation, before: Box, now: Box, isParent: boolean): void {
    const { side, percent } = relation;
    if (side === 'width-width') this.followSize('width', percent, before, now);
    else if (side === 'height-height') this.followSize('height', percent, before, now);
    else this.followSide(relation, before, now, isParent);
  }

  /** Makes `owner` longer by as much as the target has grown. With `percent`, both grow by the same percentage. */
  private followSize(size: 'width' | 'height', percent: boolean, before: Box, now: Box): void {
    const isProportional = percent && before[size];
    const change = isProportional ? this.owner[size] * growthShare(size, before, now) : now[size] - before[size];
    this.grow(size, change);
  }

  /**
   * Moves `owner`, or only one of its sides, with a side of the target. For the `side` 'left-right', the left side of
   * `owner` follows the right side of the target.
   */
  private followSide({ side, percent }: Relation, before: Box, now: Box, isParent: boolean): void {
    const [ownSide, targetSide] = side.split('-');
    const isHorizontal = targetSide === 'left' || targetSide === 'center' || targetSide === 'right';
    const axis = isHorizontal ? 'x' : 'y';
    const size = isHorizontal ? 'width' : 'height';
    // In per cent, an object that begins in the middle of its parent still begins there when the parent grows.
    const keepsShareOfParent = percent && isParent && before[size];
    // Positions in the parent are counted from its own corner, so they do not change when the parent moves.
    const cornerOf = (box: Box) => (isParent ? 0 : box[axis]);
    const targetSideOf = (box: Box) => cornerOf(box) + box[size] * FRACTION[targetSide];
    const change = keepsShareOfParent
      ? this.owner[axis] * growthShare(size, before, now)
      : targetSideOf(now) - targetSideOf(before);
    this.moveSide(ownSide, axis, size, change);
  }

  /** The sides 'left', 'center' and so on move the whole object. 'leftext', 'rightext' and so on move only that side. */
  private moveSide(ownSide: string, axis: 'x' | 'y', size: 'width' | 'height', change: number): void {
    if (!ownSide.endsWith('ext')) {
      this.move(axis, change);
    } else if (ownSide === 'rightext' || ownSide === 'bottomext') {
      this.grow(size, change);
    } else {
      // The object's position is its left upper corner: move it, and keep the opposite side where it is.
      this.grow(size, -change);
      this.move(axis, change);
    }
  }

  private grow(size: 'width' | 'height', change: number): void {
    if (!change) return;
    this.owner[size] = this.owner[size] + change;
    this.owner.shift[size] += change;
  }

  private move(axis: 'x' | 'y', change: number): void {
    if (!change) return;
    this.owner.shift[axis] += change;
    this.owner[axis] = this.owner[axis] + change;
  }
}
