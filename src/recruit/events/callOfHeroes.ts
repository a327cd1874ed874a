import type { ActivityInfo } from '../../activity/ActivityInfo';
import { getDataByPanelID } from '../../activity/heldActivities';
import { ComFunConfig } from '../../core/ComFunConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';

/** The id of a hero's talent stone consists of these digits and the hero's id. */
const TALENT_STONE = '14';

/**
 * Table row of the hero that the event features for this player, also on the day before it begins; undefined if there
 * is no event.
 */
export function featuredHero(): RowOf<typeof TemplateReader.HERO> | undefined {
  // The first text lists the heroes from whom the player can choose: "chosen:other:…".
  const [heroes] = getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT)?.aryGMReplace ?? [];
  return TemplateReader.getTemplateById(TemplateReader.HERO, splitList(heroes, ':')[0] ?? 0);
}

/** Table row of the hero to whom the first soul item in `rewards` belongs. */
export const heroOfSoul = (rewards: string): ReturnType<typeof featuredHero> =>
  TemplateReader.getTemplateById(TemplateReader.HERO, itemRow(rewards.split(':')[1])?.data.split(':')[0] ?? 0);

/** Fills the ids of the featured hero's soul and talent stone into a reward text. Empty without a featured hero. */
export function rewardsFor(text: string): string {
  const hero = featuredHero();
  return hero ? ComFunConfig.formate(text, hero.needSoul, `${TALENT_STONE}${hero.id}`) : '';
}

/**
 * Battles of the event: `left` is the number that the player can still fight, `forSale` the number that he can still
 * buy.
 */
export function challengesOf({ mapOtherInfo }: ActivityInfo): { left: number; forSale: number } {
  const [freeBattles, battlesForSale] = splitList(TemplateReader.getGameConfig(Setting.CALL_CHALLENGES)).map(Number);
  const { buyTime: bought = 0, atkTime: fought = 0 } = mapOtherInfo;
  return { left: freeBattles + bought - fought, forSale: battlesForSale - bought };
}
