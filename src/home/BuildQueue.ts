import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { RechargeTab } from '../core/RechargeTab';
import { SysGameConfig as S } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiObject } from '../engine/ui/UiObject';
import { GuideWeak } from '../tasks/tutorial/GuideWeak';
import { GUIDE_WEAK_TYPE } from '../tasks/tutorial/GUIDE_WEAK_TYPE';
import { Page } from '../ui/framework/Page';
import { Obstacle, ConditionKind, RingButton } from './rules';
import { BuildData } from './BuildData';
import { ManorLogic } from './ManorLogic';
import { TechLogic } from './TechLogic';
import { toNextBuilding } from './toNextBuilding';
import { buildingWork, researchWork, type Work } from './works';
import { BuildingId } from './BuildingId';
import { FIRST_RESEARCH_SLOT, NO_RESEARCH } from './techRules';

const NAME_AND_LEVEL_TEXT = 702028;
const PROGRESS_TEXT = 702226;
const TOP_TEXT = 702227;
const BUILDERS_IDLE_TEXT = 702027;
const SCHOLARS_IDLE_TEXT = 702026;
const NOT_OPEN_TEXT = 109022;
/** The function "automatic building", which opens at a certain player level. */
const AUTOMATIC = FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT;
const REDRAW_DELAY_MS = 100;
const COUNT_UP_MS = 300;

/** Pages of the controller "c_queue_open". */
enum Strip {
  OPEN,
  FOLDED,
}

/** Pages of the controller "c_bar": the state of a queue. */
enum Bar {
  BUSY,
  IDLE,
  LOCKED,
}

/** Pages of the controller "c_state": the state of the work in a queue. */
enum State {
  BUSY = 0,
  NO_WORK = 2,
  /** The remaining time is so short that the work can be completed free of charge. */
  FREE = 3,
}

/** Pages of the controller "c_resources": what automatic building is waiting for. */
enum Missing {
  NOTHING,
  RESOURCES,
  /** Another building or the player must first have a higher level. */
  LEVEL,
}

/** Number of slots of the strip that belong to construction. The slots after them belong to research. */
const BUILDING_SLOTS = FIRST_RESEARCH_SLOT;
const isBuildingSlot = (slot: number) => slot < BUILDING_SLOTS;

const RESOURCES: readonly number[] = [
  D.RESOURCE_ID_FOOD,
  D.RESOURCE_ID_MU,
  D.RESOURCE_ID_SILVER,
  D.RESOURCE_ID_SHI,
  D.RESOURCE_ID_TIE,
];

/**
 * Part of the main interface in the city: a strip with the queues for construction and research, and the city's
 * prosperity.
 */
export class BuildQueue extends Page<'MainInterface/MainInterface_Queue'> {
  private readonly slots = ([0, 1, 2, 3] as const).map((slot) => ({
    item: this.view.getChild(`build_item_${slot}`),
    text: this.view.getChild(`build_item_text${slot}`),
  }));
  /**
   * For each slot of the strip, 1 if its queue needs the player's attention. If any value is 1, the folded strip has a
   * red dot.
   */
  private readonly attention = D.BUILD_QUEUE_RED;
  /** The displayed points of prosperity, which count up to the player's points. */
  private readonly counter = { points: 0 };
  private isInTutorial = false;

  constructor() {
    super('MainInterface/MainInterface_Queue');
    this.view.setPage('c_queue_open', Strip.FOLDED);
    this.slots.forEach(({ text }, slot) => text.onClick(this, this.press, [slot]));
    this.view.getChild('btn_buildHammer').onSwitch(this, (event: PointerInfo) => {
      event.stop();
      this.fold(!this.isFolded);
      GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    });
    this.view.getChild('btn_result').onClick(this, this.onAutomatic);
    this.view.getChild('btn_boom').onClick(this, () => openPanel(P.HOME_BOOM, {}, thenGuideDone()));
  }

  /** Shows the strip and keeps it up to date while the player is in his city. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { on } = GameEventManager;
    for (const type of [E.BUILD_QUEUE, E.BUILD_UPLEVEL, E.REFRESH_BUILD_QUEUE, E.BUILD_UPDATE, E.BUILD_UNLOCK_UPDATE])
      on(type, this, this.drawSoon);
    on(E.TECH_UPDATE, this, this.eventTechUpdate);
    on(E.GUIDE_PLAY, this, this.onTutorialStart);
    on(E.GUIDE_OVER, this, this.onTutorialEnd);
    on(E.PLAYER_ATTR_UPDATE_SPECIFY, this, this.eventAttribute);
    on(E.BUILD_QUEUE_GOTO_BUILD, this, toNextBuilding);
    on(E.BUILD_REMOVE, this, () => this.showProsperity());
    on(E.EVENT_PUBLIC_TIMER_1S, this, this.eachSecond);
    timer.frameLoop(1, this, this.updateBars);
    this.UpdataUI();
    this.showAutomatic();
    return true;
  }

  getBtn(name: string): UiObject | null {
    return this.view.findChild(name);
  }

  static getBuildQueUseNum(): boolean {
    return ManorLogic.getBuildQueUseNum();
  }

  static getIsUpLevel(landID: number, buildID: number, level: number): number {
    const conditions = BuildData.getBuildUpLevelNeedItemEx(landID, buildID, level + 1);
    return conditions.length && conditions.every(({ ok }) => ok) ? 1 : 0;
  }

  private get isFolded(): boolean {
    return this.view.getController('c_queue_open').selectedIndex === Strip.FOLDED;
  }

  private onTutorialStart(): void {
    this.isInTutorial = true;
    this.fold(true);
  }

  /** `GUIDE_OVER` is also sent during login, when no tutorial was running: the strip stays folded then. */
  private onTutorialEnd(): void {
    if (this.isInTutorial) this.fold(false);
    this.isInTutorial = false;
  }

  private fold(isFolded: boolean): void {
    this.view.setPage('c_queue_open', isFolded ? Strip.FOLDED : Strip.OPEN);
    this.UpdataUI();
  }

  /** The construction or research that a slot shows; null if its queue is idle or locked. */
  private workOf(slot: number): Work | null {
    if (isBuildingSlot(slot)) {
      const landID = BuildData.instance.getBuildQueue()[slot];
      return landID === undefined ? null : buildingWork(landID);
    }
    const tech = TechLogic.data.getTechQueueIdx()[slot];
    return tech === NO_RESEARCH ? null : researchWork(tech.techID);
  }

  // Drawing the slots of the strip

  /** Draws the strip once after several events that arrive together. */
  private drawSoon(): void {
    timer.once(REDRAW_DELAY_MS, this, this.UpdataUI);
  }

  /** Draws all slots, the prosperity, and the red dot that the folded strip has if a queue needs attention. */
  UpdataUI(): void {
    const visibleSlots = countVisibleSlots();
    this.slots.forEach(({ item, text }, slot) => {
      item.visible = text.visible = slot < visibleSlots;
      if (slot < visibleSlots) this.drawSlot(slot);
    });
    // The background is as large as the visible slots.
    this.view.setPage('c_build_back', visibleSlots - 1);
    const needsAttention = this.attention.some(Boolean);
    this.view.getChild('btn_buildHammer').showRedPoint(this.isFolded && needsAttention, 0, 0, 0, 'MainInterface');
    this.showProsperity();
  }

  /** Shows what a queue is working on, or that it is idle or locked, with a button for what the player can do then. */
  private drawSlot(slot: number): void {
    const { item: picture, text: label } = this.slots[slot];
    const isBuilding = isBuildingSlot(slot);
    const work = this.workOf(slot);
    const isOpen = isQueueOpen(slot);
    for (const part of [picture, label]) {
      part.setPage('c_bar', barOf(work, isOpen));
      part.setPage('c_state', stateOf(work));
    }
    const hasPrivilegeCard = ActivityPrivilegeLogic.isRYTX();
    label.setPage('c_buy', hasPrivilegeCard);
    picture.getChild('lod_icon').url = `ui://MainInterface/${isBuilding ? 'img_logoBuild' : 'img_logoTech'}`;
    label.getChild('text_des').text = work
      ? TemplateReader.getLanguageById2(NAME_AND_LEVEL_TEXT, work.name, work.level + 1)
      : TemplateReader.getLanguageById(emptySlotText(isBuilding, isOpen));
    this.drawButton(slot, work, isOpen);
    // `updateBars` shows the remaining time of running work.
    if (!work) label.getChild('text_time').text = '';
  }

  /** Shows the button for what the player can do in a slot: speed up the work, start something, or open the queue. */
  private drawButton(slot: number, work: Work | null, isOpen: boolean): void {
    const button = this.slots[slot].text.getChild('btn_fun');
    button.title = TemplateReader.getLanguageById(buttonText(work, isOpen));
    // A locked queue is opened by the month card (a paid subscription).
    const leadsToPurchase = !work && !isOpen;
    button.visible = !leadsToPurchase || !S.NOSHOWPAYFLAG;
    this.drawRedDot(slot, work, isOpen);
  }

  /**
   * Shows a red dot on the button of a slot if the player should press it: the work can be completed free of charge, a
   * hint for new players is shown, or an idle queue could start something.
   */
  private drawRedDot(slot: number, work: Work | null, isOpen: boolean): void {
    const landID = isBuildingSlot(slot) ? BuildData.instance.getBuildQueue()[slot] : undefined;
    const hasHint = landID !== undefined && GuideWeak.inst.isWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, landID);
    const isIdle = !work && isOpen;
    const isUseful = isIdle && (isBuildingSlot(slot) ? canBuild() : TechLogic.isUpgradeable());
    this.slots[slot].text.getChild('btn_fun').showRedPoint(!!work?.isFree || hasHint || isUseful);
    this.attention[slot] = Number(work ? work.isFree || hasHint : isIdle);
  }

  /** Moves the progress bars in every frame. */
  private updateBars(): void {
    this.slots.forEach(({ item, text }, slot) => {
      const work = item.visible && !this.isFolded ? this.workOf(slot) : null;
      if (!work) return;
      Object.assign(item.getChild('bar_time'), { max: work.fullTime, value: work.fullTime - work.getNeedTime(false) });
      text.getChild('text_time').text = ComFunConfig.frameTime(work.getNeedTime());
    });
  }

  /** Work can become free to complete without an event. */
  private eachSecond(): void {
    this.slots.forEach(({ item }, slot) => {
      if (item.visible && this.workOf(slot)) this.drawSlot(slot);
    });
    this.showAutomatic();
  }

  /** Draws the button of automatic building: it swings while that runs, and has a mark for what it is waiting for. */
  private showAutomatic(): void {
    const button = this.view.getChild('btn_result');
    const swing = button.getTransition('ani_build');
    const isRunning = BuildData.isAutoCreating;
    if (isRunning && !swing.playing) swing.repeat();
    else if (!isRunning) swing.stop(true);
    button.setPage('c_state', isRunning);
    const isOpen = FunctionManage.inst.IsOpen(AUTOMATIC);
    const { hasIdleBuildQueue: hasIdleQueue } = BuildData.instance;
    button.setPage('c_resources', isOpen && hasIdleQueue ? missingForNextBuilding() : Missing.NOTHING);
    const hasNews = BuildData.instance.isHaveAutoCreateResult() || BuildData.isHaveAutoCreateItem();
    button.setPage('c_red', isOpen && hasNews);
  }

  /** Opens automatic building, or says from which player level it is available. */
  private onAutomatic(): void {
    if (FunctionManage.inst.IsOpen(AUTOMATIC)) {
      openPanel(P.BUILD_AUTO_CREATE_RESULT);
      return;
    }
    const row = FunctionManage.inst.getMixFunctionTm(AUTOMATIC);
    openPanel(P.COMMON_ITEM_ACCESSPOPUP, {
      itemID: D.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, row?.lv, row?.name),
    });
  }

  // Updating the strip after events

  private eventTechUpdate(): void {
    GameEventManager.event(E.TECH_QUEUE);
    this.drawSoon();
  }

  /** Called when an attribute of the player has changed. New points of prosperity count up. */
  private eventAttribute({ resID, lastValue }: { resID: number; lastValue: number }): void {
    if (resID === S.PLAYER_ATTR_HOME_BOOM_EXP) this.showProsperity(lastValue);
    else if (resID === S.PLAYER_ATTR_HOME_BOOM_LV || resID === S.PLAYER_ATTR_TERRITORY_LEVEL) this.showProsperity();
    // A level or a resource may be all that an idle queue still needs.
    else if (resID === S.PLAYER_ATTR_LV || RESOURCES.includes(resID)) timer.callLater(this, this.UpdataUI);
  }

  // Prosperity of the city

  /**
   * Shows the player's points since his present level of prosperity, and how many the next level needs. With
   * `previousPoints`, counts up from there.
   */
  private showProsperity(previousPoints?: number): void {
    this.showProsperityButton();
    const level = ManageBasis.CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_LV);
    const pointsFor = (id: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, id)?.needboom;
    const pointsOfLevel = pointsFor(level);
    const pointsOfNext = pointsFor(level + 1);
    Tween.clearAll(this.counter);
    const isTopLevel = pointsOfNext === undefined;
    if (isTopLevel) this.view.getChild('btn_boom').title = TemplateReader.getLanguageById(TOP_TEXT);
    // Level 0, before the player's data has arrived, has no points.
    else if (pointsOfLevel !== undefined) this.countUpPoints(pointsOfLevel, pointsOfNext, previousPoints);
  }

  /** Shows the button from a certain player level on, with a red mark if prosperity or territory can be raised. */
  private showProsperityButton(): void {
    const isHidden = !FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM_BUTTON);
    this.view.setPage('c_lv', isHidden);
    const canRaiseLevel = ManorLogic.isHomeBoomRedDot() || ManorLogic.isShowTerritoryRedDot();
    this.view.getChild('btn_boom').setPage('c_state', canRaiseLevel);
  }

  /** Shows the progress from one level of prosperity to the next, such as "20/90". */
  private countUpPoints(pointsOfLevel: number, pointsOfNext: number, previousPoints?: number): void {
    const points = ManageBasis.CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_EXP);
    const show = () => {
      const gained = Math.floor(this.counter.points) - pointsOfLevel;
      const needed = pointsOfNext - pointsOfLevel;
      this.view.getChild('btn_boom').title = TemplateReader.getLanguageById2(PROGRESS_TEXT, gained, needed);
    };
    const isGain = typeof previousPoints === 'number' && previousPoints < points;
    this.counter.points = isGain ? previousPoints : points;
    show();
    if (isGain) Tween.to(this.counter, { points }, COUNT_UP_MS).onUpdate = show;
  }

  // Taps on a slot of the strip

  private press(slot: number): void {
    if (isBuildingSlot(slot)) this.pressBuildingSlot(slot);
    else this.pressResearchSlot(slot);
  }

  private pressBuildingSlot(slot: number): void {
    const landID = BuildData.instance.getBuildQueue()[slot];
    if (landID === undefined) {
      this.useEmptyQueue(slot);
      return;
    }
    completeOrSpeedUp(buildingWork(landID), { landID });
    // Moves the map to the building.
    GameEventManager.event(E.BUILD_SEE_BUILD_LAND, landID);
  }

  private pressResearchSlot(slot: number): void {
    const research = TechLogic.data.getTechQueueIdx()[slot];
    if (research === NO_RESEARCH) this.useEmptyQueue(slot);
    else completeOrSpeedUp(researchWork(research.techID), { techID: research.techID });
  }

  /** Leads the player to something that an idle queue can work on, or to what opens a locked queue. */
  private useEmptyQueue(slot: number): void {
    const isLocked = this.slots[slot].item.getController('c_bar').selectedIndex === Bar.LOCKED;
    if (isLocked) openSecondQueue();
    else if (isBuildingSlot(slot)) toNextBuilding();
    else showAcademy();
  }
}

/** Completes work that is free to complete. For other work, opens the window to speed it up. */
function completeOrSpeedUp(work: Work | null, subject: { landID: number } | { techID: number }): void {
  if (work?.isFree) work.finishFree();
  else openPanel(P.BUILD_UPLEVEL_CD_WND, subject);
}

/** Slots that the player can see: two for construction, and those for research once the academy is open. */
function countVisibleSlots(): number {
  const isAcademyOpen = !BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY)?.isLockBuild;
  if (!isAcademyOpen) return BUILDING_SLOTS;
  const isSecondResearchOffered = FunctionManage.inst.IsOpen(FunctionManageIdx.PRIVILEGE);
  return BUILDING_SLOTS + (isSecondResearchOffered ? 2 : 1);
}

/** Whether the player may use the queue of a slot. The second queues need a month card or a privilege card. */
function isQueueOpen(slot: number): boolean {
  const { m_totalManorLineNum: buildingQueues, m_totaltechLineNum: researchQueues } = BuildData.instance;
  return isBuildingSlot(slot) ? slot < buildingQueues : slot - BUILDING_SLOTS < researchQueues;
}

function barOf(work: Work | null, isOpen: boolean): Bar {
  if (work) return Bar.BUSY;
  return isOpen ? Bar.IDLE : Bar.LOCKED;
}

function stateOf(work: Work | null): State {
  if (!work) return State.NO_WORK;
  return work.isFree ? State.FREE : State.BUSY;
}

function buttonText(work: Work | null, isOpen: boolean): TextId {
  if (work) return work.isFree ? Text.FREE_NOW : Text.SPEED_UP_BUILDING;
  return isOpen ? Text.GO : Text.OPEN_QUEUE;
}

/** Text for a slot without running work. */
function emptySlotText(isBuilding: boolean, isOpen: boolean): TextId {
  if (isOpen) return isBuilding ? BUILDERS_IDLE_TEXT : SCHOLARS_IDLE_TEXT;
  return S.NOSHOWPAYFLAG ? NOT_OPEN_TEXT : Text.QUEUE_NEEDS_CARD;
}

/** Whether something could be built now. The list begins with what has the fewest obstacles. */
const canBuild = (): boolean => BuildData.getAutoCreateList()[0]?.obstacle === Obstacle.NONE;

/** What automatic building lacks for the next building that it has chosen. */
function missingForNextBuilding(): Missing {
  const { state } = BuildData.getAutoCreateBuildState();
  // 0: nothing is missing. Below 0: everything is built.
  if (state <= 0) return Missing.NOTHING;
  return state === ConditionKind.RESOURCE ? Missing.RESOURCES : Missing.LEVEL;
}

/** Opens the shop of the month card (a paid subscription), which opens the second queues. */
function openSecondQueue(): void {
  if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RECHARGE_CARD))
    openPanel(P.RECHARGE_DLG, { tab: RechargeTab.CARDS });
}

/** Moves the view to the academy, where the player can start a research. */
function showAcademy(): void {
  const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
  if (academy) GameEventManager.event(E.BUILD_SEE_BUILD_OPEN, [academy.landID, RingButton.SPECIAL]);
}
