import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiObject } from '../../engine/ui/UiObject';
import { TargetDrag } from '../TargetDrag';

/** Drags a team out of its list, to the left, onto the map. */
export class TeamOut extends TargetDrag {
  constructor(private readonly keepListStill: () => void) {
    super();
  }

  /** Watches a finger on the row of a team. `begin` returns whether the team can be dragged. */
  watch(info: PointerInfo, area: UiObject, begin: () => boolean): void {
    if (info.touches.length > 1) return;
    this.deleteTeamDrag();
    stage.on('move', this, ({ stageX, stageY }: PointerInfo) => {
      if (this.isUnderWay || area.stageToLocal(stageX, stageY).x > 0) return;
      this.keepListStill();
      if (begin()) this.start();
      else this.deleteTeamDrag();
    });
    stage.on('up', this, this.mousUp);
  }
}
