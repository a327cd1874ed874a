import { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { cellCentre, cellOfKey } from './grid';

interface Mark {
  /** Name of the component in the UI package "Resource". */
  look: string;
  view: UiObject;
}

/**
 * Marks on the cells of a map. Each mark is a picture or a label. Marks that leave the view are reused for other cells.
 */
export class CellMarks extends UiComponent {
  private readonly marks = new Map<number, Mark>();
  private readonly hiddenMarks = new Map<string, UiObject[]>();

  constructor() {
    super();
    this.touchable = false;
  }

  /**
   * Shows a mark on each cell in `looks` and removes all other marks. `looks` maps a `cellKey` to the name of a
   * component in the UI package "Resource".
   */
  show(looks: ReadonlyMap<number, string>): void {
    for (const [key, mark] of this.marks) if (looks.get(key) !== mark.look) this.removeMark(key, mark);
    for (const [key, look] of looks) if (!this.marks.has(key)) this.addMark(key, look);
  }

  at(key: number): UiObject | undefined {
    return this.marks.get(key)?.view;
  }

  /** Shows a mark on a cell. `look` names its component. Reuses a hidden mark with this look if there is one. */
  private addMark(key: number, look: string): void {
    const view = this.hiddenMarks.get(look)?.pop() ?? UiPackage.create('Resource', look);
    if (!view) return;
    const { x, y } = cellOfKey(key);
    const centre = cellCentre(x, y);
    view.setPivot(0.5, 0.5, true);
    view.setXY(centre.x, centre.y);
    view.visible = true;
    if (view.parent !== this) this.addChild(view);
    this.marks.set(key, { look, view });
  }

  private removeMark(key: number, { look, view }: Mark): void {
    view.visible = false;
    this.hiddenMarks.set(look, [...(this.hiddenMarks.get(look) ?? []), view]);
    this.marks.delete(key);
  }
}
