import { UiComponent } from '../engine/ui/UiComponent';
import { cellCentre, type Point, type Rect, TILE_HEIGHT, TILE_WIDTH } from './grid';
import type { ManResClass } from './elements/ManResClass';
import { RMap_ResTeamUILayer, type ResTeamUIType } from './RMap_ResTeamUILayer';
import type { Label } from './elements/elementLabels';

/** The picture of an element with its label. The object is reused for other cells. */
export abstract class RMap_ObjBasis extends UiComponent {
  protected abstract readonly kind: ResTeamUIType;
  protected label: Label | null = null;
  protected resState!: ManResClass;
  _Pos: Point = { x: 0, y: 0 };

  constructor() {
    super();
    this.touchable = false;
  }

  get Pos(): Point {
    return this._Pos;
  }

  /** The area that the picture covers, in map pixels. */
  get rect(): Rect {
    return { x: this.x - TILE_WIDTH / 2, y: this.y - TILE_HEIGHT / 2, width: TILE_WIDTH, height: TILE_HEIGHT };
  }

  /** Shows an element on a cell, or updates the picture after the element has changed. */
  setState(x: number, y: number, element: ManResClass): void {
    const isOnOtherCell = x !== this._Pos.x || y !== this._Pos.y;
    // Each cell has its own label, so the label of the previous cell must be hidden.
    if (this.label && isOnOtherCell) this.hide();
    const centre = cellCentre(x, y);
    this._Pos = { x, y };
    this.resState = element;
    this.setXY(centre.x, centre.y);
    this.visible = true;
    this.label = RMap_ResTeamUILayer.inst.ShowResUI(this.kind, x, y, element);
    this.fill();
  }

  hide(): void {
    this.visible = false;
    RMap_ResTeamUILayer.inst.HideResUI(this.kind, this._Pos.x, this._Pos.y);
    this.label = null;
  }

  /** Updates the parts of the picture and label that depend on the time, such as countdowns. */
  abstract posUpData(time: number): void;
  /** Draws the picture of `resState`. */
  protected abstract fill(): void;

  /** Sets a page in all parts of the label. */
  protected setController(name: string, page: number | boolean): void {
    if (this.label) for (const part of Object.values(this.label)) part.setPage(name, page);
  }
}
