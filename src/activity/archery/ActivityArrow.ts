import { Bow, MS_TO_SPRING_BACK } from './Bow';
import { settingPairs, getScore, type Spot, sweep } from './archeryRules';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ActivityArrowLogic as Archery } from '../ActivityArrowLogic';
import { ActivityLogic } from '../ActivityLogic';
import { getDataByDefineID } from '../heldActivities';
import { drawDayBox } from '../offerCard';
import { isStart } from '../runningActivities';

const ARROWS_LEFT_TEXT = 105633;
const POINTS_TEXT = 1127007;
const BOXES = [1, 2, 3, 4] as const;
const MS_PER_SECOND = 1000;
/** Aiming times are counted in tenths of a second. */
const MS_PER_TENTH = 100;

/** Pages of the controller `c_wind`. */
enum Wind {
  CALM,
  TO_THE_RIGHT,
  TO_THE_LEFT,
}

/**
 * The archery range. For each shot, the server sends the wind, and the distance and movement of the target.
 *
 * `refreshUi` prepares a shot. `shootDown` begins it when the player presses the bow, which he then aims (`Bow`). When
 * he lets the bow go, `shootUp` sends the result, and `showHit` shows the arrow in the target. A moment after the
 * reply, `refreshUi` prepares the next shot.
 */
export class ActivityArrow extends QF_Dialog<'Arrow/Arrow'> {
  private readonly range: UiOf<'Arrow/Arrow.com_range'>;
  private readonly bow: Bow;
  /** Resting place of the target. */
  private readonly tarCirclePos: Spot;
  /** Time since which the target moves. */
  private openedAt = 0;

  constructor() {
    super('Arrow/Arrow');
    const range = this.view.getChild('com_range');
    const target = range.getChild('com_circle');
    this.range = range;
    this.tarCirclePos = { x: target.x, y: target.y };
    this.bow = new Bow(range, (aimingTime) => this.shootUp(aimingTime));
    range.getChild('com_touch').on('down', this, this.shootDown);
    range
      .getChild('com_side')
      .getChild('btn_paiming')
      .onClick(this, () => openPanel(PanelManageIdx.ARROW_RANK));
  }

  /** Opens the range only while the event is running. Requests wind, distance and movement for the next shot. */
  override onDisplay(): boolean {
    super.onDisplay();
    const activity = getDataByDefineID(Archery.ARROW_ID);
    if (!activity) return false;
    Archery.shootData.activityId = activity.activityId;
    this.openedAt = timer.now;
    // Hides the event's red dot for today.
    ActivityLogic.inst.openActionWnd(activity.activityId);
    Archery.sendGetArrowScene();
    GameEventManager.on(GameEventType.ARROW_UPDATE, this, this.refreshUi);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.closeAtEnd);
    // If the request for a shot fails, the player must be able to shoot again.
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code: number) => {
      if (code === Proto.API.ProtoActivity_ActivityArrowCourseReq) this.refreshUi();
    });
    timer.frameLoop(1, this, this.moveTarget);
    this.refreshUi();
    return true;
  }

  /** Prepares the next shot: resets the bow, and shows the new conditions, the arrows left and the points. */
  private refreshUi(): void {
    Archery.isPlaying = false;
    const { range } = this;
    const { freshTime: arrowsLeft, score } = Archery.shootData;
    this.resetBow();
    range.getChild('com_circle').getChild('img_hit').visible = false;
    this.showAim(true);
    range.getChild('text_tips').visible = arrowsLeft > 0;

    const { windType, disType: distance } = Archery.shootData;
    const [drift, strength] = settingPairs(Setting.WINDS)[windType];
    const wind = range.getChild('com_wind');
    wind.getChild('text_num').text = String(strength);
    wind.setPage('c_wind', windPage(drift));
    // The target is drawn smaller the farther away it is.
    const [scale, y] = settingPairs(Setting.ARCHERY_DISTANCES)[distance];
    const target = range.getChild('com_circle');
    target.setScale(scale, scale);
    target.y = y;

    range.getChild('com_side').getChild('text_mark').text = String(score);
    range.getChild('text_leftTime').text = TemplateReader.getLanguageById2(ARROWS_LEFT_TEXT, arrowsLeft);
    this.drawBoxes();
  }

  /** Draws the boxes with rewards for reaching a number of points. */
  private drawBoxes(): void {
    for (const number of BOXES) {
      const box = Archery.rewards[number - 1];
      if (!box) continue;
      drawDayBox(
        this.range.getChild('com_side').getChild(`com_box${number}`),
        {
          title: TemplateReader.getLanguageById2(POINTS_TEXT, box.target),
          rewards: box.reward,
          status: Archery.getAwardStateByData(box),
        },
        () => Archery.sengGetAwardById(box.id),
      );
    }
  }

  /** Called when the player presses the bow. */
  private shootDown(finger: PointerInfo): void {
    if (Archery.isPlaying) return;
    const { activityId, freshTime: arrowsLeft } = Archery.shootData;
    if (!isStart(activityId)) return prompt(Text.EVENT_CLOSED);
    if (arrowsLeft <= 0) return prompt(Text.NO_ARROWS_LEFT);
    Archery.isPlaying = true;
    this.range.getChild('text_tips').visible = false;
    this.bow.draw(finger);
  }

  /** Called in each frame: moves the target from side to side until the shot, and the arrow while the player aims. */
  private moveTarget(): void {
    const target = this.range.getChild('com_circle');
    // `img_hit` is visible from `showHit` until `refreshUi` prepares the next shot.
    const isShot = this.bow.isReleased || target.getChild('img_hit').visible;
    if (!isShot) {
      const [secondsEachWay] = settingPairs(Setting.ARCHERY_MOVEMENTS)[Archery.shootData.moveType];
      const [[left], [right]] = settingPairs(Setting.ARCHERY_SWEEP);
      const seconds = (timer.now - this.openedAt) / MS_PER_SECOND;
      target.x = this.tarCirclePos.x + sweep(seconds, secondsEachWay, [left, right]);
    }
    this.bow.shootDownAni();
  }

  /** Called when the player lets the bow go. Sends the result; the hit appears when the bow has sprung back. */
  private shootUp(aimingTime: number): void {
    const shot = Archery.shootData;
    const { x, y } = this.hitPosition();
    // The result window marks the same place.
    shot.offX = x;
    shot.offY = y;
    timer.once(MS_TO_SPRING_BACK, this, this.showHit, [{ x, y }]);

    const ringRadii = settingPairs(Setting.ARCHERY_RINGS).map(([radius]) => radius);
    const result = getScore(Math.hypot(x, y), numberSetting(Setting.ARCHERY_RADIUS), ringRadii);
    const useTime = MS_PER_TENTH * Math.floor(aimingTime / MS_PER_TENTH);
    Archery.sendActivityArrowCourseReq({ ...shot, result, useTime });
  }

  /**
   * Where an arrow that is shot now hits the target: its distance from the center, in pixels of the unscaled target.
   * The wind blows the arrow to the side.
   */
  private hitPosition(): Spot {
    const target = this.range.getChild('com_circle');
    const aimingMark = this.range.getChild('img_heart');
    const [drift] = settingPairs(Setting.WINDS)[Archery.shootData.windType];
    return {
      x: (aimingMark.x - target.x) / target.scaleX + drift,
      y: (aimingMark.y - target.y) / target.scaleX,
    };
  }

  /** Shows where the arrow has hit the target. */
  private showHit({ x, y }: Spot): void {
    this.resetBow();
    this.showAim(false);
    const hit = this.range.getChild('com_circle').getChild('img_hit');
    hit.visible = true;
    hit.setXY(x - hit.width / 2, y - hit.height / 2);
  }

  /** Arrow and aiming mark are hidden after a shot, because they would cover the hit. */
  private showAim(isShown: boolean): void {
    for (const name of ['img_arrow', 'img_heart'] as const) this.range.getChild(name).visible = isShown;
  }

  /** Ends the shot, and returns the bow to its place. */
  private resetBow(): void {
    timer.clear(this, this.showHit);
    this.bow.reset();
  }

  private closeAtEnd(): void {
    if (ActivityLogic.inst.areKnown && !getDataByDefineID(Archery.ARROW_ID)) this.closeWithPopups();
  }

  override onHide(): void {
    super.onHide();
    this.resetBow();
  }
}

/** `drift`: pixels by which the wind blows an arrow to the right; negative to the left. */
function windPage(drift: number): Wind {
  if (drift === 0) return Wind.CALM;
  return drift > 0 ? Wind.TO_THE_RIGHT : Wind.TO_THE_LEFT;
}
