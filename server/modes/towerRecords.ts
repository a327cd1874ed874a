import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { heroesInTeam, heroInfosOf } from '../battle/contestants';
import { portraitOf } from '../player/frames';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer } from '../core/Player';
import { profileOf } from '../player/profile';
import { powerOf } from '../heroes/heroPower';
import { eternalTowerOf, type Occupant } from './towerTeams';

// The teams of the eternal tower for clients. Players who have the tower open (`watchersOf`) receive each change at
// once.

/** A team of the tower with its owner and its place, for the client. */
export function teamRecord(
  server: GameServer,
  { uid, index }: Occupant,
): Init<Messages['ProtoCampaign.TowerForeverObj']> {
  const owner = existingPlayer(server, uid);
  return owner.read(() => {
    const { heroes, layer, position } = eternalTowerOf(owner).teams[index];
    const team = heroesInTeam(owner, heroes);
    return {
      playerUid: uid,
      name: profileOf(owner).name,
      // The team of a computer player is his strongest one, whose power is saved.
      power: isComputerPlayer(uid) ? attributesOf(owner)[POWER] : powerOf(owner, team),
      level: attributesOf(owner)[LEVEL],
      headFrame: portraitOf(owner, server.now),
      heroInfo: heroInfosOf(team),
      first: team[0]?.id ?? 0,
      layer,
      position,
      index,
      heroStr: heroes,
      brief: legionOf({ server, player: owner })?.tag ?? '',
    };
  });
}

/** Uids of the players who have the tower open, by world. */
const watchers = new WeakMap<GameServer, Set<number>>();

export function watchersOf(server: GameServer): Set<number> {
  let uids = watchers.get(server);
  if (!uids) watchers.set(server, (uids = new Set()));
  return uids;
}

/** Sends changed teams to all players who have the tower open. */
export function sendTeams(server: GameServer, changed: readonly Occupant[]): void {
  const uids = watchersOf(server);
  const connections = [...server.everyone].filter(({ player }) => player && uids.has(player.uid));
  if (connections.length)
    server.pushTo(connections, 'ProtoCampaign_CampaignBattleTowerForeverReq', {
      towerForeverObj: changed.map((team) => teamRecord(server, team)),
    });
}
