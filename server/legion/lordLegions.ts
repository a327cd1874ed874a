import { DAY, HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Job, SeatKind, seatsOf } from '../../src/legion/postRules';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import {
  addMember,
  legionEntry,
  everyLegion,
  removeFormerMembers,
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
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { rewardsInWords } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { row, setting, table } from '../core/tables';
import { sendLegionInfoToAll, sendLegionInfo } from './legion';
import { bringGift } from './legionGifts';
import { askForHelp, helpMember, HELP_MISSION, openRequests } from './legionHelp';
import { countLevelMission, raiseLevel } from './legionLevel';
import { playersOf } from './legionShares';
import { levelOfSkill, donateToSkill } from './legionSkills';
import { decideApplication, joinLegion } from './legionEntry';
import { freePlaces, isDeserted, dismissForRoom, placesForPlayers, makeRoom } from './legionRoom';

// The legions of computer players. The first ones are founded in a new world, and later ones when all others are nearly
// full. Each legion led by a computer player answers applications. Computer players join legions, donate, help members
// and bring gifts, also in the legions of players.

const SECONDS_TO_ANSWER = 5;
const GIFT_ITEM = 30251;
const EXPERIENCE_FOR_SKILL = 10;
const EXPERIENCE_FOR_LEGION = 20;
const BUILDINGS = [1, 2, 3, 4, 14, 15];
const WORK_SECONDS = 4 * 3600;
const SIGN_COLOUR = '#ffe7b0';

/** Chances per hour that a computer player does something for his legion. */
const CHANCE_TO_HELP = 0.9;
const CHANCE_TO_REQUEST_HELP = 0.12;
const CHANCE_TO_DONATE = 0.08;
const CHANCE_TO_BRING_GIFT = 0.008;
/** Chance per day that a computer player without a legion joins one. */
const CHANCE_TO_JOIN = 0.03;
/** Largest share of a legion's members that may be computer players if one of them leads it. */
const LARGEST_SHARE = 0.75;

// The first legions are founded as soon as their computer players exist

everySecond(function* (server) {
  for (let hasFounded = false; ; hasFounded = true) {
    const founders = nextFounders(server).map((uid) => server.playerByUid(uid));
    const doAllExist = founders.every((founder) => founder !== null);
    if (!founders.length || !doAllExist) {
      if (hasFounded) sendLegionInfoToAll(server);
      return;
    }
    foundWith(server, founders, FIRST_LEGIONS[foundedLegionsOf(server).founded++]);
    yield;
  }
});

const checkedServers = new WeakSet<GameServer>();

/** Once after each start of the server, removes players who belong to another legion from the member lists. */
everySecond(function* (server) {
  if (checkedServers.has(server)) return;
  checkedServers.add(server);
  for (const { uid } of everyLegion(server)) {
    removeFormerMembers(server, uid);
    yield;
  }
});

/** Founds a legion of computer players. The strongest one leads it, and the next ones get the other posts. */
function foundWith(server: GameServer, computerPlayers: Player[], [name, tag, notice]: readonly string[]): void {
  const index = everyLegion(server).length;
  const [leader, ...others] = computerPlayers.sort((a, b) => attributesOf(b)[POWER] - attributesOf(a)[POWER]);
  const legion = foundLegion(server, leader, { name, tag, flag: flagFor(index) });
  legion.level = 1 + (index % 3);
  Object.assign(legion, { notice, exp: row('FACTION_LV', legion.level)!.exp });
  for (const computerPlayer of others) if (!isLegionFull(legion)) addMember(server, legion, computerPlayer);

  const waiting = others.filter(({ uid }) => legion.members[uid]);
  for (const job of [Job.DEPUTY, Job.CAPTAIN])
    for (const kind of [SeatKind.CONTRIBUTION, SeatKind.POWER])
      for (let site = 1; site <= seatsOf(levelRow(legion).jobnum, job); site++) {
        const computerPlayer = waiting.shift();
        if (computerPlayer) Object.assign(legion.members[computerPlayer.uid], { job, kind, site });
      }
}

/** The flag "background:sign:colour" for the legion with this index. Each round of all backgrounds has other signs. */
function flagFor(index: number): string {
  // "background:colour,…"
  const backgrounds = splitList(setting(Setting.LEGION_FLAGS)).map((entry) => entry.split(':')[0]);
  const signs = splitList(setting(Setting.LEGION_SIGNS), ':');
  const round = Math.floor(index / backgrounds.length);
  const sign = signs[(index * 3 + round) % signs.length];
  return [backgrounds[index % backgrounds.length], sign, SIGN_COLOUR].join(':');
}

/** Free places in legions that accept players of the level at which they can first join one. */
function placesForNewcomers(server: GameServer): number {
  const levelOfNewcomers = Number(row('FUNCTION_LV', FunctionManageIdx.LEGION)?.lv);
  return everyLegion(server)
    .filter((legion) => isComputerPlayer(leaderOf(legion)) && legionEntry(legion).level <= levelOfNewcomers)
    .reduce((sum, legion) => sum + Math.max(0, freePlaces(legion)), 0);
}

/** If all legions together have fewer free places for new players, another legion is founded. */
const FEWEST_PLACES = 6;
/** Number of founders of a later legion: a leader, and a member for each other post. */
const FOUNDERS = 7;

/** Founds another legion when those of the computer players are nearly full. */
everySecond((server) => {
  const areFirstLegionsFounded = foundedLegionsOf(server).founded > 0 && !nextFounders(server).length;
  if (!areFirstLegionsFounded || placesForNewcomers(server) >= FEWEST_PLACES) return;
  const withoutLegion = computerPlayersOf(server).filter((player) => !legionOf({ server, player }));
  // There may be hundreds of legions. `tagFor` is slow, so it is called only for a new name.
  const usedNames = new Set(everyLegion(server).map((legion) => legion.name));
  const name = LATER_NAMES.find((candidate) => !usedNames.has(candidate) && tagFor(server, candidate));
  if (!name) return;
  if (withoutLegion.length < FOUNDERS) {
    // Computer players leave a deserted legion one by one, until there are enough founders.
    const deserted = everyLegion(server).find((legion) => isDeserted(server, legion));
    if (deserted) dismissForRoom(server, deserted);
    return;
  }
  const [, , notice] = FIRST_LEGIONS[everyLegion(server).length % FIRST_LEGIONS.length];
  foundWith(server, withoutLegion.slice(0, FOUNDERS), [name, tagFor(server, name)!, notice]);
  sendLegionInfoToAll(server);
});

/** A free tag from three letters of the name. Undefined if there is none or another legion has the name. */
function tagFor(server: GameServer, name: string): string | undefined {
  const [first, ...others] = name.toUpperCase();
  return others
    .flatMap((second, i) => others.slice(i + 1).map((third) => first + second + third))
    .find((tag) => isNameFree(server, { name, tag }));
}

/** Whether another computer player may join. Some places are kept free for players. */
const hasRoomForComputerPlayers = (legion: Legion) =>
  isComputerPlayer(leaderOf(legion))
    ? Object.keys(legion.members).length < LARGEST_SHARE * levelRow(legion).max
    : freePlaces(legion) > placesForPlayers(legion);

/** A computer player who leads a legion decides on applications after `SECONDS_TO_ANSWER` seconds. */
function answerApplications(server: GameServer, legion: Legion): void {
  for (const [uid, appliedAt] of Object.entries(legion.applicants)) {
    if (appliedAt + SECONDS_TO_ANSWER > server.now) continue;
    const player = server.playerByUid(Number(uid));
    if (!player) {
      delete legion.applicants[uid];
      continue;
    }
    // Check for each application whether there is room: after a stop of the server, many computer players may apply at
    // once.
    const hasRoom = isComputerPlayer(player.uid) ? hasRoomForComputerPlayers(legion) : !isLegionFull(legion);
    const hasLevel = attributesOf(player)[LEVEL] >= legionEntry(legion).level;
    decideApplication(server, legion, player, hasRoom && hasLevel);
  }
}

everySecond((server) => {
  for (const legion of everyLegion(server)) {
    if (isComputerPlayer(leaderOf(legion))) answerApplications(server, legion);
    else if (!hasRoomForComputerPlayers(legion)) {
      const computerPlayers = Object.keys(legion.applicants).map(Number).filter(isComputerPlayer);
      for (const uid of computerPlayers) decideApplication(server, legion, server.playerByUid(uid)!, false);
    }
    makeRoom(server, legion);
  }
});

/** What a computer player does for his legion. */
addHabit(HOUR, (computerPlayer, { server, now, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion) return;
  const { uid } = computerPlayer;
  legion.members[uid].seen = now;
  if (random() < CHANCE_TO_DONATE) donateToSomeSkill(server, legion, computerPlayer, random);
  if (leaderOf(legion) === uid) raiseLevel(server, legion);
  // Computer players help each other even if there is no player in the legion.
  if (random() < CHANCE_TO_REQUEST_HELP) countLevelMission(server, legion, HELP_MISSION);
  if (!playersOf(legion).length) return;

  if (random() < CHANCE_TO_HELP) {
    const request = openRequests(server, legion).find(
      ({ player, helpers }) => !isComputerPlayer(player) && !helpers.includes(uid),
    );
    if (request) helpMember(server, legion, request, uid);
  }
  // Asks for help with a building that does not exist, so that players can earn merit by helping.
  if (random() < CHANCE_TO_REQUEST_HELP)
    askForHelp(server, legion, {
      player: uid,
      land: 0,
      build: BUILDINGS[Math.floor(random() * BUILDINGS.length)],
      tech: 0,
      level: 1 + Math.floor(random() * 9),
      until: server.now + WORK_SECONDS,
    });
  if (random() < CHANCE_TO_BRING_GIFT) bringGift(server, legion, uid, GIFT_ITEM);
});

/** Donates to a random skill of the legion. The donation also brings experience for the legion's own level. */
function donateToSomeSkill(server: GameServer, legion: Legion, computerPlayer: Player, random: () => number): void {
  const skills = [...table('FACTION_SKILL').values()].filter(({ factionlv }) => factionlv <= legion.level);
  const { id } = skills[Math.floor(random() * skills.length)];
  const cost = levelOfSkill(server, legion, id)!.cost1;
  donateToSkill(server, legion, id, EXPERIENCE_FOR_SKILL, `${profileOf(computerPlayer).name}: ${rewardsInWords(cost)}`);
  legion.exp += EXPERIENCE_FOR_LEGION;
  legion.members[computerPlayer.uid].contribution += EXPERIENCE_FOR_SKILL;
  sendLegionInfo(server, legion);
}

/** Computer players without a legion join one whose conditions they meet. */
addHabit(DAY, (computerPlayer, { server, random }) => {
  // Until the first legions exist, this computer player may be needed to found one.
  if (random() > CHANCE_TO_JOIN || legionOf({ server, player: computerPlayer }) || nextFounders(server).length) return;
  const { [LEVEL]: level, [POWER]: power } = attributesOf(computerPlayer);
  const joinableLegions = everyLegion(server).filter((legion) => {
    if (!hasRoomForComputerPlayers(legion)) return false;
    const entry = legionEntry(legion);
    return level >= entry.level && power >= entry.power;
  });
  const legion = joinableLegions[Math.floor(random() * joinableLegions.length)];
  if (legion) joinLegion(server, legion, computerPlayer);
});
