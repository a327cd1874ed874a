import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { cellCentre, type Point, TILE_HEIGHT } from './grid';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';

/** Milliseconds until the mark shows, and from then until the cell is asked about. */
const BEFORE = 802036;
const HOLD = Setting.PRESS_ON_CELL;

/** The mark under a finger that rests on a cell. Whoever holds on learns what is there. */
export class RMap_PlotLongPress extends ComponentBasis {
  /** A tap that ends the press does nothing else. */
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

  setVisible(show: boolean, x = 0, y = 0): void {
    if (!show) {
      if (this.cell) this.end();
      return;
    }
    if (this.cell) return;
    this.cell = { x, y };
    stage.on('up', this, this.end);
    // From the next frame on: what a slow one took before the press is no time that the finger rested.
    timer.frameOnce(1, this, () => timer.once(numberSetting(BEFORE), this, this.begin));
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  private begin(): void {
    const { x, y } = this.cell!;
    const box = ResouMapData.TiledResInt?.MapType ? null : ResouMapData.isOccupiedBoxByXY(x, y);
    const place = cellCentre(box?.point.x ?? x, box?.point.y ?? y);
    this.setXY(place.x, place.y - (box ? TILE_HEIGHT / 2 : 0));
    this.mark?.setScale(box ? 2 : 1, box ? 2 : 1);
    this.isVis = this.visible = true;
    this.mark?.getChild('ani_select').setPlaySettings(0, -1, 1);
    timer.once(numberSetting(HOLD), this, this.ask);
  }

  private ask(): void {
    const { x, y } = this.cell!;
    this.end();
    // Lifting the finger now is no tap.
    stage.input.cancelClicks();
    if (ResouMapData.TiledResInt) ResouMapLogic.askCell(x, y);
  }

  private end(): void {
    this.cell = null;
    this.visible = false;
    stage.offAllCaller(this);
    timer.clearAll(this);
    if (this.mark) this.mark.getChild('ani_select').playing = false;
    timer.frameOnce(1, this, () => (this.isVis = false));
  }
}
