import { UiComponent } from '../engine/ui/UiComponent';
import { cellKey, cellOfKey, type Rect } from './grid';
import { AREA, type ManResClass, MONSTER, RESOURCE, ResTypeJudgment } from './ManResClass';
import { MIDDLE_CELL, RMap_BirthObj } from './RMap_BirthObj';
import { RMap_MonsterObj } from './RMap_MonsterObj';
import type { RMap_ObjBasis } from './RMap_ObjBasis';
import { RMap_ResouObj } from './RMap_ResouObj';
import { ResouMapData } from './ResouMapData';

const CREATE_NODE: Record<number, () => RMap_ObjBasis> = {
  [RESOURCE]: () => new RMap_ResouObj(),
  [MONSTER]: () => new RMap_MonsterObj(),
  [AREA]: () => new RMap_BirthObj(),
};

const NO_CELL = -1;

/**
 * Pictures of the elements (resources, monsters and other things on cells) in view. A picture that leaves the view is
 * reused for another element.
 */
export class ElementNodes {
  readonly layers: Record<number, UiComponent> = {};
  private readonly MapNodeTable = new Map<number, { kind: number; node: RMap_ObjBasis }>();
  private selectedCell = NO_CELL;
  private readonly MapHideNodeTable: Record<number, RMap_ObjBasis[]> = { [RESOURCE]: [], [MONSTER]: [], [AREA]: [] };

  constructor() {
    for (const kind of [RESOURCE, MONSTER, AREA]) {
      this.layers[kind] = new UiComponent();
      this.layers[kind].touchable = false;
      this.layers[kind].node.sortableChildren = true;
    }
  }

  /** Shows the current elements on the cells of a rectangle, and hides all others. */
  update({ x, y, width, height }: Rect, time: number): void {
    for (const [key, { kind, node }] of this.MapNodeTable) {
      const cell = cellOfKey(key);
      const isInView = cell.x >= x && cell.x < x + width && cell.y >= y && cell.y < y + height;
      if (isInView && visibleKind(ResouMapData.getMapResDataToXY(cell.x, cell.y), time) === kind) continue;
      node.hide();
      this.MapHideNodeTable[kind].push(node);
      this.MapNodeTable.delete(key);
    }
    for (let column = x; column < x + width; column++)
      for (let row = y; row < y + height; row++) {
        const element = ResouMapData.getMapResDataToXY(column, row);
        const kind = visibleKind(element, time);
        if (element && kind) this.show(column, row, element, kind);
      }
  }

  private show(x: number, y: number, element: ManResClass, kind: number): void {
    let entry = this.MapNodeTable.get(cellKey(x, y));
    if (!entry) {
      const node = this.MapHideNodeTable[kind].pop() ?? this.layers[kind].addChild(CREATE_NODE[kind]());
      this.MapNodeTable.set(cellKey(x, y), (entry = { kind, node }));
      node.node.zIndex = y;
      if (node instanceof RMap_MonsterObj) node.setShowSelected(cellKey(x, y) === this.selectedCell);
    }
    entry.node.setState(x, y, element);
  }

  /** Updates the parts of the pictures that depend on the time, such as countdowns. */
  tick(time: number): void {
    for (const { node } of this.MapNodeTable.values()) node.posUpData(time);
  }

  at = (x: number, y: number): RMap_ObjBasis | null => this.MapNodeTable.get(cellKey(x, y))?.node ?? null;

  /** Highlights the monster on a cell and returns whether there is one. */
  selectMonster(x: number, y: number): boolean {
    let isFound = false;
    this.selectedCell = cellKey(x, y);
    for (const [key, { node }] of this.MapNodeTable) {
      if (!(node instanceof RMap_MonsterObj)) continue;
      const isChosen = key === this.selectedCell;
      node.setShowSelected(isChosen);
      isFound ||= isChosen;
    }
    return isFound;
  }
}

/** Kind of an element, or 0 if nothing is drawn: no element, a defeated monster, or an outer cell of a start area. */
function visibleKind(element: ManResClass | null, time: number): number {
  if (!element || (element.type === AREA && element.showId !== MIDDLE_CELL)) return 0;
  const kind = ResTypeJudgment(element.type);
  return kind === MONSTER && element.isAway(time) ? 0 : kind;
}
