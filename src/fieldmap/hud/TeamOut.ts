import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiObject } from '../../engine/ui/UiObject';
import { TargetDrag } from '../taps/TargetDrag';

/** Drags a team from the list of teams to the left, onto the map. */
export class TeamOut extends TargetDrag {
  constructor(private readonly stopScrolling: () => void) {
    super();
  }

  /**
   * Called when a finger goes down on the row of a team. The drag starts when the finger leaves the row to the left, if
   * `mayDrag` returns true.
   */
  watch(info: PointerInfo, area: UiObject, mayDrag: () => boolean): void {
    const hasSecondFinger = info.touches.length > 1;
    if (hasSecondFinger) return;
    const stopWatching = () => this.deleteTeamDrag();
    stopWatching();
    stage.on('move', this, ({ stageX, stageY }: PointerInfo) => {
      const hasLeftRow = area.stageToLocal(stageX, stageY).x <= 0;
      if (this.isDragging || !hasLeftRow) return;
      // Outside the list, the finger no longer scrolls it.
      this.stopScrolling();
      if (mayDrag()) this.start();
      else stopWatching();
    });
    const sendTeam = this.mousUp;
    stage.on('up', this, sendTeam);
  }
}
