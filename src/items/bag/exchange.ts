import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { BagData } from '../BagData';

const TROOP_SOULS = 1;

/** Rule of an exchange item: `count` souls of heroes or troops with this `grade`. */
interface ExchangeRule {
  troops: boolean;
  grade: number;
  count: number;
}

/** Reads the rule from an exchange item, whose data has the form "unused,kind,grade,count". */
export function exchangeRule(item: RowOf<'Item'> | undefined): ExchangeRule {
  const [, kind, grade, count] = (item?.data ?? '').split(',').map(Number);
  return { troops: kind === TROOP_SOULS, grade, count };
}

/** Reads the item id from souls, which are written as "type:item:count". `countOf` reads their number. */
export const soulOf = (entry: string): number => Number(entry.split(':')[1]);
export const countOf = (entry: string): number => Number(entry.split(':')[2]);

/** Item ids of the souls of all heroes or troop types of a grade that the player can get in the game. */
function soulsOfGrade({ troops, grade }: ExchangeRule): number[] {
  const { HeroLogic, CampData } = ManageBasis.classes;
  const units = troops
    ? CampData.inst
        .getCampAllCanSee()
        .map(({ id }) => TemplateReader.getTemplateById(TemplateReader.ARMY, id))
        .filter((row) => Number(row?.quality) === grade)
    : HeroLogic.getAllSeeHero().filter((row) => row.potential === grade);
  return units.map((row) => Number(row?.needSoul));
}

/**
 * Souls that the player can give (`isGift`: at most as many as he owns), or souls that he can receive, each as
 * "type:item:count". `exclude` has the souls that are chosen on the other side of the exchange.
 */
export function exchangeChoices(rule: ExchangeRule, isGift: boolean, exclude: string): string[] {
  const excludedSouls = exclude ? exclude.split(',').map(soulOf) : [];
  const countFor = (soul: number) => (isGift ? Math.min(BagData.inst.getItemNum(soul), rule.count) : rule.count);
  return soulsOfGrade(rule)
    .filter((soul) => !excludedSouls.includes(soul))
    .map((soul) => ({ soul, count: countFor(soul) }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count || a.soul - b.soul)
    .map(({ soul, count }) => `${Data.ITEM_TYPE_USE}:${soul}:${count}`);
}
