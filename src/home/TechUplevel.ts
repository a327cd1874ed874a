/*
 * Shows one technology, checks what its next level needs, and lets the player research it, speed
 * it up or pay gold for it. `update` is the central step: it rebuilds `needs` from `TechLogic`,
 * and the state, the price and the condition rows are then derived from that array. Events about
 * technologies, bonuses, buildings and belongings lead back to `update`, while the one-second
 * timer refreshes just the countdown. The buttons send requests through `TechLogic` and do not
 * change the level themselves; the new level shows once `TechLogic.data` holds it. Jumping to a
 * required technology reuses the same window with another `techID`.
 */
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { buildingName, itemName } from '../core/names';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import { inCity } from './inCity';
import { TechUplevelData } from './panelRecords';
import { finishNowPrice, RESEARCH_TIME } from './rules';
import { isMet, type Need, TechLogic } from './TechLogic';
import { troopOf } from './techTroops';
import { researchWork } from './works';
import { MessageBoxKind } from '../core/MessageBoxKind';

const RESEARCH_TEXT = 702103;
const REQUIRES_TEXT = 105019;
const SEVERAL_BUILDINGS_TEXT = 702014;
const NOT_RESEARCHED_TEXT = 702151;
const ASK_SPEED_UP_TEXT = 703070;
const GET_TEXT = 105038;
const TIME_LEFT_TEXT = 702020;

/**
 * The numeric values go straight to `setPage` for `cState`, so the order of the members must match
 * the order of the pages.
 */
enum State {
  READY,
  RESEARCHING,
  TOP,
  QUEUE_BUSY,
  NOT_MET,
}

/** Sort order of the conditions: buildings, then other conditions that are not met, then those that are met. */
function rank(need: Need): number {
  // Buildings stay first whether met or not. For the others the order is: unmet technology 2,
  // unmet item 3, met technology 20, met item 30.
  if ('buildID' in need) return 0;
  return 'techID' in need ? (isMet(need) ? 20 : 2) : isMet(need) ? 30 : 3;
}

/** Window of a technology: its effects, the conditions of its next level, and its research. */
export class TechUplevel extends QF_Window<'Tech/TechUplevel'> {
  private techID = 0;
  /**
   * Conditions for the next level, in display order, since `drawNeed` finds its row by index.
   * Empty when there is no next level.
   */
  private needs: Need[] = [];
  /**
   * Gold for finishing at once, set by `showPrice`. Zero means that `onUpgradeNow` buys without
   * asking.
   */
  private price = 0;

  constructor() {
    super('Tech/TechUplevel');
    const { view } = this;
    view.getChild('lst_cost').setRenderer(this, this.drawNeed);
    view.getChild('lst_help').setRenderer(this, this.drawLevel);
    view.getChild('btn_ok').onClick(this, this.onResearch);
    view.getChild('btn_upgradeNow').onClick(this, this.onUpgradeNow);
    // `techID` is read at the click, not here, because `onJump` can change it while the window
    // stays open.
    view
      .getChild('btn_solider')
      .onClick(this, () => openPanel(P.HERO_CAMP_UI, { type: 1, selectID: troopOf(this.techID) }));
    view
      .getChild('btn_help')
      .onSwitch(this, () => view.setPage('c_help', 1 - view.getController('c_help').selectedIndex));
  }

  /**
   * Read from the shared data each time, so a reply that raises the level needs no copy to be
   * updated here.
   */
  private get level(): number {
    return TechLogic.data.getTechLevel(this.techID);
  }

  /**
   * Without a record the window keeps the technology it showed before.
   */
  override onDisplay(record: TechUplevelData | null = null): boolean {
    super.onDisplay(record);
    if (record) this.techID = record.techID;
    this.view.setPage('c_help', 0);
    const place = this.view.getChild('gra_xy').localToStage();
    Object.assign(TechLogic.data, { m_nTipX: place.x, m_nTipY: place.y });
    this.requestCosts();
    for (const type of [E.TECH_UPDATE, E.PROPERTYS_LOGIC_TECH_UPDATE])
      GameEventManager.on(type, this, () => this.update());
    GameEventManager.on(E.BUILD_UPDATE, this, () => timer.callLater(this, this.update));
    // Calls `updateTime` rather than `update`, so the lists and the price are not rebuilt each
    // second.
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    this.update();
    return true;
  }

  /** Requests the costs with the player's bonuses, if they are not loaded yet. */
  private requestCosts(): void {
    // The request names the root of the tree, not the single technology.
    if (!PropertySLogic.getTechInfo(this.techID)) PropertySLogic.sendUpdateTechInfo(TechLogic.getRoodID(this.techID));
  }

  /**
   * `needs` holds the amounts as they were when it was built, so a change of belongings requires a
   * full rebuild.
   */
  protected override belongingsChanged(): void {
    this.update();
  }

  /**
   * Redraws everything for the present `techID`. `needs` has to be assigned before the list sizes
   * are set and before `showState` and `showPrice` run, because they all read it.
   */
  update(): void {
    const { view, techID, level } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techID);
    // At level 3 these are the rows for levels 3 and 4. A missing `next` means that the top level
    // is reached; a missing `now` falls back to the text for a technology not yet researched.
    const [now, next] = [level, level + 1].map((lv) => TemplateReader.getTechProgress(techID, lv));
    const text = (id: Parameters<typeof TemplateReader.getLanguageById>[0]) => TemplateReader.getLanguageById(id);
    // Sorting in place is harmless here, because `getTechUnlockNeed` builds a new array on each
    // call.
    this.needs = next ? TechLogic.getTechUnlockNeed(techID, level + 1).sort((a, b) => rank(a) - rank(b)) : [];
    view.setPage('c_scope', row?.scope ? 1 : 0);
    view.setPage('c_solider', troopOf(techID) ? 1 : 0);
    view.getChild('btn_solider').title = text(level ? Text.TROOPS_PAGE : Text.PREVIEW);
    const picture = view.getChild('com_tech');
    picture.getChild('lod_icon').url = ResConfig.getTechTreeIconUrl(techID);
    picture.getChild('text_level').text = `${level}/${row?.level ?? 0}`;
    picture.setPage('c_level', next ? 0 : 1);
    view.getChild('text_name').text = row?.name ?? '';
    view.getChild('text_power').text = TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, now?.boom ?? 0);
    view.getChild('text_nextpower').text = TemplateReader.getLanguageById2(Text.PROSPERITY_GAINED, next?.boom ?? 0);
    view.getChild('text_effect_cur').text = now?.desc ?? text(NOT_RESEARCHED_TEXT);
    view.getChild('text_effect_next').text = next?.desc ?? '';
    view.getChild('lst_cost').numItems = this.needs.length;
    view.getChild('lst_help').numItems = row?.level ?? 0;
    // The time passes through the same bonus function as the resource costs, with 0 in place of a
    // resource ID.
    const seconds = next ? PropertySLogic.getTechAttr(techID, 0, next.costTime) : 0;
    view.getChild('txt_uplevel_time').text = ComFunConfig.frameTime(seconds);
    view.getChild('text_tips').text = TemplateReader.getLanguageById2(
      Text.WITH_CARD,
      ComFunConfig.frameTime(ActivityPrivilegeLogic.getTechRYTXLevelupTime(seconds)),
    );
    view.getChild('text_tips').visible = !SysGameConfig.NOSHOWPAYFLAG;
    view.setPage('c_buy', ActivityPrivilegeLogic.isRYTX());
    this.showState(!!next);
    this.showPrice(seconds);
    this.updateTime();
  }

  /**
   * Chooses the page and enables the buttons. Missing resources do not count as blocking, since
   * `showPrice` includes them in the gold price; an unmet building or technology blocks both ways
   * to the next level.
   */
  private showState(hasNext: boolean): void {
    const { view, needs } = this;
    const isBlocked = needs.some((need) => !('itemID' in need) && !isMet(need));
    // The order decides which state wins: a running research is shown even if a condition is no
    // longer met, and unmet conditions are shown before a busy queue.
    const state = !hasNext
      ? State.TOP
      : TechLogic.data.getTech(this.techID).upEndtime
        ? State.RESEARCHING
        : isBlocked
          ? State.NOT_MET
          : BuildData.getTechQueUseNum()
            ? State.READY
            : State.QUEUE_BUSY;
    view.setPage('cState', state);
    // With a busy queue the button stays enabled, because `onResearch` then offers to speed up the
    // research that occupies it.
    view.getChild('btn_ok').enabled = state === State.READY ? needs.every(isMet) : state !== State.NOT_MET;
    view.getChild('btn_upgradeNow').enabled = !isBlocked;
  }

  private showPrice(seconds: number): void {
    // Collects just the shortfall of each item: with 500 needed and 120 owned, the entry has a
    // count of 380.
    const lacks = this.needs.flatMap((need) =>
      'itemID' in need && !isMet(need) ? [{ id: need.itemID, count: need.itemNum - need.itemCurNum }] : [],
    );
    this.price = finishNowPrice(seconds, lacks, numberSetting, RESEARCH_TIME);
    const label = this.view.getChild('com_value');
    label.icon = ResConfig.getUItemIconUrl(D.RESOURCE_ID_GOLD);
    label.title = String(this.price);
    // Page 0 needs both a price above zero and no running research; otherwise page 1 is shown.
    this.view.setPage('c_free', this.price > 0 && !TechLogic.data.getTech(this.techID).upEndtime ? 0 : 1);
  }

  private updateTime(): void {
    const { view } = this;
    const { endTime, fullTime, isFree, getNeedTime } = researchWork(this.techID);
    view.getChild('btn_ok').title = TemplateReader.getLanguageById(
      !endTime ? RESEARCH_TEXT : isFree ? Text.FREE : Text.SPEED_UP,
    );
    // The bar and its text are left as they are when this technology is not being researched.
    if (!endTime) return;
    // The bar shows elapsed time: with a full time of 600 and 150 remaining, its value is 450.
    Object.assign(view.getChild('bar_uplevel'), { max: fullTime, value: fullTime - getNeedTime() });
    view.getChild('text_bar_time').text = TemplateReader.getLanguageById2(
      TIME_LEFT_TEXT,
      ComFunConfig.frameTime(getNeedTime()),
    );
  }

  private drawLevel(index: number, row: UiOf<'Tech/TechUplevel.lst_help_item'>): void {
    row.getChild('text_level').text = `Lv.${index + 1}`;
    row.getChild('text_des').text = TemplateReader.getTechProgress(this.techID, index + 1)?.desc ?? '';
    // `index` starts at 0, so at level 3 the rows 0 to 2 (Lv.1 to Lv.3) get page 0 and the row for
    // Lv.4 gets page 1.
    row.setPage('c_color', this.level > index ? 0 : 1);
  }

  private drawNeed(index: number, row: UiOf<'Tech/TechUplevel.lst_cost_item'>): void {
    const need = this.needs[index];
    const met = isMet(need);
    const isTech = 'techID' in need;
    row.setPage('c_icon', isTech);
    row.setPage('c_condition', met ? 0 : 1);
    if (isTech) row.getChild('com_icon').getChild('lod_icon').url = ResConfig.getTechTreeIconUrl(need.techID);
    else
      row.getChild('lod_icon').url =
        'buildID' in need
          ? ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, need.buildID)
          : ResConfig.getUItemIconUrl(need.itemID);
    row.getChild('text_des').text = describe(need);
    const jump = row.getChild('btn_jump');
    jump.visible = !met;
    jump.title = TemplateReader.getLanguageById('itemID' in need ? GET_TEXT : Text.GO);
    // The same row can be drawn again by a later `update`. Without removing the old handler, one
    // tap would also run `onJump` for earlier conditions.
    jump.offAll(this);
    jump.onClick(this, () => this.onJump(need));
  }

  private onJump(need: Need): void {
    if ('itemID' in need) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: need.itemID, demandNum: need.itemNum });
    } else if ('techID' in need) {
      // Switches the open window to the required technology. Its costs may not be loaded yet, so
      // they are requested before the redraw.
      this.techID = need.techID;
      this.requestCosts();
      this.update();
    } else {
      this.closeInterface();
      inCity(() => GameEventManager.event(E.BUILD_OPEN_BUILD_UPLEVEL, need.buildID));
    }
  }

  /**
   * Finishes the running research if that is free, otherwise opens the window to speed it up. Returns false if no
   * research is running.
   */
  private speedUpResearch(): boolean {
    // Both buttons call this first; a result of true tells them to stop, so that no second
    // research or purchase is sent for a technology already in progress.
    const { techID } = this;
    const work = researchWork(techID);
    if (!work.endTime) return false;
    if (work.isFree) work.finishFree();
    else openPanel(P.BUILD_UPLEVEL_CD_WND, { techID });
    return true;
  }

  private onResearch(): void {
    if (this.speedUpResearch()) return;
    if (BuildData.getTechQueUseNum()) {
      // Passes the present level; `sendTechUplevel` adds the one itself.
      TechLogic.sendTechUplevel(this.techID, this.level);
      if (LegionData.isHaveLegion()) prompt(Text.LEGION_HELPS);
      return;
    }
    // Reached when no queue is available. The shown technology is not running, or
    // `speedUpResearch` would have returned true, so the handler opens the window for
    // `m_techIDNow` instead of `techID`.
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_SPEED_UP_TEXT),
      okHandler: Callback.of(null, () => openPanel(P.BUILD_UPLEVEL_CD_WND, { techID: BuildData.instance.m_techIDNow })),
    });
  }

  private onUpgradeNow(): void {
    if (this.speedUpResearch()) return;
    // Keeps the price that the player is asked about, so that `about` can compare it with the
    // field, which `showPrice` may change while the box is open.
    const { price } = this;
    if (!price) {
      this.buy();
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.TECH_UPLEVEL,
      price,
      // The message box closes when the text that `about` returns changes, for example when the price rises. A lower
      // price does not change this text.
      about: () => [researchWork(this.techID).endTime, this.level, this.price > price].join(),
      content: TemplateReader.getLanguageById2(Text.ASK_FINISH_FOR_GOLD, price),
      okHandler: Callback.of(this, this.buy),
    });
  }

  /**
   * Uses the price at the moment of confirmation, not the one in the question. A price of zero
   * passes the check even without gold.
   */
  private buy(): void {
    if (CharData.getResValue(D.RESOURCE_ID_GOLD) < this.price)
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: D.RESOURCE_ID_GOLD, demandNum: this.price });
    else TechLogic.sendTechImmediatelyUplevel(this.techID, this.level);
  }
}

/** Name of a technology without colour codes. */
function techName(id: number, level: number): string {
  // An empty name also falls through to the next source, because of `||`.
  const name =
    TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id)?.name ||
    TemplateReader.getTechProgress(id, level)?.name ||
    'xx';
  // Removes each bracketed part separately: "[a]Iron[b]" becomes "Iron". A greedy pattern would
  // delete the name too.
  return name.replace(/\[.*?\]/g, '');
}

function describe(need: Need): string {
  if ('itemID' in need)
    return `${itemName(need.itemID)}: ${ComFunConfig.frameAbridgeColorCurrAndNeed(need.itemCurNum, need.itemNum)}`;
  const color = isMet(need) ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor;
  const [name, level] =
    'buildID' in need
      ? [buildingName(need.buildID), need.buildLevel]
      : [techName(need.techID, need.techLevel), need.techLevel];
  // A count of 1 uses the shorter sentence below, which does not mention the number of buildings.
  if ('buildID' in need && need.buildNum > 1)
    return ComFunConfig.frameColor(
      TemplateReader.getLanguageById2(SEVERAL_BUILDINGS_TEXT, need.buildNum, level, name),
      color,
    );
  // The method is called here without its class, so this works only while it does not depend on
  // `this`.
  const text = TemplateReader.getLanguageById;
  return ComFunConfig.frameColor(`${text(REQUIRES_TEXT)}${name}${text(Text.LEVEL_WORD)}${level}`, color);
}
