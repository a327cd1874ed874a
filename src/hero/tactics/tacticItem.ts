import { propName } from '../../core/attr';
import { canPay } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showCost, showPrice, showSource } from '../../ui/widgets/costLine';
import { TacticalData } from './TacticalData';
import { showSkill, showUnit, skillText, uidAt } from './tacticParts';
import { stepKey, tacticOf } from './tacticRules';
import { type MethodRow, findStep, isOpen, methodRow, SITE_NUMBERS } from './tacticRows';
import { ONE_TACTIC, isShowRedP } from './tacticDots';
import { getAryPropByTactical } from './tacticGrants';
import { unitOf } from './siteUnits';

// Draws one entry in the list of tactics: an unlocked tactic with its five sites, a locked one with its price.

export type TacticItem = UiOf<'Bag/Method.lst_method_item'>;

/** Pages of the controller "c_state" of a tactic. */
export enum TacticPage {
  UNLOCKED,
  /** The player can unlock the tactic for an item, unless it is not for sale. */
  LOCKED,
  /** The player's level is too low for the tactic. */
  CLOSED,
}

/** Pages of the controller "is_show" of a site. */
enum SitePage {
  TAKEN,
  EMPTY,
  LOCKED,
}

/** `cost` of a tactic that cannot be bought. */
const NOT_FOR_SALE = '-1';

export function pageOf(tactic: MethodRow): TacticPage {
  if (!isOpen(tactic)) return TacticPage.CLOSED;
  return TacticalData.inst.getTIsAct(tactic.id) ? TacticPage.UNLOCKED : TacticPage.LOCKED;
}

export const isForSale = (tactic: MethodRow): boolean =>
  pageOf(tactic) === TacticPage.LOCKED && tactic.cost !== NOT_FOR_SALE;

/** Shows a tactic with its skill. A tap on it, or on its button to unlock it, calls `open`. */
export function drawTactic(tactic: MethodRow, item: TacticItem, open: () => void): void {
  const page = pageOf(tactic);
  item.setPage('c_state', page);
  const record = TacticalData.inst.MapTactical[tactic.id];
  item.getChild('icon').icon = ResConfig.getTacticalIcon(tactic.icon);
  item.getChild('title').text = record
    ? TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, tactic.name, record.lv)
    : tactic.name;
  const neededLevel = FunctionManage.inst.getOpenLV(tactic.functionid);
  item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, neededLevel);
  item.showRedPoint(page === TacticPage.UNLOCKED && isShowRedP(ONE_TACTIC, tactic.id));

  // A locked tactic shows its skill at level 1.
  const skillLevel = record ? Number(findStep(stepKey(record))?.skilllv) : tactic.maxlv;
  showSkill(item.getChild('btn_skill'), tactic.skill, skillLevel);
  item.getChild('lbl_skill').title = skillText(tactic.skill, skillLevel);

  if (page === TacticPage.UNLOCKED) drawSites(tactic, item);
  else drawPrice(tactic, item);

  setTap(item, open);
  setTap(item.getChild('btn_open'), open);
  setTap(item.getChild('com_cost'), () => showSource(tactic.cost));
  // A tap on the skill's text must not open the tactic, because the player may be scrolling the text.
  setTap(item.getChild('lbl_skill'), () => {});
}

/** Sets what a tap on a part of the entry does. The entry itself does not react to this tap. */
function setTap(part: UiComponent, action: () => void): void {
  part.offAll(null);
  part.onClick(null, (info?: PointerInfo) => {
    info?.stop();
    action();
  });
}

/** Shows the price of a locked tactic if it is for sale. */
function drawPrice(tactic: MethodRow, item: TacticItem): void {
  const [label, unlock] = [item.getChild('com_cost'), item.getChild('btn_open')];
  label.visible = unlock.visible = isForSale(tactic);
  if (!isForSale(tactic)) return;
  showCost(label, tactic.cost);
  unlock.showRedPoint(canPay(tactic.cost));
}

/** Shows who is on the five sites (positions) of a tactic, and the attributes that all sites give together. */
function drawSites(tactic: MethodRow, item: TacticItem): void {
  const sites = item.getChild('lst_hero');
  // The id of a site is that of the tactic plus the number of the site.
  sites.itemRenderer = (i: number, site: UiOf<'Bag/Method.lst_method_item.lst_hero_item'>) =>
    drawSite(tactic.id + SITE_NUMBERS[i], site);
  sites.numItems = SITE_NUMBERS.length;

  const attributes = getAryPropByTactical(TacticalData.inst.MapTactical[tactic.id]);
  const list = item.getChild('lst_prop');
  list.itemRenderer = (i: number, line: UiOf<'Bag/Method.lst_method_item.lst_prop_item'>) => {
    const { name, type, base } = attributes[i];
    line.getChild('text_prop').text = propName(name, type);
    line.getChild('text_value').text = base > 0 ? `+${base}` : '';
  };
  list.numItems = attributes.length;
}

/**
 * Shows a site (position for one unit) of a tactic: its price if it is locked, otherwise the hero or troop type on it.
 */
function drawSite(site: number, item: UiOf<'Bag/Method.lst_method_item.lst_hero_item'>): void {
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
