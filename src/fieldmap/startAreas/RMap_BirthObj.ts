import { ResConfig } from '../../core/ResConfig';
import { UiPackage } from '../../engine/ui/UiPackage';
import { sideOfArea } from '../plots/areaSide';
import { RMap_ObjBasis } from '../RMap_ObjBasis';
import { ResTeamUIType } from '../RMap_ResTeamUILayer';
import { castleIn } from '../warFlags';

/** Picture of the castle in a start area. In the king war, its roofs have the colour of the side that holds it. */
export class RMap_BirthObj extends RMap_ObjBasis {
  protected readonly kind = ResTeamUIType.Birth;
  private readonly view = UiPackage.createComponent('Resource/BirthObj')!;

  constructor() {
    super();
    this.view.setPivot(0.5, 0.5, true);
    this.addChild(this.view);
  }

  protected fill(): void {
    const { color } = sideOfArea(this.resState);
    this.view.getChild('icon').url = ResConfig.getResouResTe(castleIn(color, this.resState.ResTM?.pic ?? ''));
  }

  posUpData(): void {}
}
