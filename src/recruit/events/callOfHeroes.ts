import type { ActivityInfo } from '../../activity/ActivityInfo';
import { getActivityGodRecruitHeroID } from '../../activity/featured';
import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';

const TALENT_STONE = '14';

/** Table row of the hero that the running event features for this player; undefined if there is none. */
export const featuredHero = (): RowOf<typeof TemplateReader.HERO> | undefined =>
  TemplateReader.getTemplateById(TemplateReader.HERO, getActivityGodRecruitHeroID());

/** Table row of the hero to whom the first soul item in `rewards` belongs. */
export const heroOfSoul = (rewards: string): ReturnType<typeof featuredHero> =>
  TemplateReader.getTemplateById(TemplateReader.HERO, itemRow(rewards.split(':')[1])?.data.split(':')[0] ?? 0);

/** Fills the ids of the featured hero's soul and talent stone into a reward text. Empty without a featured hero. */
export function rewardsFor(text: string): string {
  const hero = featuredHero();
  return hero ? ComFunConfig.formate(text, hero.needSoul, `${TALENT_STONE}${hero.id}`) : '';
}

/** `left` is the number of battles that the player can still fight, `forSale` the number that he can still buy. */
export function challengesOf({ mapOtherInfo }: ActivityInfo): { left: number; forSale: number } {
  const [free, forSale] = splitList(TemplateReader.getGameConfig(Setting.CALL_CHALLENGES)).map(Number);
  const { buyTime = 0, atkTime = 0 } = mapOtherInfo;
  return { left: free + buyTime - atkTime, forSale: forSale - buyTime };
}
