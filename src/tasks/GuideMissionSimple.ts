import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { isWindowOpen } from '../core/mayInterrupt';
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
} from './GuideMissionLogic';
import { GuideWeak } from './tutorial/GuideWeak';

const { API } = Proto;
const { OPEN, CLAIMABLE, CLAIMED } = MissionState;
const PROGRESS_TEXT = 105646;
const CHAPTER_TEXT = 105236;
const REACHED_COLOR = '#f8da48';
const MISSING_COLOR = '#ff5c41';
const CAMPAIGN_BATTLE_KIND = 2;
/** Kinds of missions whose banner appears only after the player has closed the rewards. */
const KINDS_WITH_LATE_BANNER = [3, 4, 5, 52, 58];
const KINDS_THAT_KEEP_PANELS = [62, 74];
const FIRST_LEVEL_THAT_KEEPS_PANELS = 42;
const FIRST_LEVEL_WITHOUT_HINTS = 60;
const FLIGHT_DELAY_MS = 99;
const FLIGHT_OFFSET = 66;
const MS_BETWEEN_CHECKS = 100;
const HINT = GUIDE_WEAK_TYPE.GUIDE_MISSION_SIMPLE;

enum RewardLook {
  ITEM,
  FIGURE,
  SLOT,
}

/** Mission bar of the main interface: the current main mission with its progress and reward. */
export class GuideMissionSimple extends Page<'MainInterface/MainInterface_Mission'> {
  /** Whether the hand that points at the mission may play its animation again. */
  static canPlayAni = false;

  private m_CurTask: GuideMission | null = null;
  private m_CurTaskTemp: GuideMissionRow | null = null;
  private m_CurTaskIdx = 0;
  private m_objAchieve: GuideMission | null = null;
  /**
   * Order number of the panel opened last (`PanelManage.lastOpened`) when the mission was accomplished. Shows whether
   * the player has opened another panel since.
   */
  private newestPanel = 0;
  private readonly card = this.view.getChild('com_mission');

  constructor() {
    super('MainInterface/MainInterface_Mission');
    this.card.getChild('img_bg').onClick(this, this.onClickMission);
    this.card.getChild('img_shadow').onClick(this, this.onClickMission);
    for (const name of ['com_slot_hero', 'com_hero', 'com_item'] as const)
      this.card.getChild(name).onClick(this, this.onClickOpenMission);
    this.card.getChild('btn_recover').onClick(this, this.onClickRecover);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.card.visible = true;
    GuideMissionSimple.canPlayAni = true;
    this.view.setPage('c_scene', ManageBasis.SceneManage.CurrSceneID);
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));
    on(this.eventUpRedTips, E.GUIDE_MISSION_RED_UPDATE);
    on(this.onGuide, E.GUIDE_PLAY);
    on(this.onPanelHidden, E.PANEL_HIDE_SUCCESS);
    on(this.dropHint, E.REMOVE_GUIDEWEAK, E.HOME_MAP_SCROLL, E.WORLDMAP_MOVE);
    on(this.updateState, E.SCENE_CHANGE_COMPLETE);
    on(this.updateTime, E.EVENT_PUBLIC_TIMER_1S);
    on(this.showBannerLater, E.EVENT_SHOW_ACHIEVE);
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

  eventMissionUpdate(): void {
    const list = GuideMissionLogic.getMissionArrInfo();
    if (!list.length) {
      this.onHide();
      this.visible = false;
      return;
    }
    this.visible = true;
    const current = list.find(
      ({ defId, state }) =>
        defId % 100 !== 0 && (state === OPEN || state === CLAIMABLE) && GuideMissionLogic.getRow(defId),
    );
    this.m_CurTask = current ?? null;
    this.m_CurTaskTemp = (current && GuideMissionLogic.getRow(current.defId)) ?? null;
    if (!current) {
      this.removeGuideWeak();
      return;
    }
    this.m_CurTaskIdx = GuideMissionLogic.isFinal(current.defId) ? list.length - 1 : current.defId % 1000;
    let claimed = 0;
    let red = false;
    list.forEach((mission, i) => {
      if (mission.state === CLAIMED) claimed++;
      const before = GuideMissionLogic.m_MAPState.get(mission.defId);
      GuideMissionLogic.m_MAPState.set(mission.defId, mission.state);
      if (mission.state !== CLAIMABLE) return;
      if (before !== undefined && before !== CLAIMABLE) this.announce(mission);
      if (i < list.length - 1 || claimed >= list.length - 2) red = true;
    });
    GuideLogic.setRedPoint(red);
    this.updateState();
  }

  updateState(): void {
    const mission = this.m_CurTask;
    const row = this.m_CurTaskTemp;
    if (!mission || !row || !GuideMissionLogic.getMissionArrInfo().length) return;
    const goal = goalOf(row);
    const reached = Number(mission.reachNum);
    const progress = `[color=${reached >= goal ? REACHED_COLOR : MISSING_COLOR}]${reached}[/color]`;
    const text = goal ? TemplateReader.getLanguageById2(PROGRESS_TEXT, row.describe, progress, goal) : row.describe;
    this.card.getChild('text_title').text = `${this.m_CurTaskIdx}.${text}`;
    this.card.getChild('text_do').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, row.gp);
    this.showReward(row.item.split(',')[0]);
  }

  private showReward(entry: string): void {
    const [type, id] = entry.split(':').map(Number);
    const isHero = type === GameDataConfig.COST_TYPE_HERO;
    if (!isHero && type !== GameDataConfig.COST_TYPE_ARMY) {
      this.card.setPage('c_state', RewardLook.ITEM);
      ComSlot.setComSlot(this.card.getChild('com_item'), entry).setOnClick(false);
      this.card.getChild('com_item').getChild('lod_bg').visible = false;
    } else if (ManageBasis.SceneManage.CurrSceneID === SceneType.WMAP) {
      this.card.setPage('c_state', RewardLook.FIGURE);
      this.card.getChild('com_hero').getChild('icon').url = isHero
        ? ResConfig.getHeroPicUrl(id, 'a')
        : ResConfig.getArmyPicUrl(id, 'b');
    } else {
      this.card.setPage('c_state', RewardLook.SLOT);
      ComSlot.setComSlot(this.card.getChild('com_slot_hero'), entry).setOnClick(false);
    }
  }

  private eventUpRedTips(): void {
    this.card.getChild('btn_recover').setPage('ani', GuideMissionData.getMissionRedp());
  }

  // Taps on the mission bar

  onClickMission(): void {
    resetIdle();
    this.removeGuideWeak();
    const mission = this.m_CurTask;
    const row = this.m_CurTaskTemp;
    if (!mission || !row) return;
    if (mission.state === CLAIMABLE) {
      if (GuideMissionLogic.isFinal(mission.defId) && hasDetail()) {
        this.onClickOpenMission();
        return;
      }
      GuideMissionLogic.getRewardsType = 0;
      GuideMissionLogic.sendGetRewards({ defId: mission.defId });
      return;
    }
    const [kind, value] = row.funid.split(':');
    if (kind === 'fun' && !FunctionManage.inst.IsOpenAndPrompt(Number(value))) return;
    if (kind === 'lv' && !FunctionManage.inst.IsOpenByUserLv(Number(value))) return;
    ManageBasis.PanelManage.Jump(GuideMissionData.turnToCheck(row) ? '' : row.pl_id, row.pl_param);
    this.inspectHarvestWeak();
  }

  onClickOpenMission(): void {
    resetIdle();
    this.openDetail();
    this.removeGuideWeak();
  }

  onClickRecover(): void {
    this.openDetail();
    GameEventManager.event(E.REMOVE_GUIDEWEAK);
  }

  private openDetail(): void {
    if (!GuideMissionLogic.getMissionArrInfo().length) return;
    if (hasDetail()) openPanel(PanelManageIdx.GUIDE_MISSION_DETAIL, {}, thenGuideDone());
    else this.onClickMission();
  }

  // Hint for a player who does nothing

  private updateTime(): void {
    const { SceneManage } = ManageBasis;
    const scene = SceneManage.CurrSceneID;
    if (
      !this.m_CurTaskTemp ||
      (scene !== SceneType.HOME && scene !== SceneType.WMAP) ||
      !GuideMissionLogic.getMissionArrInfo().length
    )
      return;
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.GUIDE_MISSION) || CharData.lv >= FIRST_LEVEL_WITHOUT_HINTS)
      return;
    const hints = GuideWeak.inst;
    const isTooStrong =
      kindOf(this.m_CurTaskTemp) === CAMPAIGN_BATTLE_KIND && CharData.getTotalPower() <= CharData.m_nZXBattleLosePower;
    const hasToWait =
      this.m_CurTask?.state === OPEN && this.wantsHarvest && !ManageBasis.classes.BuildData.instance.isHarvest();
    if (isTooStrong || hasToWait) {
      if (hints.isWeakGuid(HINT)) this.removeGuideWeak();
      return;
    }
    const busy = isWindowOpen();
    if (hints.isWeakGuid(HINT) && (busy || SysGameConfig.GUIDE_ONGOING)) {
      resetIdle();
      hints.removeWeakGuid(HINT);
    } else if (!busy && hints.isAddWeakGuid(HINT)) {
      if (scene === SceneType.HOME) CharData.m_nHomeNoOperTime++;
      else CharData.m_nWorldNoOperTime++;
      hints.addWeakGuid(HINT);
    }
    GameEventManager.event(E.SHOW_GUIDE_HAND, hints.isWeakGuid(HINT));
    this.inspectHarvestWeak();
  }

  /** Hides the hand while buildings flicker because they can be harvested: one hint is enough. */
  private inspectHarvestWeak(): void {
    if (ManageBasis.SceneManage.CurrSceneID !== SceneType.HOME || !GuideWeak.inst.isWeakGuid(HINT)) return;
    if (!this.wantsHarvest || !homeMap()?.isHarvestFlicker()) return;
    resetIdle();
    this.removeGuideWeak();
  }

  private get wantsHarvest(): boolean {
    return splitList(this.m_CurTaskTemp?.pl_param ?? '').some(
      (entry) => entry.includes('bd_viewbytype') && entry.includes('harvest'),
    );
  }

  removeGuideWeak(rearm = false): void {
    GuideWeak.inst.removeWeakGuid(HINT);
    CharData.m_nHomeNoOperTime = 0;
    GameEventManager.event(E.SHOW_GUIDE_HAND, false);
    if (rearm) GuideMissionSimple.canPlayAni = true;
  }

  private dropHint(): void {
    this.removeGuideWeak();
  }

  private onGuide(): void {
    this.removeGuideWeak(true);
  }

  private onPanelHidden(): void {
    if (!SysGameConfig.GUIDE_ONGOING && !isWindowOpen()) this.removeGuideWeak(true);
  }

  // Rewards and banners

  /**
   * Animates the icons of rewards that were claimed in the mission bar. Heroes and troops are shown in a separate
   * window instead.
   */
  private showVisitAin(rewards: string): void {
    const entries = splitList(rewards);
    if (GuideMissionLogic.getRewardsType !== 0 || !canFly(entries)) return;
    const target = rewardTarget();
    entries.forEach((data, k) =>
      timer.once(
        FLIGHT_DELAY_MS * k,
        this,
        () =>
          ManageBasis.TweenEffect.createGetItemEffect(
            Object.assign(new ItemEffectTweenData(), {
              data,
              dropCom: this.card.getChild('lod_itemPos'),
              dropOffsetX: FLIGHT_OFFSET * k,
              targetCom: target,
            }),
          ),
        [],
        false,
      ),
    );
  }

  private announce(mission: GuideMission): void {
    this.m_objAchieve = mission;
    this.newestPanel = ManageBasis.PanelManage.lastOpened;
    ManageBasis.DataStatistics.TaskUpload(ANALYTICS_TYPE, String(mission.defId), TaskStatus.COMPLETED);
    const kind = kindOf(GuideMissionLogic.getRow(mission.defId));
    if (!KINDS_WITH_LATE_BANNER.includes(kind)) this.onShowAchieve(!KINDS_THAT_KEEP_PANELS.includes(kind));
  }

  private showBannerLater(): void {
    timer.callLater(this, this.onShowAchieve, [true]);
  }

  private onShowAchieve(mayClose = true): void {
    const mission = this.m_objAchieve;
    this.m_objAchieve = null;
    if (!mission || !GuideMissionData.isClaimable(mission.defId)) return;
    const allowed = mayClose && (!GuideMissionLogic.isFinal(mission.defId) || this.checkOtherFinish());
    if (allowed && mayClosePanels()) this.closeAllPanels(mission.defId, this.newestPanel);
    openPanel(PanelManageIdx.COMMON_ACHIEVE, {
      tab: ComAchieveState.TASK,
      strTitle: GuideMissionLogic.getRow(mission.defId)?.describe ?? '',
    });
  }

  /**
   * Closes all panels, so that the player can claim the mission in the main interface. Waits until he has closed his
   * rewards. Closes nothing if he has opened another panel meanwhile, or is in the mission window, where he can claim
   * too.
   */
  private closeAllPanels(id: number, newestThen: number): void {
    const { PanelManage } = ManageBasis;
    if (!GuideMissionData.isClaimable(id)) return;
    if (PanelManage.isShowingPrizes || Requests.isWaiting)
      timer.once(MS_BETWEEN_CHECKS, this, this.closeAllPanels, [id, newestThen]);
    else if (
      mayClosePanels() &&
      !isNoticeOpen() &&
      !PanelManage.hasWindowSince(newestThen) &&
      PanelManage.frontWindow !== PanelManageIdx.GUIDE_MISSION_DETAIL
    )
      PanelManage.hideAllNoMainUI();
  }

  private checkOtherFinish(): boolean {
    return !GuideMissionLogic.getMissionArrInfo().some(
      ({ defId, state }) => defId % 1000 !== 0 && !GuideMissionLogic.isFinal(defId) && state === OPEN,
    );
  }
}

const homeMap = () => ManageBasis.PanelManage.getPanelById(PanelManageIdx.HOME_MAP, false);
const kindOf = (row: GuideMissionRow | undefined) => Number((row?.param ?? '').split(':')[0]);
const hasDetail = () => !!ManageBasis.PanelManage.getPanelData(PanelManageIdx.GUIDE_MISSION_DETAIL);
const isWriting = () => !!stage.keyboardFocus || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.CHAT_WND);
const mayClosePanels = () =>
  CharData.lv < FIRST_LEVEL_THAT_KEEPS_PANELS && !SysGameConfig.GUIDE_ONGOING && !isWriting();
/** Whether the notice of a new level or function is open, which the player must be able to read. */
const isNoticeOpen = () =>
  [PanelManageIdx.PLAYER_UPLEVEL, PanelManageIdx.FUNCTION_OPEN].some((id) => ManageBasis.PanelManage.IsPanelShow(id));

function resetIdle(): void {
  CharData.m_nHomeNoOperTime = 0;
  CharData.m_nWorldNoOperTime = 0;
}
