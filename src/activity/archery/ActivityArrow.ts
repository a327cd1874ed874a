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
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ActivityArrowLogic as Archery } from '../ActivityArrowLogic';
import { ActivityLogic } from '../ActivityLogic';
import { getDataByDefineID } from '../heldActivities';
import { drawDayBox } from '../offerCard';
import { isStart } from '../runningActivities';
import { pairs, getScore, type Spot, sweep, Tremor } from './archeryRules';

const ARROWS_LEFT_TEXT = 105633;
const POINTS_TEXT = 1127007;
const BOXES = [1, 2, 3, 4] as const;
const MS_PER_SECOND = 1000;
/** Opacity of the bow while the player aims, so that the target behind it can be seen. */
const AIMING_ALPHA = 0.25;
/** Share of its size that the aiming mark loses while the bow is drawn. */
const MARK_SHRINKAGE = 0.3;
const MS_TO_SPRING_BACK = 100;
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
 * `shootDown` begins a shot when the player presses the bow. `aim` moves the bow with his finger, and `shootDownAni`
 * draws it in each frame. `shootUp` sends the result when he lets go, and `showHit` shows the arrow in the target. A
 * moment after the reply, `refreshUi` prepares the next shot.
 */
export class ActivityArrow extends QF_Dialog<'Arrow/Arrow'> {
  private readonly range: UiOf<'Arrow/Arrow.com_range'>;
  /** Resting places of the bow handle, the target and the arrow. */
  private readonly circleCenterPos: Spot;
  private readonly tarCirclePos: Spot;
  private readonly shootPos: Spot;
  /** Trembling of the aim. Null while the player is not aiming. */
  private tremor: Tremor | null = null;
  /** Time of the last tremble, or 0. */
  private lastTremble = 0;
  /** Time at which the bow was drawn, and where the finger touched it. */
  private drawnAt = 0;
  private grip: Spot = { x: 0, y: 0 };
  /** Time at which the player let the bow go, until the arrow hits the target; otherwise 0. */
  private releasedAt = 0;
  private openedAt = 0;

  constructor() {
    super('Arrow/Arrow');
    this.range = this.view.getChild('com_range');
    const { range } = this;
    const handle = range.getChild('com_touch');
    const arrow = range.getChild('img_arrow');
    const target = range.getChild('com_circle');
    this.circleCenterPos = { x: handle.x, y: handle.y };
    this.shootPos = { x: arrow.x, y: arrow.y };
    this.tarCirclePos = { x: target.x, y: target.y };
    handle.on('down', this, this.shootDown);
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

  /** Called when the player presses the bow. He draws it, and aims by moving his finger. */
  private shootDown(info: PointerInfo): void {
    if (Archery.isPlaying) return;
    const { activityId, freshTime: arrowsLeft } = Archery.shootData;
    if (!isStart(activityId)) return prompt(Text.EVENT_CLOSED);
    if (arrowsLeft <= 0) return prompt(Text.NO_ARROWS_LEFT);
    Archery.isPlaying = true;
    this.drawnAt = timer.now;

    // The bow keeps this distance from the finger, so that it does not jump when the finger moves.
    const { x, y } = this.range.stageToLocal(info.stageX, info.stageY);
    this.grip = { x: x - this.circleCenterPos.x, y: y - this.circleCenterPos.y };
    this.tremor = new Tremor(numberSetting(Setting.ARCHERY_TREMOR), numberSetting(Setting.ARCHERY_TREMOR_STEP));
    this.range.getChild('text_tips').visible = false;
    this.range.getChild('com_touch').alpha = AIMING_ALPHA;

    stage.on('move', this, this.aim);
    stage.on('up', this, this.shootUp);
  }

  /** Moves the bow with the finger, inside the area that the setting `ARCHERY_ROOM` allows. */
  private aim(info: PointerInfo): void {
    const { x, y } = this.range.stageToLocal(info.stageX, info.stageY);
    const [[left], [top], [right], [bottom]] = settingPairs(Setting.ARCHERY_ROOM);
    const handle = this.range.getChild('com_touch');
    handle.x = clamp(x - this.grip.x, this.circleCenterPos.x - left, this.circleCenterPos.x + right);
    handle.y = clamp(y - this.grip.y, this.circleCenterPos.y - top, this.circleCenterPos.y + bottom);
  }

  /** Called in each frame: moves the target from side to side until the shot, and the arrow while the player aims. */
  private moveTarget(): void {
    const target = this.range.getChild('com_circle');
    const isShot = this.releasedAt || target.getChild('img_hit').visible;
    if (!isShot) {
      const [secondsEachWay] = settingPairs(Setting.ARCHERY_MOVEMENTS)[Archery.shootData.moveType];
      const [[left], [right]] = settingPairs(Setting.ARCHERY_SWEEP);
      const seconds = (timer.now - this.openedAt) / MS_PER_SECOND;
      target.x = this.tarCirclePos.x + sweep(seconds, secondsEachWay, [left, right]);
    }
    this.shootDownAni();
  }

  /** Pulls the arrow back while the player aims. When the bow is fully drawn, the aim trembles. */
  private shootDownAni(): void {
    const { range, tremor } = this;
    const handle = range.getChild('com_touch');
    const aimingMark = range.getChild('img_heart');
    const { drawnShare } = this;
    const isFullyDrawn = drawnShare === 1;
    if (tremor && isFullyDrawn) this.bowShake(tremor);

    const [[pullX, pullY]] = settingPairs(Setting.ARCHERY_PULL);
    range.getChild('img_arrow').setXY(this.shootPos.x + drawnShare * pullX, this.shootPos.y + drawnShare * pullY);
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

  /**
   * Whether the aiming mark, at this distance from the bow handle, is still inside the area that the setting
   * `ARCHERY_ROOM` allows.
   */
  private readonly isInRoom = (offset: Spot): boolean => {
    const handle = this.range.getChild('com_touch');
    const [[left], [top], [right], [bottom]] = settingPairs(Setting.ARCHERY_ROOM);
    const x = handle.x + offset.x - this.circleCenterPos.x;
    const y = handle.y + offset.y - this.circleCenterPos.y;
    const halfWidth = handle.width / 2;
    const halfHeight = handle.height / 2;
    return x >= -left - halfWidth && x <= right + halfWidth && y >= -top - halfHeight && y <= bottom + halfHeight;
  };

  /** Called when the player lets the bow go. Sends the result; the hit appears when the bow has sprung back. */
  private shootUp(): void {
    const shot = Archery.shootData;
    const { x, y } = this.hitPosition();
    shot.offX = x;
    shot.offY = y;

    const ringRadii = settingPairs(Setting.ARCHERY_RINGS).map(([radius]) => radius);
    const result = getScore(Math.hypot(x, y), numberSetting(Setting.ARCHERY_RADIUS), ringRadii);
    const useTime = MS_PER_TENTH * Math.floor((timer.now - this.drawnAt) / MS_PER_TENTH);
    stage.off('move', this, this.aim);
    stage.off('up', this, this.shootUp);
    this.releasedAt = timer.now;
    timer.once(MS_TO_SPRING_BACK, this, this.showHit, [{ x, y }]);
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

  /** Returns the bow to its place, and stops the aiming. */
  private resetBow(): void {
    stage.off('move', this, this.aim);
    stage.off('up', this, this.shootUp);
    timer.clear(this, this.showHit);
    this.releasedAt = 0;
    this.tremor = null;
    this.lastTremble = 0;
    const handle = this.range.getChild('com_touch');
    handle.setXY(this.circleCenterPos.x, this.circleCenterPos.y);
    handle.alpha = 1;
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

const settingPairs = (setting: (typeof Setting)[keyof typeof Setting]) => pairs(TemplateReader.getGameConfig(setting));
