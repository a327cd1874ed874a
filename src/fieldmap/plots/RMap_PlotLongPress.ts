import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { cellCentre, type Point, TILE_HEIGHT } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';

/**
 * Ids of settings in milliseconds. `MARK_DELAY_SETTING`: from the press until the mark appears. `HOLD_SETTING`: from
 * then until the details of the cell are requested.
 */
const MARK_DELAY_SETTING = 802036;
const HOLD_SETTING = Setting.PRESS_ON_CELL;

/**
 * The mark under a finger that stays on a cell. When the animation of the mark is complete, the details of the cell are
 * requested.
 */
export class RMap_PlotLongPress extends ComponentBasis {
  /** Whether the mark has appeared during this press. If so, releasing the finger is not a tap. */
  isVis = false;
  private readonly mark = UiPackage.createComponent('Resource/PlotLongPress');
  private cell: Point | null = null;

  constructor() {
    super();
    this.touchable = false;
    this.visible = false;
    if (this.mark) this.addChild(this.mark);
    this.mark?.setPivot(0.5, 0.5, true);
  }

  /** Called when a finger goes down on a cell (`show`), and when it moves or is released. */
  setVisible(show: boolean, x = 0, y = 0): void {
    const isPressed = !!this.cell;
    if (show && !isPressed) this.beginPress({ x, y });
    if (!show && isPressed) this.endPress();
  }

  /** Closes the window of the last cell. The mark appears if the finger stays long enough. */
  private beginPress(cell: Point): void {
    this.cell = cell;
    stage.on('up', this, this.endPress);
    // Starts the timer in the next frame. Otherwise a slow frame before the press would count as part of the press.
    timer.frameOnce(1, this, () => timer.once(numberSetting(MARK_DELAY_SETTING), this, this.showMark));
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  /** Starts the animation under the finger. A ruin covers four cells, so its mark has twice the size. */
  private showMark(): void {
    const { x, y } = this.cell!;
    const isKingWar = !!ResouMapData.TiledResInt?.MapType;
    const ruin = isKingWar ? null : ResouMapData.isOccupiedBoxByXY(x, y);
    const centre = cellCentre(ruin?.point.x ?? x, ruin?.point.y ?? y);
    // The other three cells of a ruin are above its own cell.
    this.setXY(centre.x, centre.y - (ruin ? TILE_HEIGHT / 2 : 0));
    const size = ruin ? 2 : 1;
    this.mark?.setScale(size, size);
    this.isVis = this.visible = true;
    this.mark?.getChild('ani_select').setPlaySettings(0, -1, 1);
    timer.once(numberSetting(HOLD_SETTING), this, this.requestDetails);
  }

  /** The finger has stayed on the cell until the end of the animation. */
  private requestDetails(): void {
    const { x, y } = this.cell!;
    this.endPress();
    // Releasing the finger now must not count as a tap.
    stage.input.cancelClicks();
    if (ResouMapData.TiledResInt) ResouMapLogic.askCell(x, y);
  }

  private endPress(): void {
    this.cell = null;
    this.visible = false;
    stage.offAllCaller(this);
    timer.clearAll(this);
    if (this.mark) this.mark.getChild('ani_select').playing = false;
    // The map still reads `isVis` in this frame, to ignore the tap.
    timer.frameOnce(1, this, () => (this.isVis = false));
  }
}
