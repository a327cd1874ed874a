import { Text } from '../../src/core/texts';
import { isComputerPlayer } from '../core/uids';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  legionEntry,
  everyLegion,
  isLegionFull,
  leaderOf,
  type Legion,
  legionPowers,
  membershipOf,
  needLegion,
} from './legions';
import { onMembers } from './membership';
import { sendToLegion } from './legionMessages';
import type { Player } from '../core/Player';
import { isUnseen } from '../core/freshChange';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { POWER_RANKING } from '../core/Standings';
import { row } from '../core/tables';
import { listedPlayer } from './legionMembers';
import { LEGION_FULL_TEXT, listRow, admitMember } from './legionAdmission';

// Applications: players wait until an officer of the legion decides. Officers who have the list open see new ones at
// once.

on('ProtoFaction_FactionShowJoinInfoReq', (_request, context) => ({
  power: legionPowers(context.server)[needLegion(context).uid],
}));

on('ProtoFaction_FactionCloseJoinInfoReq', (_request, context) => {
  membershipOf(context.player).welcomed = needLegion(context).uid;
});

/** The players who have applied to the legion, and its conditions for joining. */
function applicantList(server: GameServer, legion: Legion) {
  const applicants = Object.keys(legion.applicants).map(Number);
  const { level, power, approval } = legionEntry(legion);
  const rankedApplicants = server.standings.among(POWER_RANKING, applicants);
  return {
    applys: applicants.map((uid) => ({ ...listedPlayer(rankedApplicants.get(uid)), playerUid: uid })),
    limitLv: level,
    limitPower: power,
    approve: Number(approval),
  };
}

/** Sends the list of applicants to the members who may admit them. */
export function sendApplicants(server: GameServer, legion: Legion): void {
  const body = applicantList(server, legion);
  sendToLegion(server, legion, (context) => {
    const mayAdmit = row('FACTION_JOB', legion.members[context.player.uid].job)?.allowjoin;
    if (mayAdmit) context.push('ProtoFaction_FactionGetApplyListReq', body);
  });
}

// A player who has joined a legion needs no other one: withdraws his other applications.
onMembers({
  entered(server, _legion, { uid }) {
    for (const other of everyLegion(server)) {
      if (!other.applicants[uid]) continue;
      delete other.applicants[uid];
      sendApplicants(server, other);
    }
  },
});

on('ProtoFaction_FactionGetApplyListReq', (_request, context) =>
  applicantList(context.server, needLegion(context, 'allowjoin')),
);

/** An officer admits or rejects an applicant. */
on('ProtoFaction_FactionApplyResultReq', ({ result, playerUid }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'allowjoin');
  const applicant = server.playerByUid(Number(playerUid));
  need(applicant && legion.applicants[applicant.uid]);
  const isWelcome = !!result;
  need(!isWelcome || !isLegionFull(legion), LEGION_FULL_TEXT);
  decideApplication(server, legion, applicant, isWelcome);
});

/** Admits or rejects a player who has applied to the legion. */
export function decideApplication(server: GameServer, legion: Legion, applicant: Player, isWelcome: boolean): void {
  if (isWelcome) {
    admitMember(server, legion, applicant);
    return;
  }
  delete legion.applicants[applicant.uid];
  // The applicant's list of legions now shows that he can apply again.
  changePlayer(server, applicant, (context) =>
    context.push('ProtoFaction_FactionJoinReq', { message: listRow(context, legion) }),
  );
  sendApplicants(server, legion);
}

/** Changes the conditions for joining the legion. */
on('ProtoFaction_FactionSetLimitReq', ({ limitLv, limitPower, approve }, context) => {
  const legion = needLegion(context, 'allowjoin');
  // A computer player who leads a legion has his own conditions (`legionEntry`).
  need(!isComputerPlayer(leaderOf(legion)), Text.POST_FORBIDS);
  // The client sends all conditions, also those that the player has left unchanged: it must not undo a change by
  // another officer.
  need(!isUnseen(legion.entry.changed, context), Text.HAS_CHANGED);
  const changed = { at: context.now, by: context.player.uid };
  legion.entry = { level: limitLv, power: Number(limitPower), approval: approve === 1, changed };
  sendApplicants(context.server, legion);
});
