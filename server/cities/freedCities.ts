import { portraitOf } from '../player/frames';
import { NPC_LEGION } from '../../src/worldmap/cityRules';
import { type City, isNormal } from './cities';
import { onCity } from './cityOwners';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { onDuel } from './cityDuels';

// Who frees the cities that have fallen to the NPC legion: he and his legion can claim rewards.

/** The player who won the last duel for each city. If the city is freed, he is the first choice for its liberator. */
const lastWinner = new WeakMap<City, number>();

onDuel((_server, city, _loser, winner) => {
  if (city.owner === NPC_LEGION && winner.player) lastWinner.set(city, winner.player);
});

onCity({
  /** When a legion frees a city from the NPC legion, remembers who did it: he and the legion can claim rewards. */
  ended(server, city, { attacker: legion, previousOwner, taken }) {
    const isFreed = taken && previousOwner === NPC_LEGION && isNormal(city.id);
    if (!isFreed) return;
    const liberator = liberatorOf(server, city, legion);
    city.freed = {
      legion,
      player: liberator?.uid ?? 0,
      rewarded: [],
      ...(liberator && { name: profileOf(liberator).name, head: portraitOf(liberator, server.now) }),
    };
  },
});

/**
 * The member of the legion who counts as a city's liberator: the winner of the last duel, or else any member with
 * troops in the city.
 */
function liberatorOf(server: GameServer, city: City, legion: number): Player | null {
  const candidateUids = [lastWinner.get(city) ?? 0, ...city.troops.map(({ player }) => player)];
  for (const uid of candidateUids) {
    const player = uid ? server.playerByUid(uid) : null;
    if (player && membershipOf(player).legion === legion) return player;
  }
  return null;
}
