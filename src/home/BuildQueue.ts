import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { SysGameConfig as S } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import type { UiObject } from '../engine/ui/UiObject';
import { GuideWeak } from '../tasks/tutorial/GuideWeak';
import { GUIDE_WEAK_TYPE } from '../tasks/tutorial/GUIDE_WEAK_TYPE';
import { Page } from '../ui/framework/Page';
import { AutomaticButton } from './AutomaticButton';
import { ProsperityButton } from './territory/ProsperityButton';
import { pressQueue, countVisibleSlots, isBuildingSlot, workOf, isQueueOpen } from './queueSlots';
import { Obstacle } from './rules';
import { BuildData } from './BuildData';
import { ManorLogic } from './ManorLogic';
import { TechLogic } from './tech/TechLogic';
import { toNextBuilding } from './toNextBuilding';
import type { Work } from './works';

const NAME_AND_LEVEL_TEXT = 702028;
const BUILDERS_IDLE_TEXT = 702027;
const SCHOLARS_IDLE_TEXT = 702026;
const NOT_OPEN_TEXT = 109022;
const REDRAW_DELAY_MS = 100;

/** Pages of the controller "c_queue_open". */
enum Strip {
  OPEN,
  FOLDED,
}

/** Pages of the controller "c_bar": what a slot shows. */
enum Bar {
  BUSY,
  IDLE,
  LOCKED,
}

/** Pages of the controller "c_state": which button a slot with running work has. */
enum State {
  BUSY = 0,
  NO_WORK = 2,
  /** The remaining time is so short that the work can be completed free of charge. */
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
 * Part of the main interface in the city: a strip with the queues for construction and research, and the buttons of
 * automatic building and of the city's prosperity. Each queue does one work at a time and has a slot in the strip
 * (`queueSlots.ts`). `UpdataUI` draws the strip.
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
  private isInTutorial = false;
  private readonly automaticButton = new AutomaticButton(this.view);
  private readonly prosperityButton = new ProsperityButton(this.view);

  constructor() {
    super('MainInterface/MainInterface_Queue');
    this.view.setPage('c_queue_open', Strip.FOLDED);
    this.slots.forEach(({ text }, slot) => text.onClick(this, pressQueue, [slot]));
    this.view.getChild('btn_buildHammer').onSwitch(this, (event: PointerInfo) => {
      event.stop();
      this.fold(!this.isFolded);
      GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    });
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
    on(E.BUILD_REMOVE, this, () => this.prosperityButton.show());
    on(E.EVENT_PUBLIC_TIMER_1S, this, this.eachSecond);
    timer.frameLoop(1, this, this.updateBars);
    this.UpdataUI();
    this.automaticButton.show();
    return true;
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

  // Drawing the slots of the strip

  /** Draws the strip once after several events that arrive together. */
  private drawSoon(): void {
    timer.once(REDRAW_DELAY_MS, this, this.UpdataUI);
  }

  /**
   * Draws the queues for construction and research, and the city's prosperity. While the strip with the queues is
   * folded, its button has a red dot if one of them needs attention.
   */
  UpdataUI(): void {
    const visibleSlots = countVisibleSlots();
    this.slots.forEach(({ item, text }, slot) => {
      item.visible = text.visible = slot < visibleSlots;
      // Also notes in `attention` whether the queue is idle or can be completed.
      if (slot < visibleSlots) this.drawSlot(slot);
    });
    // The background is as large as the visible slots.
    this.view.setPage('c_build_back', visibleSlots - 1);
    const hasRedDot = this.isFolded && this.attention.some(Boolean);
    const [usualKind, offsetX, offsetY] = [0, 0, 0];
    this.view.getChild('btn_buildHammer').showRedPoint(hasRedDot, usualKind, offsetX, offsetY, 'MainInterface');
    this.prosperityButton.show();
  }

  /** Shows what a queue is working on, or that it is idle or locked, with a button for what the player can do then. */
  private drawSlot(slot: number): void {
    const { item: picture, text: label } = this.slots[slot];
    const isBuilding = isBuildingSlot(slot);
    const work = workOf(slot);
    const isOpen = isQueueOpen(slot);
    for (const part of [picture, label]) {
      part.setPage('c_bar', barOf(work, isOpen));
      part.setPage('c_state', stateOf(work));
    }
    // The glory privilege (a paid card) shortens constructions.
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

  /**
   * Shows the button for what the player can do in a slot: speed up the work, start something, or open the queue. The
   * button has a red dot if he should press it.
   */
  private drawButton(slot: number, work: Work | null, isOpen: boolean): void {
    const button = this.slots[slot].text.getChild('btn_fun');
    button.title = TemplateReader.getLanguageById(buttonText(work, isOpen));
    // A locked queue is opened by the month card (a paid subscription).
    const leadsToPurchase = !work && !isOpen;
    button.visible = !leadsToPurchase || !S.NOSHOWPAYFLAG;

    // The work can be completed free of charge, a hint for new players is shown, or an idle queue could start something.
    const landID = isBuildingSlot(slot) ? BuildData.instance.getBuildQueue()[slot] : undefined;
    const hasHint = landID !== undefined && GuideWeak.inst.isWeakGuid(GUIDE_WEAK_TYPE.BUILD_UPLEVEL, landID);
    const isIdle = !work && isOpen;
    const canStart = isIdle && (isBuildingSlot(slot) ? canBuild() : TechLogic.isUpgradeable());
    button.showRedPoint(!!work?.isFree || hasHint || canStart);
    // The folded strip also has a red dot for an idle queue that cannot start anything now.
    this.attention[slot] = Number(work ? work.isFree || hasHint : isIdle);
  }

  /** Moves the progress bars in every frame. */
  private updateBars(): void {
    this.slots.forEach(({ item, text }, slot) => {
      const work = item.visible && !this.isFolded ? workOf(slot) : null;
      if (!work) return;
      Object.assign(item.getChild('bar_time'), { max: work.fullTime, value: work.fullTime - work.getNeedTime(false) });
      text.getChild('text_time').text = ComFunConfig.frameTime(work.getNeedTime());
    });
  }

  /** Work can become free to complete without an event. */
  private eachSecond(): void {
    this.slots.forEach(({ item }, slot) => {
      if (item.visible && workOf(slot)) this.drawSlot(slot);
    });
    this.automaticButton.show();
  }

  // Updating the strip after events

  private eventTechUpdate(): void {
    GameEventManager.event(E.TECH_QUEUE);
    this.drawSoon();
  }

  /** Called when an attribute of the player has changed. New points of prosperity count up. */
  private eventAttribute({ resID, lastValue }: { resID: number; lastValue: number }): void {
    if (resID === S.PLAYER_ATTR_HOME_BOOM_EXP) this.prosperityButton.show(lastValue);
    else if (resID === S.PLAYER_ATTR_HOME_BOOM_LV || resID === S.PLAYER_ATTR_TERRITORY_LEVEL)
      this.prosperityButton.show();
    // A level or a resource may be all that an idle queue still needs.
    else if (resID === S.PLAYER_ATTR_LV || RESOURCES.includes(resID)) timer.callLater(this, this.UpdataUI);
  }

  getBtn(name: string): UiObject | null {
    return this.view.findChild(name);
  }

  // Questions about construction, for other parts of the game

  /** Whether an open queue for construction is idle. */
  static getBuildQueUseNum(): boolean {
    return ManorLogic.getBuildQueUseNum();
  }

  /** 1 if the player meets all conditions for the next level of a building, otherwise 0. */
  static getIsUpLevel(landID: number, buildID: number, level: number): number {
    const conditions = BuildData.getBuildUpLevelNeedItemEx(landID, buildID, level + 1);
    return conditions.length && conditions.every(({ ok }) => ok) ? 1 : 0;
  }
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
