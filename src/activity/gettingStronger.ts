import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';

// Red dots of the "getting stronger" page.

/**
 * Whether the player has looked at the first and the second group of line-ups (recommended teams of heroes) since the
 * login.
 */
export const seenLineups = { isGettingStrongerShowRed1: false, isGettingStrongerShowRed2: false };

// Column `type` of the table `LINEUPRECOMMEND`
export const BASIC_LINEUPS = 1;
const POWER_STEPS = 2;
export const BEST_LINEUPS = 7;
const HIGHEST_POTENTIAL = 6;
/** Rewards of a line-up, as bits of the claimed rewards: for watching its battle, and for owning all its heroes. */
const WATCH_REWARD = 1;
const LINEUP_REWARD = 2;

const rowsOfType = (type: number) =>
  TemplateReader.getTemplateByTextField(TemplateReader.LINEUPRECOMMEND, 'type', type);
const heroesOf = (lineup: { heroid: string | number }) => splitList(lineup.heroid).map(Number);

/**
 * Whether a line-up (recommended team of heroes) is shown. The best line-ups stay hidden until one of their strongest
 * heroes is revealed.
 */
export const isListed = (lineup: { type: number; heroid: string | number }): boolean =>
  lineup.type !== BEST_LINEUPS ||
  heroesOf(lineup).some(
    (id) =>
      Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === HIGHEST_POTENTIAL &&
      ManageBasis.classes.HeroLogic.getIsShowHero(id),
  );

/** Whether the power of the five strongest heroes is enough for the next reward. */
export function getGettingStrongerShowRed1(): boolean {
  const lastClaimed = CharData.LineUp?.rewardId ?? 0;
  const next = rowsOfType(POWER_STEPS).find(({ id }) => !lastClaimed || id === lastClaimed + 1);
  return !!next && CharData.ToFivePower >= next.power;
}

/**
 * Whether a recommended line-up has a reward to claim, or a battle that the player has not watched yet. After he has
 * left the page, unwatched battles no longer count on that day.
 */
export function getGettingStrongerShowRed2(type: number): boolean {
  const { recommend: claimedRewards = {}, pass: watchedBattles = {} } = CharData.LineUp ?? {};
  const isPageSeen = isSeenToday(type);
  return rowsOfType(type).some((lineup) => {
    if (!isListed(lineup)) return false;
    // A bit for each of the two rewards.
    const claimed = claimedRewards[lineup.id] ?? 0;
    const isHeroRewardLeft = !(claimed & LINEUP_REWARD);
    if (isHeroRewardLeft && ownsAllHeroes(lineup)) return true;
    const isBattleRewardLeft = !(claimed & WATCH_REWARD);
    if (!isBattleRewardLeft) return false;
    const canClaimBattleReward = !!watchedBattles[lineup.id];
    return canClaimBattleReward || !isPageSeen;
  });
}

const ownsAllHeroes = (lineup: { heroid: string | number }): boolean =>
  heroesOf(lineup).every((id) => ManageBasis.classes.HeroData.getHeroById(id));

/** Whether the player has already left the page with these line-ups today. */
export function isSeenToday(type: number): boolean {
  const { isGettingStrongerShowRed1, isGettingStrongerShowRed2 } = seenLineups;
  const [isSeenSinceLogin, key] =
    type === BASIC_LINEUPS
      ? [isGettingStrongerShowRed1, SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_0]
      : [isGettingStrongerShowRed2, SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_1];
  const lastSeen = Number(GameLocalStorage.getItem(key)) || 0;
  return isSeenSinceLogin || TimeUtil.isSameDay(lastSeen, CharData.time);
}
