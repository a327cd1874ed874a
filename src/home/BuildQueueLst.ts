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
import { Text } from '../core/texts';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import { hasSecondQueue } from './secondQueue';
import { buildingWork } from './works';
import { BuildingId } from './BuildingId';

const BOTH_OPEN_TEXT = 702213;
const NEEDS_CARD_TEXT = 702164;
const BUSY = 0;
const IDLE = 1;
const LOCKED = 2;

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

  update(): void {
    const text = (id: Parameters<typeof TemplateReader.getLanguageById>[0]) => TemplateReader.getLanguageById(id);
    this.view.getChild('text_info').text = text(
      hasSecondQueue() || SysGameConfig.NOSHOWPAYFLAG ? BOTH_OPEN_TEXT : NEEDS_CARD_TEXT,
    );
    this.rows.forEach((row, queue) => {
      const land = BuildData.instance.getBuildQueue()[queue];
      const work = land === undefined ? null : buildingWork(land);
      const state = work ? BUSY : queue < BuildData.instance.m_totalManorLineNum ? IDLE : LOCKED;
      row.setPage('c_state', state);
      row.setPage('c_buy', ActivityPrivilegeLogic.isRYTX());
      row.getChild('timeTxt').text = work ? ComFunConfig.frameTime(work.getNeedTime()) : '';
      row.getChild('btn_ok').title = text(
        work ? (work.isFree ? 702093 : Text.SPEED_UP) : state === IDLE ? Text.BUILD : 702263,
      );
      // The button of a locked queue leads to the month card (a paid subscription): hide the button where purchases are
      // disabled.
      row.getChild('btn_ok').visible = state !== LOCKED || !SysGameConfig.NOSHOWPAYFLAG;
      row.getChild('text_build').text = work
        ? TemplateReader.getLanguageById2(702002, work.name)
        : text(state === IDLE ? 702162 : SysGameConfig.NOSHOWPAYFLAG ? 108364 : 108194);
      if (!work) return;
      row.getChild('img_rest').url = work.icon;
      Object.assign(row.getChild('bar_time'), { max: work.fullTime, value: work.fullTime - work.getNeedTime() });
    });
  }

  private onPress(queue: number): void {
    const landID = BuildData.instance.getBuildQueue()[queue];
    const work = landID === undefined ? null : buildingWork(landID);
    if (work?.isFree) {
      work.finishFree();
    } else if (work) {
      openPanel(P.BUILD_UPLEVEL_CD_WND, { landID });
      this.closeInterface();
    } else if (queue < BuildData.instance.m_totalManorLineNum) {
      this.closeInterface();
    } else {
      this.openSecondQueue();
    }
  }

  private openSecondQueue(): void {
    const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
    if (!academy?.isLockBuild && !FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.PRIVILEGE)) return;
    ManageBasis.PanelManage.hideAllNoMainUI();
    if (academy?.isLockBuild) {
      GameEventManager.event(E.BUILD_SEE_BUILD, BuildingId.ACADEMY);
      BuildData.isUnLock(academy.landID, true);
    } else {
      openPanel(P.RECHARGE_DLG, { tab: RechargeTab.CARDS });
    }
  }
}
