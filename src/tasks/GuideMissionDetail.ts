import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { NO_ANSWER } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { canFly, flyRewards } from '../ui/widgets/flyRewards';
import { showRewards } from '../ui/widgets/showRewards';
import { WorldMapData } from '../worldmap/WorldMapData';
import { GuideMissionData } from './GuideMissionData';
import type { GuideMissionDetailParam } from './GuideMissionDetailParam';
import { goalOf, type GuideMission, GuideMissionLogic, type GuideMissionRow, MissionState } from './GuideMissionLogic';
import { hasAward } from './GuideMissionRewards';

const { API } = Proto;
const TITLE_TEXT = 105634;
const CHAPTER_DONE_TEXT = 105758;
const CLAIMED_IN_WINDOW = 1;
const CHAPTER_REWARD = 7;
const SHOW_DELAY_MS = 500;

/** Window with all missions of the current chapter. The last mission opens when the others are claimed. */
export class GuideMissionDetail extends QF_Window<'GuideMission/MainTask'> {
  /** Missions as last drawn. `GuideMissionLogic` has none while it requests them again. */
  private missions: readonly GuideMission[] = [];
  private m_finalInfo: GuideMission | undefined;
  private m_isOpenFinal = false;
  private m_arrReward: string[] = [];
  /**
   * True from the claim of the last mission until the player has closed its rewards. The window stays unchanged during
   * this time.
   */
  private rwdBtnBol = false;
  /** Returns the icon of a reward by its index. The animation of the claimed rewards starts at these icons. */
  private m_curCom_Reward: ((index: number) => UiObject) | null = null;

  constructor() {
    super('GuideMission/MainTask');
    const { view } = this;
    view.getChild('lod').url = 'res/bg/ActivityBg/GuideMission.png';
    view.getChild('lst_task').setVirtual();
    view.getChild('lst_task').setRenderer(this, this.onRenderTask);
    view
      .getChild('lst_reward')
      .setRenderer(this, (index: number, item: UiOf<'GuideMission/MainTask.lst_reward_item'>) =>
        ComSlot.setComSlot(item.getChild('com_slot'), this.m_arrReward[index]),
      );
    view.getChild('btn_close').onClick(this, this.onClickClose);
    view.getChild('btn_recover').onClick(this, this.onClickRecover);
    view.getChild('btn_rewards').onClick(this, this.ShowMissionRewards);
    view
      .getChild('btn_function')
      .onClick(
        this,
        () =>
          this.m_finalInfo &&
          this.onClickGetRewards(
            this.m_finalInfo.defId,
            (index) => view.getChild('lst_reward').getChildAt(index) ?? view.getChild('lst_reward'),
          ),
      );
    view
      .getChild('next_btn')
      .onClick(this, () => this.m_finalInfo && this.onClickTurnTo(GuideMissionLogic.getRow(this.m_finalInfo.defId)));
  }

  override onDisplay(record: GuideMissionDetailParam | null = null): boolean {
    super.onDisplay(record);
    this.rwdBtnBol = false;
    this.view.getChild('gp_content').alpha = 1;
    this.m_MaskCom?.offAll(this);
    this.m_MaskCom?.onClick(this, this.onClickClose);
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionInfoReq, this, this.eventMissionUpdate);
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, this, this.showVisitAin);
    GameEventManager.on(GameEventType.COMMON_BOXANIMATION_OBTAINITEM_ONHIDE, this, this.checkShowBox);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRefused);
    this.log('sd-打开主线任务面板');
    this.eventMissionUpdate();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.rwdBtnBol = false;
    this.log('sd-关闭主线任务面板');
  }

  private log(line: string): void {
    if (SysGameConfig.GUIDE_ONGOING) ManageBasis.PlayerLogic?.sendPlayerLogPanel(line);
  }

  eventMissionUpdate(): void {
    const { view } = this;
    const list = GuideMissionLogic.getMissionArrInfo();
    if (!list.length) {
      view.getChild('lst_task').numItems = 0;
      view.getChild('lst_reward').numItems = 0;
      this.closeInterface();
      return;
    }
    if (this.rwdBtnBol) return;
    this.missions = list;
    const ordinary = list.slice(0, -1);
    let count = ordinary.filter(({ state }) => state === MissionState.CLAIMED).length;
    const items = Math.max(0, list.length - 2);
    view.getChild('lst_task').numItems = items;
    if (items)
      view
        .getChild('lst_task')
        .scrollToView(Math.max(0, ordinary.findIndex(({ state }) => state === MissionState.CLAIMABLE) - 1));
    this.m_isOpenFinal = count >= items;
    this.drawFinal(list.find(({ defId }) => GuideMissionLogic.isFinal(defId)));
    const state = this.m_finalInfo?.state ?? MissionState.OPEN;
    if (state !== MissionState.OPEN) count++;
    const chapter = GuideMissionLogic.getRow(list[0].defId);
    if (chapter)
      view.getChild('text_title').text = TemplateReader.getLanguageById2(
        TITLE_TEXT,
        chapter.describe,
        count,
        list.length - 1,
      );
    view.getChild('btn_rewards').showRedPoint(hasAward());
  }

  private drawFinal(mission: GuideMission | undefined): void {
    const { view } = this;
    this.m_finalInfo = mission;
    const row = mission && GuideMissionLogic.getRow(mission.defId);
    const goal = goalOf(row);
    view.getChild('text_finalTask').text =
      (row?.describe ?? '') +
      (mission && goal > 0 ? ` (${ComFunConfig.frameColorCurrAndNeed(num(mission.reachNum), goal)})` : '');
    this.m_arrReward = splitList(row?.item);
    view.getChild('lst_reward').numItems = this.m_arrReward.length;
    // Page of the UI controller `c_final`: 0 while the last mission is locked, otherwise 1 + the state of the mission.
    const page = mission && this.m_isOpenFinal ? mission.state + 1 : 0;
    view.setPage('c_final', page);
    const button = view.getChild('btn_function');
    const isMarked = page === 1 || page === 2;
    button.setPage('c_ani', isMarked);
    button.getChild('ani_add').visible = isMarked;
    button.alpha = 1;
    const isItem = Number(this.m_arrReward[0]?.split(':')[0]) === ComSlot.ITEM;
    view.getChild('btn_recover').visible =
      isItem && WorldMapData.getMaxCityClearancePid() < SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
    const open = WorldMapData.getCurrLvOpenNum();
    const tips = view.getChild('btn_recover').getChild('com_redTips');
    tips.visible = open > 0;
    tips.text = String(open);
  }

  private onRenderTask(index: number, item: UiOf<'GuideMission/MainTask.lst_task_item'>): void {
    const mission = this.missions[index + 1];
    const row = GuideMissionLogic.getRow(mission.defId);
    const bar = item.getChild('bar_finish');
    bar.max = goalOf(row);
    bar.value = num(mission.reachNum);
    bar.text = `${bar.value}/${bar.max}`;
    item.getChild('text_aimUnit').text = row?.describe ?? '';
    item.getChild('text_rewardNum').text = (row?.item ?? '').split(',')[0].split(':')[2] ?? '';
    ComSlot.setComSlot(item.getChild('com_item'), (row?.item ?? '').split(',')[0], false);
    item.setPage('c_state', mission.state);
    const claim = item.getChild('btn_function');
    const next = item.getChild('next_btn');
    claim.offAll(this);
    claim.onClick(this, () => this.onClickGetRewards(mission.defId, () => item.getChild('com_item') as UiObject));
    next.offAll(this);
    next.onClick(this, this.onClickTurnTo, [row]);
  }

  private onClickTurnTo(row: GuideMissionRow | undefined): void {
    if (!row || row.pl_id === '-1') return;
    const [kind, value] = row.funid.split(':');
    if (kind === 'fun' && !FunctionManage.inst.IsOpenAndPrompt(Number(value))) return;
    if (kind === 'lv' && !FunctionManage.inst.IsOpenByUserLv(Number(value))) return;
    ManageBasis.PanelManage.Jump(GuideMissionData.turnToCheck(row) ? '' : row.pl_id, row.pl_param, this);
  }

  private onClickGetRewards(defId: number, from: (index: number) => UiObject): void {
    this.m_curCom_Reward = from;
    GuideMissionLogic.getRewardsType = CLAIMED_IN_WINDOW;
    const isSent = GuideMissionLogic.sendGetRewards({ defId });
    if (isSent && GuideMissionLogic.isFinal(defId)) this.rwdBtnBol = true;
  }

  /** After `NO_ANSWER` the rewards may still arrive. Any other error means that the claim was refused. */
  private onRefused(code: number, errno: number): void {
    if (code !== API.ProtoMission_MissionGetGuideMissionRewardReq || !this.rwdBtnBol || errno === NO_ANSWER) return;
    this.rwdBtnBol = false;
    this.eventMissionUpdate();
  }

  private showVisitAin(text: string): void {
    const rewards = splitList(text);
    const from = this.m_curCom_Reward;
    this.m_curCom_Reward = null;
    if (this.rwdBtnBol && rewards.length) {
      // The window still shows the last mission, which must not be claimed twice.
      this.m_finalInfo = undefined;
      const chapter = GuideMissionLogic.getRow(GuideMissionLogic.getRewardsId)?.gp;
      showRewards(rewards, {
        openType: 1,
        cState: CHAPTER_REWARD,
        title: TemplateReader.getLanguageById2(CHAPTER_DONE_TEXT, chapter),
      });
      return;
    }
    this.rwdBtnBol = false;
    if (GuideMissionLogic.getRewardsType === CLAIMED_IN_WINDOW && from && canFly(rewards)) flyRewards(rewards, from);
    this.eventMissionUpdate();
  }

  /** Shows the next chapter when the player has closed the rewards of the last mission. */
  private checkShowBox(): void {
    const { view } = this;
    view.getTransition('ani_hide').play(
      Callback.of(this, () => {
        this.rwdBtnBol = false;
        this.eventMissionUpdate();
        view.getTransition('ani_show').play(undefined, 1, SHOW_DELAY_MS / 1000);
      }),
    );
  }

  private onClickClose(): void {
    const icon = ManageBasis.classes.FunctionIcon._inst?.getActivityBtn('GuideMission') ?? null;
    if (icon) this.playHideAnim2(0, icon);
    else this.closeInterfaceAndRestore();
  }

  private onClickRecover(): void {
    this.closeInterfaceAndRestore();
    const { SceneManage } = ManageBasis;
    const recover = () => ManageBasis.WorldMap.inst?.RecoverCity();
    if (SceneManage.CurrSceneID === SceneType.WMAP) recover();
    else SceneManage.changeScene(SceneType.WMAP, true, Callback.of(null, recover));
  }

  ShowMissionRewards(): void {
    openPanel(PanelManageIdx.GUIDE_MISSION_REWARDS);
  }
}
