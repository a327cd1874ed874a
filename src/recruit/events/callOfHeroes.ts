import type { ActivityInfo } from '../../activity/ActivityInfo';
import { getActivityGodRecruitHeroID } from '../../activity/featured';
import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';

const TALENT_STONE = '14';

/** Whom the call features for the player. */
export const featuredHero = (): RowOf<typeof TemplateReader.HERO> | undefined =>
  TemplateReader.getTemplateById(TemplateReader.HERO, getActivityGodRecruitHeroID());

/** Whose soul stands first in a reward. */
export const heroOfSoul = (rewards: string): ReturnType<typeof featuredHero> =>
  TemplateReader.getTemplateById(TemplateReader.HERO, itemRow(rewards.split(':')[1])?.data.split(':')[0] ?? 0);

/** Rewards name the soul and the talent stone of whoever is featured. */
export function rewardsFor(text: string): string {
  const hero = featuredHero();
  return hero ? ComFunConfig.formate(text, hero.needSoul, `${TALENT_STONE}${hero.id}`) : '';
}

/** Battles that are left, and how many more can be bought. */
export function challengesOf({ mapOtherInfo }: ActivityInfo): { left: number; forSale: number } {
  const [free, forSale] = splitList(TemplateReader.getGameConfig(Setting.CALL_CHALLENGES)).map(Number);
  const { buyTime = 0, atkTime = 0 } = mapOtherInfo;
  return { left: free + buyTime - atkTime, forSale: forSale - buyTime };
}
