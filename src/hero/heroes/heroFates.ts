import { hasSilverFor } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { HeroDataClass } from './HeroDataClass';
import { getHeroById } from './ownHeroes';

type Id = number | string;

const FATES = 3;

/** What the window about an upgraded fate says. */
enum FateUpgrade {
  ACTIVATED,
  RAISED,
}

/** Data for the window that opens when a fate (a bond between heroes) has been activated or raised. */
export interface FateShown {
  /** Template id of the hero on whose page the fate was upgraded. */
  id?: number;
  lv?: number;
  name?: string;
  star?: number;
  maxLv?: number;
  lastProp?: string;
  newProp?: string;
  newskillId?: number;
  lastskillId?: number;
}

/** Levels of the fates (bonds between heroes), by fate id. */
export const fateLevels: Record<string, number> = {};

export function getHeroFateLv(fateId: Id): number {
  return fateLevels[fateId] ?? 0;
}

/** Whether the player can activate or raise one of the hero's fates now. */
export function getFateHero(hero: HeroDataClass): boolean {
  return splitList(hero.heroYuan).slice(0, FATES).some(canRaiseFate);
}

/**
 * Whether the player can pay for the next level of a fate, and has all its heroes with enough stars: a fate rises from
 * level 2 to 3 if each of them has at least 2 stars.
 */
function canRaiseFate(fateId: string): boolean {
  const fate = TemplateReader.getTemplateById(TemplateReader.HEROYUAN, fateId);
  if (!fate) {
    report(`getFateHero heroyuan 空${fateId}`);
    return false;
  }
  const level = getHeroFateLv(fateId);
  // `cost` has the price of each next level: "price|price|…".
  const price = fate.cost.split('|')[level];
  const isAffordable = !!price && hasSilverFor(price);
  const haveEnoughStars = fate.heroStr.split(',').every((id) => {
    const hero = getHeroById(id);
    return !!hero && hero.star >= level;
  });
  return level < GameDataConfig.HERO_MAX_FATE_LENGTH && isAffordable && haveEnoughStars;
}

/** Stores the next level of a fate, and opens the window that shows what it gives to the heroes. */
export function setHeroFateLvAdd(fateId: Id, shown: FateShown = {}): void {
  const level = getHeroFateLv(fateId);
  fateLevels[fateId] = level + 1;
  const { lastProp = '', newProp = '' } = shown;
  const openType = level > 0 ? FateUpgrade.RAISED : FateUpgrade.ACTIVATED;
  openPanel(PanelManageIdx.HERO_FATE_UPDATE, { ...shown, lastProp, newProp, openType });
}
