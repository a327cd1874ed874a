import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { legionEntry, leaderOf, type Legion } from './legions';
import { addMember } from './membership';
import { sendGreetings } from './legionMessages';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { sendLegionInfo, ownInfo } from './legion';
import { playerNameOf, backgroundOf } from './legionList';
import { sendMembers } from './legionMembers';

// A new member is admitted: he receives all data of the legion, and the others learn of him.

export const LEGION_FULL_TEXT = 601941;

/** A legion in the list in which a player without a legion chooses one, with its conditions for joining. */
export function listRow(context: Context, legion: Legion): Init<Messages['ProtoFaction.FactionListInfo']> {
  const { level, power, approval } = legionEntry(legion);
  return {
    factionUid: legion.uid,
    factionName: legion.name,
    factionLv: legion.level,
    leaderName: playerNameOf(context.server, leaderOf(legion)),
    factionNum: Object.keys(legion.members).length,
    applyOrNot: Number(!!legion.applicants[context.player.uid]),
    limitLv: level,
    limitPower: power,
    approve: Number(approval),
    iconId: backgroundOf(legion),
    iconTitle: legion.tag,
    iconStr: legion.flag,
    factionFame: legion.fame,
  };
}

/** Adds a member and sends him all data of the legion. The other members receive the new list. */
export function admitMember(server: GameServer, legion: Legion, player: Player): void {
  addMember(server, legion, player);
  changePlayer(server, player, sendAllData);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

/** Sends a player who has just joined all data of the legion. At a login, clients request the info themselves. */
export function sendAllData(context: Context): void {
  context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context));
  sendGreetings(context);
}
