import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { isWindowOpen, isAtHomeOrMap } from '../core/mayInterrupt';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';
import { Page } from '../ui/framework/Page';
import { Proto } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { ComAchieveState } from '../ui/widgets/ComAchieveState';
import { ComSlot } from '../ui/widgets/ComSlot';
import { canFly, rewardTarget } from '../ui/widgets/flyRewards';
import { GUIDE_WEAK_TYPE } from './tutorial/GUIDE_WEAK_TYPE';
import { GuideLogic } from './tutorial/GuideLogic';
import { GuideMissionData } from './GuideMissionData';
import {
  ANALYTICS_TYPE,
  goalOf,
  type GuideMission,
  GuideMissionLogic,
  type GuideMissionRow,
  MissionState,
  ClaimedIn,
  kindOf,
} from './GuideMissionLogic';
import { GuideWeak } from './tutorial/GuideWeak';
import { ComFunConfig } from '../core/ComFunConfig';

const { API } = Proto;
const { OPEN, CLAIMABLE, CLAIMED } = MissionState;
const PROGRESS_TEXT = 105646;
const CHAPTER_TEXT = 105236;
const REACHED_COLOR = '#f8da48';
const MISSING_COLOR = '#ff5c41';
const CAMPAIGN_BATTLE_KIND = 2;
/** Kinds of missions whose banner appears only after the player has closed the rewards. */
const KINDS_WITH_LATE_BANNER = [3, 4, 5, 52, 58];
/** Kinds of missions after which the open panels are not closed. */
const KINDS_THAT_KEEP_PANELS = [62, 74];
/** Player level from which the open panels are never closed. */
const FIRST_LEVEL_THAT_KEEPS_PANELS = 42;
const FIRST_LEVEL_WITHOUT_HINTS = 60;
/** Milliseconds between the starts of two rewards that fly to the main interface. */
const FLIGHT_DELAY_MS = 99;
/** Distance between the places where two rewards start, in pixels. */
const FLIGHT_OFFSET = 66;
const MS_BETWEEN_CHECKS = 100;
const HINT = GUIDE_WEAK_TYPE.GUIDE_MISSION_SIMPLE;

/** Pages of the controller `c_state`. */
enum RewardLook {
  ITEM,
  /** A hero or troop type on the world map. */
  PICTURE,
  /** A hero or troop type in other scenes. */
  SLOT,
}

/**
 * Mission bar of the main interface: the current main mission with its progress and reward.
 *
 * - A tap leads the player to the mission, or claims it (`onClickMission`).
 * - While a beginner does nothing, a hand points at the mission. `updateTime` decides this every second.
 * - When a mission has been accomplished, a banner says so (`announce`, `onShowAchieve`). Open panels are then closed,
 *   so that the player can claim the mission in the bar.
 */
export class GuideMissionSimple extends Page<'MainInterface/MainInterface_Mission'> {
  /** Whether the hand that points at the mission may play its animation again. */
  static canPlayAni = false;

  private m_CurTask: GuideMission | null = null;
  private m_CurTaskTemp: GuideMissionRow | null = null;
  private m_CurTaskIdx = 0;
  /** Accomplished mission whose banner has not been shown yet. */
  private m_objAchieve: GuideMission | null = null;
  /**
   * Order number of the panel opened last (`PanelManage.lastOpened`) when the mission was accomplished. Shows whether
   * the player has opened another panel since.
   */
  private lastPanelAtCompletion = 0;
  private readonly card = this.view.getChild('com_mission');

  constructor() {
    super('MainInterface/MainInterface_Mission');
    this.card.getChild('img_bg').onClick(this, this.onClickMission);
    this.card.getChild('img_shadow').onClick(this, this.onClickMission);
    for (const name of ['com_slot_hero', 'com_hero', 'com_item'] as const)
      this.card.getChild(name).onClick(this, this.onClickOpenMission);
    this.card.getChild('btn_recover').onClick(this, this.onClickRecover);
  }

  /** Shows the current mission and follows everything that changes it or its hint. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.card.visible = true;
    // The hand waves once before it points at the mission.
    GuideMissionSimple.canPlayAni = true;
    this.view.setPage('c_scene', ManageBasis.SceneManage.CurrSceneID);
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));
    on(this.eventUpRedTips, E.GUIDE_MISSION_RED_UPDATE);
    on(this.restartHint, E.GUIDE_PLAY);
    on(this.onPanelHidden, E.PANEL_HIDE_SUCCESS);
    on(this.hideHint, E.REMOVE_GUIDEWEAK, E.HOME_MAP_SCROLL, E.WORLDMAP_MOVE);
    on(this.updateState, E.SCENE_CHANGE_COMPLETE);
    on(this.updateTime, E.EVENT_PUBLIC_TIMER_1S);
    on(this.showLateBanner, E.EVENT_SHOW_ACHIEVE);
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, this, this.showVisitAin);
    this.eventMissionUpdate();
    this.eventUpRedTips();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.card.visible = false;
    this.removeGuideWeak();
  }

  getBtn(name: string): UiObject | null {
    return this.view.findChild(name) ?? this.card.findChild(name);
  }

  // The current mission

  /** Shows the first mission that is not claimed yet, and announces missions that the player has just accomplished. */
  eventMissionUpdate(): void {
    const missions = GuideMissionLogic.getMissionArrInfo();
    if (!missions.length) {
      this.onHide();
      this.visible = false;
      return;
    }
    this.visible = true;
    const current = firstUnclaimed(missions);
    this.m_CurTask = current ?? null;
    this.m_CurTaskTemp = (current && GuideMissionLogic.getRow(current.defId)) ?? null;
    if (!current) {
      this.removeGuideWeak();
      return;
    }
    this.m_CurTaskIdx = GuideMissionLogic.numberInChapter(current.defId);

    // Announces missions that have become claimable. Those that were claimable at the login are not announced.
    for (const mission of missions) {
      const lastState = GuideMissionLogic.m_MAPState.get(mission.defId);
      GuideMissionLogic.m_MAPState.set(mission.defId, mission.state);
      const hasChanged = lastState !== undefined && lastState !== mission.state;
      if (hasChanged && mission.state === CLAIMABLE) this.announce(mission);
    }
    GuideLogic.setRedPoint(GuideMissionData.getMissionRedp());
    this.updateState();
  }

  /** Writes what the current mission asks for, with the player's progress, and shows its reward. */
  updateState(): void {
    const mission = this.m_CurTask;
    const row = this.m_CurTaskTemp;
    if (!mission || !row || !GuideMissionLogic.getMissionArrInfo().length) return;
    const goal = goalOf(row);
    const reached = Number(mission.reachNum);
    const progress = ComFunConfig.frameColor(reached, reached >= goal ? REACHED_COLOR : MISSING_COLOR);
    const text = goal ? TemplateReader.getLanguageById2(PROGRESS_TEXT, row.describe, progress, goal) : row.describe;
    this.card.getChild('text_title').text = `${this.m_CurTaskIdx}.${text}`;
    this.card.getChild('text_do').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, row.gp);
    const [firstReward] = row.item.split(',');
    this.showReward(firstReward);
  }

  /** Shows a reward "kind:id:count". A tap on it opens the missions, not the description of the reward. */
  private showReward(reward: string): void {
    const { card } = this;
    const kind = Number(reward.split(':')[0]);
    const isUnit = kind === GameDataConfig.COST_TYPE_HERO || kind === GameDataConfig.COST_TYPE_ARMY;
    if (isUnit) {
      this.showUnit(reward);
      return;
    }
    card.setPage('c_state', RewardLook.ITEM);
    ComSlot.setComSlot(card.getChild('com_item'), reward).setOnClick(false);
    card.getChild('com_item').getChild('lod_bg').visible = false;
  }

  /** Shows a hero or troop type as a reward: on the world map as a picture, in other scenes in a slot. */
  private showUnit(reward: string): void {
    const { card } = this;
    const [kind, id] = reward.split(':').map(Number);
    const isOnWorldMap = ManageBasis.SceneManage.CurrSceneID === SceneType.WMAP;
    if (!isOnWorldMap) {
      card.setPage('c_state', RewardLook.SLOT);
      ComSlot.setComSlot(card.getChild('com_slot_hero'), reward).setOnClick(false);
      return;
    }
    const isHero = kind === GameDataConfig.COST_TYPE_HERO;
    card.setPage('c_state', RewardLook.PICTURE);
    const picture = isHero ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
    card.getChild('com_hero').getChild('icon').url = picture;
  }

  private eventUpRedTips(): void {
    this.card.getChild('btn_recover').setPage('ani', GuideMissionData.getMissionRedp());
  }

  // Taps on the mission bar

  /** Claims the current mission, or leads the player to it. The last mission of a chapter is claimed in the window. */
  onClickMission(): void {
    resetIdle();
    this.removeGuideWeak();
    const mission = this.m_CurTask;
    const row = this.m_CurTaskTemp;
    if (!mission || !row) return;
    if (mission.state === OPEN) GuideMissionData.goToMission(row);
    else if (GuideMissionLogic.isFinal(mission.defId)) this.onClickOpenMission();
    else {
      GuideMissionLogic.getRewardsType = ClaimedIn.MISSION_BAR;
      GuideMissionLogic.sendGetRewards({ defId: mission.defId });
    }
  }

  /** Opens the window with all missions of the chapter. Called by a tap on the reward. */
  onClickOpenMission(): void {
    resetIdle();
    openMissionWindow();
    this.removeGuideWeak();
  }

  /** Opens the same window. Called by a tap on the button beside the mission. */
  onClickRecover(): void {
    openMissionWindow();
    GameEventManager.event(E.REMOVE_GUIDEWEAK);
  }

  // Hint for a player who does nothing

  /** Called every second. Shows a hand that points at the mission, if the player can do the mission now. */
  private updateTime(): void {
    if (!this.mayShowHint()) return;
    const isHandShown = GuideWeak.inst.isWeakGuid(HINT);
    if (!this.canDoMissionNow()) {
      if (isHandShown) this.removeGuideWeak();
      return;
    }
    const shouldShowHand = !isWindowOpen() && !SysGameConfig.GUIDE_ONGOING;
    if (shouldShowHand !== isHandShown) registerHand(shouldShowHand);
    GameEventManager.event(E.SHOW_GUIDE_HAND, shouldShowHand);
    this.inspectHarvestWeak();
  }

  /** Hints are for beginners who are in their city or on the world map. */
  private mayShowHint(): boolean {
    const hasMission = !!this.m_CurTaskTemp && GuideMissionLogic.getMissionArrInfo().length > 0;
    const isBeginner = CharData.lv < FIRST_LEVEL_WITHOUT_HINTS;
    return hasMission && isBeginner && isAtHomeOrMap() && FunctionManage.inst.IsOpen(FunctionManageIdx.GUIDE_MISSION);
  }

  /** False if a hint would lead the player to a battle that he has just lost, or to a harvest that is not ripe. */
  private canDoMissionNow(): boolean {
    const isBattle = kindOf(this.m_CurTaskTemp) === CAMPAIGN_BATTLE_KIND;
    const powerAtDefeat = CharData.m_nZXBattleLosePower;
    if (isBattle && CharData.getTotalPower() <= powerAtDefeat) return false;
    const asksForHarvest = this.m_CurTask?.state === OPEN && this.wantsHarvest;
    return !asksForHarvest || ManageBasis.classes.BuildData.instance.isHarvest();
  }

  /** Hides the hand while buildings flicker because they can be harvested: one hint is enough. */
  private inspectHarvestWeak(): void {
    const isHintInCity = ManageBasis.SceneManage.CurrSceneID === SceneType.HOME && GuideWeak.inst.isWeakGuid(HINT);
    const homeMap = ManageBasis.PanelManage.getPanelById(PanelManageIdx.HOME_MAP, false);
    if (!isHintInCity || !this.wantsHarvest || !homeMap?.isHarvestFlicker()) return;
    resetIdle();
    this.removeGuideWeak();
  }

  /** Whether the link of the mission leads to a building that can be harvested. */
  private get wantsHarvest(): boolean {
    return splitList(this.m_CurTaskTemp?.pl_param ?? '').some(
      (entry) => entry.includes('bd_viewbytype') && entry.includes('harvest'),
    );
  }

  /** Hides the hand. With `rearm`, the hand plays its opening animation when it appears again. */
  removeGuideWeak(rearm = false): void {
    GuideWeak.inst.removeWeakGuid(HINT);
    CharData.m_nHomeNoOperTime = 0;
    GameEventManager.event(E.SHOW_GUIDE_HAND, false);
    if (rearm) GuideMissionSimple.canPlayAni = true;
  }

  private hideHint(): void {
    this.removeGuideWeak();
  }

  private restartHint(): void {
    const rearm = true;
    this.removeGuideWeak(rearm);
  }

  private onPanelHidden(): void {
    if (!SysGameConfig.GUIDE_ONGOING && !isWindowOpen()) this.restartHint();
  }

  // Rewards and banners

  /**
   * Animates the icons of rewards that were claimed in the mission bar. Heroes and troops are shown in a separate
   * window instead.
   */
  private showVisitAin(rewardText: string): void {
    const rewards = splitList(rewardText);
    const isClaimedHere = GuideMissionLogic.getRewardsType === ClaimedIn.MISSION_BAR;
    if (!isClaimedHere || !canFly(rewards)) return;
    const targetCom = rewardTarget();
    const dropCom = this.card.getChild('lod_itemPos');
    rewards.forEach((data, i) => {
      const flight = { data, dropCom, dropOffsetX: FLIGHT_OFFSET * i, targetCom };
      timer.once(FLIGHT_DELAY_MS * i, this, () =>
        ManageBasis.TweenEffect.createGetItemEffect(Object.assign(new ItemEffectTweenData(), flight)),
      );
    });
  }

  /** Shows the banner of an accomplished mission. Some kinds wait until the player has closed a window with rewards. */
  private announce(mission: GuideMission): void {
    this.m_objAchieve = mission;
    this.lastPanelAtCompletion = ManageBasis.PanelManage.lastOpened;
    ManageBasis.DataStatistics.TaskUpload(ANALYTICS_TYPE, String(mission.defId), TaskStatus.COMPLETED);
    const kind = kindOf(GuideMissionLogic.getRow(mission.defId));
    const closesPanels = !KINDS_THAT_KEEP_PANELS.includes(kind);
    if (!KINDS_WITH_LATE_BANNER.includes(kind)) this.onShowAchieve(closesPanels);
  }

  private showLateBanner(): void {
    timer.callLater(this, this.onShowAchieve);
  }

  /**
   * Shows the banner of the mission that was accomplished last, and closes the panels that cover the mission bar, so
   * that the player can claim the mission there. After some kinds of missions the panels stay open (`closesPanels`
   * false).
   */
  private onShowAchieve(closesPanels = true): void {
    const mission = this.m_objAchieve;
    this.m_objAchieve = null;
    if (!mission || !GuideMissionData.isClaimable(mission.defId)) return;
    const leadsToClaim = closesPanels && this.isClaimUnlocked(mission) && mayClosePanels();
    if (leadsToClaim) this.closeAllPanels(mission.defId, this.lastPanelAtCompletion);
    openPanel(PanelManageIdx.COMMON_ACHIEVE, {
      tab: ComAchieveState.TASK,
      strTitle: GuideMissionLogic.getRow(mission.defId)?.describe ?? '',
    });
  }

  /** Closes all panels, so that the player can claim the mission in the main interface. */
  private closeAllPanels(missionId: number, lastPanelAtCompletion: number): void {
    const { PanelManage } = ManageBasis;
    if (!GuideMissionData.isClaimable(missionId)) return;
    const mustWait = PanelManage.isShowingPrizes || Requests.isWaiting;
    if (mustWait) timer.once(MS_BETWEEN_CHECKS, this, this.closeAllPanels, [missionId, lastPanelAtCompletion]);
    else if (mayClosePanels() && !isPanelInUse(lastPanelAtCompletion)) PanelManage.hideAllNoMainUI();
  }

  /** The last mission of a chapter can be claimed only after the others. */
  private isClaimUnlocked({ defId }: GuideMission): boolean {
    return !GuideMissionLogic.isFinal(defId) || this.checkOtherFinish();
  }

  private checkOtherFinish(): boolean {
    return GuideMissionLogic.ordinaryMissions.every(({ state }) => state !== OPEN);
  }
}

/** The mission that the bar shows. The list also contains the chapter itself, which is no mission. */
function firstUnclaimed(missions: readonly GuideMission[]): GuideMission | undefined {
  return missions.find(({ defId, state }) => {
    const isMission = !GuideMissionLogic.isChapter(defId) && !!GuideMissionLogic.getRow(defId);
    return isMission && state !== CLAIMED;
  });
}

/** Opens the window with all missions of the chapter. In the tutorial, this ends the current step. */
function openMissionWindow(): void {
  const hasMissions = GuideMissionLogic.getMissionArrInfo().length > 0;
  if (hasMissions) openPanel(PanelManageIdx.GUIDE_MISSION_DETAIL, {}, thenGuideDone());
}

const isWriting = () => !!stage.keyboardFocus || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.CHAT_WND);
const mayClosePanels = () =>
  CharData.lv < FIRST_LEVEL_THAT_KEEPS_PANELS && !SysGameConfig.GUIDE_ONGOING && !isWriting();
/**
 * Whether the player needs an open panel: a notice, a panel that he has opened since the mission was accomplished, or
 * the mission window, where he can claim the mission too.
 */
function isPanelInUse(lastPanelAtCompletion: number): boolean {
  const { PanelManage } = ManageBasis;
  const hasOpenedPanel = PanelManage.hasWindowSince(lastPanelAtCompletion);
  const isInMissionWindow = PanelManage.frontWindow === PanelManageIdx.GUIDE_MISSION_DETAIL;
  return isNoticeOpen() || hasOpenedPanel || isInMissionWindow;
}

/** Whether the notice of a new level or function is open, which the player must be able to read. */
const isNoticeOpen = () =>
  [PanelManageIdx.PLAYER_UPLEVEL, PanelManageIdx.FUNCTION_OPEN].some((id) => ManageBasis.PanelManage.IsPanelShow(id));

// Seconds without a tap, in the city and on the world map

function countIdleSecond(): void {
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.HOME) CharData.m_nHomeNoOperTime++;
  else CharData.m_nWorldNoOperTime++;
}

/** Notes that the hand is shown or hidden now. */
function registerHand(isShown: boolean): void {
  if (isShown) {
    countIdleSecond();
    GuideWeak.inst.addWeakGuid(HINT);
  } else {
    resetIdle();
    GuideWeak.inst.removeWeakGuid(HINT);
  }
}

function resetIdle(): void {
  CharData.m_nHomeNoOperTime = 0;
  CharData.m_nWorldNoOperTime = 0;
}
