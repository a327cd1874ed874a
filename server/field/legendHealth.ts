import type { GameServer } from '../core/GameServer';
import { FULL_HEALTH } from './March';
import { type Hero, type Hunt } from './legends';
import { HOUR } from '../../src/core/day';

// How much health legendary heroes may lose. All heroes of a wave should fall within a day, but not so soon that
// players who come in the evening find none. So strikes are limited (`healthAfter`), and computer players attack heroes
// who have more health than planned for this time of the day (`mostHealth`).

/**
 * Seconds after which all heroes of a wave should be beaten (`mostHealth` is 0). Without computer players (`alone`)
 * that is in the evening, when players are online.
 */
const SECONDS_OF_HEALTH = { together: 22 * HOUR, alone: 17 * HOUR };
/** Largest share of health that one strike takes, so that very strong players do not beat a hero too soon. */
const LARGEST_DAMAGE = 0.05;
/** With more hunters than this, heroes keep some health for players who come later in the day. */
const FEW_HUNTERS = 10;

/**
 * The health of a legendary hero after a strike. He keeps some health for players who come later (see `leastHealth`),
 * and a strike takes at most 5 % of what he can lose.
 */
export function healthAfter(server: GameServer, hunt: Hunt, health: number, damage: number, now: number): number {
  const keptHealth = leastHealth(server, hunt, now);
  if (server.computerPlayers) {
    // A hero who already has less than `keptHealth` loses nothing.
    const lowestHealth = Math.min(health, keptHealth);
    return Math.max(lowestHealth, health - Math.min(damage, FULL_HEALTH * LARGEST_DAMAGE));
  }
  // If there are no computer players, only the last hero keeps health. All others can fall with a single strike.
  if (!keptHealth) return Math.max(0, health - damage);
  // Half of the last hero's health is always open to strikes, so that each strike lowers it.
  const lowestHealth = Math.min(health / 2, keptHealth);
  const mostDamage = (health - lowestHealth) * LARGEST_DAMAGE;
  return Math.max(lowestHealth, health - Math.min(damage, mostDamage));
}

/**
 * The health below which strikes cannot bring a legendary hero yet, so that players who come later in the day still
 * find one. With computer players, all heroes keep some health if there are many hunters. Without computer players,
 * only the last hero does.
 */
function leastHealth(server: GameServer, hunt: Hunt, now: number): number {
  const hasManyHunters = Object.keys(hunt.scores).length > FEW_HUNTERS;
  const isLastHero = hunt.heroes.filter(({ health }) => health).length === 1;
  const keepsHealth = server.computerPlayers ? hasManyHunters : isLastHero;
  return keepsHealth ? mostHealth(server, hunt, now) / 2 : 0;
}

/**
 * The most health that a legendary hero should have at this time. It falls steadily, so that all heroes are beaten
 * within a day: computer players attack those who have more.
 */
export function mostHealth({ computerPlayers }: GameServer, { came }: Hunt, now: number): number {
  const seconds = computerPlayers ? SECONDS_OF_HEALTH.together : SECONDS_OF_HEALTH.alone;
  return FULL_HEALTH * Math.max(0, 1 - (now - came) / seconds);
}

/**
 * The last hero of a wave if he falls now without a strike: without computer players, in the evening, if past strikes
 * would have beaten him (`spared`). So no player needs to strike at that moment.
 */
export function lastHeroToFall(server: GameServer, hunt: Hunt): Hero | undefined {
  if (server.computerPlayers || mostHealth(server, hunt, server.now)) return undefined;
  return hunt.heroes.find(({ health, spared = 0 }) => health && spared >= health);
}
