import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { ArenaData } from './ArenaData';
import { climbReward, LAST_PLACE, DAILY_REWARDS } from './arenaRules';

// Rewards for places in the arena

/** Gold for reaching the place `target`. Each place above the player's best one pays once. */
export function getReward(target: number): number {
  const { stage, BestRank: bestPlace } = ArenaData;
  // In the higher stages, entering the ranking counts as one place more.
  const countsEntry = ArenaData.isUnranked && stage > 1;
  const bands = TemplateReader.getTemplateArray(TemplateReader.ARENAREWARD);
  return climbReward(bands, stage, Math.min(bestPlace, LAST_PLACE), target, countsEntry);
}

/** Row of the table `RANK_AWARD` with the daily reward of a place. Players on the places of a row get the same. */
function dailyRewardRow(place: number, stage: number) {
  return TemplateReader.getRankAwardArr(DAILY_REWARDS + stage)?.find(
    ({ rankMin, rankMax }) => rankMin <= place && place <= rankMax,
  );
}

/** Daily reward of a place, as [kind, item, amount]. */
export function getReardByRank(place: number, stage = ArenaData.stage): string[] {
  const noCoins = `3:${GameDataConfig.RESOURCE_ID_LONG_BI}:0`;
  return (dailyRewardRow(place, stage)?.reward || noCoins).split(':');
}

/**
 * Places that the player must climb to reach the next better daily reward; 0 if he has the best one. From place 12, a
 * reward for the places 4 to 10 is 2 places away.
 */
export function getOwnDisRank(): number {
  const { Rank: place, stage } = ArenaData;
  const bestPlaceOfOwnReward = dailyRewardRow(place, stage)?.rankMin ?? place;
  const rewards = TemplateReader.getRankAwardArr(DAILY_REWARDS + stage) ?? [];
  const betterRewards = rewards.filter(({ rankMax: lastPlace }) => lastPlace < bestPlaceOfOwnReward);
  if (!betterRewards.length) return 0;
  // Place 1 is the best one, so the next better reward has the highest numbers.
  const placeToReach = Math.max(...betterRewards.map(({ rankMax: lastPlace }) => lastPlace));
  // A player without a place climbs from below the last one.
  const startPlace = Math.min(place, LAST_PLACE + 1);
  return startPlace - placeToReach;
}
