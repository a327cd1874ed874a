import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { DURATION, PropertySLogic } from '../../player/PropertySLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BuildData } from '../BuildData';
import { NeedList } from '../NeedList';
import { TechUplevelData } from '../panelRecords';
import { finishForGold } from '../finishForGold';
import { finishNowPrice, RESEARCH_TIME } from '../speedUps';
import { isMet, type Need } from './techConditions';
import { TechLogic } from './TechLogic';
import { troopOf, TROOPS_TYPE } from './techTroops';
import { researchWork } from '../works';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const RESEARCH_TEXT = 702103;
const NOT_RESEARCHED_TEXT = 702151;
const ASK_SPEED_UP_TEXT = 703070;
const TIME_LEFT_TEXT = 702020;

enum State {
  READY,
  RESEARCHING,
  TOP,
  QUEUE_BUSY,
  NOT_MET,
}

/** Pages of the controller "c_color" in the list of all levels. */
enum LevelColor {
  REACHED,
  NOT_REACHED,
}

/**
 * Window of a technology: its effects, the conditions of its next level, and its research. The conditions are
 * buildings, other technologies and resources. `update` draws the window. The player starts the research
 * (`onResearch`), or buys the next level for gold, which also replaces missing resources (`onUpgradeNow`).
 */
export class TechUplevel extends QF_Window<'Tech/TechUplevel'> {
  private techID = 0;
  private readonly conditions = new NeedList(this.view.getChild('lst_cost'), {
    onTech: (techID) => this.showOther(techID),
    onLeave: () => this.closeInterface(),
  });
  /** Price in gold to have the next level at once, as the window shows it. */
  private price = 0;

  constructor() {
    super('Tech/TechUplevel');
    const { view } = this;
    view.getChild('lst_help').setRenderer(this, this.drawLevel);
    view.getChild('btn_ok').onClick(this, this.onResearch);
    view.getChild('btn_upgradeNow').onClick(this, this.onUpgradeNow);
    view
      .getChild('btn_solider')
      .onClick(this, () => openPanel(P.HERO_CAMP_UI, { type: TROOPS_TYPE, selectID: troopOf(this.techID) }));
    view.getChild('btn_help').onSwitch(this, () => this.showAllLevels(!this.isShowingAllLevels));
  }

  private get isShowingAllLevels(): boolean {
    return this.view.getController('c_help').selectedIndex === 1;
  }

  /** Shows the effects of all levels in place of the conditions for the next one. */
  private showAllLevels(isShown: boolean): void {
    this.view.setPage('c_help', isShown);
  }

  private get level(): number {
    return TechLogic.data.getTechLevel(this.techID);
  }

  /** Opens for the technology of `record`. */
  override onDisplay(record: TechUplevelData | null = null): boolean {
    super.onDisplay(record);
    if (record) this.techID = record.techID;
    this.showAllLevels(false);
    // The gains of a new level appear over this window.
    const { x, y } = this.view.getChild('gra_xy').localToStage();
    Object.assign(TechLogic.data, { m_nTipX: x, m_nTipY: y });
    this.requestCosts();
    for (const type of [E.TECH_UPDATE, E.PROPERTYS_LOGIC_TECH_UPDATE])
      GameEventManager.on(type, this, () => this.update());
    GameEventManager.on(E.BUILD_UPDATE, this, () => timer.callLater(this, this.update));
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    this.update();
    return true;
  }

  /** Requests the costs with the player's bonuses, if they are not loaded yet. */
  private requestCosts(): void {
    if (!PropertySLogic.getTechInfo(this.techID)) PropertySLogic.sendUpdateTechInfo(TechLogic.getRoodID(this.techID));
  }

  /** Shows another technology, which is a condition for this one. */
  private showOther(techID: number): void {
    this.techID = techID;
    this.requestCosts();
    this.update();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows the technology, what its next level brings, and what that needs. */
  update(): void {
    const { techID, level } = this;
    const next = TemplateReader.getTechProgress(techID, level + 1);
    this.conditions.show(next ? TechLogic.getTechUnlockNeed(techID, level + 1) : []);
    this.showTech({ isTopLevel: !next });
    this.showEffects();

    // What the player can do depends on the conditions that are shown now.
    const { needs } = this.conditions;
    const seconds = next ? PropertySLogic.getTechAttr(techID, DURATION, next.costTime) : 0;
    this.showDuration(seconds);
    this.showState(!!next, needs);
    this.price = this.priceOf(seconds, needs);
    this.showPrice();
    this.updateTime();
  }

  /** Shows name, picture and level of the technology, and a button to the troops that it improves. */
  private showTech({ isTopLevel }: { isTopLevel: boolean }): void {
    const { view, techID, level } = this;
    const tech = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techID);
    const highestLevel = tech?.level ?? 0;
    // `scope` is 0 for the economy and 1 for warfare.
    const isForWar = !!tech?.scope;
    view.setPage('c_scope', isForWar);
    // Before the technology is researched, the troops that it improves are only a preview.
    const improvesTroops = troopOf(techID) !== 0;
    view.setPage('c_solider', improvesTroops);
    view.getChild('btn_solider').title = TemplateReader.getLanguageById(level ? Text.TROOPS_PAGE : Text.PREVIEW);

    const picture = view.getChild('com_tech');
    picture.getChild('lod_icon').url = ResConfig.getTechTreeIconUrl(techID);
    picture.getChild('text_level').text = `${level}/${highestLevel}`;
    picture.setPage('c_level', isTopLevel);
    view.getChild('text_name').text = tech?.name ?? '';
    view.getChild('lst_help').numItems = highestLevel;
  }

  /** Shows the effects and the prosperity of the present level and of the next one. */
  private showEffects(): void {
    const { view } = this;
    const [present, next] = [this.level, this.level + 1].map((lv) => TemplateReader.getTechProgress(this.techID, lv));
    const prosperityText = (prosperity = 0) => TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, prosperity);
    view.getChild('text_power').text = prosperityText(present?.boom);
    view.getChild('text_nextpower').text = prosperityText(next?.boom);
    view.getChild('text_effect_cur').text = present?.desc ?? TemplateReader.getLanguageById(NOT_RESEARCHED_TEXT);
    view.getChild('text_effect_next').text = next?.desc ?? '';
  }

  /** Shows how long the research takes, and how long with the card (a paid subscription) that shortens it. */
  private showDuration(seconds: number): void {
    const { view } = this;
    view.getChild('txt_uplevel_time').text = ComFunConfig.frameTime(seconds);
    const secondsWithCard = ActivityPrivilegeLogic.getTechRYTXLevelupTime(seconds);
    const advertisement = view.getChild('text_tips');
    advertisement.text = TemplateReader.getLanguageById2(Text.WITH_CARD, ComFunConfig.frameTime(secondsWithCard));
    advertisement.visible = !SysGameConfig.NOSHOWPAYFLAG;
    const hasCard = ActivityPrivilegeLogic.isRYTX();
    view.setPage('c_buy', hasCard);
  }

  /** Shows what the player can do with the technology now. */
  private showState(hasNext: boolean, needs: readonly Need[]): void {
    const { view } = this;
    // Resources do not count here: gold can replace them.
    const isBlocked = needs.some((need) => !('itemID' in need) && !isMet(need));
    const state = this.stateOf(hasNext, isBlocked);
    view.setPage('cState', state);
    // The research itself needs the resources, too.
    view.getChild('btn_ok').enabled = state === State.READY ? needs.every(isMet) : state !== State.NOT_MET;
    view.getChild('btn_upgradeNow').enabled = !isBlocked;
  }

  private stateOf(hasNext: boolean, isBlocked: boolean): State {
    if (!hasNext) return State.TOP;
    if (TechLogic.data.getTech(this.techID).upEndtime) return State.RESEARCHING;
    if (isBlocked) return State.NOT_MET;
    return BuildData.instance.hasIdleTechQueue ? State.READY : State.QUEUE_BUSY;
  }

  /** Price in gold to have the next level at once. Gold replaces the time and the missing resources. */
  private priceOf(seconds: number, needs: readonly Need[]): number {
    const missingResources = needs.flatMap((need) =>
      'itemID' in need && !isMet(need) ? [{ id: need.itemID, count: need.itemNum - need.itemCurNum }] : [],
    );
    return finishNowPrice(seconds, missingResources, numberSetting, RESEARCH_TIME);
  }

  private showPrice(): void {
    const label = this.view.getChild('com_value');
    label.icon = ResConfig.getUItemIconUrl(D.RESOURCE_ID_GOLD);
    label.title = String(this.price);
    // While the research runs, the window shows the remaining time in place of the price.
    const isRunning = TechLogic.data.getTech(this.techID).upEndtime > 0;
    const hidesPrice = isRunning || this.price <= 0;
    this.view.setPage('c_free', hidesPrice);
  }

  /** Shows the remaining time of a running research. Its button then speeds it up or, at the end, completes it. */
  private updateTime(): void {
    const { view } = this;
    const { endTime, fullTime, isFree, getNeedTime } = researchWork(this.techID);
    const isRunning = endTime > 0;
    const speedUpText = isFree ? Text.FREE : Text.SPEED_UP;
    view.getChild('btn_ok').title = TemplateReader.getLanguageById(isRunning ? speedUpText : RESEARCH_TEXT);
    if (!isRunning) return;
    Object.assign(view.getChild('bar_uplevel'), { max: fullTime, value: fullTime - getNeedTime() });
    view.getChild('text_bar_time').text = TemplateReader.getLanguageById2(
      TIME_LEFT_TEXT,
      ComFunConfig.frameTime(getNeedTime()),
    );
  }

  /** Shows what a level brings. Levels that the player has are highlighted. */
  private drawLevel(index: number, row: UiOf<'Tech/TechUplevel.lst_help_item'>): void {
    const level = index + 1;
    row.getChild('text_level').text = `Lv.${level}`;
    row.getChild('text_des').text = TemplateReader.getTechProgress(this.techID, level)?.desc ?? '';
    row.setPage('c_color', level <= this.level ? LevelColor.REACHED : LevelColor.NOT_REACHED);
  }

  /**
   * Finishes the running research if that is free, otherwise opens the window to speed it up. Returns false if no
   * research is running.
   */
  private speedUpResearch(): boolean {
    const { techID } = this;
    const work = researchWork(techID);
    if (!work.endTime) return false;
    if (work.isFree) work.finishFree();
    else openPanel(P.BUILD_UPLEVEL_CD_WND, { techID });
    return true;
  }

  /**
   * Starts the research, or speeds it up if it is running. If all queues are busy, offers to speed up the research in
   * the first one.
   */
  private onResearch(): void {
    const isRunning = this.speedUpResearch();
    if (isRunning) return;
    if (BuildData.instance.hasIdleTechQueue) {
      TechLogic.sendTechUplevel(this.techID, this.level);
      if (LegionData.isHaveLegion()) prompt(Text.LEGION_HELPS);
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_SPEED_UP_TEXT),
      okHandler: Callback.of(null, () => openPanel(P.BUILD_UPLEVEL_CD_WND, { techID: BuildData.instance.m_techIDNow })),
    });
  }

  /** Buys the next level. A running research is sped up instead. */
  private onUpgradeNow(): void {
    const isRunning = this.speedUpResearch();
    if (isRunning) return;
    finishForGold({
      popupID: MessageBoxID.TECH_UPLEVEL,
      priceOf: () => this.price,
      subjectOf: () => [researchWork(this.techID).endTime, this.level].join(),
      buy: () => this.buy(),
    });
  }

  private buy(): void {
    if (CharData.getResValue(D.RESOURCE_ID_GOLD) < this.price)
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: D.RESOURCE_ID_GOLD, demandNum: this.price });
    else TechLogic.sendTechImmediatelyUplevel(this.techID, this.level);
  }
}
