import type { Init } from '../../src/proto/codec';
import { isComputerPlayer } from '../core/uids';
import type { Messages } from '../../src/generated/proto/messages';
import { courtOf } from '../court/court';
import { OWN_REALM } from '../field/realms';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { everyLegion, leaderOf, type Legion, legionPowers } from './legions';
import { everySecond } from '../core/seconds';
import { profileOf } from '../player/profile';

// The list of all legions, which maps show and in which players choose one.

/** What all players see of a legion, for example on maps and in the list of legions. */
function simpleInfo(server: GameServer, legion: Legion): Init<Messages['ProtoFaction.FactionSimpleInfo']> {
  const leader = leaderOf(legion);
  return {
    factionName: legion.name,
    factionIconId: backgroundOf(legion),
    factionIconName: legion.tag,
    factionTotalPower: legionPowers(server)[legion.uid],
    factionFlag: legion.flag,
    factionLeaderUid: leader,
    factionLeaderName: playerNameOf(server, leader),
    isLedByLord: isComputerPlayer(leader),
    serverId: OWN_REALM,
    king: courtOf(server).legion === legion.uid,
  };
}

export const allLegions = (server: GameServer) => ({
  factionSimpleInfoMap: Object.fromEntries(
    everyLegion(server).map((legion) => [legion.uid, simpleInfo(server, legion)]),
  ),
});

on('ProtoFaction_FactionGetFactionSimpleInfoReq', (_request, { server }) => allLegions(server));

/**
 * Seconds between two lists of legions for all players. Otherwise a legion that keeps changing its flag could block
 * slow connections.
 */
const SECONDS_BETWEEN_LISTS = 3;
const lastListAt = new WeakMap<GameServer, number>();
/** Servers on which a legion has changed since the last list. */
const waitingForList = new WeakSet<GameServer>();

/**
 * Sends all players the list of legions, because a legion is new or has changed its name or flag. Maps and lists show
 * them. Shortly after another list, the new one waits for `everySecond`, and the function returns false.
 */
export function sendLegionInfoToAll(server: GameServer): boolean {
  const secondsSinceLastList = Math.abs(server.now - (lastListAt.get(server) ?? -Infinity));
  if (secondsSinceLastList < SECONDS_BETWEEN_LISTS) {
    waitingForList.add(server);
    return false;
  }
  lastListAt.set(server, server.now);
  waitingForList.delete(server);
  server.pushToAll('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
  return true;
}

everySecond((server) => {
  if (waitingForList.has(server)) sendLegionInfoToAll(server);
});

/** Id of the flag's background. A flag is saved as "background:sign:colour". */
export const backgroundOf = ({ flag }: Legion) => Number(flag.split(':')[0]);

export const playerNameOf = (server: GameServer, uid: number): string => {
  const player = server.playerByUid(uid);
  return player ? profileOf(player).name : '';
};
