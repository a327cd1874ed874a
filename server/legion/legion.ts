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
  enter,
  legionEntry,
  everyLegion,
  foundLegion,
  greet,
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
import { isMisleading, WRONG_SIGNS } from '../profile/playerNames';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need, refuse } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { ITEM, onItemType, pay, parseRewards } from '../player/rewards';
import { POWER_RANKING, type Ranked } from '../core/Standings';
import { countClearedCities } from '../campaign/campaign';
import { tellPrestige } from './legionPrestige';
import { numberSetting, row, setting } from '../core/tables';

const MERIT = GameDataConfig.RESOURCE_ID_JUN_GONG;
const NAME_TAKEN = 601940;
const FULL = 601941;
/** It has been dissolved while somebody looked at the list. */
const IS_GONE = Text.NO_LEGION_FOUND;

const clock = ({ now }: { now: number }) => Math.floor(now);

// What the client knows of legions

onLegionInfo(({ server, player }, legion) => ({
  factionUid: legion.uid,
  name: legion.name,
  lv: legion.level,
  exp: legion.exp,
  membersNum: Object.keys(legion.members).length,
  myJobTitle: legion.members[player.uid].job,
  joinFactionTime: legion.members[player.uid].joined,
  notice: legion.notice,
  factionIconId: Number(legion.flag.split(':')[0]),
  factionIconName: legion.tag,
  iconStr: legion.flag,
  exploit: legion.members[player.uid].contribution,
  fame: legion.fame,
  rank: legionRankOf(server, legion),
  pageStatus: Number(membershipOf(player).welcomed === legion.uid),
}));

/** Among all legions, by power. */
export function legionRankOf(server: GameServer, { uid }: Legion): number {
  const powers = legionPowers(server);
  return 1 + Object.values(powers).filter((power) => power > powers[uid]).length;
}

function ownInfo(context: Context) {
  const legion = legionOf(context);
  return { info: legion ? legionInfo(context, legion) : {}, leaveNum: membershipOf(context.player).left };
}

/** Each member hears what has changed in his legion's record. */
export function sendLegionInfo(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context)));
}

/** Whoever has just joined; at a login clients ask for the record themselves. */
function welcome(context: Context): void {
  context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context));
  greet(context);
}

/** A member, of what only his own record says. */
export const sendOwnInfo = (context: Context): void =>
  context.pushAfter('ProtoFaction_FactionGetInfoReq', ownInfo(context));

onLogin(greet);
on('ProtoFaction_FactionGetInfoReq', (_request, context) => ownInfo(context));

function simpleInfo(server: GameServer, legion: Legion): Init<Messages['ProtoFaction.FactionSimpleInfo']> {
  const leader = leaderOf(legion);
  return {
    factionName: legion.name,
    factionIconId: Number(legion.flag.split(':')[0]),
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

/** Seconds between two lists for everybody: who changes his flag all the time would fill all slow lines with them. */
const BETWEEN_LISTS = 3;
const toldAt = new WeakMap<GameServer, number>();
const toTell = new WeakSet<GameServer>();

/** A legion has been founded, renamed, or flies another flag: its name stands on everybody's maps and lists. */
export function sendLegionInfoToAll(server: GameServer): void {
  if (Math.abs(server.now - (toldAt.get(server) ?? -Infinity)) < BETWEEN_LISTS) {
    toTell.add(server);
    return;
  }
  toldAt.set(server, server.now);
  toTell.delete(server);
  server.pushToAll('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
}

everySecond((server) => {
  if (toTell.has(server)) sendLegionInfoToAll(server);
});

export const playerNameOf = (server: GameServer, uid: number): string => {
  const lord = server.playerByUid(uid);
  return lord ? profileOf(lord).name : '';
};

interface Lord {
  playerName: string;
  titleStr: string;
  playerLv: number;
  playerMaxPower: number;
}

/** How lists show a lord. */
function lordOf(ranked: Ranked | undefined): Lord {
  const shown = ranked?.shown as Init<Messages['ProtoActivity.TemplateRank']> | undefined;
  return {
    playerName: shown?.param?.split(':')[0] ?? '',
    titleStr: `${shown?.icon}:${shown?.headFrame}`,
    playerLv: shown?.lv ?? 1,
    playerMaxPower: ranked?.score[0] ?? 0,
  };
}

function memberList(server: GameServer, legion: Legion): Init<Reply<'ProtoFaction_FactionGetMemberReq'>> {
  const lords = server.standings.among(POWER_RANKING, Object.keys(legion.members).map(Number));
  const online = onlineUids(server);
  const prestige = prestigeOf(server, legion).members;
  return {
    members: Object.entries(legion.members).map(([key, member]) => {
      const uid = Number(key);
      return {
        ...lordOf(lords.get(uid)),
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

export function sendMembers(server: GameServer, legion: Legion): void {
  const body = memberList(server, legion);
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGetMemberReq', body));
}

// An empty list would mean that the player has just left his legion.
on('ProtoFaction_FactionGetMemberReq', (_request, context) =>
  memberList(context.server, legionOf(context) ?? refuse(0)),
);

const wasSeen = (context: Context) => {
  const member = legionOf(context)?.members[context.player.uid];
  if (member) member.seen = clock(context);
};
onLogin(wasSeen);
onPlayerOffline(wasSeen);

// Joining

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
    iconId: Number(legion.flag.split(':')[0]),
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

export function admitMember(server: GameServer, legion: Legion, player: Player): void {
  enter(server, legion, player);
  changePlayer(server, player, welcome);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

/** At once, or as soon as an officer agrees. */
export function joinLegion(server: GameServer, legion: Legion, player: Player): void {
  if (!legionEntry(legion).approval) {
    admitMember(server, legion, player);
    return;
  }
  legion.applicants[player.uid] = clock(server);
  tellApplicants(server, legion);
}

on('ProtoFaction_FactionJoinReq', ({ factionUid, state }, context) => {
  const { server, player } = context;
  const legion = legionByUid(server, factionUid);
  need(legion, IS_GONE);
  need(!legionOf(context) && isOpen(player, FunctionManageIdx.LEGION));
  const { level, power } = legionEntry(legion);
  if (!state) {
    delete legion.applicants[player.uid];
    tellApplicants(server, legion);
  } else if (membershipOf(player).freeAt <= server.now) {
    need(attributesOf(player)[LEVEL] >= level && teamPower(player) >= power, Text.HAS_CHANGED);
    need(!isLegionFull(legion), FULL);
    const open = everyLegion(server).filter(({ applicants }) => applicants[player.uid]).length;
    need(open < MOST_APPLICATIONS, Text.TOO_MANY_APPLICATIONS);
    joinLegion(server, legion, player);
  }
  return { time: membershipOf(player).freeAt, message: listRow(context, legion) };
});

const FLAG = /^(\d+):(\d+):(#[\da-f]{6})$/i;

/** Some signs are for the king's legion alone. */
export function needFlag(flag: string, isKings = false): void {
  const [, background, sign] = FLAG.exec(flag) ?? [];
  const backgrounds = setting(Setting.LEGION_FLAGS)
    .split(',')
    .map((entry) => entry.split(':')[0]);
  const signs = setting(Setting.LEGION_SIGNS).split(':');
  need(backgrounds.includes(background) && (signs.includes(sign) || (isKings && KING_SIGNS.includes(sign))));
}

/** The name and the letters as they may stand on everybody's screen. */
export function needName(server: GameServer, typed: string, letters: string, own = 0): { name: string; tag: string } {
  const name = cleanName(typed).replace(/\s/g, '');
  need(name === legionByUid(server, own)?.name || !isMisleading(name), WRONG_SIGNS);
  const tag = letters.toUpperCase();
  const { length } = [...name];
  need(length >= NAME_LENGTH.min && length <= NAME_LENGTH.max, Text.LEGION_NAME_LENGTH);
  need(tag.length === TAG_LENGTH && /^[A-Z]+$/.test(tag), Text.LEGION_NAME_LENGTH);
  need(isNameFree(server, { name, tag }, own), NAME_TAKEN);
  return { name, tag };
}

on('ProtoFaction_FactionCreateReq', (request, context) => {
  const { server, player } = context;
  need(!legionOf(context) && isOpen(player, FunctionManageIdx.LEGION));
  need(row('VIP', attributesOf(player)[VIP_LEVEL])?.createFactionValid === 1);
  const named = needName(server, request.name, request.iconName);
  needFlag(request.iconStr);
  pay(context, `${ITEM}:${GOLD}:${NAME_PRICE}`);
  const legion = foundLegion(server, player, { ...named, flag: request.iconStr });
  welcome(context);
  sendLegionInfoToAll(server);
  // The others may wait some seconds; his own page shows its name and flag at once.
  if (toTell.has(server)) context.push('ProtoFaction_FactionGetFactionSimpleInfoReq', allLegions(server));
  return { info: legionInfo(context, legion) };
});

on('ProtoFaction_FactionShowJoinInfoReq', (_request, context) => ({
  power: legionPowers(context.server)[needLegion(context).uid],
}));

on('ProtoFaction_FactionCloseJoinInfoReq', (_request, context) => {
  membershipOf(context.player).welcomed = needLegion(context).uid;
});

// Applications

function applicants(server: GameServer, legion: Legion) {
  const { applicants: waiting } = legion;
  const { level, power, approval } = legionEntry(legion);
  const lords = server.standings.among(POWER_RANKING, Object.keys(waiting).map(Number));
  return {
    applys: Object.keys(waiting).map((uid) => ({ ...lordOf(lords.get(Number(uid))), playerUid: Number(uid) })),
    limitLv: level,
    limitPower: power,
    approve: Number(approval),
  };
}

function tellApplicants(server: GameServer, legion: Legion): void {
  const body = applicants(server, legion);
  sendToLegion(server, legion, (context) => {
    if (row('FACTION_JOB', legion.members[context.player.uid].job)?.allowjoin)
      context.push('ProtoFaction_FactionGetApplyListReq', body);
  });
}

onMembers({
  entered(server, _legion, { uid }) {
    for (const other of everyLegion(server)) {
      if (!other.applicants[uid]) continue;
      delete other.applicants[uid];
      tellApplicants(server, other);
    }
  },
});

on('ProtoFaction_FactionGetApplyListReq', (_request, context) =>
  applicants(context.server, needLegion(context, 'allowjoin')),
);

on('ProtoFaction_FactionApplyResultReq', ({ result, playerUid }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'allowjoin');
  const lord = server.playerByUid(Number(playerUid));
  need(lord && legion.applicants[lord.uid]);
  need(!result || !isLegionFull(legion), FULL);
  decide(server, legion, lord, !!result);
});

export function decide(server: GameServer, legion: Legion, applicant: Player, isWelcome: boolean): void {
  if (isWelcome) {
    admitMember(server, legion, applicant);
    return;
  }
  delete legion.applicants[applicant.uid];
  changePlayer(server, applicant, (own) => own.push('ProtoFaction_FactionJoinReq', { message: listRow(own, legion) }));
  tellApplicants(server, legion);
}

on('ProtoFaction_FactionSetLimitReq', ({ limitLv, limitPower, approve }, context) => {
  const legion = needLegion(context, 'allowjoin');
  // What he sets would not hold.
  need(!isComputerPlayer(leaderOf(legion)), Text.POST_FORBIDS);
  // All of them come at once, also those that he has not touched.
  need(!isUnseen(legion.entry.changed, context), Text.HAS_CHANGED);
  const changed = { at: context.now, by: context.player.uid };
  legion.entry = { level: limitLv, power: Number(limitPower), approval: approve === 1, changed };
  tellApplicants(context.server, legion);
});

// Leaving

function lose(server: GameServer, legion: Legion, player: Player): void {
  leaveLegion(server, legion, player);
  if (legionByUid(server, legion.uid)) {
    sendMembers(server, legion);
    sendLegionInfo(server, legion);
  } else {
    sendLegionInfoToAll(server);
  }
}

export function dismiss(server: GameServer, legion: Legion, member: Player): void {
  lose(server, legion, member);
  // A list without him says that he is out.
  changePlayer(server, member, (own) => own.push('ProtoFaction_FactionGetMemberReq', memberList(server, legion)));
}

on('ProtoFaction_FactionExitReq', (_request, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const { job, joined } = legion.members[player.uid];
  const earliest = joined + numberSetting(Setting.LEAST_LEGION_MEMBERSHIP);
  if (earliest > now) return { time: earliest };
  need(job !== Job.LEADER || Object.keys(legion.members).length === 1, Text.HAND_OVER_FIRST);
  lose(server, legion, player);
  const own = membershipOf(player);
  own.freeAt = clock(context) + exitPause(setting(Setting.LEGION_EXIT_PAUSES), own.left++);
  sendOwnInfo(context);
});

on('ProtoFaction_FactionKickFactionMemberReq', ({ playerUid }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context, 'kick');
  const member = legion.members[String(playerUid)];
  need(member && member.job > legion.members[player.uid].job);
  const earliest = member.joined + numberSetting(Setting.LEAST_LEGION_MEMBERSHIP);
  if (earliest > now) return { time: earliest, playerUid };
  need(!isOnCrusade(server, legion), Text.NOT_IN_CRUSADE);
  dismiss(server, legion, server.playerByUid(Number(playerUid))!);
  return { playerUid };
});

// What a member brings

/** Legion experience that one member can bring in a day. */
const EXPERIENCE_A_DAY = 1000;

const stillToday = ({ player, now }: Context) => EXPERIENCE_A_DAY - (dailyCountsOf(player, now).legionExperience ?? 0);
onLegionInfo((context) => ({ remainExp: stillToday(context) }));

onItemType(GameDataConfig.ITEM_TYPE_LEGION, (context, id, count) => {
  const { server, player, now } = context;
  const legion = legionOf(context);
  if (id !== GameDataConfig.RESOURCE_ID_LEGION_EXP) {
    changeAttribute(context, id, count);
    if (legion && id === MERIT) legion.members[player.uid].contribution += count;
    if (legion && id === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE) {
      earnPrestige(server, legion, count, player.uid);
      tellPrestige(server, legion);
    }
  } else if (legion) {
    const gained = Math.min(count, stillToday(context));
    const today = dailyCountsOf(player, now);
    today.legionExperience = (today.legionExperience ?? 0) + gained;
    legion.exp += gained;
    sendLegionInfo(server, legion);
  }
});

/** What a member has contributed grows with each merit that he is given. */
afterEachAnswer((context) => {
  if (parseRewards(context.given.join()).some(({ id }) => id === MERIT) && legionOf(context)) sendOwnInfo(context);
});
