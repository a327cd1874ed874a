import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { attributesOf, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import type { Site } from './sites';

// Monsters that players have tracked down: who may hunt them, and the reward for beating them

/** A monster that a player has tracked down. */
export interface Quarry {
  finder: number;
  finderName: string;
  legion: number;
  /**
   * Number of the monster in the finder's list; `MASTER` for the strong monster that players must beat at the end of a
   * stage of the monster hunt.
   */
  slot: number;
  since: number;
  name: string;
  leader: number;
  level: number;
  power: number;
  quality: number;
  drop: string;
  /** Uids of other players who have fought the monster and lost. */
  helpers: number[];
}

export const RESERVED_TEXT: TextId = 800304;

/** Whether a monster found at `since` is still reserved for its finder. */
const isReserved = (since: number, now: number): boolean => now < since + numberSetting(Setting.HUNT_RESERVED);

/** Whether another player has summoned this monster and it is still reserved for him. */
export const isReservedForOthers = (uid: number, { called }: Site, now: number): boolean =>
  !!called && called.by !== uid && isReserved(called.at ?? 0, now);

/** Whether automatic teams may go to a site: it has appeared, is open to all players, and is no legendary hero. */
export const isOpenToAll = (uid: number, site: Site, now: number): boolean =>
  !site.quarry && !site.legend && (site.from ?? 0) <= now && !isReservedForOthers(uid, site, now);

/** Whether the player or his legion has tracked down the monster. */
const isOurs = (player: Player, { finder, legion }: Quarry): boolean =>
  player.uid === finder || (legion > 0 && membershipOf(player).legion === legion);

/** How often the finder's legion may fight a master, the strong monster at the end of a stage of the monster hunt. */
export const helpsOf = (finder: Player | null): number =>
  finder ? Number(row('VIP', attributesOf(finder)[VIP_LEVEL])?.hunterHelp) : 0;

/**
 * Refuses players who may not hunt this monster. At first only its finder and his legion may. A master (see `slot`)
 * allows the legion a limited number of fights, and each other player one.
 */
export function needHunter({ server, player, now }: Context, quarry: Quarry): void {
  const { finder, slot, since, helpers } = quarry;
  if (player.uid === finder) return;
  const isOfOurLegion = isOurs(player, quarry);
  if (slot !== MASTER) need(isOfOurLegion || !isReserved(since, now), RESERVED_TEXT);
  else if (isOfOurLegion) need(helpers.length < helpsOf(server.playerByUid(finder)), Text.LEGION_HELPS_SPENT);
  else need(!helpers.includes(player.uid), Text.FOUGHT_ALREADY);
}

/** Each day a player is rewarded for at most this many monsters that other players have tracked down. */
const REWARDED_OF_OTHERS = 10;
const OF_OTHERS = 'othersHunted';

/**
 * The reward for beating this monster. Empty if another player has tracked it down and the player has already had the
 * day's last reward for such monsters.
 */
export const bountyFor = (player: Player, { finder, drop }: Quarry, now: number): string =>
  player.uid === finder || (dailyCountsOf(player, now)[OF_OTHERS] ?? 0) < REWARDED_OF_OTHERS ? drop : '';

/** Counts the victory over a monster and returns the player's reward. */
export const takeBounty = (player: Player, { finder, drop }: Quarry, now: number): string =>
  player.uid === finder || countUpTo(dailyCountsOf(player, now), OF_OTHERS, REWARDED_OF_OTHERS) ? drop : '';

type ResultListener = (server: GameServer, quarry: Quarry, won: boolean) => void;
const resultListeners: ResultListener[] = [];

/** Adds a listener for the results of fights against tracked monsters. */
export const onQuarry = (listener: ResultListener): void => void resultListeners.push(listener);

export function sendQuarryResult(server: GameServer, quarry: Quarry, won: boolean): void {
  for (const notify of resultListeners) notify(server, quarry, won);
}
