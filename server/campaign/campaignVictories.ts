import { cityOfStage, REPEATED_STAGE_PAY, placeOfStage } from '../../src/worldmap/rules';
import { EXPERIENCE, FOOD, SILVER } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { Player } from '../core/Player';
import { give, ITEM, mergeRewards } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { isCleared, cityRecord } from './campaign';

// Saves victories in the campaign, and says what they bring. The first victory in a stage and each new star bring more
// than a repetition.

/** Items that raise reputation and military rank. */
const PRAISE_ITEM = 20091;
const MEDAL_ITEM = 20092;
const SKILL_BOOK = 20024;
/** A book that gives a hero 500 experience. */
const MANUAL = 20078;

/**
 * Rewards of a stage on the main line, as reward text. Later cities and later stages give more. A repeated victory
 * gives only a `share` of them. The stages of a city together give enough experience for the level that opens the next
 * city.
 */
function mainLineDrops(city: number, place: number, share: number): string {
  return [
    [EXPERIENCE, 300 + 200 * city + 8 * city ** 2 + 20 * place],
    [SILVER, 600 + 300 * city],
    [FOOD, 300 + 120 * city],
    [PRAISE_ITEM, 1 + city],
    [MEDAL_ITEM, 1 + city],
    [SKILL_BOOK, 8 + 4 * city],
    [MANUAL, 2 + 6 * city],
  ]
    .map(([id, count]) => [id, Math.floor(count * share)])
    .flatMap(([id, count]) => (count ? `${ITEM}:${id}:${count}` : []))
    .join(',');
}

/**
 * Saves the player's best stars in a stage of the main line, and returns the rewards of this victory. A new star is
 * always rewarded, but only the first repeated victories of a day: returns `undefined` for later ones. Otherwise
 * players could earn without limit by fighting automatically.
 */
export function saveMainLineVictory(context: Context, stage: number, stars: number): string | undefined {
  const { player, now } = context;
  const cityId = cityOfStage(stage);
  const place = placeOfStage(stage);
  const city = cityRecord(player, cityId);
  const starsBefore = city.stars[place] ?? 0;
  const hasNewStar = stars > starsBefore;
  // Counts a repeated victory, and returns false if the limit of the day is reached.
  const isRepetitionPaid = () => countUpTo(dailyCountsOf(player, now), 'wonAgain', REPEATED_STAGE_PAY.times);
  if (!hasNewStar && !isRepetitionPaid()) return undefined;
  city.stars[place] = Math.max(starsBefore, stars);
  const isNewlyCleared = !city.passedAt && isCleared(player, cityId);
  if (isNewlyCleared) {
    city.passedAt = now;
    give(context, row('CITY', cityId)?.ext_rewards ?? '');
  }
  const wasWonBefore = starsBefore > 0;
  if (wasWonBefore) return mainLineDrops(cityId, place, REPEATED_STAGE_PAY.percent / 100);
  const { ext_rewards2: firstVictoryReward } = existingRow('FBCITY', stage);
  return mergeRewards([mainLineDrops(cityId, place, 1), firstVictoryReward]);
}

/** Saves the stars that the player has won in a hero stage, and returns the rewards. The first victory has its own. */
export function saveHeroStageVictory(player: Player, stage: number, stars: number): string {
  const { heroStars } = cityRecord(player, cityOfStage(stage));
  const place = placeOfStage(stage);
  const isFirstVictory = !heroStars[place];
  heroStars[place] = stars;
  const template = row('FBCITYHERO', stage);
  return (isFirstVictory ? template?.rewards_show : template?.rewards_show1) ?? '';
}
