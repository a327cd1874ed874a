import { enemyTeam } from '../battle/battleSetup';
import { heroesInTeam } from '../battle/contestants';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { powerOf } from '../heroes/heroPower';
import { guardKey, guardTeam, holderOf, postAt, seatAt } from './seats';

// The teams that defend posts (offices in cities), as texts for clients: "hero|hero|…|power" (see `heroText`). The
// teams of the holder defend his post. A post without a holder is defended by guards.

/** All teams that defend a post. There are as many as teams of guards. */
export const teamTexts = (server: GameServer, postKey: string) =>
  postAt(postKey)!
    .npc.split(',')
    .map((_, number) => teamText(server, postKey, number));

/** The team with this number that defends a post. */
export function teamText(server: GameServer, postKey: string, number: number): string {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (holder) return playerTeamText(holder, seat.teams[number]);
  const guards = guardTeam(postKey, number);
  const heroes = enemyTeam(guards).map(({ pos, heroInfo }) =>
    heroText(heroInfo.defId, guards.level, heroInfo.star, guardKey(number, pos)),
  );
  return [...heroes, guards.power].join('|');
}

/** A team of a player in the form of `teamText`. `team`: its heroes in the form of `Group.heroes`. */
export function playerTeamText(player: Player, team: string): string {
  const placed = heroesInTeam(player, team);
  const texts = placed.map(({ uid, id, level, star, quality }) => heroText(id, level, star, uid, quality));
  return [...texts, powerOf(player, placed)].join('|');
}

/** A hero of a defending team in the form that clients read. `key`: his uid, or the `guardKey` of a guard. */
const heroText = (id: number, level: number, stars: number | undefined, key: number | string, quality = 0) =>
  `${id}_${level}_0_${stars}_${key}_${quality}`;
