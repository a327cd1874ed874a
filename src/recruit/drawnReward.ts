import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';

/** A reward of a draw: a hero, a troop type or an item. */
export type Drawn = Messages['ProtoHero.HeroRewardInfo'];

/** Makes every hero and troop type more precious than any item. */
const UNIT_BONUS = 10;

export const isTroop = ({ itemType }: Drawn): boolean => itemType === GameDataConfig.COST_TYPE_ARMY;
/** Whether the reward is a hero or troop type. */
export const isUnit = ({ itemType }: Drawn): boolean => itemType !== GameDataConfig.COST_TYPE_ITEM;
/** Whether the player already had the drawn hero or troop type. He then gets its souls instead. */
export const isDuplicate = ({ owned }: Drawn): boolean => owned === 1;

/** A reward entry "type:id:count". A fourth field of 1 marks a unit that the player already had. */
export function rewardEntry(drawn: Drawn): string {
  const { itemType, itemId, itemNum } = drawn;
  return [itemType, itemId, itemNum, ...(isDuplicate(drawn) ? [1] : [])].join(':');
}

/** The drawn hero or troop type, as parameters of the window that introduces it. */
export function unitOf(drawn: Drawn): { armyID: number } | { heroID: number; heroStar: number } {
  const { itemType, itemId, itemNum } = drawn;
  if (isTroop(drawn)) return { armyID: itemId };
  // For this type of reward, `itemNum` is the number of the hero's stars.
  return { heroID: itemId, heroStar: itemType === GameDataConfig.COST_TYPE_HERO_STAR ? itemNum : 0 };
}

/** Whether the tables contain the reward. */
export function isKnown(drawn: Drawn): boolean {
  const unitTable = isTroop(drawn) ? TemplateReader.ARMY : TemplateReader.HERO;
  return !!TemplateReader.getTemplateById(isUnit(drawn) ? unitTable : TemplateReader.ITEM, drawn.itemId);
}

/**
 * Number of the colour that shows the grade of a reward. For heroes and troop types, colours are numbered one higher
 * than grades.
 */
export function colorOf(drawn: Drawn): number {
  const { itemId } = drawn;
  if (!isUnit(drawn)) return TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)!.quality;
  const grade = isTroop(drawn)
    ? TemplateReader.getTemplateById(TemplateReader.ARMY, itemId)?.quality
    : TemplateReader.getTemplateById(TemplateReader.HERO, itemId)?.potential;
  return Number(grade) + 1;
}

/** Index of the most precious reward. Heroes and troop types come before items. */
export function bestOf(rewards: readonly Drawn[]): number {
  const valueOf = (drawn: Drawn) => colorOf(drawn) + (isUnit(drawn) ? UNIT_BONUS : 0);
  const values = rewards.map(valueOf);
  return Math.max(values.indexOf(Math.max(...values)), 0);
}
