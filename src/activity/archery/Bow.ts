import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { clamp } from '../../engine/clamp';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type Spot, Tremor, settingPairs } from './archeryRules';

/** Opacity of the bow while the player aims, so that the target behind it can be seen. */
const AIMING_ALPHA = 0.25;
/** Share of its size that the aiming mark loses while the bow is drawn. */
const MARK_SHRINKAGE = 0.3;
export const MS_TO_SPRING_BACK = 100;

/**
 * The bow at the archery range. The player draws it by a press (`draw`), aims by moving his finger (`aim`), and lets it
 * go (`release`). In each frame, `shootDownAni` pulls the arrow back. When the bow is fully drawn, the aim trembles.
 */
export class Bow {
  /** Resting places of the bow handle and of the arrow. */
  private readonly circleCenterPos: Spot;
  private readonly shootPos: Spot;
  /** Where the finger touched the bow. */
  private grip: Spot = { x: 0, y: 0 };
  /** Trembling of the aim. Null while the player is not aiming. */
  private tremor: Tremor | null = null;
  /** Time of the last tremble, or 0. */
  private lastTremble = 0;
  private drawnAt = 0;
  /** Time at which the player let the bow go, until the arrow hits the target; otherwise 0. */
  private releasedAt = 0;

  /** `onRelease` receives the milliseconds for which the player has aimed. */
  constructor(
    private readonly range: UiOf<'Arrow/Arrow.com_range'>,
    private readonly onRelease: (aimingTime: number) => void,
  ) {
    const handle = range.getChild('com_touch');
    const arrow = range.getChild('img_arrow');
    this.circleCenterPos = { x: handle.x, y: handle.y };
    this.shootPos = { x: arrow.x, y: arrow.y };
  }

  get isReleased(): boolean {
    return this.releasedAt > 0;
  }

  /** The player has touched the bow: from now on the bow follows his finger, until he lets go and the arrow flies. */
  draw(finger: PointerInfo): void {
    this.drawnAt = timer.now;
    // The bow keeps this distance from the finger, so that it does not jump when the finger moves.
    const { x, y } = this.range.stageToLocal(finger.stageX, finger.stageY);
    this.grip = { x: x - this.circleCenterPos.x, y: y - this.circleCenterPos.y };
    this.tremor = new Tremor(numberSetting(Setting.ARCHERY_TREMOR), numberSetting(Setting.ARCHERY_TREMOR_STEP));
    this.range.getChild('com_touch').alpha = AIMING_ALPHA;
    stage.on('move', this, this.aim);
    stage.on('up', this, this.release);
  }

  /** Moves the bow with the finger, inside the area that the setting `ARCHERY_ROOM` allows. */
  private aim(finger: PointerInfo): void {
    const { x, y } = this.range.stageToLocal(finger.stageX, finger.stageY);
    const [[left], [top], [right], [bottom]] = settingPairs(Setting.ARCHERY_ROOM);
    const handle = this.range.getChild('com_touch');
    handle.x = clamp(x - this.grip.x, this.circleCenterPos.x - left, this.circleCenterPos.x + right);
    handle.y = clamp(y - this.grip.y, this.circleCenterPos.y - top, this.circleCenterPos.y + bottom);
  }

  private release(): void {
    this.stopAiming();
    this.releasedAt = timer.now;
    this.onRelease(this.releasedAt - this.drawnAt);
  }

  private stopAiming(): void {
    stage.off('move', this, this.aim);
    stage.off('up', this, this.release);
  }

  /** Draws the arrow and the aiming mark. */
  shootDownAni(): void {
    const { range, tremor, drawnShare } = this;
    const isFullyDrawn = drawnShare === 1;
    if (tremor && isFullyDrawn) this.bowShake(tremor);

    const [[pullX, pullY]] = settingPairs(Setting.ARCHERY_PULL);
    range.getChild('img_arrow').setXY(this.shootPos.x + drawnShare * pullX, this.shootPos.y + drawnShare * pullY);
    const handle = range.getChild('com_touch');
    const aimingMark = range.getChild('img_heart');
    const scale = 1 - MARK_SHRINKAGE * drawnShare;
    aimingMark.setScale(scale, scale);
    const { x: trembleX, y: trembleY } = tremor?.offset ?? { x: 0, y: 0 };
    aimingMark.setXY(handle.x + trembleX, handle.y + trembleY);
  }

  /** How far the bow is drawn, from 0 to 1. When the player lets it go, it springs back. */
  private get drawnShare(): number {
    const { tremor, drawnAt, releasedAt } = this;
    const isAiming = !!tremor;
    if (!isAiming) return 0;
    const drawn = Math.min(((releasedAt || timer.now) - drawnAt) / numberSetting(Setting.ARCHERY_DRAW), 1);
    const sprungBack = releasedAt ? (timer.now - releasedAt) / MS_TO_SPRING_BACK : 0;
    return drawn * Math.max(1 - sprungBack, 0);
  }

  /** Lets the aim tremble, at regular intervals. */
  private bowShake(tremor: Tremor): void {
    const pause = numberSetting(Setting.ARCHERY_TREMOR_TICK);
    for (this.lastTremble ||= timer.now; timer.now - this.lastTremble >= pause; this.lastTremble += pause)
      tremor.tick(this.isInRoom);
  }

  /** Whether the aiming mark, at this distance from the bow handle, is still inside the allowed area. */
  private readonly isInRoom = (offset: Spot): boolean => {
    const handle = this.range.getChild('com_touch');
    const [[left], [top], [right], [bottom]] = settingPairs(Setting.ARCHERY_ROOM);
    const x = handle.x + offset.x - this.circleCenterPos.x;
    const y = handle.y + offset.y - this.circleCenterPos.y;
    const halfWidth = handle.width / 2;
    const halfHeight = handle.height / 2;
    return x >= -left - halfWidth && x <= right + halfWidth && y >= -top - halfHeight && y <= bottom + halfHeight;
  };

  /** Returns the bow to its place, and ends the aiming. */
  reset(): void {
    this.stopAiming();
    this.releasedAt = 0;
    this.tremor = null;
    this.lastTremble = 0;
    const handle = this.range.getChild('com_touch');
    handle.setXY(this.circleCenterPos.x, this.circleCenterPos.y);
    handle.alpha = 1;
  }
}
