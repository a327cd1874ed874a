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

export function exchangeRule(item: RowOf<'Item'> | undefined): ExchangeRule {
  const [, kind, grade, count] = (item?.data ?? '').split(',').map(Number);
  return { troops: kind === TROOP_SOULS, grade, count };
}

export const soulOf = (entry: string): number => Number(entry.split(':')[1]);
export const countOf = (entry: string): number => Number(entry.split(':')[2]);

/**
 * Souls that the player owns and can give, or souls that the player can receive. `exclude` has the souls that are
 * chosen on the other side of the exchange.
 */
export function exchangeChoices({ troops, grade, count }: ExchangeRule, give: boolean, exclude: string): string[] {
  const { HeroLogic, CampData } = ManageBasis.classes;
  const souls = troops
    ? CampData.inst
        .getCampAllCanSee()
        .map(({ id }) => TemplateReader.getTemplateById(TemplateReader.ARMY, id))
        .filter((row) => Number(row?.quality) === grade)
    : HeroLogic.getAllSeeHero().filter((row) => row.potential === grade);
  const taken = exclude ? exclude.split(',').map(soulOf) : [];
  return souls
    .map((row) => Number(row?.needSoul))
    .filter((soul) => !taken.includes(soul))
    .map((soul) => ({ soul, number: Math.min(give ? BagData.inst.getItemNum(soul) : count, count) }))
    .filter(({ number }) => number > 0)
    .sort((a, b) => b.number - a.number || a.soul - b.soul)
    .map(({ soul, number }) => `${Data.ITEM_TYPE_USE}:${soul}:${number}`);
}
