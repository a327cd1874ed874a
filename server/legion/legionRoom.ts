import { DAY } from '../../src/core/day';
import { Job } from '../../src/legion/postRules';
import { everyCity } from '../cities/cities';
import { isWarOn } from '../field/warState';
import type { GameServer } from '../core/GameServer';
import { onAnswered } from '../core/handlers';
import { leaderOf, type Legion, legionOf, levelRow } from './legions';
import { isComputerPlayer, onlineUids } from '../core/uids';
import { translate } from '../core/translation';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { isOnCrusade } from './crusadeRecords';
import { playersOf } from './legionShares';
import { dismissMember } from './legionLeaving';

// Keeps places in legions free for players who want to join. If a legion has too few, `makeRoom` lets a member leave: a
// computer player without a post or, if a computer player leads the legion, a player who has been away for a long time.

const SECONDS_OF_LONG_ABSENCE = 14 * DAY;

/**
 * Number of players who can join a player's legion in one day and make a computer player leave. Without this limit,
 * second accounts could drive out all computer players, for example before a King War. Officers can still dismiss
 * members themselves.
 */
const MOST_NEWCOMERS_A_DAY = 10;

export const freePlaces = (legion: Legion): number => levelRow(legion).max - Object.keys(legion.members).length;

/**
 * Number of places that are kept free for players. A legion that a player leads keeps only one free, because it needs
 * its computer players: the next one leaves when a player has joined.
 */
export const placesForPlayers = (legion: Legion): number => (isComputerPlayer(leaderOf(legion)) ? 3 : 1);

/** Keeps places free for players who want to join: a member leaves if there are too few. */
export function makeRoom(server: GameServer, legion: Legion): void {
  if (freePlaces(legion) >= placesForPlayers(legion)) return;
  const isLedByPlayer = !isComputerPlayer(leaderOf(legion));
  const newcomersToday = playersOf(legion).filter((uid) => server.now - legion.members[uid].joined < DAY).length;
  if (isLedByPlayer && newcomersToday > MOST_NEWCOMERS_A_DAY) return;
  dismissForRoom(server, legion);
}

/** Makes room at once: another player may join within the same second, before `makeRoom` runs again. */
for (const name of ['ProtoFaction_FactionJoinReq', 'ProtoFaction_FactionApplyResultReq'] as const)
  onAnswered(name, (context) => {
    const legion = legionOf(context);
    if (legion) makeRoom(context.server, legion);
  });

/** Dismisses a member so that another player can join. A dismissed player receives a mail with the reason. */
export function dismissForRoom(server: GameServer, legion: Legion): void {
  // Remove nobody during a war: the member's teams would leave the war with him.
  if (isWarOn(server) || isOnCrusade(server, legion)) return;
  const uid = memberToRemove(server, legion);
  const member = uid && server.playerByUid(uid);
  if (!member) return;
  dismissMember(server, legion, member);
  if (isComputerPlayer(uid)) return;
  sendMail(server, member, {
    kind: MailKind.SYSTEM,
    title: translate('Your place in {s1}', legion.name),
    text: translate(
      'You were away for a long time, my lord, and {s1} needed your place for others. You can join a legion again at once.',
      legion.name,
    ),
    sender: translate('The Legion'),
  });
}

/**
 * The member who leaves to make room: a computer player without a post. A legion led by a computer player without such
 * members loses the player who has been away longest. A player who leads a legion dismisses players himself.
 */
function memberToRemove(server: GameServer, legion: Legion): number | undefined {
  const computerPlayers = membersToSpare(legion);
  if (computerPlayers.length || !isComputerPlayer(leaderOf(legion)))
    return computerPlayers.find((uid) => !isInCityWar(server, uid));
  return absentPlayers(server, legion)[0];
}

/** Computer players without a post, those with the smallest contribution first. */
const membersToSpare = ({ members }: Legion) =>
  Object.keys(members)
    .map(Number)
    .filter((uid) => isComputerPlayer(uid) && members[uid].job === Job.MEMBER)
    .sort((a, b) => members[a].contribution - members[b].contribution);

/** Players who have been away for a long time, the longest first. */
function absentPlayers(server: GameServer, legion: Legion): number[] {
  const online = onlineUids(server);
  const { members } = legion;
  return playersOf(legion)
    .filter((uid) => !online.has(uid) && server.now - members[uid].seen > SECONDS_OF_LONG_ABSENCE)
    .sort((a, b) => members[a].seen - members[b].seen);
}

const isInCityWar = (server: GameServer, uid: number) =>
  everyCity(server).some(({ troops }) => troops.some(({ player }) => player === uid));

/**
 * Whether a player leads the legion, all its players have been away for a long time, and computer players could leave
 * it.
 */
export const isDeserted = (server: GameServer, legion: Legion): boolean =>
  !isComputerPlayer(leaderOf(legion)) &&
  membersToSpare(legion).length > 0 &&
  absentPlayers(server, legion).length === playersOf(legion).length;
