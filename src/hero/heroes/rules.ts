import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';

// Rules of heroes that the game server keeps too.

/** A hero stage that brings an item of training. */
export interface ItemStage {
  id: number;
  cityID: number;
  /** Its number in the city, from 1. */
  instanceID: number;
  food: number;
  /** How many of the item one sweep brings. */
  drops: number;
  isLocked: boolean;
  stars: number;
}

/** Those that can be swept come first, the cheapest at the top: it sets the price of the item in gold. */
export function compareStages(a: ItemStage, b: ItemStage): number {
  if (a.isLocked !== b.isLocked) return Number(a.isLocked) - Number(b.isLocked);
  if (!a.stars || !b.stars) return Number(!a.stars) - Number(!b.stars);
  if (a.cityID === b.cityID) return b.instanceID - a.instanceID;
  return a.food / a.drops - b.food / b.drops || b.cityID - a.cityID;
}

/** What every hero has, whatever his template says. In battle only what somebody starts with can rise, even if that is 0. */
export const INBORN = { hit: 200, dodge: 100, crit: 300, decrit: 100, critdmg: 0, bdmg: 0, debdmg: 0 };

/** Under this name records tell the share, in ten-thousandths, by which more than his own steps raises an attribute of a hero. */
export const growthOf = (attribute: string): string => GameDataConfig.PROPERTY_VALUE_TYPE_DIF + attribute;

/** What each level adds to his work in the field. */
const FIELD_GROWTH = 0.04;

/** Speed of marches to gather and to hunt, speed of gathering and load, without what his skills add. */
export function fieldValues({ inte, cmd }: { inte: number; cmd: number }, level: number): Record<string, number> {
  const growth = 1 + FIELD_GROWTH * (level - 1);
  const march = 100 + level;
  return {
    p: march,
    h_QinHuang: march,
    pspd_QinHuang: Math.floor(inte * growth),
    pcount_QinHuang: Math.floor(10 * cmd * growth),
  };
}

/** What a stationed skill brings, "name_amount"; an attribute may have "_" in its name. */
export function stationedBonus(prop = ''): Record<string, number> {
  const end = prop.lastIndexOf('_');
  return end > 0 ? { [prop.slice(0, end)]: Number(prop.slice(end + 1)) } : {};
}

/** The slots that training fills. */
export const TRAINING_SLOTS = [1, 2, 3, 4] as const;

/** The server counts a skill's levels as far as heroes' levels go; the player sees one for every few of those. */
export const SKILL_GRADE = 5;
/** The highest level of a skill that the player sees. */
export const SKILL_TOP = 12;

export function shownSkillLevel(counted: number): number {
  return counted > 0 ? Math.floor((counted - 1) / SKILL_GRADE) + 1 : 0;
}

/** Where the counted levels of a shown level begin. */
export function countedSkillLevel(shown: number): number {
  return (shown - 1) * SKILL_GRADE + 1;
}

/** The items for a shown level, from what is counted now: each counted level has its price ("type:item:count"), the first is free. */
export function skillPrice(
  shown: number,
  counted: number,
  priceOf: (level: number) => string,
): { item: number; count: number } {
  const top = countedSkillLevel(shown);
  let count = 0;
  for (let level = top; level > Math.max(top - SKILL_GRADE, counted, 1); level--)
    count += Number(priceOf(level).split(':')[2]) || 0;
  return { item: Number(priceOf(top).split(':')[1]) || 0, count };
}

/** The shown levels that a skill can reach now, with what counts them and the price of each. `costOf` a shown level from what is counted before it. */
export function skillSteps(
  counted: number,
  heroLevel: number,
  costOf: (shown: number, counted: number) => string,
): { level: number; cost: string }[] {
  const now = shownSkillLevel(counted);
  const steps: { level: number; cost: string }[] = [];
  for (let shown = now + 1; now && shown <= Math.min(SKILL_TOP, shownSkillLevel(heroLevel)); shown++)
    steps.push({ level: countedSkillLevel(shown), cost: costOf(shown, steps.at(-1)?.level ?? counted) });
  return steps;
}

interface TalentRow {
  page: number;
  cost: string;
  /** Stones of the hero's own. */
  num: number;
  lvlimit: number;
}

/** The talents that a hero can reach now, up to the end of the page that holds the next one. */
export function talentSteps(
  hero: { id: number; level: number; reached: number },
  find: (site: number) => TalentRow | undefined,
): { cost: string }[] {
  const steps: { cost: string }[] = [];
  const stones = `${GameDataConfig.COST_TYPE_ITEM}:${GameDataConfig.HERO_TALENT_STONE + hero.id}`;
  const first = find(hero.reached + 1);
  for (let next = first; next && next.page === first?.page && next.lvlimit <= hero.level;) {
    steps.push({ cost: `${next.cost},${stones}:${next.num}` });
    next = find(hero.reached + steps.length + 1);
  }
  return steps;
}

/** The stars from which talents and unions open. */
export const TALENT_STAR = 4;
export const UNION_STAR = 5;

/** The star from which a hero can leave a quality. The list begins with the third; those before it ask for none. */
export function qualityStar(stars: string, quality: number): number {
  return Number(stars.split(',')[quality - 3]) || 0;
}

/** What a second job asks for: "star,rank". */
export function meetsClaim({ star, rank }: { star: number; rank: number }, claim: string): boolean {
  const [stars, ranks] = claim.split(',').map(Number);
  return star >= (stars || 0) && rank >= (ranks || 0);
}

/** What a hero of this quality pays for an exchange of skills, by "from quality|type:id:count,…"; nothing below the first entry. */
export function exchangePrice(prices: string, quality: number): string[] {
  const entries = splitList(prices)
    .map((entry) => entry.split('|'))
    .filter(([from]) => Number(from) <= quality);
  return entries
    .sort((a, b) => Number(b[0]) - Number(a[0]))
    .slice(0, 1)
    .flatMap(([, price]) => price || []);
}
