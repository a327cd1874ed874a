import { HeroState } from '../../src/citywar/HeroState';
import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { isComputerPlayer } from '../core/uids';
import { heroesOf } from '../heroes/heroes';
import { legionByUid } from '../legion/legions';
import { profileOf } from '../player/profile';
import { type Group, membersOf, onGroupState, sendGroup } from '../troops/groups';
import { type City } from './cities';
import { onCity } from './cityOwners';

// Groups with automatic orders that wait in cities, and computer players who wait there too. Every player sees them on
// the map.

/** Number of computer players of the owner's legion that are shown waiting in each city. */
const GUESTS_PER_CITY = 4;

/** Waiting groups as "group|hero|name", by city id and player uid. */
type Posts = Record<string, Record<string, string[]>>;
const posts = (server: GameServer) => server.world.slice('autoPosts', (): Posts => ({}));

/**
 * Sends to all players that a group of `player` now waits in a city (`addIds`: "group|hero|name"), or no longer does
 * (`delIds`: uid of the group).
 */
function sendPostChange(
  server: GameServer,
  player: Player,
  cityId: number,
  change: { addIds?: string[]; delIds?: string[] },
): void {
  server.pushToAll('ProtoCityWar_CityWarBroadAutoChangeReq', {
    citys: { [cityId]: { units: { [player.uid]: change } } },
  });
}

/** Sends a group to wait in a city, where all players see it. */
export function waitInCity(server: GameServer, player: Player, group: Group, city: City): void {
  const leader = heroesOf(player)[membersOf(group.heroes)[0]]?.id ?? 0;
  const entry = `${group.uid}|${leader}|${group.name}`;
  sendGroup(server, player, group, { state: HeroState.CITY_AUTO });
  const postsInCity = (posts(server)[city.id] ??= {});
  postsInCity[player.uid] = [...(postsInCity[player.uid] ?? []), entry];
  sendPostChange(server, player, city.id, { addIds: [entry] });
}

onGroupState(HeroState.CITY_AUTO, {
  /** Removes a group that no longer waits in a city from the entries that all players see. */
  leave(group, player, server) {
    for (const [cityId, postsInCity] of Object.entries(posts(server))) {
      // Each entry is "group|hero|name".
      const entries = postsInCity[player.uid] ?? [];
      const otherEntries = entries.filter((entry) => Number(entry.split('|')[0]) !== group.uid);
      const wasHere = otherEntries.length < entries.length;
      if (!wasHere) continue;
      if (otherEntries.length) postsInCity[player.uid] = otherEntries;
      else delete postsInCity[player.uid];
      sendPostChange(server, player, Number(cityId), { delIds: [String(group.uid)] });
    }
  },
  isBusy: ({ auto }) => !!auto?.cities,
});

/**
 * The computer players that wait in a city of their legion, in the same form as `Posts`: one "group|hero|name" by uid.
 * Each city takes the next ones from the list of members, which starts again after its end.
 */
function guests(server: GameServer, { id, owner }: City): Record<string, string[]> {
  const members = Object.keys(legionByUid(server, owner)?.members ?? {}).map(Number);
  const computerPlayers = members.filter(isComputerPlayer);
  const count = Math.min(GUESTS_PER_CITY, computerPlayers.length);
  const first = id * GUESTS_PER_CITY;
  const uids = Array.from({ length: count }, (_, i) => computerPlayers[(first + i) % computerPlayers.length]);

  const entries = uids.map((uid) => {
    const guest = existingPlayer(server, uid);
    // `read`: the state of this player does not change, so the server need not save it.
    const [leader] = guest.read(() => Object.values(heroesOf(guest)));
    const { name } = guest.read(() => profileOf(guest));
    // A computer player has no groups: his own uid is in the place of the group's.
    return [uid, [`${uid}|${leader?.id ?? 0}|${name}`]];
  });
  return Object.fromEntries(entries);
}

/** When a city changes hands, computer players of the new owner's legion replace those of the old one. */
onCity({
  changedHands(server, city, before) {
    const leaving = Object.keys(guests(server, { ...city, owner: before })).map((uid) => [uid, { delIds: [uid] }]);
    const arriving = Object.entries(guests(server, city)).map(([uid, addIds]) => [uid, { addIds }]);
    const units = Object.fromEntries([...leaving, ...arriving]);
    server.pushToAll('ProtoCityWar_CityWarBroadAutoChangeReq', { citys: { [city.id]: { units } } });
  },
});

/** All groups that wait in the city as "group|hero|name", by player uid. */
export const waitingIn = (server: GameServer, city: City): Record<string, string[]> => ({
  ...guests(server, city),
  ...posts(server)[city.id],
});

export const countWaiting = (server: GameServer, city: City) => Object.values(waitingIn(server, city)).flat().length;
