import { SysGameConfig } from '../core/SysGameConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { GUIDE_WEAK_TYPE } from '../tasks/tutorial/GUIDE_WEAK_TYPE';
import { GuideWeak } from '../tasks/tutorial/GuideWeak';

/** Highest building level at which the speed-up button of a running upgrade has a hint. */
const HINT_TO_LEVEL = 3;
const SIZE = 0.8;

/** Hint for new players: a circle around the button that speeds up the construction of a building. */
export class SpeedUpHint {
  private m_mcWeak: UiObject | null = null;

  constructor(
    private readonly bar: UiOf<'Home/Build.comUplevelBar'>,
    private readonly landID: number,
  ) {}

  /** Shows the circle while one of the first levels of the building is under construction. */
  updateGuideWeak(level: number, isUnderConstruction: boolean): void {
    const needsHint = level <= HINT_TO_LEVEL && isUnderConstruction && !SysGameConfig.GUIDE_ONGOING;
    if (needsHint) {
      // Also marks the queue of this building, until `forget`.
      GuideWeak.inst.addWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, this.landID);
      this.m_mcWeak ??= this.createHint();
    } else {
      this.forget();
      this.m_mcWeak?.dispose();
      this.m_mcWeak = null;
    }
  }

  /** Adds an animated circle around the button that speeds up the construction. */
  private createHint(): UiObject | null {
    const circle = UiPackage.create('UIAni', 'ani_cicle');
    if (!circle) return null;
    circle.touchable = false;
    circle.setPivot(0.5, 0.5, true);
    circle.setScale(SIZE, SIZE);
    const { x, y, width, height } = this.bar.getChild('btn_upLevelCD');
    circle.setXY(x + width / 2, y + height / 2);
    return this.bar.addChildAt(circle, 0);
  }

  /** Removes the hint from the list that also marks the queue of this building. */
  forget(): void {
    GuideWeak.inst.removeWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, this.landID);
  }
}
