import { splitList } from '../../src/core/splitList';
import { Obstacle } from '../../src/home/rules';
import { attributesOf, LEVEL } from '../player/attributes';
import { buildingLevel, type Moment, hasBuilding } from './city';
import { secondsToBuild } from './cityEffects';
import { buildingTime } from '../shop/privilege';
import type { Player } from '../core/Player';
import { countInBag, parseRewards } from '../player/rewards';
import { row } from '../core/tables';

// What a building needs before it can be put up or raised: other buildings, a player level and resources

/** Kinds of conditions in `unlock`. */
enum Condition {
  BUILDING = 1,
  PLAYER_LEVEL = 2,
  /** The player has reached the level that opens a function. */
  FUNCTION = 3,
}

/** Returns what prevents a building from reaching this level. If there are several obstacles, the greatest counts. */
export function obstacleOf(player: Player, build: number, level: number): Obstacle {
  const nextLevel = buildingLevel(build, level);
  if (!nextLevel) return Obstacle.TOP_LEVEL;
  const unmetConditions = splitList(nextLevel.unlock).map((condition) => obstacleFrom(player, condition));
  const isPoor = parseRewards(nextLevel.cost).some(({ id, count }) => countInBag(player, id) < count);
  return Math.max(isPoor ? Obstacle.RESOURCES : Obstacle.NONE, ...unmetConditions);
}

/** The obstacle if the player does not meet a condition "kind:id:level" (see `Condition`), otherwise `NONE`. */
function obstacleFrom(player: Player, condition: string): Obstacle {
  const [kind, what, level] = condition.split(':').map(Number);
  if (kind === Condition.BUILDING) return hasBuilding(player, what, level) ? Obstacle.NONE : Obstacle.BUILDING;
  const playerLevel = kind === Condition.PLAYER_LEVEL ? what : Number(row('FUNCTION_LV', what)?.lv);
  return attributesOf(player)[LEVEL] >= playerLevel ? Obstacle.NONE : Obstacle.PLAYER_LEVEL;
}

/** Seconds that the construction of this level takes, with the player's bonuses at that moment. */
export function timeToBuild(moment: Moment, build: number, level: number): number {
  return buildingTime(moment, secondsToBuild(moment.player, buildingLevel(build, level)!.time));
}
