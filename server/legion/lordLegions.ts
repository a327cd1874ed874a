import { DAY, HOUR } from '../../src/core/day';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { legionEntry, everyLegion, isLegionFull, leaderOf, type Legion, legionOf, levelRow } from './legions';
import { nextFounders } from '../lords/founders';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { rewardsInWords } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { table } from '../core/tables';
import { sendLegionInfo } from './legion';
import { bringGift } from './legionGifts';
import { askForHelp, helpMember, HELP_MISSION, openRequests } from './legionHelp';
import { countLevelMission, raiseLevel } from './legionLevel';
import { playersOf } from './legionShares';
import { levelOfSkill, donateToSkill } from './legionSkills';
import { joinLegion } from './legionEntry';
import { decideApplication } from './legionApplications';
import { freePlaces, placesForPlayers, makeRoom } from './legionRoom';

// What computer players do in legions, their own and those of players. Each second, the leader of a legion answers
// applications. Each hour, every member may donate, help others or bring a gift. Each day, some of those without a
// legion join one. `lordFounders` founds the legions.

// Applications

everySecond((server) => {
  for (const legion of everyLegion(server)) {
    if (isComputerPlayer(leaderOf(legion))) answerApplications(server, legion);
    else if (!hasRoomForComputerPlayers(legion)) {
      const computerPlayers = Object.keys(legion.applicants).map(Number).filter(isComputerPlayer);
      for (const uid of computerPlayers) decideApplication(server, legion, existingPlayer(server, uid), false);
    }
    makeRoom(server, legion);
  }
});

const SECONDS_TO_ANSWER = 5;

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

/** Largest share of a legion's members that may be computer players if one of them leads it. */
const LARGEST_SHARE = 0.75;

/** Whether another computer player may join. Some places are kept free for players. */
const hasRoomForComputerPlayers = (legion: Legion) =>
  isComputerPlayer(leaderOf(legion))
    ? Object.keys(legion.members).length < LARGEST_SHARE * levelRow(legion).max
    : freePlaces(legion) > placesForPlayers(legion);

// Habits

const GIFT_ITEM = 30251;
const BUILDINGS = [1, 2, 3, 4, 14, 15];
const WORK_SECONDS = 4 * 3600;
/** Chances per hour that a computer player does something for his legion. */
const CHANCE_TO_HELP = 0.9;
const CHANCE_TO_REQUEST_HELP = 0.12;
const CHANCE_TO_DONATE = 0.08;
const CHANCE_TO_BRING_GIFT = 0.008;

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

const EXPERIENCE_FOR_SKILL = 10;
const EXPERIENCE_FOR_LEGION = 20;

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

/** Chance per day that a computer player without a legion joins one. */
const CHANCE_TO_JOIN = 0.03;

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
