import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { isWindowOpen } from '../core/mayInterrupt';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiObject } from '../engine/ui/UiObject';
import { Page } from '../ui/framework/Page';
import { Proto } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { canFly, rewardTarget } from '../ui/widgets/flyRewards';
import { MissionBanner } from './MissionBanner';
import { resetIdle, updateHint, hideHand } from './missionHint';
import {
  type GuideMission,
  type GuideMissionRow,
  MissionState,
  missionRow,
  isFinal,
  isChapter,
  goalOf,
} from './missionRows';
import { GuideLogic } from './tutorial/GuideLogic';
import { GuideMissionData } from './GuideMissionData';
import { GuideMissionLogic, ClaimedIn } from './GuideMissionLogic';
import { ComFunConfig } from '../core/ComFunConfig';

const { API } = Proto;
const { OPEN, CLAIMABLE, CLAIMED } = MissionState;
const PROGRESS_TEXT = 105646;
const CHAPTER_TEXT = 105236;
const REACHED_COLOR = '#f8da48';
const MISSING_COLOR = '#ff5c41';
/** Milliseconds between the starts of two rewards that fly to the main interface. */
const FLIGHT_DELAY_MS = 99;
/** Distance between the places where two rewards start, in pixels. */
const FLIGHT_OFFSET = 66;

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
 * - While a beginner does nothing, a hand points at the mission (`missionHint.ts`).
 * - When a mission has been accomplished, a banner says so (`MissionBanner`).
 */
export class GuideMissionSimple extends Page<'MainInterface/MainInterface_Mission'> {
  /** Whether the hand waves once before it points at the mission. The main interface then sets this to false. */
  static canPlayAni = false;

  /** The current mission, its table row and its number in the chapter. `eventMissionUpdate` sets all three. */
  private m_CurTask: GuideMission | null = null;
  private m_CurTaskTemp: GuideMissionRow | null = null;
  private m_CurTaskIdx = 0;
  private readonly card = this.view.getChild('com_mission');
  private readonly banner = new MissionBanner();

  constructor() {
    super('MainInterface/MainInterface_Mission');
    this.card.getChild('img_bg').onClick(this, this.onClickMission);
    this.card.getChild('img_shadow').onClick(this, this.onClickMission);
    for (const name of ['com_slot_hero', 'com_hero', 'com_item'] as const)
      this.card.getChild(name).onClick(this, this.onClickOpenMission);
    this.card.getChild('btn_recover').onClick(this, this.onClickRecover);
  }

  /**
   * Shows the current mission and follows everything that changes its hint. When the missions change, the main interface
   * displays this part again.
   */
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
    on(this.removeGuideWeak, E.REMOVE_GUIDEWEAK, E.HOME_MAP_SCROLL, E.WORLDMAP_MOVE);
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
    this.banner.stop();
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
    // The list also contains the chapter itself, which is no mission.
    const current = missions.find(({ defId, state }) => !isChapter(defId) && !!missionRow(defId) && state !== CLAIMED);
    this.m_CurTask = current ?? null;
    this.m_CurTaskTemp = (current && missionRow(current.defId)) ?? null;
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
      if (hasChanged && mission.state === CLAIMABLE) this.banner.announce(mission);
    }
    const canClaimMission = GuideMissionData.getMissionRedp();
    GuideLogic.setRedPoint(canClaimMission);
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
    const [kind, id] = reward.split(':').map(Number);
    const isHero = kind === GameDataConfig.COST_TYPE_HERO;
    const isTroop = kind === GameDataConfig.COST_TYPE_ARMY;
    const isOnWorldMap = ManageBasis.SceneManage.CurrSceneID === SceneType.WMAP;

    if (!isHero && !isTroop) {
      card.setPage('c_state', RewardLook.ITEM);
      ComSlot.setComSlot(card.getChild('com_item'), reward).setOnClick(false);
      card.getChild('com_item').getChild('lod_bg').visible = false;
    } else if (isOnWorldMap) {
      card.setPage('c_state', RewardLook.PICTURE);
      const picture = isHero ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
      card.getChild('com_hero').getChild('icon').url = picture;
    } else {
      card.setPage('c_state', RewardLook.SLOT);
      ComSlot.setComSlot(card.getChild('com_slot_hero'), reward).setOnClick(false);
    }
  }

  /** The button beside the mission glows while any mission can be claimed. */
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
    else if (isFinal(mission.defId)) this.onClickOpenMission();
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

  // Hint for a player who does nothing: `missionHint.ts` decides each second whether a hand points at the mission

  private updateTime(): void {
    updateHint(this.m_CurTask, this.m_CurTaskTemp);
  }

  /** Hides the hand. With `rearm`, the hand plays its opening animation when it appears again. */
  removeGuideWeak(rearm = false): void {
    hideHand();
    if (rearm) GuideMissionSimple.canPlayAni = true;
  }

  private restartHint(): void {
    const rearm = true;
    this.removeGuideWeak(rearm);
  }

  private onPanelHidden(): void {
    if (!SysGameConfig.GUIDE_ONGOING && !isWindowOpen()) this.restartHint();
  }

  // After a mission

  private showLateBanner(): void {
    this.banner.showLateBanner();
  }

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
}

/** Opens the window with all missions of the chapter. In the tutorial, this ends the current step. */
function openMissionWindow(): void {
  const hasMissions = GuideMissionLogic.getMissionArrInfo().length > 0;
  if (hasMissions) openPanel(PanelManageIdx.GUIDE_MISSION_DETAIL, {}, thenGuideDone());
}
