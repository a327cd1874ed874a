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
import { hasAward } from './chapterAwards';
import { ChapterFinal } from './ChapterFinal';
import { GuideMissionData } from './GuideMissionData';
import type { GuideMissionDetailParam } from './GuideMissionDetailParam';
import { GuideMissionLogic, ClaimedIn } from './GuideMissionLogic';
import { type GuideMission, type GuideMissionRow, MissionState, isFinal, missionRow, goalOf } from './missionRows';

const { API } = Proto;
const TITLE_TEXT = 105634;
const CHAPTER_DONE_TEXT = 105758;
/** Look of the reward window, with a title for the completed chapter. */
const CHAPTER_REWARD = 7;
const SHOW_DELAY_MS = 500;

/**
 * Window with all missions of the current chapter. The last one (`ChapterFinal`) is unlocked when the others are
 * claimed. Its claim opens the next chapter.
 *
 * `eventMissionUpdate` draws the missions again after each change. The reply to a claim calls `showVisitAin`, which
 * shows the rewards. Those of the last mission open in a window. When the player has closed it, `checkShowBox` shows
 * the next chapter.
 */
export class GuideMissionDetail extends QF_Window<'GuideMission/MainTask'> {
  /** Missions as last drawn, without the last one. `GuideMissionLogic` has none while it requests them again. */
  private missions: readonly GuideMission[] = [];
  private readonly final = new ChapterFinal(this.view, {
    claim: (defId, iconOf) => this.onClickGetRewards(defId, iconOf),
    goTo: (row) => this.onClickTurnTo(row),
  });
  /**
   * Whether the chapter's last mission is being claimed: true from the tap until the player has closed its rewards. The
   * window stays unchanged during this time, because the next chapter is only shown afterwards.
   */
  private rwdBtnBol = false;
  /** Returns the icon of a claimed reward by its index. The rewards fly from there to the main interface. */
  private m_curCom_Reward: ((index: number) => UiObject) | null = null;

  constructor() {
    super('GuideMission/MainTask');
    const { view } = this;
    view.getChild('lod').url = 'res/bg/ActivityBg/GuideMission.png';
    view.getChild('lst_task').setVirtual();
    view.getChild('lst_task').setRenderer(this, this.onRenderTask);
    view.getChild('btn_close').onClick(this, this.onClickClose);
    view.getChild('btn_recover').onClick(this, this.onClickRecover);
    view.getChild('btn_rewards').onClick(this, this.ShowMissionRewards);
  }

  /** Opens the window. A tap beside it closes it like its close button. */
  override onDisplay(record: GuideMissionDetailParam | null = null): boolean {
    super.onDisplay(record);
    // No claim of a chapter's last mission is in progress.
    this.rwdBtnBol = false;
    // The dark layer behind the window.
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

  /** Reports what the player does during the tutorial. */
  private log(line: string): void {
    if (SysGameConfig.GUIDE_ONGOING) ManageBasis.PlayerLogic?.sendPlayerLogPanel(line);
  }

  /** Shows the missions of the current chapter. Closes the window if there are none. */
  eventMissionUpdate(): void {
    const allMissions = GuideMissionLogic.getMissionArrInfo();
    if (!allMissions.length) {
      this.view.getChild('lst_task').numItems = 0;
      this.view.getChild('lst_reward').numItems = 0;
      this.closeInterface();
      return;
    }
    // While the player sees the rewards of the last mission, the window stays as it is. `checkShowBox` redraws it.
    const { rwdBtnBol: isClaimingFinal } = this;
    if (isClaimingFinal) return;

    this.missions = GuideMissionLogic.ordinaryMissions;
    const missionList = this.view.getChild('lst_task');
    missionList.numItems = this.missions.length;
    const firstClaimable = this.missions.findIndex(({ state }) => state === MissionState.CLAIMABLE);
    if (this.missions.length) missionList.scrollToView(Math.max(0, firstClaimable));

    this.final.show(allMissions.find(({ defId }) => isFinal(defId)));
    this.drawMapButton();
    this.drawTitle();
    this.view.getChild('btn_rewards').showRedPoint(hasAward());
  }

  /** Writes the name of the chapter, and how many of its missions are done, such as "7/10". */
  private drawTitle(): void {
    const claimedCount = this.missions.filter(({ state }) => state === MissionState.CLAIMED).length;
    // The last mission counts before its claim, because the claim opens the next chapter.
    const { m_finalInfo: final } = this.final;
    const isFinalReached = !!final && final.state !== MissionState.OPEN;
    const doneCount = isFinalReached ? claimedCount + 1 : claimedCount;
    const missionCount = this.missions.length + 1;
    const chapterName = GuideMissionLogic.currentChapter?.describe;
    this.view.getChild('text_title').text = TemplateReader.getLanguageById2(
      TITLE_TEXT,
      chapterName,
      doneCount,
      missionCount,
    );
  }

  /** The button that leads to the campaign shows how many more cities the player's level allows him to attack. */
  private drawMapButton(): void {
    const mapButton = this.view.getChild('btn_recover');
    const isCampaignOver = WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
    mapButton.visible = !isCampaignOver;
    const openCities = WorldMapData.getCurrLvOpenNum();
    const badge = mapButton.getChild('com_redTips');
    badge.visible = openCities > 0;
    badge.text = String(openCities);
  }

  /** Draws a mission with its progress, its first reward, and the buttons that claim it or lead to it. */
  private onRenderTask(index: number, item: UiOf<'GuideMission/MainTask.lst_task_item'>): void {
    const mission = this.missions[index];
    const row = missionRow(mission.defId);
    const bar = item.getChild('bar_finish');
    bar.max = goalOf(row);
    bar.value = Math.min(num(mission.reachNum), bar.max);
    bar.text = `${bar.value}/${bar.max}`;
    item.getChild('text_aimUnit').text = row?.describe ?? '';
    // "kind:id:count". The count stands beside the icon, not in it.
    const [firstReward = ''] = splitList(row?.item);
    const [, , count = ''] = firstReward.split(':');
    const showCount = false;
    ComSlot.setComSlot(item.getChild('com_item'), firstReward, showCount);
    item.getChild('text_rewardNum').text = count;
    item.setPage('c_state', mission.state);
    const claimButton = item.getChild('btn_function');
    claimButton.offAll(this);
    claimButton.onClick(this, () => this.onClickGetRewards(mission.defId, () => item.getChild('com_item') as UiObject));
    const goButton = item.getChild('next_btn');
    goButton.offAll(this);
    goButton.onClick(this, this.onClickTurnTo, [row]);
  }

  /** Leads the player to the place where he can do the mission. */
  private onClickTurnTo(row: GuideMissionRow | undefined): void {
    const leadsSomewhere = row && row.pl_id !== '-1';
    if (leadsSomewhere) GuideMissionData.goToMission(row, this);
  }

  /** Claims a mission. `iconOf` returns the icon from which each reward flies. */
  private onClickGetRewards(defId: number, iconOf: (index: number) => UiObject): void {
    this.m_curCom_Reward = iconOf;
    GuideMissionLogic.getRewardsType = ClaimedIn.WINDOW;
    const isSent = GuideMissionLogic.sendGetRewards({ defId });
    if (isSent && isFinal(defId)) this.rwdBtnBol = true;
  }

  /** Unlocks the window again if the server has refused the claim of the last mission. */
  private onRefused(code: number, errno: number): void {
    const isClaim = code === API.ProtoMission_MissionGetGuideMissionRewardReq;
    // After `NO_ANSWER`, the rewards may still arrive.
    if (!isClaim || !this.rwdBtnBol || errno === NO_ANSWER) return;
    this.rwdBtnBol = false;
    this.eventMissionUpdate();
  }

  /**
   * Called when the player has claimed a mission: shows its rewards. Those of the chapter's last mission are listed in
   * a window. Other rewards fly from their icon if the player has claimed them here.
   */
  private showVisitAin(rewardText: string): void {
    const rewards = splitList(rewardText);
    const { rwdBtnBol: isClaimingFinal, m_curCom_Reward: iconOfReward } = this;
    this.m_curCom_Reward = null;
    if (isClaimingFinal && rewards.length) {
      // The window still shows the last mission, which must not be claimed twice.
      this.final.m_finalInfo = undefined;
      const chapter = missionRow(GuideMissionLogic.getRewardsId)?.gp;
      showRewards(rewards, {
        // Sends the event for `checkShowBox` when the player closes the rewards. Only then the claim is over.
        openType: 1,
        cState: CHAPTER_REWARD,
        title: TemplateReader.getLanguageById2(CHAPTER_DONE_TEXT, chapter),
      });
      return;
    }
    this.rwdBtnBol = false;
    const isClaimedHere = GuideMissionLogic.getRewardsType === ClaimedIn.WINDOW;
    if (isClaimedHere && iconOfReward && canFly(rewards)) flyRewards(rewards, iconOfReward);
    this.eventMissionUpdate();
  }

  /** Called when the player has closed the rewards of the last mission: shows the next chapter. */
  private checkShowBox(): void {
    const { view } = this;
    view.getTransition('ani_hide').play(
      Callback.of(this, () => {
        // The claim is over, so `eventMissionUpdate` redraws the window again.
        this.rwdBtnBol = false;
        this.eventMissionUpdate();
        view.getTransition('ani_show').play(undefined, 1, SHOW_DELAY_MS / 1000);
      }),
    );
  }

  /** Closes the window. If the main interface has an icon for it, the window shrinks into this icon. */
  private onClickClose(): void {
    const icon = ManageBasis.classes.FunctionIcon._inst?.getActivityBtn('GuideMission') ?? null;
    if (icon) this.playHideAnim2(0, icon);
    else this.closeInterfaceAndRestore();
  }

  /** Called for the button with the map: leads the player to the next city of the campaign on the world map. */
  private onClickRecover(): void {
    this.closeInterfaceAndRestore();
    const { SceneManage } = ManageBasis;
    const showCity = () => ManageBasis.WorldMap.inst?.RecoverCity();
    if (SceneManage.CurrSceneID === SceneType.WMAP) showCity();
    else SceneManage.changeScene(SceneType.WMAP, true, Callback.of(null, showCity));
  }

  ShowMissionRewards(): void {
    openPanel(PanelManageIdx.GUIDE_MISSION_REWARDS);
  }

  override onHide(): void {
    super.onHide();
    this.rwdBtnBol = false;
    this.log('sd-关闭主线任务面板');
  }
}
