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
import { Obstacle, ConditionKind } from './rules';
import { BuildData } from './BuildData';
import { ManorLogic } from './ManorLogic';
import { TechLogic } from './TechLogic';
import { toNextBuilding } from './toNextBuilding';
import { buildingWork, researchWork, type Work } from './works';
import { BuildingId } from './BuildingId';

const NAME_AND_LEVEL_TEXT = 702028;
const PROGRESS_TEXT = 702226;
const TOP_TEXT = 702227;
const OPEN_TEXT = 702263;
const BUILDERS_IDLE_TEXT = 702027;
const SCHOLARS_IDLE_TEXT = 702026;
const NEEDS_CARD_TEXT = 108194;
const NOT_OPEN_TEXT = 109022;
const AUTOMATIC = FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT;
const REDRAW_DELAY_MS = 100;
const COUNT_UP_MS = 300;

/** Pages of the controllers "c_bar" and "c_state", which show the state of a queue. */
enum Bar {
  BUSY,
  IDLE,
  LOCKED,
}
enum State {
  BUSY = 0,
  WAITS = 2,
  FREE = 3,
}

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
  private readonly counter = { points: 0 };
  private isInTutorial = false;

  constructor() {
    super('MainInterface/MainInterface_Queue');
    this.view.setPage('c_queue_open', 1);
    this.slots.forEach(({ text }, slot) => text.onClick(this, this.press, [slot]));
    this.view.getChild('btn_buildHammer').onSwitch(this, (event: PointerInfo) => {
      event.stop();
      this.fold(!this.isFolded);
      GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    });
    this.view.getChild('btn_result').onClick(this, this.onAutomatic);
    this.view.getChild('btn_boom').onClick(this, () => openPanel(P.HOME_BOOM, {}, thenGuideDone()));
  }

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
    return this.view.getController('c_queue_open').selectedIndex === 1;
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

  private fold(folded: boolean): void {
    this.view.setPage('c_queue_open', folded);
    this.UpdataUI();
  }

  private workOf(slot: number): Work | null {
    if (slot < 2) {
      const landID = BuildData.instance.getBuildQueue()[slot];
      return landID === undefined ? null : buildingWork(landID);
    }
    const tech = TechLogic.data.getTechQueueIdx()[slot];
    return tech === -1 ? null : researchWork(tech.techID);
  }

  // Drawing the slots of the strip

  private drawSoon(): void {
    timer.once(REDRAW_DELAY_MS, this, this.UpdataUI);
  }

  UpdataUI(): void {
    const academyOpen = !BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY)?.isLockBuild;
    const slots = !academyOpen ? 2 : FunctionManage.inst.IsOpen(FunctionManageIdx.PRIVILEGE) ? 4 : 3;
    this.slots.forEach(({ item, text }, slot) => {
      item.visible = text.visible = slot < slots;
      if (slot < slots) this.drawSlot(slot);
    });
    this.view.setPage('c_build_back', slots - 1);
    this.view.getChild('btn_buildHammer').showRedPoint(this.isFolded && this.attention.includes(1));
    this.showProsperity();
  }

  private drawSlot(slot: number): void {
    const { item, text } = this.slots[slot];
    const isBuilding = slot < 2;
    const work = this.workOf(slot);
    const { m_totalManorLineNum, m_totaltechLineNum } = BuildData.instance;
    const isOpen = slot % 2 < (isBuilding ? m_totalManorLineNum : m_totaltechLineNum);
    const bar = work ? Bar.BUSY : isOpen ? Bar.IDLE : Bar.LOCKED;
    const state = !work ? State.WAITS : work.isFree ? State.FREE : State.BUSY;
    for (const part of [item, text]) {
      part.setPage('c_bar', bar);
      part.setPage('c_state', state);
    }
    text.setPage('c_buy', ActivityPrivilegeLogic.isRYTX());
    item.getChild('lod_icon').url = `ui://MainInterface/${isBuilding ? 'img_logoBuild' : 'img_logoTech'}`;
    text.getChild('text_des').text = work
      ? TemplateReader.getLanguageById2(NAME_AND_LEVEL_TEXT, work.name, work.level + 1)
      : TemplateReader.getLanguageById(emptySlotText(isBuilding, isOpen));
    const button = text.getChild('btn_fun');
    button.title = TemplateReader.getLanguageById(
      work ? (work.isFree ? Text.FREE_NOW : Text.SPEED_UP_BUILDING) : isOpen ? Text.GO : OPEN_TEXT,
    );
    // The button of a locked queue leads to the month card (a paid subscription): hide the button where purchases are
    // disabled.
    button.visible = bar !== Bar.LOCKED || !S.NOSHOWPAYFLAG;
    this.drawRedDot(slot, work, isOpen);
    if (!work) text.getChild('text_time').text = '';
  }

  private drawRedDot(slot: number, work: Work | null, isOpen: boolean): void {
    const isBuilding = slot < 2;
    const landID = isBuilding ? BuildData.instance.getBuildQueue()[slot] : undefined;
    const isHinted = landID !== undefined && GuideWeak.inst.isWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, landID);
    const isWorthIt =
      !work &&
      isOpen &&
      (isBuilding ? BuildData.getAutoCreateList()[0]?.obstacle === Obstacle.NONE : TechLogic.isUpgradeable(1));
    this.slots[slot].text.getChild('btn_fun').showRedPoint(!!work?.isFree || isHinted || isWorthIt);
    this.attention[slot] = Number(work ? work.isFree || isHinted : isOpen);
  }

  private updateBars(): void {
    this.slots.forEach(({ item, text }, slot) => {
      const work = item.visible && !this.isFolded ? this.workOf(slot) : null;
      if (!work) return;
      Object.assign(item.getChild('bar_time'), { max: work.fullTime, value: work.fullTime - work.getNeedTime(false) });
      text.getChild('text_time').text = ComFunConfig.frameTime(work.getNeedTime());
    });
  }

  private eachSecond(): void {
    this.slots.forEach((_, slot) => {
      if (this.slots[slot].item.visible && this.workOf(slot)) this.drawSlot(slot);
    });
    this.showAutomatic();
  }

  private showAutomatic(): void {
    const button = this.view.getChild('btn_result');
    const swing = button.getTransition('ani_build');
    const runs = BuildData.isAutoCreating;
    if (runs && !swing.playing) swing.play(undefined, -1);
    else if (!runs) swing.stop(true);
    button.setPage('c_state', runs);
    const isOpen = FunctionManage.inst.IsOpen(AUTOMATIC);
    const { state } = isOpen && ManorLogic.getBuildQueUseNum() ? BuildData.getAutoCreateBuildState() : { state: 0 };
    button.setPage('c_resources', state <= 0 ? 0 : state === ConditionKind.RESOURCE ? 1 : 2);
    button.setPage(
      'c_red',
      isOpen && (BuildData.instance.isHaveAutoCreateResult() || BuildData.isHaveAutoCreateItem()),
    );
  }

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

  private eventAttribute({ resID, lastValue }: { resID: number; lastValue: number }): void {
    if (resID === S.PLAYER_ATTR_HOME_BOOM_EXP) this.showProsperity(lastValue);
    else if (resID === S.PLAYER_ATTR_HOME_BOOM_LV || resID === S.PLAYER_ATTR_TERRITORY_LEVEL) this.showProsperity();
    else if (resID === S.PLAYER_ATTR_LV || RESOURCES.includes(resID)) timer.callLater(this, this.UpdataUI);
  }

  // Prosperity of the city

  private showProsperity(from?: number): void {
    const { CharData } = ManageBasis;
    const level = CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_LV);
    const points = CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_EXP);
    const row = (id: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, id);
    const now = row(level);
    const next = row(level + 1);
    const button = this.view.getChild('btn_boom');
    this.view.setPage('c_lv', FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM_BUTTON) ? 0 : 1);
    button.setPage('c_state', ManorLogic.isHomeBoomRedDot() || ManorLogic.isShowTerritoryRedDot());
    Tween.clearAll(this.counter);
    if (!next) button.title = TemplateReader.getLanguageById(TOP_TEXT);
    if (!now || !next) return;
    const show = () =>
      (button.title = TemplateReader.getLanguageById2(
        PROGRESS_TEXT,
        Math.floor(this.counter.points) - now.needboom,
        next.needboom - now.needboom,
      ));
    this.counter.points = typeof from === 'number' && from < points ? from : points;
    show();
    if (this.counter.points < points) Tween.to(this.counter, { points }, COUNT_UP_MS).onUpdate = show;
  }

  // Taps on a slot of the strip

  private press(slot: number): void {
    const isBuilding = slot < 2;
    const landID = isBuilding ? BuildData.instance.getBuildQueue()[slot] : undefined;
    const tech = isBuilding ? -1 : TechLogic.data.getTechQueueIdx()[slot];
    const work = this.workOf(slot);
    if (work?.isFree) work.finishFree();
    else if (landID !== undefined) openPanel(P.BUILD_UPLEVEL_CD_WND, { landID });
    else if (tech !== -1) openPanel(P.BUILD_UPLEVEL_CD_WND, { techID: tech.techID });
    else if (this.slots[slot].item.getController('c_bar').selectedIndex === Bar.LOCKED) openSecondQueue();
    else if (isBuilding) toNextBuilding();
    else showAcademy();
    if (landID !== undefined) GameEventManager.event(E.BUILD_SEE_BUILD_LAND, landID);
  }
}

/** Text for a slot without running work. */
function emptySlotText(isBuilding: boolean, isOpen: boolean): TextId {
  if (isOpen) return isBuilding ? BUILDERS_IDLE_TEXT : SCHOLARS_IDLE_TEXT;
  return S.NOSHOWPAYFLAG ? NOT_OPEN_TEXT : NEEDS_CARD_TEXT;
}

function openSecondQueue(): void {
  if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RECHARGE_CARD))
    openPanel(P.RECHARGE_DLG, { tab: RechargeTab.CARDS });
}

function showAcademy(): void {
  const academy = BuildData.getBuildInfoByBuildID(BuildingId.ACADEMY);
  if (academy) GameEventManager.event(E.BUILD_SEE_BUILD_OPEN, [academy.landID, 'btn_fun10']);
}
