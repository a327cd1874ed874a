import { cleanName } from '../../src/core/cleanName';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import {
  exitPause,
  Job,
  KING_SIGNS,
  MOST_APPLICATIONS,
  NAME_LENGTH,
  NAME_PRICE,
  TAG_LENGTH,
} from '../../src/legion/rules';
import type { Init } from '../../src/proto/codec';
import { isComputerPlayer, onlineUids } from '../core/uids';
import type { Messages } from '../../src/generated/proto/messages';
import type { Reply } from '../../src/proto/Proto';
import { attributesOf, changeAttribute, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { courtOf } from '../court/court';
import { isOnCrusade } from './crusadeRecords';
import { OWN_REALM } from '../field/realms';
import type { GameServer } from '../core/GameServer';
import { afterEachAnswer, on, onPlayerOffline, onLogin } from '../core/handlers';
import { teamPower } from '../heroes/heroes';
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
  onLegionInfo,
  onMembers,
  sendToLegion,
} from './legions';
import type { Player } from '../core/Player';
import { earnPrestige, prestigeOf } from './prestige';
import { isUnseen } from '../core/freshChange';
import { isMisleading, WRONG_SIGNS_TEXT } from '../profile/playerNames';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need, refuse } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { ITEM, onItemType, pay, parseRewards } from '../player/rewards';
import { POWER_RANKING, type Ranked } from '../core/Standings';
import { countClearedCities } from '../campaign/campaign';
import { sendPrestige } from './legionPrestige';
import { numberSetting, row, setting } from '../core/tables';

const MERIT = GameDataConfig.RESOURCE_ID_JUN_GONG;
const NAME_TAKEN_TEXT = 601940;
const LEGION_FULL_TEXT = 601941;
/** The legion has been dissolved since the player opened the list. */
const LEGION_GONE_TEXT = Text.NO_LEGION_FOUND;

const wholeSeconds = ({ now }: { now: number }) => Math.floor(now);

/** Id of the flag's background. A flag is saved as "background:sign:colour". */
const backgroundOf = ({ flag }: Legion) => Number(flag.split(':')[0]);

// Info about legions for clients

onLegionInfo(({ server, player }, legion) => ({
  factionUid: legion.uid,
  name: legion.name,
  lv: legion.level,
  exp: legion.exp,
  membersNum: Object.keys(legion.members).length,
  myJobTitle: legion.members[player.uid].job,
  joinFactionTime: legion.members[player.uid].joined,
  notice: legion.notice,
  factionIconId: backgroundOf(legion),
  factionIconName: legion.tag,
  iconStr: legion.flag,
  exploit: legion.members[player.uid].contribution,
  fame: legion.fame,
  rank: legionRankOf(server, legion),
  // Clients show a new member the welcome message until he has read it.
  pageStatus: Number(membershipOf(player).welcomed === legion.uid),
}));

/** The rank of a legion by power, from 1. */
export function legionRankOf(server: GameServer, { uid }: Legion): number {
  const powers = legionPowers(server);
  return 1 + Object.values(powers).filter((power) => power > powers[uid]).length;
}

/** The player's legion, and how often he has left one. `info` is empty if he has no legion. */
function ownInfo(context: Context) {
  const legion = legionOf(context);
  return { info: legion ? legionInfo(context, legion) : {}, leaveNum: membershipOf(context.player).left };
}

/** Sends each member the new info of the legion. */
export function sendLegionInfo(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context)));
}

/** Sends a player who has just joined all data of the legion. At a login, clients request the info themselves. */
function sendAllData(context: Context): void {
  context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context));
  sendGreetings(context);
}

/** Sends the legion's info to one member, after a change that concerns only him. */
export const sendOwnInfo = (context: Context): void =>
  context.pushAfter('ProtoFaction_FactionGetInfoReq', ownInfo(context));

onLogin(sendGreetings);
on('ProtoFaction_FactionGetInfoReq', (_request, context) => ownInfo(context));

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

const allLegions = (server: GameServer) => ({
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
 * them. Shortly after another list, the new one waits for `everySecond`.
 */
export function sendLegionInfoToAll(server: GameServer): void {
  const secondsSinceLastList = Math.abs(server.now - (lastListAt.get(server) ?? -Infinity));
  if (secondsSinceLastList < SECONDS_BETWEEN_LISTS) {
    waitingForList.add(server);
    return;
  }
  lastListAt.set(server, server.now);
  waitingForList.delete(server);
  server.pushToAll('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
}

everySecond((server) => {
  if (waitingForList.has(server)) sendLegionInfoToAll(server);
});

export const playerNameOf = (server: GameServer, uid: number): string => {
  const player = server.playerByUid(uid);
  return player ? profileOf(player).name : '';
};

interface ListedPlayer {
  playerName: string;
  titleStr: string;
  playerLv: number;
  playerMaxPower: number;
}

/** A player's data for lists of members and applicants, from his entry in the ranking by power. */
function listedPlayer(entry: Ranked | undefined): ListedPlayer {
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
function memberList(server: GameServer, legion: Legion): Init<Reply<'ProtoFaction_FactionGetMemberReq'>> {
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
        maxCityId: countClearedCities(server.playerByUid(uid)!),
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

const noteLastSeen = (context: Context) => {
  const member = legionOf(context)?.members[context.player.uid];
  if (member) member.seen = wholeSeconds(context);
};
onLogin(noteLastSeen);
onPlayerOffline(noteLastSeen);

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

/** Adds a member and sends him all data of the legion. The other members receive the new list. */
export function admitMember(server: GameServer, legion: Legion, player: Player): void {
  addMember(server, legion, player);
  changePlayer(server, player, sendAllData);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

/** Admits a player, or saves his application if an officer must approve it. */
export function joinLegion(server: GameServer, legion: Legion, player: Player): void {
  if (!legionEntry(legion).approval) {
    admitMember(server, legion, player);
    return;
  }
  legion.applicants[player.uid] = wholeSeconds(server);
  sendApplicants(server, legion);
}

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
  sendLegionInfoToAll(server);
  // The founder's client shows the new name and flag at once, so send him the list now. Other players may receive it
  // some seconds later.
  if (waitingForList.has(server)) context.push('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
  return { info: legionInfo(context, legion) };
});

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

export function dismissMember(server: GameServer, legion: Legion, member: Player): void {
  removeMember(server, legion, member);
  // A list of members without the player tells his client that he was dismissed.
  changePlayer(server, member, (context) =>
    context.push('ProtoFaction_FactionGetMemberReq', memberList(server, legion)),
  );
}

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
  membership.freeAt = wholeSeconds(context) + exitPause(setting(Setting.LEGION_EXIT_PAUSES), membership.left++);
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

// Legion experience and merit that members bring

/** Legion experience that one member can bring in a day. */
const MOST_EXPERIENCE_A_DAY = 1000;

const experienceLeftToday = ({ player, now }: Context) =>
  MOST_EXPERIENCE_A_DAY - (dailyCountsOf(player, now).legionExperience ?? 0);
onLegionInfo((context) => ({ remainExp: experienceLeftToday(context) }));

/** Merit and prestige belong to the player and also count for his legion. Experience belongs to the legion only. */
onItemType(GameDataConfig.ITEM_TYPE_LEGION, (context, id, count) => {
  const { server, player } = context;
  const legion = legionOf(context);
  if (id === GameDataConfig.RESOURCE_ID_LEGION_EXP) {
    if (legion) addExperience(context, legion, count);
    return;
  }
  changeAttribute(context, id, count);
  if (legion && id === MERIT) legion.members[player.uid].contribution += count;
  if (legion && id === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE) {
    earnPrestige(server, legion, count, player.uid);
    sendPrestige(server, legion);
  }
});

/** Adds experience that a member brings, up to his limit for today. */
function addExperience(context: Context, legion: Legion, count: number): void {
  const gained = Math.min(count, experienceLeftToday(context));
  const today = dailyCountsOf(context.player, context.now);
  today.legionExperience = (today.legionExperience ?? 0) + gained;
  legion.exp += gained;
  sendLegionInfo(context.server, legion);
}

/** Sends a member his new contribution when he has received merit. */
afterEachAnswer((context) => {
  if (parseRewards(context.given.join()).some(({ id }) => id === MERIT) && legionOf(context)) sendOwnInfo(context);
});
