import { Legends } from '../../src/events/godHeroRules';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { cellKey } from '../../src/fieldmap/grid';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { existingRow, setting } from '../core/tables';
import { randomCell } from './land';
import { type March, FULL_HEALTH } from './March';
import { groupOwner, holderOf } from './marches';
import { sendSite } from './marchUpdates';
import { addSite, changeSite, removeSite, siteAt } from './sites';
import { healthAfter } from './legendHealth';

// Legendary heroes appear on the treasure map in waves. Their health is the same for all players, and each strike
// lowers it.
//
// The course of a wave: `bringWave` puts its heroes on the map, and `strikeLegend` is called when a team reaches one of
// them. `legendHealth` decides how much health a strike takes. The next wave, or the end of the hunt, removes the
// heroes that are left (`clearWave`).

export interface Hero {
  /** Row in `HLMAPELEMENT`. */
  element: number;
  /** Key of his cell on the map. */
  key: number;
  /** From `FULL_HEALTH` down to 0 when he is beaten. */
  health: number;
  /** Damage that strikes did not do because of the limits in `healthAfter`. */
  spared?: number;
}

export interface Hunt {
  /** When the hunt began, in server seconds. */
  start: number;
  /** Row of the current wave in `GODHERO`. */
  wave: number;
  /** When the current wave appeared, in server seconds. */
  came: number;
  heroes: Hero[];
  /** By player uid. `ts` is when the score last changed, in milliseconds. */
  scores: Record<string, { score: number; ts: number }>;
}

export const huntsOf = (server: GameServer) => server.world.slice('legends', () => ({}) as Record<number, Hunt>);

type StrikeListener = (server: GameServer, type: Legends, march: March, isBeaten: boolean) => void;
const strikeListeners: StrikeListener[] = [];
/** Adds a listener for strikes at legendary heroes. */
export const onStrike = (listener: StrikeListener): void => void strikeListeners.push(listener);

/**
 * Puts the heroes of a new wave on the map, in place of those of the previous wave. `came` is when the wave was due,
 * `life` the strength that beats each hero.
 */
export function bringWave(server: GameServer, type: Legends, wave: number, came: number, life: number): void {
  const hunt = huntsOf(server)[type];
  clearWave(server, type);
  hunt.wave = wave;
  hunt.came = came;
  hunt.heroes = splitList(existingRow('GODHERO', wave).instanceids).map((id) => {
    const element = Number(id);
    const { x, y } = randomCell((cell) => !siteAt(server, cell) && !holderOf(server, cell));
    const key = cellKey(x, y);
    addSite(server, key, { id: element, left: 0, health: FULL_HEALTH, opened: [], legend: { type, life, wave } });
    sendSite(server, key);
    return { element, key, health: FULL_HEALTH };
  });
}

/**
 * A team strikes at the legendary hero on its target cell. His health is the same for all players, who beat him
 * together. Returns the reward for the strike.
 */
export function strikeLegend(server: GameServer, march: March, strength: number, now: number): string {
  const site = siteAt(server, march.target)!;
  const { health: healthBefore } = site;
  const { type, life: strengthToBeat } = site.legend!;
  const key = cellKey(march.target.x, march.target.y);
  const hunt = huntsOf(server)[type];
  const damage = FULL_HEALTH * (strength / strengthToBeat);
  const healthLeft = healthAfter(server, hunt, healthBefore, damage, now);

  const hero = hunt.heroes.find((one) => one.key === key)!;
  hero.health = healthLeft;
  // What the strike could not take counts in the evening, see `lastHeroToFall`.
  const damageDone = healthBefore - healthLeft;
  hero.spared = (hero.spared ?? 0) + damage - damageDone;

  const playerScore = (hunt.scores[march.leader.uid] ??= { score: 0, ts: 0 });
  playerScore.score += Math.round(strength);
  playerScore.ts = Math.floor(now * 1000);

  const isBeaten = !healthLeft;
  if (isBeaten) removeSite(server, key);
  else changeSite(server, key, { health: healthLeft });
  for (const notify of strikeListeners) notify(server, type, march, isBeaten);
  return rewardOfStrike(server, march);
}

/** Strikes per day for which a player gets a reward, and the chance that this reward is a rare one. */
const REWARDED_STRIKES = 10;
const RARE_CHANCE = 0.25;
const COMMON_REWARD = '3:10002:3000';

/** The reward for a strike. Empty for computer players, and after the player's last rewarded strike of the day. */
function rewardOfStrike(server: GameServer, march: March): string {
  const owner = groupOwner(server, march);
  if (!owner || !countUpTo(dailyCountsOf(owner, server.now), 'legends', REWARDED_STRIKES)) return '';
  const rareRewards = splitList(setting(Setting.LEGEND_REWARDS));
  const isRare = Math.random() < RARE_CHANCE;
  return isRare ? rareRewards[Math.floor(Math.random() * rareRewards.length)] : COMMON_REWARD;
}

/** Removes a fallen hero from the map. */
export function removeHero(server: GameServer, hero: Hero): void {
  hero.health = 0;
  removeSite(server, hero.key);
  sendSite(server, hero.key);
}

/** Removes the legendary heroes who have not been beaten. */
export function clearWave(server: GameServer, type: Legends): void {
  const hunt = huntsOf(server)[type];
  for (const { key, health } of hunt.heroes) {
    const isBeaten = !health;
    if (isBeaten) continue;
    removeSite(server, key);
    sendSite(server, key);
  }
  hunt.heroes = [];
}
