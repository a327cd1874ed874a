import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { Side } from '../../src/worldmap/cityRules';
import type { Player } from '../core/Player';
import { type Group, membersOf } from '../troops/groups';
import type { City, CityTroop, Veteran } from './cities';
import { groupPower } from './cityTroops';
import type { Fighter } from './Fighter';

// Groups that leave a war and return to it. When a group leaves, `rememberVeterans` saves its condition for each of its
// heroes. When one of them returns with any group, `veteranOf` gives that group the same condition: it must not have
// recovered.

/** Share of its strength with which a group leaves a war: 0 if it leaves during a fight, which counts as a defeat. */
function shareAtRetreat(player: Player, group: Group, troop: CityTroop, fighter: Fighter | undefined): number {
  if (group.second !== HeroCityWarState.NORMAL) return 0;
  const strength = fighter?.left ?? troop.worn?.left ?? troop.power;
  // Compare with the strength at arrival too: a player could take off equipment before the retreat to hide the losses.
  const fullPower = Math.max(1, groupPower(player, group), troop.whole ?? 0);
  return Math.min(1, strength / fullPower);
}

/** Saves the condition of a group that leaves a war. `fighter`: the group on the battlefield, if it is there. */
export function rememberVeterans(
  city: City,
  player: Player,
  group: Group,
  troop: CityTroop,
  fighter: Fighter | undefined,
): void {
  const strengthShare = shareAtRetreat(player, group, troop, fighter);
  // A group that is not on the battlefield may have fought there before a restart: `worn` is its saved condition.
  const { kills, cz: fatigue } = fighter ?? troop.worn ?? {};
  const isDefender = troop.side === Side.DEFENCE;
  // Format of `place`: city, number of revivals, side.
  const [, revivals] = group.place;

  const veterans = ((city.veterans ??= {})[player.uid] ??= {});
  for (const hero of membersOf(group.heroes))
    veterans[hero] = {
      revived: revivals,
      left: strengthShare,
      ...(kills && fatigue && { worn: { kills, cz: fatigue } }),
      ...(isDefender && { defended: true }),
    };
}

/**
 * The condition in which the group's heroes left this war before; a fresh condition if none of them was in it. The
 * player may have formed a new group of heroes from several others, so the worst values of all heroes apply.
 */
export function veteranOf({ veterans = {} }: City, { uid }: Player, { heroes: team }: Group): Veteran {
  const records = membersOf(team).flatMap((hero) => veterans[uid]?.[hero] ?? []);
  const revivals = records.map(({ revived }) => revived);
  // `left` is null in some worlds of older servers.
  const strengthShares = records.map(({ left }) => left ?? 1);
  // Victories tire a group, so the one with the most victories is the most tired one.
  const [mostTired] = records.flatMap(({ worn }) => worn ?? []).sort((a, b) => b.kills - a.kills);
  return { revived: Math.max(0, ...revivals), left: Math.min(1, ...strengthShares), worn: mostTired };
}

/**
 * Whether a hero of the group was defeated in this war, or left it during a fight. Such a group may not return to the
 * war.
 */
export const hasFallen = (city: City, player: Player, group: Group): boolean => !veteranOf(city, player, group).left;
