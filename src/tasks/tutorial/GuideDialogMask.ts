import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { GuideDialogMaskData } from './GuideDialogMaskData';
import { MaskHole } from './MaskHole';
import { FIRST_SKIPPABLE_STEP } from './starts';
import { FIELD } from './targets';

/** Number of taps on the hidden button `btn_jumpG` that skip the lesson. */
const TAPS_TO_SKIP = 10;

/**
 * Dims the whole screen except one target. Only this target can be tapped.
 *
 * `GuideRunManage` opens the mask for each step that asks for a tap, and then calls `action` ten times a second,
 * because the target may move. `MaskHole` shows the target. A tap closes the mask, and `fakeMouseClick` passes it on to
 * the target.
 */
export class GuideDialogMask extends QF_Window<'Guide/GuideMask'> {
  static inst: GuideDialogMask | null = null;

  private record!: GuideDialogMaskData;
  /** The target. */
  private m_comCom: UiObject | null = null;
  /** Taps on the hidden button that skips the lesson. */
  private m_nJumpGCount = 0;
  /** Receives the taps on the hole and passes them on to the target. */
  private readonly touchArea = UiPackage.createComponent('Common/btn_label')!;
  private readonly hole = new MaskHole(this.view, this.touchArea);

  constructor() {
    super('Guide/GuideMask', { mode: 'full', maskAlpha: 0 });
    this.removeMask();
    GuideDialogMask.inst = this;
    const { view, touchArea } = this;
    touchArea.name = 'fakeLabel';
    // The dark areas catch taps, so that they don't reach the game below.
    view.onClick(this, () => {});
    view.addChildAt(touchArea, 0);
    for (const type of ['down', 'up'] as const)
      touchArea.on(type, this, (finger: PointerInfo) => this.m_comCom?.dispatch(type, finger));
    // The next step may highlight the same spot: `onSwitch` ignores the second press of a double tap.
    touchArea.onSwitch(this, this.fakeMouseClick);
    view.getChild('btn_jump').onClick(this, () => GameEventManager.event(GameEventType.GUIDE_STEP_JUMP));
    view.getChild('btn_jumpG').onClick(this, this.onClickJumpG);
  }

  /** Opens the mask for the target of a step. */
  override onDisplay(record: GuideDialogMaskData): boolean {
    super.onDisplay(record);
    timer.clearAll(this);
    this.record = record;
    // Taps on a hidden button, which also skips the lesson.
    this.m_nJumpGCount = 0;
    this.hole.reset();
    this.view.getChild('img_markBg').alpha = record.maskAlpha / 100;

    // After a while, a button to skip the lesson appears, except in the first steps of the tutorial.
    const skipButton = this.view.getChild('btn_jump');
    skipButton.visible = false;
    if (record.step >= FIRST_SKIPPABLE_STEP)
      timer.once(SysGameConfig.GUIDE_GUIDEMASK_TIME, this, () => void (skipButton.visible = true));

    // Features send this event to close the mask when the player has used them.
    GameEventManager.on(GameEventType.GUIDE_PLAYANIMATION, this, this.onClickAlpha);
    this.m_comCom = record.com;
    return true;
  }

  /**
   * The window is scaled when it is added to the stage. The position of the target can be calculated only after that.
   */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.action();
  }

  /** Shows the target, also after it has moved. */
  action(target: UiObject | null = this.m_comCom): void {
    this.m_comCom = target;
    if (!target) return;
    const [sideOfArrow] = this.record.arrow.split(':');
    this.hole.moveTo(target, sideOfArrow);
  }

  /** Closes the window without ending the step. */
  onClickAlpha(): void {
    this.closeInterface();
  }

  /** The player has tapped the target: closes the mask and passes the tap on. */
  private fakeMouseClick(event: PointerInfo): void {
    event.stop();
    const { m_comCom: target, record } = this;
    if (!target) return;
    this.onClickAlpha();
    markTarget(target, record.action);
    console.debug(`tutorial: ${record.step} ${record.param}`);
    record.tapped?.();
    target.dispatch('click', event);
    const isOnFieldMap = target.name === FIELD;
    if (isOnFieldMap) tapField(target as FieldTarget);
    // Usually, the panel that the tap opens ends the step.
    const changesScene = target.name === 'ChangeScene';
    const opensNoPanel = isOnFieldMap || changesScene;
    if (opensNoPanel) guideDone();
  }

  /** Skips the lesson after many taps on a hidden button, also where `btn_jump` is not shown. */
  private onClickJumpG(): void {
    if (++this.m_nJumpGCount >= TAPS_TO_SKIP) GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  }
}

/** Marks some targets, so that the window to which they belong knows that the tutorial has tapped them. */
function markTarget(target: UiObject, action: string): void {
  // The window `HeroTrainUpgrade` then closes even during its opening animation.
  if (target.name === 'lod_point2') Object.assign(target, { TrainClose: true });
  // A group for automatic dispatch. `ForceAutoSend` needs no mark: during the tutorial, it keeps every chosen group.
  if (action === 'Guide_ForceAuto') Object.assign(target, { isGuide: true });
}

/** An object on the field map, with the cell in which it stands. */
type FieldTarget = UiObject & { _Pos: { x: number; y: number } };

/** Passes the tap to the map, which handles the taps on all its objects. */
function tapField({ _Pos: cell }: FieldTarget): void {
  const map = ManageBasis.classes.TiledResouMap.inst;
  if (!map) return;
  map.MouseIsMove = false;
  map.MapOnClick(cell);
}
