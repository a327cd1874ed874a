import { Text } from '../../src/core/texts';
import { Job, JobSystem, seatsOf } from '../../src/legion/postRules';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { leaderOf, type Legion, levelRow, type Member, ofLegion } from './legions';
import { onMembers } from './membership';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { existingRow } from '../core/tables';
import { sendLegionInfo } from './legion';
import { playerNameOf, sendLegionInfoToAll } from './legionList';
import { sendMembers } from './legionMembers';
import { writeJournal } from './legionJournal';
import { updateCityBonuses } from '../cities/territoryBonuses';
import '../cities/territory'; // Keeps the order in which both files register their functions.

// The seats of a legion's posts, and how a member gets one.

export type Seat = Pick<Member, 'job' | 'kind' | 'site'>;

export const WITHOUT_POST: Seat = { job: Job.MEMBER, kind: 0, site: 0 };

export const postsOf = (server: GameServer, legion: Legion) =>
  ofLegion(server, legion.uid, 'posts', () => ({
    system: JobSystem.APPOINTMENT,
    changed: 0,
    /**
     * News for members about their new posts, by uid. "name,0" names the officer who gave the post. "name,1" names the
     * previous holder, whom the member has beaten. Kept until the member has seen the news.
     */
    news: {} as Record<string, string>,
  }));

/** How the legion gives its posts. A computer player who leads a legion lets members compete for them. */
export const systemOf = (server: GameServer, legion: Legion): JobSystem =>
  isComputerPlayer(leaderOf(legion)) ? JobSystem.CONTEST : postsOf(server, legion).system;

onMembers({
  left(server, legion, player) {
    delete postsOf(server, legion).news[player.uid];
  },
});

// Giving a seat

/**
 * Gives a member a post in the legion, on seat number `site` or, if that is 0, on the first free one. The previous
 * holder of the seat becomes an ordinary member; his uid is returned.
 */
export function giveSeat(legion: Legion, uid: string, { job, kind, site: wantedSite }: Seat): string | undefined {
  const isPostTakenAway = job === Job.MEMBER;
  if (isPostTakenAway) {
    Object.assign(legion.members[uid], WITHOUT_POST);
    return;
  }
  const seatCount = seatsOf(levelRow(legion).jobnum, job);
  const sites = Array.from({ length: seatCount }, (_, i) => i + 1);
  const site = wantedSite || sites.find((one) => !holderOfSeat(legion, { job, kind, site: one }));
  need(site && site > 0 && site <= seatCount, Text.POST_CHANGED);
  const seat = { job, kind, site };
  const previousHolder = holderOfSeat(legion, seat);
  if (previousHolder) Object.assign(legion.members[previousHolder], WITHOUT_POST);
  Object.assign(legion.members[uid], seat);
  return previousHolder;
}

export const holderOfSeat = ({ members }: Legion, { job, kind, site }: Seat): string | undefined =>
  Object.keys(members).find((uid) => {
    const member = members[uid];
    return member.job === job && member.kind === kind && member.site === site;
  });

// News about it

/**
 * Notifies the legion that a member has got a new post: from the player of `context`, or as this player himself. The
 * clients of the member and of the previous holder show news about it (see `changedBy` and `takenFrom`).
 */
export function announcePost(
  context: Context,
  legion: Legion,
  uid: string,
  newsForMember: string,
  previousHolder?: string,
): void {
  const { server, player, now } = context;
  const { news } = postsOf(server, legion);
  const member = legion.members[uid];
  const { name: newPost } = existingRow('FACTION_JOB', member.job);
  if (previousHolder && previousHolder !== uid) news[previousHolder] = changedBy(context);
  news[uid] = newsForMember;
  member.changed = { at: now, by: player.uid };
  writeJournal(server, legion, `${playerNameOf(server, Number(uid))}: ${newPost}`);
  updateCityBonuses(server, legion);
  // All players see who leads a legion.
  if (member.job === Job.LEADER) sendLegionInfoToAll(server);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

/** News for a member whose post the player has changed. */
export const changedBy = ({ player }: Context): string => `${profileOf(player).name},0`;

const NOBODY = 'nobody';
const BY_CONTEST = 1;

/** News for a member who has won a post, with the name of its previous holder. */
export const takenFrom = (server: GameServer, previousHolder?: string): string =>
  `${previousHolder ? playerNameOf(server, Number(previousHolder)) : NOBODY},${BY_CONTEST}`;

// Contests

/** When the player last competed for a seat, in server seconds, by `contestIndex`. */
export const lastContestsOf = (player: Player) => player.slice('seatContests', () => ({ times: [0, 0, 0, 0] })).times;

/** Deputies and captains each have seats for contribution and seats for power. Players compete for these four apart. */
export const contestIndex = ({ job, kind }: Pick<Seat, 'job' | 'kind'>) => (job - Job.DEPUTY) * 2 + kind;
