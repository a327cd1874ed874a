import { DAY, HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Job, SeatKind, seatsOf } from '../../src/legion/rules';
import { everyCity } from '../cities/cities';
import { isWarOn } from '../field/war';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { onAnswered } from '../core/handlers';
import {
  enter,
  legionEntry,
  everyLegion,
  forgetStrangers,
  foundLegion,
  isNameFree,
  isLegionFull,
  leaderOf,
  type Legion,
  legionOf,
  levelRow,
} from './legions';
import { FIRST_LEGIONS, foundedLegionsOf, LATER_NAMES, nextFounders } from '../lords/founders';
import { addHabit, computerPlayersOf } from '../lords/lords';
import { isComputerPlayer, onlineUids } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { rewardsInWords } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { translate } from '../core/translation';
import { MailKind, sendMail } from '../social/mails';
import { row, setting, table } from '../core/tables';
import { isOnCrusade } from './crusadeRecords';
import { decide, dismiss, joinLegion, sendLegionInfoToAll, sendLegionInfo } from './legion';
import { bringGift } from './legionGifts';
import { askForHelp, help, HELPS as HELPS_COUNTED, openRequests } from './legionHelp';
import { countLevelMission, raiseLevel } from './legionLevel';
import { playersOf } from './legionShares';
import { levelOfSkill, raise } from './legionSkills';

const ANSWER_AFTER = 5;
const GIFT = 30251;
const GIFT_TO_SKILL = 10;
const EXPERIENCE = 20;
const BUILDINGS = [1, 2, 3, 4, 14, 15];
const WORK_SECONDS = 4 * 3600;

/** Chances each hour, for each member. */
const HELPS = 0.9;
const BUILDS = 0.12;
const GIVES = 0.08;
const BRINGS_GIFT = 0.008;
/** Each day, for whoever has no legion. */
const SEEKS = 0.03;
const LORDS_SHARE = 0.75;

// The first legions, as soon as their lords have come

everySecond(function* (server) {
  for (let isNew = false; ; isNew = true) {
    const lords = nextFounders(server).map((uid) => server.playerByUid(uid));
    if (!lords.length || !lords.every((lord) => lord !== null)) {
      if (isNew) sendLegionInfoToAll(server);
      return;
    }
    foundBy(server, lords, FIRST_LEGIONS[foundedLegionsOf(server).founded++]);
    yield;
  }
});

const lookedThrough = new WeakSet<GameServer>();

/** Once after each start. */
everySecond(function* (server) {
  if (lookedThrough.has(server)) return;
  lookedThrough.add(server);
  for (const { uid } of everyLegion(server)) {
    forgetStrangers(server, uid);
    yield;
  }
});

function foundBy(server: GameServer, lords: Player[], [name, tag, notice]: readonly string[]): void {
  const index = everyLegion(server).length;
  const [leader, ...others] = lords.sort((a, b) => attributesOf(b)[POWER] - attributesOf(a)[POWER]);
  const flags = splitList(setting(Setting.LEGION_FLAGS));
  const signs = splitList(setting(Setting.LEGION_SIGNS), ':');
  const round = Math.floor(index / flags.length);
  const sign = signs[(index * 3 + round) % signs.length];
  const flag = [flags[index % flags.length].split(':')[0], sign, '#ffe7b0'].join(':');
  const legion = foundLegion(server, leader, { name, tag, flag });
  legion.level = 1 + (index % 3);
  Object.assign(legion, { notice, exp: row('FACTION_LV', legion.level)!.exp });
  for (const lord of others) if (!isLegionFull(legion)) enter(server, legion, lord);
  fillPosts(legion, others);
}

/** The strongest lords hold the posts. */
function fillPosts(legion: Legion, lords: Player[]): void {
  const waiting = lords.filter(({ uid }) => legion.members[uid]);
  for (const job of [Job.DEPUTY, Job.CAPTAIN])
    for (const kind of [SeatKind.CONTRIBUTION, SeatKind.POWER])
      for (let site = 1; site <= seatsOf(levelRow(legion).jobnum, job); site++) {
        const lord = waiting.shift();
        if (lord) Object.assign(legion.members[lord.uid], { job, kind, site });
      }
}

// Newcomers always find a place

const LONG_AWAY = 14 * DAY;

const placesLeft = (legion: Legion) => levelRow(legion).max - Object.keys(legion.members).length;

/** So many are kept free wherever lords can make room. Players who lead need each lord: the next goes when a friend has come. */
const keptFree = (legion: Legion) => (isComputerPlayer(leaderOf(legion)) ? 3 : 1);

/** Lords without a post, who has done least first. */
const lordsToSpare = ({ members }: Legion) =>
  Object.keys(members)
    .map(Number)
    .filter((uid) => isComputerPlayer(uid) && members[uid].job === Job.MEMBER)
    .sort((a, b) => members[a].contribution - members[b].contribution);

/** Players who have long been away, the longest first. */
function absent(server: GameServer, legion: Legion): number[] {
  const online = onlineUids(server);
  const { members } = legion;
  return playersOf(legion)
    .filter((uid) => !online.has(uid) && server.now - members[uid].seen > LONG_AWAY)
    .sort((a, b) => members[a].seen - members[b].seen);
}

const isInCityWar = (server: GameServer, uid: number) =>
  everyCity(server).some(({ troops }) => troops.some(({ player }) => player === uid));

/** A lord; where one leads and has none left to spare, a player who has long been away. Players who lead send others away themselves. */
function dispensable(server: GameServer, legion: Legion): number | undefined {
  const lords = lordsToSpare(legion);
  if (lords.length || !isComputerPlayer(leaderOf(legion))) return lords.find((uid) => !isInCityWar(server, uid));
  return absent(server, legion)[0];
}

function letGo(server: GameServer, legion: Legion): void {
  // His teams would vanish from the King War with him.
  if (isWarOn(server) || isOnCrusade(server, legion)) return;
  const uid = dispensable(server, legion);
  const member = uid && server.playerByUid(uid);
  if (!member) return;
  dismiss(server, legion, member);
  if (isComputerPlayer(uid)) return;
  sendMail(server, member, {
    kind: MailKind.SYSTEM,
    title: translate('Your place in {s1}', legion.name),
    text: translate(
      'You were away for a long time, my lord, and {s1} needed your place for others. You can joinLegion a legion again at once.',
      legion.name,
    ),
    sender: translate('The Legion'),
  });
}

/**
 * Players for whom computer players leave a player's legion in one day. With more, second accounts could drive all of them out, such as
 * before a King War. The legion's officers can still dismiss members themselves.
 */
const MOST_NEWCOMERS_A_DAY = 5;

const newcomersToday = (server: GameServer, legion: Legion): number =>
  playersOf(legion).filter((uid) => server.now - legion.members[uid].joined < DAY).length;

function makeRoom(server: GameServer, legion: Legion): void {
  if (placesLeft(legion) >= keptFree(legion)) return;
  if (!isComputerPlayer(leaderOf(legion)) && newcomersToday(server, legion) > MOST_NEWCOMERS_A_DAY) return;
  letGo(server, legion);
}

/** A second friend may join within the same second, before `everySecond` makes room. */
function makeRoomAfterJoining(context: Context): void {
  const legion = legionOf(context);
  if (legion) makeRoom(context.server, legion);
}
onAnswered('ProtoFaction_FactionJoinReq', makeRoomAfterJoining);
onAnswered('ProtoFaction_FactionApplyResultReq', makeRoomAfterJoining);

/** Places for those who have just come so far that they may join a legion. */
function placesForNewcomers(server: GameServer): number {
  const level = Number(row('FUNCTION_LV', FunctionManageIdx.LEGION)?.lv);
  return everyLegion(server)
    .filter((legion) => isComputerPlayer(leaderOf(legion)) && legionEntry(legion).level <= level)
    .reduce((sum, legion) => sum + Math.max(0, placesLeft(legion)), 0);
}

/** In all of them together. */
const LEAST_PLACES = 6;
/** As many as there are posts. */
const LATER_FOUNDERS = 7;

/** Lords stay there with players who have long been away. */
const isDeserted = (server: GameServer, legion: Legion) =>
  !isComputerPlayer(leaderOf(legion)) &&
  lordsToSpare(legion).length > 0 &&
  absent(server, legion).length === playersOf(legion).length;

/** As soon as the legions of the land's lords are full of players, others of them found one more. */
everySecond((server) => {
  if (!foundedLegionsOf(server).founded || nextFounders(server).length || placesForNewcomers(server) >= LEAST_PLACES)
    return;
  const free = computerPlayersOf(server).filter((player) => !legionOf({ server, player }));
  // There may be hundreds: letters are only looked for where the name is new.
  const known = new Set(everyLegion(server).map(({ name }) => name));
  const name = LATER_NAMES.find((one) => !known.has(one) && tagFor(server, one));
  if (!name) return;
  if (free.length < LATER_FOUNDERS) {
    const deserted = everyLegion(server).find((legion) => isDeserted(server, legion));
    if (deserted) letGo(server, deserted);
    return;
  }
  const notice = FIRST_LEGIONS[everyLegion(server).length % FIRST_LEGIONS.length][2];
  foundBy(server, free.slice(0, LATER_FOUNDERS), [name, tagFor(server, name)!, notice]);
  sendLegionInfoToAll(server);
});

/** Three of its letters that no other legion has; nothing where somebody has its name. */
function tagFor(server: GameServer, name: string): string | undefined {
  const [first, ...others] = name.toUpperCase();
  return others
    .flatMap((second, i) => others.slice(i + 1).map((third) => first + second + third))
    .find((tag) => isNameFree(server, { name, tag }));
}

/** Lords leave places to newcomers, and where a player leads, the last one to his friends. */
const hasRoomForLords = (legion: Legion) =>
  isComputerPlayer(leaderOf(legion))
    ? Object.keys(legion.members).length < LORDS_SHARE * levelRow(legion).max
    : placesLeft(legion) > keptFree(legion);

/** A lord who leads answers at once. */
function answer(server: GameServer, legion: Legion): void {
  for (const [uid, time] of Object.entries(legion.applicants)) {
    const player = server.playerByUid(Number(uid));
    if (time + ANSWER_AFTER > server.now) continue;
    // After a rest of the server many lords ask at once.
    const hasRoom = isComputerPlayer(Number(uid)) ? hasRoomForLords(legion) : !isLegionFull(legion);
    if (player) decide(server, legion, player, hasRoom && attributesOf(player)[LEVEL] >= legionEntry(legion).level);
    else delete legion.applicants[uid];
  }
}

/** Lords whom nobody has admitted in time. */
function withdraw(server: GameServer, legion: Legion): void {
  for (const uid of Object.keys(legion.applicants).map(Number).filter(isComputerPlayer))
    decide(server, legion, server.playerByUid(uid)!, false);
}

everySecond((server) => {
  for (const legion of everyLegion(server)) {
    if (isComputerPlayer(leaderOf(legion))) answer(server, legion);
    else if (!hasRoomForLords(legion)) withdraw(server, legion);
    makeRoom(server, legion);
  }
});

addHabit(HOUR, (lord, { server, now, random }) => {
  const legion = legionOf({ server, player: lord });
  if (!legion) return;
  legion.members[lord.uid].seen = now;
  if (random() < GIVES) giveToSkills(server, legion, lord, random);
  if (leaderOf(legion) === lord.uid) raiseLevel(server, legion);
  // They help each other, whether a player is with them or not.
  if (random() < BUILDS) countLevelMission(server, legion, HELPS_COUNTED);
  if (!playersOf(legion).length) return;
  if (random() < HELPS) {
    const request = openRequests(server, legion).find(
      ({ player, helpers }) => !isComputerPlayer(player) && !helpers.includes(lord.uid),
    );
    if (request) help(server, legion, request, lord.uid);
  }
  if (random() < BUILDS)
    askForHelp(server, legion, {
      player: lord.uid,
      land: 0,
      build: BUILDINGS[Math.floor(random() * BUILDINGS.length)],
      tech: 0,
      level: 1 + Math.floor(random() * 9),
      until: server.now + WORK_SECONDS,
    });
  if (random() < BRINGS_GIFT) bringGift(server, legion, lord.uid, GIFT);
});

function giveToSkills(server: GameServer, legion: Legion, lord: Player, random: () => number): void {
  const open = [...table('FACTION_SKILL').values()].filter(({ factionlv }) => factionlv <= legion.level);
  const { id } = open[Math.floor(random() * open.length)];
  const cost = levelOfSkill(server, legion, id)!.cost1;
  raise(server, legion, id, GIFT_TO_SKILL, `${profileOf(lord).name}: ${rewardsInWords(cost)}`);
  legion.exp += EXPERIENCE;
  legion.members[lord.uid].contribution += GIFT_TO_SKILL;
  sendLegionInfo(server, legion);
}

/** Whoever leads and what he asks for. */
addHabit(DAY, (lord, { server, random }) => {
  // Until the first legions stand, he may be one of those who found the next.
  if (random() > SEEKS || legionOf({ server, player: lord }) || nextFounders(server).length) return;
  const open = everyLegion(server).filter(
    (legion) =>
      hasRoomForLords(legion) &&
      attributesOf(lord)[LEVEL] >= legionEntry(legion).level &&
      attributesOf(lord)[POWER] >= legionEntry(legion).power,
  );
  const legion = open[Math.floor(random() * open.length)];
  if (legion) joinLegion(server, legion, lord);
});
