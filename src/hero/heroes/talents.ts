import { ComFunConfig } from '../../core/ComFunConfig';
import { costCount, hasSilverFor } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { getHeroById, heroesById } from './ownHeroes';

type Id = number | string;

const ALL_TALENTS_TEXT = 105319;
const NO_FURTHER_TALENT_TEXT = 204016;

export function getMaxTalent(): number {
  return talentRows().length;
}

/** Table row with the requirements of the talent after this position. */
export function getTalentLv(position: number): RowOf<typeof TemplateReader.HEROTALENTLV> | undefined {
  return talentRows()[Math.min(position, getMaxTalent() - 1)];
}

/** Last position on the page of nine talents that contains the next talent. */
export function getEndPage(position: number): number {
  const talent = talentRows();
  for (let site = position; site + 1 < talent.length; site++)
    if (talent[site].page !== talent[site + 1].page) return site + 1;
  return talent.length;
}

/** Says why new talents have ended before the end of their page. `position` is the last talent that the hero has. */
export function getCountiSendUp(position: number, heroId: Id): void {
  const { lastSite, talentUpType } = ManageBasis.HeroData;
  if (position === getEndPage(lastSite ?? 0)) return;
  const hasActivatedSeveral = talentUpType !== 0;
  if (position >= getMaxTalent()) prompt(ALL_TALENTS_TEXT);
  else if (hasActivatedSeveral && (getHeroById(heroId)?.lv ?? 0) < Number(getTalentLv(position)?.lvlimit))
    prompt(Text.HERO_LEVEL_TOO_LOW);
}

/** Stores the player's silver and talent stones before he activates talents. */
export function upDataNowUpSiver(hero: HeroDataClass): void {
  ManageBasis.HeroData.talentPageLastSilver = CharData.silver;
  ManageBasis.HeroData.talentPageLastMaterial = CharData.getResValue(GameDataConfig.HERO_TALENT_STONE + hero.id);
}

/** What talents cost. */
export enum TalentCurrency {
  SILVER,
  STONES,
}

/**
 * Text for the animation of several new talents, such as "910/60": 910 silver (or talent stones) remain after paying
 * for `steps` talents, and the next talent costs 60. `position`: number of the first paid talent, from 1.
 */
export function getCostUpTalentResourse(position: number, steps: number, which: TalentCurrency): string {
  const { talentPageLastSilver: silverBefore, talentPageLastMaterial: stonesBefore } = ManageBasis.HeroData;
  const isSilver = which === TalentCurrency.SILVER;
  const nextTalent = position + steps;
  if (nextTalent > getMaxTalent()) prompt(NO_FURTHER_TALENT_TEXT);
  const paidAndNextTalent = talentRows().slice(position - 1, nextTalent);
  const costs = paidAndNextTalent.map(({ cost: silver, num: stones }) => (isSilver ? costCount(silver) : stones));
  const nextCost = costs.at(-1) ?? 0;
  const paid = costs.slice(0, -1).reduce((sum, cost) => sum + cost, 0);
  const ownedBefore = isSilver ? silverBefore : stonesBefore;
  return ComFunConfig.frameAbridgeColorCurrAndNeed(ownedBefore - paid, nextCost);
}

/** Number of talent stones that all talents up to the end of the current page of nine cost. */
export function getCostSoul(hero: HeroDataClass): number {
  return talentRows()
    .slice(hero.talentSite, getEndPage(hero.talentSite))
    .reduce((sum, row) => sum + row.num, 0);
}

/** Whether the hero can get his next talent now: his level is high enough, and the player has the silver and stones. */
export function isTrain(hero: HeroDataClass): boolean {
  const nextTalent = TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, hero.talentSite + 1);
  const ownedStones = CharData.getResValue(GameDataConfig.HERO_TALENT_STONE + hero.id);
  return (
    !!nextTalent && hasSilverFor(nextTalent.cost) && ownedStones >= nextTalent.num && hero.lv >= nextTalent.lvlimit
  );
}

export function isOpenTalent(): boolean {
  return Object.values(heroesById).some((hero) => hero.talentSite > 0);
}

export function talentRows(): readonly RowOf<typeof TemplateReader.HEROTALENTLV>[] {
  return TemplateReader.getTemplateArray(TemplateReader.HEROTALENTLV);
}
