import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';

// Hero rules that client and game server share.

/** Lists of a hero's skills, by their numbers in the table of heroes. */
export enum SkillList {
  /** The normal attack. */
  ATTACK,
  BATTLE,
  /** Skills that work outside battles. */
  STATIONED,
}

/** A hero stage (battle of a city in the campaign) that drops a training item. */
export interface ItemStage {
  id: number;
  cityID: number;
  /** Number of the stage in its city, from 1. */
  instanceID: number;
  food: number;
  /** Number of items that one sweep (a repetition of the stage without a fight) gives. */
  drops: number;
  isLocked: boolean;
  stars: number;
}

/**
 * Sort order of the stages that drop an item: unlocked stages that can be swept (repeated without a fight) come first.
 * Within a city the last stage comes first, otherwise the stage that costs the least food for each item. The first
 * stage of the sorted list sets the item's price in gold.
 */
export function compareStages(a: ItemStage, b: ItemStage): number {
  if (a.isLocked !== b.isLocked) return Number(a.isLocked) - Number(b.isLocked);
  if (!a.stars || !b.stars) return Number(!a.stars) - Number(!b.stars);
  if (a.cityID === b.cityID) return b.instanceID - a.instanceID;
  return a.food / a.drops - b.food / b.drops || b.cityID - a.cityID;
}

/**
 * Attributes that every hero starts with. The zeros are needed: in battle only attributes that are present can rise.
 */
export const INBORN = { hit: 200, dodge: 100, crit: 300, decrit: 100, critdmg: 0, bdmg: 0, debdmg: 0 };

/** Key of an attribute's bonus from other sources than the hero's own upgrades, in ten-thousandths. */
export const growthOf = (attribute: string): string => GameDataConfig.PROPERTY_VALUE_TYPE_DIF + attribute;

/** Growth of the attributes for the field map per hero level. */
const FIELD_GROWTH = 0.04;

/** What a hero without skills does on the field map: how fast he marches and gathers, and how much he can carry. */
export function fieldValues({ inte, cmd }: { inte: number; cmd: number }, level: number): Record<string, number> {
  const growth = 1 + FIELD_GROWTH * (level - 1);
  const marchSpeed = 100 + level;
  const gatheringSpeed = Math.floor(inte * growth);
  const load = Math.floor(10 * cmd * growth);
  // `p` is the march speed for gathering, `h_QinHuang` that for hunting.
  return { p: marchSpeed, h_QinHuang: marchSpeed, pspd_QinHuang: gatheringSpeed, pcount_QinHuang: load };
}

/** Bonus that a skill of a stationed hero gives, read from "name_amount". The name of the attribute may contain "_". */
export function stationedBonus(prop = ''): Record<string, number> {
  const end = prop.lastIndexOf('_');
  return end > 0 ? { [prop.slice(0, end)]: Number(prop.slice(end + 1)) } : {};
}

/** Numbers of a hero's training slots. */
export const TRAINING_SLOTS = [1, 2, 3, 4] as const;
interface TalentRow {
  page: number;
  cost: string;
  /** Number of this hero's talent stones that the talent costs. */
  num: number;
  lvlimit: number;
}

/** Costs of the talents that a hero can reach now, up to the end of the page of nine that contains the next talent. */
export function talentSteps(
  hero: { id: number; level: number; reached: number },
  find: (site: number) => TalentRow | undefined,
): { cost: string }[] {
  const steps: { cost: string }[] = [];
  let site = hero.reached + 1;
  let talent = find(site);
  const currentPage = talent?.page;
  while (talent && talent.page === currentPage && talent.lvlimit <= hero.level) {
    // Silver and talent stones, of which each hero has his own.
    const stones = `${GameDataConfig.COST_TYPE_ITEM}:${GameDataConfig.HERO_TALENT_STONE + hero.id}:${talent.num}`;
    steps.push({ cost: `${talent.cost},${stones}` });
    talent = find(++site);
  }
  return steps;
}

/** The awakening step that completes a star: the last digit of `wakeSite`. */
export const LAST_AWAKENING_STEP = 9;

/** Stars from which talents and unions are unlocked. */
export const TALENT_STAR = 4;
export const UNION_STAR = 5;

/** Star that a hero needs to rise above a quality. The list begins with quality 3; lower qualities need no star. */
export function qualityStar(stars: string, quality: number): number {
  return Number(stars.split(',')[quality - 3]) || 0;
}

/** Whether a hero meets the requirement of a second job, written as "star,rank". */
export function meetsClaim({ star, rank }: { star: number; rank: number }, claim: string): boolean {
  const [stars, ranks] = claim.split(',').map(Number);
  return star >= (stars || 0) && rank >= (ranks || 0);
}

/**
 * Price of a skill exchange for a hero of this quality. `prices` has entries "quality|type:id:count"; the highest one
 * that the hero's quality reaches counts.
 */
export function exchangePrice(prices: string, quality: number): string[] {
  const reachedEntries = splitList(prices)
    .map((entry) => entry.split('|'))
    .filter(([fromQuality]) => Number(fromQuality) <= quality);
  const [highestEntry] = reachedEntries.sort((a, b) => Number(b[0]) - Number(a[0]));
  const price = highestEntry?.[1];
  return price ? [price] : [];
}
