import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { SoulsFor } from '../../heroes/heroSouls';
import type { ActivationCost } from '../../troops/troopActivation';
import { unitHasRedDot } from './unitDots';
import { gradeOf, type MissingHero, type Mode, type Unit, type UnitState } from './unitList';

// Draws the icons of heroes and troop types in the list of the hero and troop window. The icon of an owned unit
// announces its most important upgrade. Other icons show what the player still needs to activate the unit: souls for a
// hero, an item or a technology for a troop type.

export type UnitIcon = UiOf<'Hero3/unit_icon'>;

/** Pages of the controller "active": whether the player owns the unit and, if not, what he lacks to activate it. */
enum Ownership {
  OWNED,
  NOT_OWNED,
  READY,
  NEW,
  LACKS_ITEM,
  LACKS_TECHNOLOGY,
}

/** Pages of the controller "c_tab". */
enum Ribbon {
  NONE = 0,
  SEASON = 6,
}
const SEASON_TEXT = 105759;

/** `itemType` of a way to activate a troop type: an item, not a technology. */
const ITEM = 3;
/** Columns of the items that activate a troop type and later raise its star. */
const FRAGMENT = { type: 12, funid: 1 };
const HELD_OF_NEEDED_TEXT = 212081;

/** Draws the icon of a hero. While the list shows only own heroes (`ownedOnly`), new ones have no mark. */
export function IconHeroRender(
  icon: UnitIcon,
  hero: HeroDataClass | MissingHero,
  state: UnitState,
  ownedOnly: boolean,
): void {
  drawUnit(icon, 'hero', hero, state);
  const isOfSeason = HeroData.isScopeHero(hero.id);
  icon.setPage('c_tab', isOfSeason ? Ribbon.SEASON : Ribbon.NONE);
  icon.getChild('text_season').text = isOfSeason ? TemplateReader.getLanguageById(SEASON_TEXT) : '';

  if (state === 'owned') {
    const isMarkedNew = !ownedOnly && HeroData.newActiveHeroID[hero.id];
    icon.setPage('active', isMarkedNew ? Ownership.NEW : Ownership.OWNED);
    showUpgradeMark(icon, heroUpgrade(hero as HeroDataClass));
  } else {
    const missingHero = hero as MissingHero;
    icon.setPage('active', state === 'ready' ? Ownership.READY : Ownership.NOT_OWNED);
    showUpgradeMark(icon, Upgrade.NOT_OWNED);
    setBarNum(icon, missingHero.hadNeedSoul, soulsToActivate(missingHero));
  }
}

/** Draws the icon of a troop type. While the list shows only own troops (`ownedOnly`), new ones have no mark. */
export function IconArmyRender(icon: UnitIcon, troop: ArmyClassData, state: UnitState, ownedOnly: boolean): void {
  drawUnit(icon, 'troop', troop, state);
  if (state === 'owned') {
    const isMarkedNew = !ownedOnly && CampData.inst.newActiveArmyID[troop.id];
    icon.setPage('active', isMarkedNew ? Ownership.NEW : Ownership.OWNED);
    showUpgradeMark(icon, troopUpgrade(troop));
  } else {
    const waysToActivate = CampData.inst.beActived(troop.armyData);
    icon.setPage('active', activationState(waysToActivate));
    showUpgradeMark(icon, Upgrade.NOT_OWNED);
    setArmyBarNum(icon, waysToActivate);
  }
}

/** Draws what icons of heroes and troop types have in common. Level and quality are shown only for owned units. */
function drawUnit(icon: UnitIcon, mode: Mode, unit: Unit, state: UnitState): void {
  const isOwned = state === 'owned';
  const type = mode === 'hero' ? ComSlot.HERO : ComSlot.ARMY;
  const { lv = 0, potential: quality = 0 } = unit as Partial<HeroDataClass>;
  const slotText = `${type}:${unit.id}:${isOwned ? lv : 0}`;
  const showsLevel = true;
  ComSlot.setComSlot(icon.getChild('slot'), slotText, showsLevel, unit.star || 0, isOwned ? quality : 0)
    .setOnClick(false)
    .setCountryVisible(false)
    // Colours are numbered one higher than grades.
    .setcolorByQuality(gradeOf(unit) + 1);
  icon.setPage('c_lv', isOwned);
  icon.setPage('c_quality', true);
  // The red dot is at the corner of the portrait, which the child `Head` marks. The icon itself is larger.
  const { x, y } = icon.getChild('Head');
  icon.showRedPoint(unitHasRedDot(mode, unit, state), 0, x - icon.width, y - 4);
  // Only a troop type that a technology can activate has this text: see `setArmyBarNum`.
  icon.getChild('text_bingfu_num').visible = false;
}

// What the player still needs to activate a unit

export const soulsToActivate = (hero: MissingHero): number =>
  HeroData.getHeroSoulNum(
    hero,
    TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star),
    SoulsFor.ACTIVATION,
  );

/** Shows in a bar how many of the needed souls or fragments the player has. */
function setBarNum(icon: UnitIcon, ownedCount: number, neededCount: number): void {
  const bar = icon.getChild('bar_piece');
  bar.max = neededCount;
  bar.value = Math.min(ownedCount, neededCount);
  bar.getChild('title').text = `${ownedCount}/${neededCount}`;
}

function activationState(waysToActivate: readonly ActivationCost[]): Ownership {
  if (CampData.inst.canActive(waysToActivate)) return Ownership.READY;
  const needsOnlyItems = waysToActivate.every(({ itemType }) => itemType === ITEM);
  return needsOnlyItems ? Ownership.LACKS_ITEM : Ownership.LACKS_TECHNOLOGY;
}

/**
 * Shows how many of the items that activate a troop type the player has: in a bar, or as a text if a technology can
 * activate the troops too. Fragments (items that also raise the troops' star) always have the bar.
 */
function setArmyBarNum(icon: UnitIcon, waysToActivate: readonly ActivationCost[]): void {
  // If there are two ways, one is an item and the other a technology.
  const canUseTechnology = waysToActivate.length > 1;
  const countText = icon.getChild('text_bingfu_num');
  countText.visible = canUseTechnology;
  countText.text = '';
  const item = waysToActivate.slice(0, 2).find(({ itemType }) => itemType === ITEM);
  if (!item) return;
  const { itemId, itemNum: neededCount } = item;
  const ownedCount = CharData.getResValue(itemId);
  if (!canUseTechnology || isTroopFragment(itemId)) {
    setBarNum(icon, ownedCount, neededCount);
    return;
  }
  const { RGB_C_ZiSeManZuLvColor: green, RGB_C_JINGSHIHONGColor: red } = GameDataConfig;
  countText.text = TemplateReader.getLanguageById(HELD_OF_NEEDED_TEXT, [ownedCount, neededCount]);
  countText.color = ownedCount >= neededCount ? green : red;
}

function isTroopFragment(itemId: number): boolean {
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  return Number(item?.type) === FRAGMENT.type && Number(item?.funid) === FRAGMENT.funid;
}

// The blinking mark on the icon of a hero or troop type: the most important upgrade that the unit can get now.

/** Pages of the controller "c_star". */
enum Upgrade {
  NOT_OWNED,
  NONE,
  STAR,
  AWAKENING,
  SECOND_JOB,
  QUALITY,
}

/** Only the player's five strongest heroes announce other upgrades than ordinary stars. */
function heroUpgrade(hero: HeroDataClass): Upgrade {
  const isStrong = HeroData.isBestFive(hero.id);
  const hasOrdinaryStar = hero.star < GameDataConfig.HERO_WITHOUT_UPSKILL;
  if (!isStrong) return hasOrdinaryStar && HeroData.getCanStarUP(hero) ? Upgrade.STAR : Upgrade.NONE;
  if (HeroData.isQualityLevelUp(hero)) return Upgrade.QUALITY;
  if (HeroData.getCanStarUP(hero)) return hasOrdinaryStar ? Upgrade.STAR : Upgrade.AWAKENING;
  return HeroData.isTranfer(hero) ? Upgrade.SECOND_JOB : Upgrade.NONE;
}

function troopUpgrade(troop: ArmyClassData): Upgrade {
  if (!CampData.inst.getRedPoiforStar(troop.star, troop)) return Upgrade.NONE;
  return troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL ? Upgrade.STAR : Upgrade.AWAKENING;
}

/** Shows the mark of an upgrade on an icon, and lets it blink. */
function showUpgradeMark(icon: UnitIcon, upgrade: Upgrade): void {
  icon.setPage('c_star', upgrade);
  const animation = animationOf(upgrade);
  for (const name of ['star', 'ani_qualityup'] as const) if (name !== animation) icon.getTransition(name).stop(false);
  // Don't start the running animation again: the blinking star would jump.
  if (animation && icon.getTransition(animation).playing) return;
  icon.getChild('star').alpha = 1;
  if (animation) icon.getTransition(animation).repeat();
}

function animationOf(upgrade: Upgrade): 'star' | 'ani_qualityup' | null {
  if (upgrade === Upgrade.NOT_OWNED || upgrade === Upgrade.NONE) return null;
  return upgrade === Upgrade.QUALITY ? 'ani_qualityup' : 'star';
}
