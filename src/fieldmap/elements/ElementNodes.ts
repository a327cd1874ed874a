import { UiComponent } from '../../engine/ui/UiComponent';
import { cellCentre, cellKey, cellOfKey, type Point, type Rect, isInRect } from '../grid';
import { type ManResClass } from './ManResClass';
import { RMap_BirthObj } from '../startAreas/RMap_BirthObj';
import { RMap_MonsterObj } from './RMap_MonsterObj';
import type { RMap_ObjBasis } from '../RMap_ObjBasis';
import { RMap_ResouObj } from './RMap_ResouObj';
import { ResouMapData } from '../ResouMapData';
import { AREA, MONSTER, NOTHING, RESOURCE, ResTypeJudgment } from './elementTypes';
import { MIDDLE_CELL } from './elementStore';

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

  /** Shows the current elements on the cells in view, and hides all others. */
  update(cellsInView: Rect, time: number): void {
    this.hideOldPictures(cellsInView, time);
    const { x, y, width, height } = cellsInView;
    for (let column = x; column < x + width; column++)
      for (let row = y; row < y + height; row++) {
        const element = ResouMapData.getMapResDataToXY(column, row);
        const kind = visibleKind(element, time);
        if (element && kind) this.show(column, row, element, kind);
      }
  }

  /** Hides the pictures of elements that are out of view or no longer exist. */
  private hideOldPictures(cellsInView: Rect, time: number): void {
    for (const [key, { kind, node }] of this.MapNodeTable) {
      const cell = cellOfKey(key);
      // The cell may have an element of another kind now, which needs another picture.
      const isCurrent = visibleKind(ResouMapData.getMapResDataToXY(cell.x, cell.y), time) === kind;
      if (isCurrent && isInRect(cell, cellsInView)) continue;
      node.hide();
      this.MapHideNodeTable[kind].push(node);
      this.MapNodeTable.delete(key);
    }
  }

  /** Shows an element on its cell, or updates its picture. Reuses a hidden picture of the same kind if there is one. */
  private show(x: number, y: number, element: ManResClass, kind: number): void {
    const key = cellKey(x, y);
    let shown = this.MapNodeTable.get(key);
    if (!shown) {
      const node = this.MapHideNodeTable[kind].pop() ?? this.layers[kind].addChild(CREATE_NODE[kind]());
      this.MapNodeTable.set(key, (shown = { kind, node }));
      // Elements that are lower on the screen cover those above them.
      node.node.zIndex = y;
      // A reused picture may still be highlighted.
      if (node instanceof RMap_MonsterObj) node.setShowSelected(key === this.selectedCell);
    }
    shown.node.setState(x, y, element);
  }

  /** Updates the parts of the pictures that depend on the time, such as countdowns. */
  tick(time: number): void {
    for (const { node } of this.MapNodeTable.values()) node.posUpData(time);
  }

  /** The centres of all cells with a picture, in map pixels. */
  get centres(): Point[] {
    return [...this.MapNodeTable.keys()].map((key) => {
      const { x, y } = cellOfKey(key);
      return cellCentre(x, y);
    });
  }

  at = (x: number, y: number): RMap_ObjBasis | null => this.MapNodeTable.get(cellKey(x, y))?.node ?? null;

  /** Highlights only the monster on the selected cell. Returns whether there is one. `cell`: null if none is selected. */
  selectMonster(cell: Point | null): boolean {
    let hasMonster = false;
    this.selectedCell = cell ? cellKey(cell.x, cell.y) : NO_CELL;
    for (const [key, { node }] of this.MapNodeTable) {
      if (!(node instanceof RMap_MonsterObj)) continue;
      const isSelected = key === this.selectedCell;
      node.setShowSelected(isSelected);
      hasMonster ||= isSelected;
    }
    return hasMonster;
  }
}

/**
 * Kind of an element, or `NOTHING` if the cell shows none. Defeated monsters are hidden until they return. A start area
 * is drawn once, on its middle cell.
 */
function visibleKind(element: ManResClass | null, time: number): number {
  if (!element) return NOTHING;
  const isOuterCellOfArea = element.type === AREA && element.showId !== MIDDLE_CELL;
  if (isOuterCellOfArea) return NOTHING;
  const kind = ResTypeJudgment(element.type);
  return kind === MONSTER && element.isAway(time) ? NOTHING : kind;
}
