import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CellMarks } from './CellMarks';
import { cellKey, type Rect } from './grid';
import { ResouMapData } from './ResouMapData';

/**
 * Marks the cells in which marches in ambush attack enemies: yellow for the player's marches, blue for marches of his
 * legion. Yellow marks cover blue ones.
 */
export class RMap_AmbushAreaLayer extends ComponentBasis {
  /** Blocked cells, which get no mark. */
  NoMoveNode: ReadonlySet<number> | null = null;
  private readonly legionMarks = this.addChild(new CellMarks());
  private readonly ownMarks = this.addChild(new CellMarks());
  private cells: Rect | null = null;

  constructor() {
    super();
    this.touchable = false;
    GameEventManager.on(GameEventType.RMAP_AMBUSHAREA_UPDATA, this, this.setShowRect);
  }

  /** Marks the ambushed cells in a rectangle. Without `cells`, updates the marks in the last rectangle. */
  setShowRect(cells = this.cells): void {
    this.cells = cells;
    if (!cells) return;
    this.ownMarks.show(this.marks(cells, ResouMapData.MyAmbushArea, 'img_yellow'));
    this.legionMarks.show(this.marks(cells, ResouMapData.MyLegionAmbushArea, 'img_blue'));
  }

  /** The picture `look` for each cell in a rectangle that is ambushed and not blocked. */
  private marks({ x, y, width, height }: Rect, ambushed: ReadonlySet<number>, look: string): Map<number, string> {
    const marks = new Map<number, string>();
    if (!ambushed.size) return marks;
    for (let column = x; column < x + width; column++)
      for (let row = y; row < y + height; row++) {
        const key = cellKey(column, row);
        const isBlocked = this.NoMoveNode?.has(key);
        if (ambushed.has(key) && !isBlocked) marks.set(key, look);
      }
    return marks;
  }
}
