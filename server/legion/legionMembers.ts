import type { Init } from '../../src/proto/codec';
import { isComputerPlayer, onlineUids } from '../core/uids';
import type { Messages } from '../../src/generated/proto/messages';
import type { Reply } from '../../src/proto/Proto';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionOf } from './legions';
import { sendToLegion } from './legionMessages';
import { prestigeOf } from './prestige';
import { refuse } from '../core/Refusal';
import { POWER_RANKING, type Ranked } from '../core/Standings';
import { existingPlayer } from '../core/Player';
import { countClearedCities } from '../campaign/campaign';

// The list of a legion's members for clients, with their posts and what they have done for the legion. The name, level
// and power of a member come from his entry in the ranking by power.

interface ListedPlayer {
  playerName: string;
  titleStr: string;
  playerLv: number;
  playerMaxPower: number;
}

/** A player's data for lists of members and applicants, from his entry in the ranking by power. */
export function listedPlayer(entry: Ranked | undefined): ListedPlayer {
  const shown = entry?.shown as Init<Messages['ProtoActivity.TemplateRank']> | undefined;
  // `param` has the columns of the ranking: "name:power".
  const [playerName = ''] = shown?.param?.split(':') ?? [];
  const [power = 0] = entry?.score ?? [];
  return {
    playerName,
    titleStr: `${shown?.icon}:${shown?.headFrame}`,
    playerLv: shown?.lv ?? 1,
    playerMaxPower: power,
  };
}

/** All members with their posts and what they have done for the legion, for its list of members. */
export function memberList(server: GameServer, legion: Legion): Init<Reply<'ProtoFaction_FactionGetMemberReq'>> {
  const rankedMembers = server.standings.among(POWER_RANKING, Object.keys(legion.members).map(Number));
  const online = onlineUids(server);
  const prestige = prestigeOf(server, legion).members;
  return {
    members: Object.entries(legion.members).map(([key, member]) => {
      const uid = Number(key);
      return {
        ...listedPlayer(rankedMembers.get(uid)),
        playerUid: uid,
        isLord: isComputerPlayer(uid),
        playerJob: member.job,
        playerJobType: member.kind,
        playerJobSite: member.site,
        playerContribution: member.contribution,
        lastOperationTime: member.seen,
        loginStatus: Number(online.has(uid)),
        maxCityId: countClearedCities(existingPlayer(server, uid)),
        thisWeek: prestige[uid]?.now ?? 0,
        lastWeek: prestige[uid]?.last ?? 0,
      };
    }),
  };
}

/** Sends the list of members to all members who are online. */
export function sendMembers(server: GameServer, legion: Legion): void {
  const body = memberList(server, legion);
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGetMemberReq', body));
}

// Refused without a legion: an empty list would mean that the player has just left one.
on('ProtoFaction_FactionGetMemberReq', (_request, context) =>
  memberList(context.server, legionOf(context) ?? refuse(0)),
);
