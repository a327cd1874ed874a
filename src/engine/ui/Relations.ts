import type { UiObject } from './UiObject';

interface Relation {
  target: UiObject;
  side: string;
  percent: boolean;
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

const FRACTION: Record<string, number> = { left: 0, center: 0.5, right: 1, top: 0, middle: 0.5, bottom: 1 };

/** Keeps sides of an object at their distance from sides of its parent or siblings when these move or change size. */
export class Relations {
  private readonly list: Relation[] = [];
  private readonly boxes = new Map<UiObject, Box>();

  constructor(private readonly owner: UiObject) {}

  add(target: UiObject, side: string, percent = false): void {
    this.remove(target, side);
    this.list.push({ target, side, percent });
    if (!this.boxes.has(target)) {
      this.boxes.set(target, { x: target.x, y: target.y, width: target.width, height: target.height });
      (target.followers ??= new Set()).add(this);
    }
  }

  remove(target: UiObject, side?: string): void {
    for (let i = this.list.length - 1; i >= 0; i--) {
      if (this.list[i].target === target && (side === undefined || this.list[i].side === side)) this.list.splice(i, 1);
    }
    if (!this.list.some((other) => other.target === target)) {
      this.boxes.delete(target);
      target.followers?.delete(this);
    }
  }

  clear(): void {
    for (const target of this.boxes.keys()) target.followers?.delete(this);
    this.boxes.clear();
    this.list.length = 0;
  }

  /** Called when `target`, an object that `owner` follows, has moved or changed its size. */
  follow(target: UiObject): void {
    const before = this.boxes.get(target);
    if (!before) return;
    const now: Box = { x: target.x, y: target.y, width: target.width, height: target.height };
    this.boxes.set(target, now);
    const inside = target === this.owner.parent;
    for (const relation of this.list) if (relation.target === target) this.apply(relation, before, now, inside);
  }

  private apply({ side, percent }: Relation, before: Box, now: Box, inside: boolean): void {
    const { owner } = this;
    if (side === 'width-width' || side === 'height-height') {
      const size = side === 'width-width' ? 'width' : 'height';
      const change = percent && before[size] ? owner[size] * (now[size] / before[size] - 1) : now[size] - before[size];
      if (!change) return;
      owner[size] = owner[size] + change;
      owner.shift[size] += change;
      return;
    }
    const [ownSide, targetSide] = side.split('-');
    const horizontal = targetSide === 'left' || targetSide === 'center' || targetSide === 'right';
    const axis = horizontal ? 'x' : 'y';
    const size = horizontal ? 'width' : 'height';
    const edge = (box: Box) => (inside ? 0 : box[axis]) + box[size] * FRACTION[targetSide];
    let change = edge(now) - edge(before);
    if (percent && inside && before[size]) change = owner[axis] * (now[size] / before[size] - 1);
    if (!change) return;
    // 'left', 'center' and so on move the whole object. 'leftext', 'rightext' and so on move only that side.
    if (!ownSide.endsWith('ext')) {
      owner.shift[axis] += change;
      if (horizontal) owner.setXY(owner.x + change, owner.y);
      else owner.setXY(owner.x, owner.y + change);
      return;
    }
    const far = ownSide === 'rightext' || ownSide === 'bottomext';
    const grow = far ? change : -change;
    owner[size] = owner[size] + grow;
    owner.shift[size] += grow;
    if (far) return;
    owner.shift[axis] += change;
    if (horizontal) owner.setXY(owner.x + change, owner.y);
    else owner.setXY(owner.x, owner.y + change);
  }
}
