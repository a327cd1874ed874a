import { KING } from '../../src/court/powerRules';
import type { GameServer } from '../core/GameServer';
import { everyLegion, leaderOf, type Legion, legionByUid, legionPowers } from '../legion/legions';
import { nextFounders } from '../lords/founders';
import { profileOf } from '../player/profile';
import { MOST_ENTRIES, courtOf, addLogLine, titleOf } from './court';

// The leader of the ruling legion is king. The winner of a war for the throne rules from then on.

const CROWNED_TEXT = 601751;

/**
 * The legion that rules: the winner of the last war for the throne, or else the legion that has ruled so far. Before
 * the first war, or if that legion no longer exists, it is the strongest one.
 */
function rulingLegion(server: GameServer, winner: number): Legion | undefined {
  const { legion: lastRuler } = courtOf(server);
  const powers = legionPowers(server);
  const [strongest] = everyLegion(server).sort((a, b) => powers[b.uid] - powers[a.uid]);
  return (winner && legionByUid(server, winner)) || (lastRuler && legionByUid(server, lastRuler)) || strongest;
}

/**
 * Makes the leader of the ruling legion king, and returns whether there is a new king. `winner` is the uid of the
 * legion that has won the last war for the throne.
 */
export function crownKing(server: GameServer, winner = 0): boolean {
  // A new world has no king before all of its first legions are founded.
  if (nextFounders(server).length) return false;
  const court = courtOf(server);
  const legion = rulingLegion(server, winner);
  if (!legion) return false;
  const isSameLegion = court.legion === legion.uid;
  const hasSameKing = isSameLegion && court.posts[KING]?.uid === leaderOf(legion);
  if (hasSameKing) return false;
  const king = server.playerByUid(leaderOf(legion));
  if (!king) return false;

  // A new ruling legion appoints its own court. The powers of its posts are not in force yet.
  if (!isSameLegion) {
    court.posts = {};
    court.isActive = false;
  }
  court.legion = legion.uid;

  // The new king gives up the post that he has held so far.
  for (const post of Object.values(court.posts)) if (post.uid === king.uid) post.uid = 0;
  court.posts[KING] = { uid: king.uid, at: server.now };
  court.kings = [...court.kings, { uid: king.uid, legion: legion.uid, time: server.now }].slice(-MOST_ENTRIES);

  addLogLine(server, CROWNED_TEXT, legion.name, profileOf(king).name, titleOf(KING));
  return true;
}
