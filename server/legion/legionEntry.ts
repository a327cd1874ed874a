import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { exitPause, KING_SIGNS, MOST_APPLICATIONS, NAME_LENGTH, NAME_PRICE, TAG_LENGTH } from '../../src/legion/rules';
import { Job } from '../../src/legion/postRules';
import type { Init } from '../../src/proto/codec';
import { isComputerPlayer } from '../core/uids';
import type { Messages } from '../../src/generated/proto/messages';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { isOnCrusade } from './crusadeRecords';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  addMember,
  legionEntry,
  everyLegion,
  foundLegion,
  sendGreetings,
  isNameFree,
  isLegionFull,
  leaderOf,
  leaveLegion,
  type Legion,
  legionByUid,
  legionInfo,
  legionOf,
  legionPowers,
  membershipOf,
  needLegion,
  onMembers,
  sendToLegion,
} from './legions';
import type { Player } from '../core/Player';
import { isUnseen } from '../core/freshChange';
import { isMisleading, WRONG_SIGNS_TEXT } from '../profile/playerNames';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { POWER_RANKING } from '../core/Standings';
import { numberSetting, row, setting } from '../core/tables';
import { sendLegionInfo, ownInfo, sendOwnInfo } from './legion';
import { playerNameOf, backgroundOf, sendLegionInfoToAll, allLegions } from './legionList';
import { memberList, listedPlayer, sendMembers } from './legionMembers';
import { teamPower } from '../heroes/heroPower';

// How players come to a legion and leave it. A player founds a legion, or joins one from the list (`joinLegion`); some
// legions first decide on his application (`decideApplication`). `admitMember` and `removeMember` notify the other
// members.

const NAME_TAKEN_TEXT = 601940;
const LEGION_FULL_TEXT = 601941;
/** The legion has been dissolved since the player opened the list. */
const LEGION_GONE_TEXT = Text.NO_LEGION_FOUND;

// Joining and founding a legion

/** A legion in the list in which a player without a legion chooses one, with its conditions for joining. */
function listRow(context: Context, legion: Legion): Init<Messages['ProtoFaction.FactionListInfo']> {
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

on('ProtoFaction_FactionGetListReq', (_request, context) => {
  const powers = legionPowers(context.server);
  return {
    factions: everyLegion(context.server)
      .sort((a, b) => b.level - a.level || powers[b.uid] - powers[a.uid] || a.uid - b.uid)
      .map((legion) => listRow(context, legion)),
  };
});

/** Joins a legion or applies to it, or withdraws an application. */
on('ProtoFaction_FactionJoinReq', ({ factionUid, state: isJoining }, context) => {
  const { server, player } = context;
  const legion = legionByUid(server, factionUid);
  need(legion, LEGION_GONE_TEXT);
  need(!legionOf(context) && isOpen(player, FunctionManageIdx.LEGION));
  const { level, power } = legionEntry(legion);
  if (!isJoining) {
    delete legion.applicants[player.uid];
    sendApplicants(server, legion);
  } else if (membershipOf(player).freeAt <= server.now) {
    need(attributesOf(player)[LEVEL] >= level && teamPower(player) >= power, Text.HAS_CHANGED);
    need(!isLegionFull(legion), LEGION_FULL_TEXT);
    const applications = everyLegion(server).filter(({ applicants }) => applicants[player.uid]).length;
    need(applications < MOST_APPLICATIONS, Text.TOO_MANY_APPLICATIONS);
    joinLegion(server, legion, player);
  }
  // A player who has just left a legion must wait until `time`. His client says so.
  return { time: membershipOf(player).freeAt, message: listRow(context, legion) };
});

/** Admits a player, or saves his application if an officer must approve it. */
export function joinLegion(server: GameServer, legion: Legion, player: Player): void {
  if (!legionEntry(legion).approval) {
    admitMember(server, legion, player);
    return;
  }
  legion.applicants[player.uid] = Math.floor(server.now);
  sendApplicants(server, legion);
}

/** Adds a member and sends him all data of the legion. The other members receive the new list. */
export function admitMember(server: GameServer, legion: Legion, player: Player): void {
  addMember(server, legion, player);
  changePlayer(server, player, sendAllData);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

/** Sends a player who has just joined all data of the legion. At a login, clients request the info themselves. */
function sendAllData(context: Context): void {
  context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context));
  sendGreetings(context);
}

/** Founds a legion for gold. The player's VIP level must allow it. */
on('ProtoFaction_FactionCreateReq', (request, context) => {
  const { server, player } = context;
  need(!legionOf(context) && isOpen(player, FunctionManageIdx.LEGION));
  need(row('VIP', attributesOf(player)[VIP_LEVEL])?.createFactionValid === 1);
  const nameAndTag = needName(server, request.name, request.iconName);
  needFlag(request.iconStr);
  pay(context, `${ITEM}:${GOLD}:${NAME_PRICE}`);
  const legion = foundLegion(server, player, { ...nameAndTag, flag: request.iconStr });
  sendAllData(context);
  const isListSent = sendLegionInfoToAll(server);
  // The founder's client shows the new name and flag at once, so send him the list now. Other players may receive it
  // some seconds later.
  if (!isListSent) context.push('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
  return { info: legionInfo(context, legion) };
});

/**
 * Checks a name and a tag that a player has typed, and returns them as they will be shown. `ownUid` is the legion that
 * gets a new name.
 */
export function needName(
  server: GameServer,
  typedName: string,
  typedTag: string,
  ownUid = 0,
): { name: string; tag: string } {
  const name = cleanName(typedName).replace(/\s/g, '');
  const keepsName = name === legionByUid(server, ownUid)?.name;
  need(keepsName || !isMisleading(name), WRONG_SIGNS_TEXT);
  const tag = typedTag.toUpperCase();
  // Counts letters, not UTF-16 units.
  const { length } = [...name];
  need(length >= NAME_LENGTH.min && length <= NAME_LENGTH.max, Text.LEGION_NAME_LENGTH);
  need(tag.length === TAG_LENGTH && /^[A-Z]+$/.test(tag), Text.LEGION_NAME_LENGTH);
  need(isNameFree(server, { name, tag }, ownUid), NAME_TAKEN_TEXT);
  return { name, tag };
}

/** "background:sign:colour", with a colour such as "#ffe7b0". */
const FLAG = /^(\d+):(\d+):(#[\da-f]{6})$/i;

/** Refuses flags with parts that the legion may not use. Some signs are reserved for the king's legion. */
export function needFlag(flag: string, isKingsLegion = false): void {
  const [, background, sign] = FLAG.exec(flag) ?? [];
  // "background:colour,…"
  const backgrounds = setting(Setting.LEGION_FLAGS)
    .split(',')
    .map((entry) => entry.split(':')[0]);
  const signs = setting(Setting.LEGION_SIGNS).split(':');
  const maySignBeUsed = signs.includes(sign) || (isKingsLegion && KING_SIGNS.includes(sign));
  need(backgrounds.includes(background) && maySignBeUsed);
}

// Welcome message for a new member

on('ProtoFaction_FactionShowJoinInfoReq', (_request, context) => ({
  power: legionPowers(context.server)[needLegion(context).uid],
}));

on('ProtoFaction_FactionCloseJoinInfoReq', (_request, context) => {
  membershipOf(context.player).welcomed = needLegion(context).uid;
});

// Applications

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
function sendApplicants(server: GameServer, legion: Legion): void {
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

// Leaving and dismissal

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
  dismissMember(server, legion, server.playerByUid(Number(playerUid))!);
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
