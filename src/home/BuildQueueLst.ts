import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { RechargeTab } from '../core/RechargeTab';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import { hasSecondQueue } from './secondQueue';
import { buildingWork, type Work } from './works';
import { BuildingId } from './BuildingId';

const BOTH_OPEN_TEXT = 702213;
const SECOND_NEEDS_CARD_TEXT = 702164;
const WORKING_ON_TEXT = 702002;
const IDLE_TEXT = 702162;
const NOT_OPEN_TEXT = 108364;
/** Pages of the controller "c_state" in the row of a queue. */
enum State {
  BUSY,
  IDLE,
  LOCKED,
}

/**
 * Window with both building queues. The button of a queue speeds up its construction, uses the idle queue, or opens the
 * locked queue.
 */
export class BuildQueueLst extends QF_Window<'Home/BuildList'> {
  private readonly rows = [this.view.getChild('buildQueue_0'), this.view.getChild('buildQueue_1')];

  constructor() {
    super('Home/BuildList');
    this.rows.forEach((row, queue) => row.getChild('btn_ok').onClick(this, this.onPress, [queue]));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    for (const type of [E.BUILD_QUEUE, E.BUILD_UPDATE, E.REFRESH_BUILD_QUEUE, E.RECHARGE_UPDATA])
      GameEventManager.on(type, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.update);
    this.update();
    return true;
  }

  /** Shows both queues, and says whether the player can use the second one. */
  update(): void {
    const areBothOpen = hasSecondQueue() || SysGameConfig.NOSHOWPAYFLAG;
    this.view.getChild('text_info').text = TemplateReader.getLanguageById(
      areBothOpen ? BOTH_OPEN_TEXT : SECOND_NEEDS_CARD_TEXT,
    );
    this.rows.forEach((_, queue) => this.drawQueue(queue));
  }

  /** Shows what a queue is building and for how long, or that it is idle or locked. */
  private drawQueue(queue: number): void {
    const row = this.rows[queue];
    const work = workOf(queue);
    const state = stateOf(queue);
    row.setPage('c_state', state);
    // The glory privilege (a paid card) shortens constructions.
    const hasSpeedPrivilege = ActivityPrivilegeLogic.isRYTX();
    row.setPage('c_buy', hasSpeedPrivilege);
    row.getChild('timeTxt').text = work ? ComFunConfig.frameTime(work.getNeedTime()) : '';
    const button = row.getChild('btn_ok');
    button.title = TemplateReader.getLanguageById(work ? workButtonText(work) : emptyButtonText(state));
    // The button of a locked queue leads to the month card (a paid subscription). Some platforms allow no purchases.
    const arePurchasesDisabled = SysGameConfig.NOSHOWPAYFLAG;
    button.visible = state !== State.LOCKED || !arePurchasesDisabled;
    row.getChild('text_build').text = work
      ? TemplateReader.getLanguageById2(WORKING_ON_TEXT, work.name)
      : TemplateReader.getLanguageById(emptyText(state));
    if (!work) return;
    row.getChild('img_rest').url = work.icon;
    Object.assign(row.getChild('bar_time'), { max: work.fullTime, value: work.fullTime - work.getNeedTime() });
  }

  /**
   * Called when the player taps the button of a queue: completes or speeds up its construction, or opens a locked
   * queue. For an idle queue, closes the window, so that the player can choose what to build.
   */
  private onPress(queue: number): void {
    const landID = BuildData.instance.getBuildQueue()[queue];
    const work = workOf(queue);
    if (work?.isFree) {
      work.finishFree();
    } else if (work) {
      openPanel(P.BUILD_UPLEVEL_CD_WND, { landID });
      this.closeInterface();
    } else if (stateOf(queue) === State.IDLE) {
      this.closeInterface();
    } else {
      this.openSecondQueue();
    }
  }

  /**
   * Opens the shop of the month card (a paid subscription), which opens the second queue. The academy is needed first.
   */
  private openSecondQueue(): void {
    const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
    if (academy?.isLockBuild) {
      // Moves the city map to the academy, and says what the player needs to unlock it.
      ManageBasis.PanelManage.hideAllNoMainUI();
      GameEventManager.event(E.BUILD_SEE_BUILD, BuildingId.ACADEMY);
      const showsReason = true;
      BuildData.isUnLock(academy.landID, showsReason);
      return;
    }
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.PRIVILEGE)) return;
    ManageBasis.PanelManage.hideAllNoMainUI();
    openPanel(P.RECHARGE_DLG, { tab: RechargeTab.CARDS });
  }
}

function workOf(queue: number): Work | null {
  const landID = BuildData.instance.getBuildQueue()[queue];
  return landID === undefined ? null : buildingWork(landID);
}

function stateOf(queue: number): State {
  if (workOf(queue)) return State.BUSY;
  return queue < BuildData.instance.m_totalManorLineNum ? State.IDLE : State.LOCKED;
}

const workButtonText = ({ isFree }: Work): TextId => (isFree ? Text.FREE_NOW : Text.SPEED_UP);
const emptyButtonText = (state: State): TextId => (state === State.IDLE ? Text.BUILD : Text.OPEN_QUEUE);

/** Says why a queue builds nothing. */
function emptyText(state: State): TextId {
  if (state === State.IDLE) return IDLE_TEXT;
  return SysGameConfig.NOSHOWPAYFLAG ? NOT_OPEN_TEXT : Text.QUEUE_NEEDS_CARD;
}
