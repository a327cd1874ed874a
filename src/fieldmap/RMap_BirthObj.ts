/*
 * Draws the castle for a start area, while `RMap_ObjBasis` places it on a cell and handles its
 * label.
 */
import { ResConfig } from '../core/ResConfig';
import { UiPackage } from '../engine/ui/UiPackage';
import { RMap_ObjBasis } from './RMap_ObjBasis';
import { ResTeamUIType } from './RMap_ResTeamUILayer';

/** Picture of the castle in a start area. */
export class RMap_BirthObj extends RMap_ObjBasis {
  protected readonly kind = ResTeamUIType.Birth;
  private readonly view = UiPackage.createComponent('Resource/BirthObj')!;

  constructor() {
    super();
    // Anchored at its middle, the picture is centred on the cell centre that `setState` sets.
    this.view.setPivot(0.5, 0.5, true);
    this.addChild(this.view);
  }

  protected fill(): void {
    this.view.getChild('icon').url = ResConfig.getResouResTe(this.resState.ResTM?.pic ?? '');
  }

  posUpData(): void {}
}
