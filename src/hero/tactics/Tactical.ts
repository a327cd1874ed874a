import { propName } from '../../core/attr';
import type { ComPublicData } from '../../core/ComPublicData';
import { canPay, costCount } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Page } from '../../ui/framework/Page';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showCost, showPrice, showSource } from '../../ui/widgets/costLine';
import { findStep, isOpen, type MethodRow, methodRow, TacticalData, unitOf, HEROES, ONE_TACTIC } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import { showSkill, showUnit, SITES, skillText, uidAt } from './tacticParts';
import { stepKey, tacticOf } from './tacticRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const TABS = [Text.HERO_UNITS, Text.TROOP_UNITS];
const TIPS: TextId[] = [212071, 212072];
const UNLOCK_TEXT = 920019;
/** `cost` of a tactic that cannot be bought. */
const NOT_FOR_SALE = '-1';

enum TacticPage {
  UNLOCKED,
  /** The player can unlock the tactic for an item, unless it is not for sale. */
  LOCKED,
  /** The player's level is too low for the tactic. */
  CLOSED,
}

enum SitePage {
  TAKEN,
  EMPTY,
  LOCKED,
}

type TacticItem = UiOf<'Bag/Method.lst_method_item'>;

/**
 * The page of tactics. A tactic is a formation with five sites, each for one hero or troop type. It strengthens the
 * whole army with the attributes of its sites and with a skill.
 *
 * `update` lists the tactics for heroes or for troops. A tap on an unlocked tactic opens its window; a tap on a locked
 * one offers to unlock it (`openTactic`).
 */
export class Tactical extends Page<'Bag/Method'> {
  /** Kind of the listed tactics: for heroes or for troops. */
  private type = HEROES;
  private rows: MethodRow[] = [];

  constructor() {
    super('Bag/Method');
    const types = this.view.getChild('lst_type');
    types.setRenderer(this, this.drawType);
    const list = this.view.getChild('lst_method');
    types.on('clickitem', this, () => {
      this.showType(types.selectedIndex);
      list.scrollToView(0);
    });
    list.setVirtual();
    list.setRenderer(this, this.drawTactic);
  }

  /** Shows the tactics for heroes, or the tab `smallTab` if the player can already open it. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // If the requested tab is still closed, the first one stays open.
    const types = this.view.getChild('lst_type');
    this.showType(0);
    types.selectedIndex = record?.smallTab ?? 0;
    if (types.selectedIndex > 0) this.showType(types.selectedIndex);
    GameEventManager.on(GameEventType.TACTICAL_REDUPDATE, this, this.update);
    for (const code of [
      API.ProtoTactical_TacticalUnlockAssistedSiteReq,
      API.ProtoTactical_TacticalUnlockTacticalReq,
      API.ProtoTactical_TacticalGetInfoReq,
      API.ProtoTactical_TacticalUpgradeTacticalReq,
      API.ProtoTactical_TacticalReplaceAllHeroReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    return true;
  }

  /** Lists the tactics for heroes (`index` 0) or for troops (1). Those for troops need a higher level of the player. */
  private showType(index: number): void {
    const troopTactics = FunctionManageIdx.ARMY_TACTICAL;
    const isClosed = index > 0 && !FunctionManage.inst.IsOpen(troopTactics);
    if (isClosed) {
      this.view.getChild('lst_type').selectedIndex = 0;
      prompt(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(troopTactics));
      return;
    }
    this.type = index + 1;
    this.view.getChild('text_tips').text = TemplateReader.getLanguageById(TIPS[index]);
    this.update();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  update(): void {
    this.rows = TacticalData.inst.getAryTacticalByType(this.type);
    this.view.getChild('lst_type').numItems = TABS.length;
    this.view.getChild('lst_method').numItems = this.rows.length;
  }

  private drawType(index: number, item: UiOf<'Bag/Method.lst_type_item'>): void {
    item.getChild('title').text = TemplateReader.getLanguageById(TABS[index]);
    item.setPage('c_reddot', TacticalData.inst.getRedPByType(index + 1));
  }

  /** Shows a tactic with its skill: an unlocked one with its sites, a locked one with its price. */
  private drawTactic(index: number, item: TacticItem): void {
    const tactic = this.rows[index];
    const page = pageOf(tactic);
    item.setPage('c_state', page);
    const record = TacticalData.inst.MapTactical[tactic.id];
    item.getChild('icon').icon = ResConfig.getTacticalIcon(tactic.icon);
    item.getChild('title').text = record
      ? TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, tactic.name, record.lv)
      : tactic.name;
    const neededLevel = FunctionManage.inst.getOpenLV(tactic.functionid);
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, neededLevel);
    // A locked tactic shows its skill at level 1.
    const skillLevel = record ? Number(findStep(stepKey(record))?.skilllv) : tactic.maxlv;
    showSkill(item.getChild('btn_skill'), tactic.skill, skillLevel);
    item.getChild('lbl_skill').title = skillText(tactic.skill, skillLevel);

    item.showRedPoint(page === TacticPage.UNLOCKED && TacticalData.isShowRedP(ONE_TACTIC, tactic.id));
    const openTactic = (info?: PointerInfo) => {
      info?.stop();
      this.openTactic(tactic, index);
    };
    item.offAll(this);
    item.onClick(this, openTactic);
    // A tap on the skill's text must not open the tactic, because the player may be scrolling the text.
    item
      .getChild('lbl_skill')
      .offAll(this)
      .onClick(this, (info: PointerInfo) => info.stop());
    if (page === TacticPage.UNLOCKED) this.drawSites(tactic, item);
    else {
      const isForSale = page === TacticPage.LOCKED && tactic.cost !== NOT_FOR_SALE;
      this.drawPrice(tactic.cost, isForSale, item, openTactic);
    }
  }

  /** Shows who is on the five sites (positions) of a tactic, and the attributes that all sites give together. */
  private drawSites(tactic: MethodRow, item: TacticItem): void {
    const sites = item.getChild('lst_hero');
    sites.itemRenderer = (i: number, site: UiOf<'Bag/Method.lst_method_item.lst_hero_item'>) =>
      this.drawSite(tactic.id + SITES[i], site);
    sites.numItems = SITES.length;
    const attributes = TacticalData.getAryPropByTactical(TacticalData.inst.MapTactical[tactic.id]);
    const list = item.getChild('lst_prop');
    list.itemRenderer = (i: number, line: UiOf<'Bag/Method.lst_method_item.lst_prop_item'>) => {
      const { name, type, base } = attributes[i];
      line.getChild('text_prop').text = propName(name, type);
      line.getChild('text_value').text = base > 0 ? `+${base}` : '';
    };
    list.numItems = attributes.length;
  }

  /** Shows the price of a locked tactic, if it is for sale. A tap on the price shows where to get the item. */
  private drawPrice(cost: string, forSale: boolean, item: TacticItem, open: (info?: PointerInfo) => void): void {
    const label = item.getChild('com_cost');
    const unlock = item.getChild('btn_open');
    label.visible = unlock.visible = forSale;
    if (!forSale) return;
    showCost(label, cost);
    for (const button of [label, unlock]) button.offAll(this);
    label.onClick(this, (info: PointerInfo) => {
      info.stop();
      showSource(cost);
    });
    unlock.onClick(this, open);
    unlock.showRedPoint(canPay(cost));
  }

  /** Shows a site (position) of a tactic: its price if it is locked, otherwise the hero or troop type on it. */
  private drawSite(site: number, item: UiOf<'Bag/Method.lst_method_item.lst_hero_item'>): void {
    const record = TacticalData.inst.MapTactical[tacticOf(site)];
    const row = methodRow(site);
    const isLocked = !record?.siteInfos[site];
    if (isLocked) {
      item.setPage('is_show', SitePage.LOCKED);
      showPrice(item.getChild('com_cost1'), String(row?.cost));
      return;
    }
    const type = Number(row?.type);
    const unit = unitOf(type, uidAt(record, site));
    item.setPage('is_show', unit ? SitePage.TAKEN : SitePage.EMPTY);
    if (unit) showUnit(item.getChild('com_slot'), type, unit);
    else ComSlot.clear(item.getChild('com_slot'));
  }

  /** Called when the player taps a tactic: opens the window of an unlocked one, or offers to unlock it. */
  private openTactic(tactic: MethodRow, index: number): void {
    const page = pageOf(tactic);
    if (page === TacticPage.UNLOCKED)
      openPanel(
        PanelManageIdx.TACTICAL_DETAIL,
        { tempInfo: tactic, idx: index, type: this.type },
        Callback.of(null, guideDone),
      );
    else if (page === TacticPage.LOCKED && tactic.cost !== NOT_FOR_SALE) this.offerTactic(tactic);
  }

  /** Asks whether to unlock a tactic, or shows where to get the item if the player has too few. */
  private offerTactic({ id, cost }: MethodRow): void {
    if (!canPay(cost)) {
      showSource(cost);
      return;
    }
    const item = itemName(cost.split(':')[1]);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      PanelId: PanelManageIdx.BAG_DLG,
      content: TemplateReader.getLanguageById2(UNLOCK_TEXT, costCount(cost), item),
      okHandler: Callback.of(null, () => {
        // The player may have spent the item meanwhile.
        if (canPay(cost)) TacticalLogic.sendTacticalUnlockTacticalReq(id);
        else showSource(cost);
      }),
    });
  }
}

function pageOf(tactic: MethodRow): TacticPage {
  if (!isOpen(tactic)) return TacticPage.CLOSED;
  return TacticalData.inst.getTIsAct(tactic.id) ? TacticPage.UNLOCKED : TacticPage.LOCKED;
}
