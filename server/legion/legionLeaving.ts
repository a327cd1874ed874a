import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { exitPause } from '../../src/legion/rules';
import { Job } from '../../src/legion/postRules';
import { isOnCrusade } from './crusadeRecords';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { type Legion, legionByUid, membershipOf, needLegion } from './legions';
import { leaveLegion } from './membership';
import { existingPlayer, type Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { numberSetting, setting } from '../core/tables';
import { sendLegionInfo, sendOwnInfo } from './legion';
import { sendLegionInfoToAll } from './legionList';
import { memberList, sendMembers } from './legionMembers';

// Players leave a legion or are dismissed.

/** Leaves the legion. If it is too early for that, the reply says when the player can leave. */
on('ProtoFaction_FactionExitReq', (_request, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const { job, joined } = legion.members[player.uid];
  const earliest = joined + numberSetting(Setting.LEAST_LEGION_MEMBERSHIP);
  if (earliest > now) return { time: earliest };
  const isLastMember = Object.keys(legion.members).length === 1;
  need(job !== Job.LEADER || isLastMember, Text.HAND_OVER_FIRST);
  removeMember(server, legion, player);
  const membership = membershipOf(player);
  membership.freeAt = Math.floor(context.now) + exitPause(setting(Setting.LEGION_EXIT_PAUSES), membership.left++);
  sendOwnInfo(context);
});

/** Dismisses a member with a lower post. If it is too early for that, the reply says when he can be dismissed. */
on('ProtoFaction_FactionKickFactionMemberReq', ({ playerUid }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context, 'kick');
  const member = legion.members[String(playerUid)];
  need(member && member.job > legion.members[player.uid].job);
  const earliest = member.joined + numberSetting(Setting.LEAST_LEGION_MEMBERSHIP);
  if (earliest > now) return { time: earliest, playerUid };
  need(!isOnCrusade(server, legion), Text.NOT_IN_CRUSADE);
  dismissMember(server, legion, existingPlayer(server, Number(playerUid)));
  return { playerUid };
});

export function dismissMember(server: GameServer, legion: Legion, member: Player): void {
  removeMember(server, legion, member);
  // A list of members without the player tells his client that he was dismissed.
  changePlayer(server, member, (context) =>
    context.push('ProtoFaction_FactionGetMemberReq', memberList(server, legion)),
  );
}

/** Removes a member and notifies the others. After the last one, all players are notified that the legion has ended. */
function removeMember(server: GameServer, legion: Legion, player: Player): void {
  leaveLegion(server, legion, player);
  const hasEnded = !legionByUid(server, legion.uid);
  if (hasEnded) sendLegionInfoToAll(server);
  else {
    sendMembers(server, legion);
    sendLegionInfo(server, legion);
  }
}
