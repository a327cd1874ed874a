import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CellMarks } from './CellMarks';
import { cellKey, type Rect } from './grid';
import { ResouMapData } from './ResouMapData';

/** The cells that hidden marches watch: those of the player yellow, those of his legion blue below them. */
export class RMap_AmbushAreaLayer extends ComponentBasis {
  /** Cells that get no mark. */
  NoMoveNode: ReadonlySet<number> | null = null;
  private readonly legion = this.addChild(new CellMarks());
  private readonly own = this.addChild(new CellMarks());
  private cells: Rect | null = null;

  constructor() {
    super();
    this.touchable = false;
    GameEventManager.on(GameEventType.RMAP_AMBUSHAREA_UPDATA, this, this.setShowRect);
  }

  setShowRect(cells = this.cells): void {
    this.cells = cells;
    if (!cells) return;
    this.own.show(this.marks(cells, ResouMapData.MyAmbushArea, 'img_yellow'));
    this.legion.show(this.marks(cells, ResouMapData.MyLegionAmbushArea, 'img_blue'));
  }

  private marks({ x, y, width, height }: Rect, area: ReadonlySet<number>, look: string): Map<number, string> {
    const marks = new Map<number, string>();
    if (!area.size) return marks;
    for (let column = x; column < x + width; column++)
      for (let row = y; row < y + height; row++) {
        const key = cellKey(column, row);
        if (area.has(key) && !this.NoMoveNode?.has(key)) marks.set(key, look);
      }
    return marks;
  }
}
