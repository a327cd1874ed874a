import { type Prop } from '../../src/core/readProps';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { attributesOf, POWER } from '../player/attributes';
import { bonusesOf } from '../player/bonuses';
import type { Player } from '../core/Player';
import { type Hero, heroesOf } from './heroes';
import { troopsOf } from '../troops/troops';
import { heroAttributes } from './heroAttributes';
import { sharedBonuses } from './heroBonuses';
import { troopValues } from '../troops/troopAttributes';

// The power of heroes and teams: one number that says how strong they are, computed from attack, defence and health
// (`powerOfValues`). A team's power is that of its heroes and their troops, and what `onTeamPower` adds. `countPower`
// saves the power of a player's strongest team, by which rankings order him.

const POWER_PER_POINT = { atk: 10, def: 5, maxhp: 1 };
/** Power of a hero or of a troop type with these attributes. */
export const powerOfValues = ({ atk, def, maxhp }: Record<string, number>): number =>
  Math.floor(atk * POWER_PER_POINT.atk + def * POWER_PER_POINT.def + maxhp * POWER_PER_POINT.maxhp);

export const heroPower = (hero: Hero, player: Player, shared?: Prop[]): number =>
  powerOfValues(heroAttributes(hero, player, shared));

export function powerOf(player: Player, team: readonly Hero[]): number {
  const shared = sharedBonuses(player);
  return powerOfStrongest(
    player,
    team.map((hero) => ({ hero, power: heroPower(hero, player, shared) })),
  );
}

/** Power of the player's strongest team. */
export function teamPower(player: Player, best = heroesByPower(player)): number {
  return powerOfStrongest(player, best, MAX_TEAM_HEROES);
}

const teamPowerAdditions: ((player: Player) => number)[] = [];
/** Registers a function whose result is added to the power of each team of a player. */
export const onTeamPower = (count: (player: Player) => number): void => void teamPowerAdditions.push(count);

/**
 * Total power of the `most` strongest of these heroes, with their troops. Client windows compute a team's power in the
 * same way.
 */
function powerOfStrongest(
  player: Player,
  heroes: readonly { hero: Hero; power: number }[],
  most = heroes.length,
): number {
  return player.read(() => {
    const troops = troopsOf(player);
    const bonus = bonusesOf(player, 'troops');
    const troopPower = (id: number) => (id ? powerOfValues(troopValues(player, troops[id], bonus)) : 0);
    const heroesAndTroops = heroes
      .map(({ hero, power }) => power + troopPower(hero.troop))
      .sort((a, b) => b - a)
      .slice(0, most)
      .reduce((sum, power) => sum + power, 0);
    // A team without heroes has no power, so nothing is added to it.
    if (!heroesAndTroops) return 0;
    return teamPowerAdditions.reduce((sum, addition) => sum + addition(player), heroesAndTroops);
  });
}

/** A player's heroes and their power, the strongest first. */
export function heroesByPower(player: Player): { hero: Hero; power: number }[] {
  return player.read(() => {
    const shared = sharedBonuses(player).filter(({ key }) => key in POWER_PER_POINT);
    return Object.values(heroesOf(player))
      .map((hero) => ({ hero, power: heroPower(hero, player, shared) }))
      .sort((a, b) => b.power - a.power);
  });
}

/** The player's strongest hero at the last call of `countPower`. */
export const strongestOf = (player: Player) => player.look('strongest', () => strongestRecord(heroesByPower(player)));

const strongestRecord = ([best]: ReturnType<typeof heroesByPower>) => ({
  id: best?.hero.id ?? 0,
  power: best?.power ?? 0,
});

/** Computes and saves the player's power, which rankings and profiles show. */
export function countPower(player: Player, best = heroesByPower(player)): number {
  Object.assign(
    player.slice('strongest', () => strongestRecord(best)),
    strongestRecord(best),
  );
  return (attributesOf(player)[POWER] = teamPower(player, best));
}
