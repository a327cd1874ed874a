import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import type { Kind, MissingHero, Mode, Unit } from './unitList';

export type UnitIcon = UiOf<'Hero3/unit_icon'>;

const HELD_OF_NEEDED_TEXT = 212081;
const SEASON_TEXT = 105759;
const HERO_OF_THE_SEASON = 6;
const ITEM = 3;
const FRAGMENT = { type: 12, funid: 1 };

/**
 * Page numbers of the UI controller "active": whether the player owns the unit and, if not, what he lacks to activate
 * it.
 */
const OWNED = 0;
const NOT_OWNED = 1;
const READY = 2;
const NEW = 3;
const LACKS_ITEM = 4;
const LACKS_TECHNOLOGY = 5;

/**
 * Page numbers of the UI controller "c_star", which shows the most important upgrade that the unit can get now; `PLAIN`
 * for none.
 */
const PLAIN = 1;
const STAR = 2;
const AWAKENING = 3;
const JOB = 4;
const QUALITY = 5;

export const soulsToActivate = (row: MissingHero): number =>
  HeroData.getHeroSoulNum(row, TemplateReader.getTemplateById(TemplateReader.HEROSTAR, row.star), 1);

/** Tabs that also show red dots for heroes who are not among the five strongest. */
const ALWAYS_MARKED_TABS: readonly number[] = [
  FunctionManageIdx.HERO_ASCEND_STAR,
  FunctionManageIdx.HERO_ENTANGLEMENT,
  FunctionManageIdx.HERO_PHANTOM,
];

function specailIconRed(hero: HeroDataClass): boolean {
  const strong = HeroData.isBestFive(hero.id);
  return HeroData.btnSelectVis(hero).some(
    (tab) => (strong || ALWAYS_MARKED_TABS.includes(tab)) && HeroData.HeroGetRed(tab, hero),
  );
}

/** Whether the hero's troops can be improved. */
export function canImproveTroops(hero: HeroDataClass): boolean {
  if (!hero.itArmy || !HeroLogic.isArmyBelongForce(hero.itArmy)) return false;
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS) && !HeroData.isBestFive(hero.id)) return false;
  const troop = CampData.inst.getCamp(hero.itArmy);
  return !!troop && CampData.inst.showRedorNot(troop);
}

/** Whether the hero is one of the five strongest and has neither a task nor troops, although there are free troops. */
export const needsTroops = (hero: HeroDataClass): boolean =>
  HeroLogic.isBelongForce(hero.id) &&
  HeroData.isBestFive(hero.id) &&
  !hero.heroState &&
  HeroData.HeroIsHaveArmy(hero.id);

export function getIconRed(hero: HeroDataClass): boolean {
  const strong = HeroData.isBestFive(hero.id);
  if ((strong && HeroData.getCanStarUP(hero)) || HeroData.isShowQualityRedDot(hero)) return true;
  return needsTroops(hero) || (HeroLogic.isBelongForce(hero.id) && (canImproveTroops(hero) || specailIconRed(hero)));
}

const troopHasRedDot = (troop: ArmyClassData) =>
  HeroLogic.isArmyBelongForce(troop.id) && CampData.inst.showRedorNot(troop);

/** Whether the icon of a unit shows a red dot. Units ready to be activated always have one. */
export function unitHasRedDot(mode: Mode, unit: Unit, kind: Kind): boolean {
  if (kind !== 'owned') return kind === 'ready';
  return mode === 'hero' ? getIconRed(unit as HeroDataClass) : troopHasRedDot(unit as ArmyClassData);
}

function heroStarPage(hero: HeroDataClass): number {
  const strong = HeroData.isBestFive(hero.id);
  if (strong && HeroData.isQualityLevelUp(hero)) return QUALITY;
  if (HeroData.getCanStarUP(hero))
    return hero.star < GameDataConfig.HERO_WITHOUT_UPSKILL ? STAR : strong ? AWAKENING : PLAIN;
  return strong && HeroData.isTranfer(hero) ? JOB : PLAIN;
}

function troopStarPage(troop: ArmyClassData): number {
  if (!CampData.inst.getRedPoiforStar(troop.star, troop)) return PLAIN;
  return troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL ? STAR : AWAKENING;
}

function blink(icon: UnitIcon, page: number): void {
  icon.setPage('c_star', page);
  const playing = page === QUALITY ? 'ani_qualityup' : page > PLAIN ? 'star' : '';
  for (const name of ['star', 'ani_qualityup'] as const) if (name !== playing) icon.getTransition(name).stop(false);
  // Don't start the running animation again: the blinking star would jump.
  if (playing && icon.getTransition(playing).playing) return;
  icon.getChild('star').alpha = 1;
  if (playing) icon.getTransition(playing).play(undefined, -1);
}

function setBarNum(icon: UnitIcon, held: number, needed: number): void {
  const bar = icon.getChild('bar_piece');
  bar.max = needed;
  bar.value = Math.min(held, needed);
  bar.getChild('title').text = `${held}/${needed}`;
}

/** Shows how much of the activation cost of a troop type the player already has. */
function setArmyBarNum(icon: UnitIcon, troop: ArmyClassData): void {
  const costs = CampData.inst.beActived(troop.armyData);
  const met = CampData.inst.canActive(costs);
  const [first, second] = costs;
  const line = icon.getChild('text_bingfu_num');
  line.visible = costs.length > 1;
  line.text = '';
  const onlyItems = costs.every(({ itemType }) => itemType === ITEM);
  icon.setPage('active', met ? READY : onlyItems ? LACKS_ITEM : LACKS_TECHNOLOGY);
  const item = first?.itemType === ITEM ? first : second?.itemType === ITEM ? second : undefined;
  if (!item) return;
  const itemCount = CharData.getResValue(item.itemId);
  const row = TemplateReader.getTemplateById(TemplateReader.ITEM, item.itemId);
  const isFragment = Number(row?.type) === FRAGMENT.type && Number(row?.funid) === FRAGMENT.funid;
  if (isFragment || costs.length === 1) setBarNum(icon, itemCount, item.itemNum);
  if (!isFragment) {
    line.text = TemplateReader.getLanguageById(HELD_OF_NEEDED_TEXT, [itemCount, item.itemNum]);
    line.color =
      itemCount >= item.itemNum ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }
}

/** Draws what icons of heroes and troop types have in common. */
function drawUnit(icon: UnitIcon, mode: Mode, unit: Unit, kind: Kind, isNew: boolean): void {
  const owned = kind === 'owned';
  const type = mode === 'hero' ? ComSlot.HERO : ComSlot.ARMY;
  const { lv = 0, potential = 0 } = unit as Partial<HeroDataClass>;
  ComSlot.setComSlot(
    icon.getChild('slot'),
    `${type}:${unit.id}:${owned ? lv : 0}`,
    true,
    unit.star || 0,
    owned ? potential : 0,
  )
    .setOnClick(false)
    .setCountryVisible(false);
  icon.setPage('c_lv', owned);
  icon.setPage('c_quality', 1);
  const { x, y } = icon.getChild('Head');
  icon.showRedPoint(unitHasRedDot(mode, unit, kind), 0, x - icon.width, y - 4);
  icon.setPage('active', owned ? (isNew ? NEW : OWNED) : kind === 'ready' ? READY : NOT_OWNED);
  icon.getChild('text_bingfu_num').visible = false;
}

export function IconHeroRender(
  icon: UnitIcon,
  hero: HeroDataClass | MissingHero,
  kind: Kind,
  ownedOnly: boolean,
): void {
  drawUnit(icon, 'hero', hero, kind, !ownedOnly && HeroData.newActiveHeroID[hero.id]);
  const ofSeason = HeroData.isScopeHero(hero.id);
  icon.setPage('c_tab', ofSeason ? HERO_OF_THE_SEASON : 0);
  icon.getChild('text_season').text = ofSeason ? TemplateReader.getLanguageById(SEASON_TEXT) : '';
  blink(icon, kind === 'owned' ? heroStarPage(hero as HeroDataClass) : 0);
  if (kind !== 'owned') setBarNum(icon, (hero as MissingHero).hadNeedSoul, soulsToActivate(hero as MissingHero));
}

export function IconArmyRender(icon: UnitIcon, troop: ArmyClassData, kind: Kind, ownedOnly: boolean): void {
  drawUnit(icon, 'troop', troop, kind, !ownedOnly && CampData.inst.newActiveArmyID[troop.id]);
  blink(icon, kind === 'owned' ? troopStarPage(troop) : 0);
  if (kind !== 'owned') setArmyBarNum(icon, troop);
}
