import { Text } from '../../src/core/texts';
import { NAME_PRICE, NOTICE_LENGTH, LevelMission } from '../../src/legion/rules';
import { ChatTypeInterface as Channel } from '../../src/social/ChatTypeInterface';
import { GOLD } from '../player/attributes';
import { courtOf } from '../court/court';
import { appendMessage, chatMessageOf, messagesOfChannel, queueMessage } from '../social/chat';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  type Legion,
  legionPowers,
  needLegion,
  ofLegion,
  onGreeting,
  onLegionInfo,
  onMembers,
  sendToLegion,
} from './legions';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { row, type Row, table } from '../core/tables';
import { legionRankOf, sendLegionInfoToAll, sendLegionInfo } from './legion';
import { translate } from '../core/translation';
import { needFlag, needName } from './legionEntry';

// The level of a legion and the missions before each level, and what its officers write: the notice, the flag, the
// name, and calls for new members

const SECONDS_BETWEEN_RECRUITMENTS = 3600;
const RECRUIT_LINE = 1;
const KEPT_ENTRIES = 60;

// The legion's journal (log of its events) and its list of gifts

const affairsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'affairs', () => ({
    journal: [] as string[],
    gifts: [] as string[],
    /** When the legion may invite players in the chat again, in server seconds. */
    recruited: 0,
  }));

/** Adds an entry to the legion's journal (log of its events), which has the newest entry first. */
export function writeJournal(server: GameServer, legion: Legion, text: string): void {
  const affairs = affairsOf(server, legion);
  // "milliseconds&text"
  affairs.journal = [`${Math.floor(server.now) * 1000}&${text}`, ...affairs.journal].slice(0, KEPT_ENTRIES);
  sendAffairs(server, legion);
}

/** Adds an entry to the list of gifts: the id of a text and the values in it. */
export function writeGift(server: GameServer, legion: Legion, text: number, ...values: string[]): void {
  const affairs = affairsOf(server, legion);
  affairs.gifts = [[text, ...values].join(','), ...affairs.gifts].slice(0, KEPT_ENTRIES);
  sendAffairs(server, legion);
}

const affairsInfo = (server: GameServer, legion: Legion) => {
  const { journal: logs, gifts: giftLogs } = affairsOf(server, legion);
  return { logs, giftLogs, rank: legionRankOf(server, legion) };
};

function sendAffairs(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFaction_FactionInteriorInfoReq', affairsInfo(server, legion)),
  );
}

onGreeting((context, legion) =>
  context.push('ProtoFaction_FactionInteriorInfoReq', affairsInfo(context.server, legion)),
);
onMembers({
  entered: (server, legion, player) =>
    writeJournal(server, legion, translate('{s1} has joined.', profileOf(player).name)),
  left: (server, legion, player) => writeJournal(server, legion, translate('{s1} has left.', profileOf(player).name)),
});

// Notice, flag and name

on('ProtoFaction_FactionSetNoticeReq', ({ notice }, context) => {
  const legion = needLegion(context, 'memo');
  legion.notice = [...notice.trim()].slice(0, NOTICE_LENGTH).join('');
  need(legion.notice);
  sendLegionInfo(context.server, legion);
  return { notice: legion.notice };
});

on('ProtoFaction_FactionSetFlagReq', ({ iconStr }, context) => {
  const legion = needLegion(context, 'flag');
  needFlag(iconStr, courtOf(context.server).legion === legion.uid);
  legion.flag = iconStr;
  sendLegionInfo(context.server, legion);
  sendLegionInfoToAll(context.server);
  return { iconStr };
});

on('ProtoFaction_FactionRenameReq', (request, context) => {
  const { server } = context;
  const legion = needLegion(context, 'changename');
  const { name, tag } = needName(server, request.name, request.iconName, legion.uid);
  pay(context, `${ITEM}:${GOLD}:${NAME_PRICE}`);
  Object.assign(legion, { name, tag });
  sendLegionInfo(server, legion);
  sendLegionInfoToAll(server);
  return { name, iconName: tag };
});

// Chat message that invites players to join the legion

onLegionInfo(({ server }, legion) => ({ lastRecruitTime: affairsOf(server, legion).recruited }));

on('ProtoFaction_FactionRecruitReq', (_request, context) => {
  const { server, now } = context;
  const legion = needLegion(context, 'worldInvite');
  const affairs = affairsOf(server, legion);
  need(affairs.recruited <= now, Text.LIMIT_OF_TODAY);
  affairs.recruited = Math.floor(now) + SECONDS_BETWEEN_RECRUITMENTS;
  const invitation = chatMessageOf(context, {
    channelId: Channel.CHAT_TYPE_WORLD,
    text: '',
    lineId: RECRUIT_LINE,
    lineValue: String(legion.uid),
    params: [`[${legion.tag}]${legion.name}`],
  });
  appendMessage(messagesOfChannel(server, Channel.CHAT_TYPE_WORLD), invitation);
  queueMessage(server, invitation);
  sendLegionInfo(server, legion);
  return { lastRecruitTime: affairs.recruited };
});

// The legion's level, and the missions that it requires

type Task = Row<'FACTION_TASK'>;
const missionCounters = new Map<number, (server: GameServer, legion: Legion, task: Task) => number>();

/** Registers the function that returns a legion's progress in one kind of level mission. */
export function onLevelMission(kind: number, count: (server: GameServer, legion: Legion, task: Task) => number): void {
  missionCounters.set(kind, count);
}

onLevelMission(LevelMission.MEMBERS, (_server, { members }) => Object.keys(members).length);
onLevelMission(LevelMission.POWER, (server, { uid }) => legionPowers(server)[uid]);

const countsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'counts', () => ({}) as Record<string, number>);

/** Counts a deed of a member for the level missions of this kind. */
export function countLevelMission(server: GameServer, legion: Legion, kind: number): void {
  const counts = countsOf(server, legion);
  counts[kind] = (counts[kind] ?? 0) + 1;
}

/** The id of a mission is 100 times the level to which it leads, plus a number. */
const IDS_PER_LEVEL = 100;

/** The missions that the legion must finish before its next level, with its progress. `state` is 1 when finished. */
function levelMissions(server: GameServer, legion: Legion) {
  return [...table('FACTION_TASK').values()]
    .filter(({ id }) => Math.floor(id / IDS_PER_LEVEL) === legion.level + 1)
    .map((task) => {
      const { id, missiontype: kind, times: goal } = task;
      const progress = missionCounters.get(kind)?.(server, legion, task) ?? countsOf(server, legion)[kind] ?? 0;
      return { id, reachNum: Math.min(progress, goal), state: Number(progress >= goal) };
    });
}

on('ProtoFaction_FactionGetLvMissionReq', (_request, context) => ({
  missions: levelMissions(context.server, needLegion(context)),
}));

/** Raises the legion's level by one. Returns false if it lacks experience or has unfinished missions. */
export function raiseLevel(server: GameServer, legion: Legion): boolean {
  const nextLevel = row('FACTION_LV', legion.level + 1);
  if (!nextLevel || legion.exp < nextLevel.exp) return false;
  const hasUnfinishedMission = levelMissions(server, legion).some(({ state }) => !state);
  if (hasUnfinishedMission) return false;
  legion.level++;
  writeJournal(server, legion, translate('The legion has reached level {s1}.', legion.level));
  sendLegionInfo(server, legion);
  return true;
}

on('ProtoFaction_FactionManualUpgradeReq', (_request, context) => {
  need(raiseLevel(context.server, needLegion(context, 'upgrade')));
});
