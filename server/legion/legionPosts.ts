import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { Setting } from '../../src/core/settings';
import {
  isNewcomer,
  Job,
  JobSystem,
  mayImpeach,
  nextContest,
  SeatKind,
  seatsOf,
  Wage,
} from '../../src/legion/postRules';
import { attributesOf, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isUnseen } from '../core/freshChange';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import {
  leaderOf,
  type Legion,
  legionByUid,
  legionDaily,
  legionOf,
  levelRow,
  type Member,
  needLegion,
  ofLegion,
  onLegionInfo,
  onMembers,
  LEADERSHIP,
} from './legions';
import { isComputerPlayer, onlineUids } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { sendLegionInfo } from './legion';
import { playerNameOf, sendLegionInfoToAll } from './legionList';
import { sendMembers } from './legionMembers';
import { writeJournal } from './legionJournal';
import { updateCityBonuses } from '../cities/territory';
import { duelAgainst } from '../battle/battleSetup';

// The posts of a legion: its leader, deputies and captains. Either officers give them to members, or members compete
// for them. Deputies and captains have several seats. For a seat that is free, a member only applies; otherwise he
// fights the member who holds it (`onBattle`). Each post brings a daily wage.

const BY_CONTEST = 1;
const NOBODY = 'nobody';
/**
 * Seconds within which a player must win the battle for a post. He may have left the battle and returned to it much
 * later.
 */
const LONGEST_CONTEST = DAY;
/** What the client receives if the player has won the battle but does not get the post. */
const WON_WITHOUT_POST = { params: 'invalid' };

type Seat = Pick<Member, 'job' | 'kind' | 'site'>;
const WITHOUT_POST: Seat = { job: Job.MEMBER, kind: 0, site: 0 };

const postsOf = (server: GameServer, legion: Legion) =>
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
const systemOf = (server: GameServer, legion: Legion): JobSystem =>
  isComputerPlayer(leaderOf(legion)) ? JobSystem.CONTEST : postsOf(server, legion).system;

onMembers({
  left(server, legion, player) {
    delete postsOf(server, legion).news[player.uid];
  },
});

/** When the player last competed for a seat, in server seconds, by `contestIndex`. */
const lastContestsOf = (player: Player) => player.slice('seatContests', () => ({ times: [0, 0, 0, 0] })).times;

/** Deputies and captains each have seats for contribution and seats for power. Players compete for these four apart. */
const contestIndex = ({ job, kind }: Pick<Seat, 'job' | 'kind'>) => (job - Job.DEPUTY) * 2 + kind;

onLegionInfo((context, legion) => {
  const { server, player } = context;
  const { changed, news } = postsOf(server, legion);
  const { joined } = legion.members[player.uid];
  const pause = numberSetting(Setting.CONTEST_PAUSE);
  // Clients add the pause between contests to these times, so it is subtracted here. A new member must wait as if he
  // had taken part in a contest when he joined.
  const [challengeTime1, challengeTime2, challengeTime3, challengeTime4] = lastContestsOf(player).map(
    (last) => Math.floor(nextContest(last, pause, joined) - pause) * 1000,
  );
  return {
    jobGetType: systemOf(server, legion),
    changeJobGetTypeTime: changed * 1000,
    challengeTime1,
    challengeTime2,
    challengeTime3,
    challengeTime4,
    myJobSalary: wageOf(context, legion),
    jobChangeMark: news[player.uid] ?? '',
  };
});

const seatOfWage = ({ job, kind, site }: Member): string =>
  job === Job.LEADER ? 'wage of the leader' : `wage of ${job}:${kind}:${site}`;

/**
 * The post whose wage the member gets. Each seat is paid once a day: its next holder gets an ordinary member's wage
 * until tomorrow.
 */
const postForWage = (server: GameServer, legion: Legion, member: Member): Job =>
  legionDaily(server, legion.uid)[seatOfWage(member)] ? Job.MEMBER : member.job;

/** The wage that the member can still claim today. */
function wageOf({ server, player, now }: Context, legion: Legion): Wage {
  if (dailyCountsOf(player, now).legionWage) return Wage.CLAIMED;
  const member = legion.members[player.uid];
  return postForWage(server, legion, member) === member.job ? Wage.POST_WAGE : Wage.MEMBER_WAGE;
}

/** Claims today's wage. */
on('ProtoFaction_FactionGetJobSalaryReq', (_request, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const today = dailyCountsOf(player, now);
  const member = legion.members[player.uid];
  const job = postForWage(server, legion, member);
  const wage = row('FACTION_FAME', legion.fame)?.[`wages${job}`];
  need(wage && !today.legionWage);
  today.legionWage = 1;
  if (job !== Job.MEMBER) legionDaily(server, legion.uid)[seatOfWage(member)] = 1;
  give(context, wage);
  return { rewardStr: wage };
});

const holderOfSeat = ({ members }: Legion, { job, kind, site }: Seat): string | undefined =>
  Object.keys(members).find((uid) => {
    const member = members[uid];
    return member.job === job && member.kind === kind && member.site === site;
  });

/**
 * Gives a member a post in the legion, on seat number `site` or, if that is 0, on the first free one. The previous
 * holder of the seat becomes an ordinary member; his uid is returned.
 */
function giveSeat(legion: Legion, uid: string, { job, kind, site: wantedSite }: Seat): string | undefined {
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

/** News for a member whose post the player has changed. */
const changedBy = ({ player }: Context): string => `${profileOf(player).name},0`;

/** News for a member who has won a post, with the name of its previous holder. */
const takenFrom = (server: GameServer, previousHolder?: string): string =>
  `${previousHolder ? playerNameOf(server, Number(previousHolder)) : NOBODY},${BY_CONTEST}`;

/**
 * Notifies the legion that a member has got a new post: from the player of `context`, or as this player himself. The
 * clients of the member and of the previous holder show news about it (see `changedBy` and `takenFrom`).
 */
function announcePost(
  context: Context,
  legion: Legion,
  uid: string,
  newsForMember: string,
  previousHolder?: string,
): void {
  const { server, player, now } = context;
  const { news } = postsOf(server, legion);
  const member = legion.members[uid];
  const { name: newPost } = row('FACTION_JOB', member.job)!;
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

/** Gives a post to a member of lower rank, or hands over the leadership. */
on('ProtoFaction_FactionChangeJobReq', ({ playerUid, jobTitle: job, jobType: kind, jobSite: site }, context) => {
  const { server, player } = context;
  const legion = needLegion(context, 'changejob');
  const giver = legion.members[player.uid];
  const uid = String(playerUid);
  const member = legion.members[uid];
  need(member, Text.HAS_CHANGED);
  need(member.job > giver.job && row('FACTION_JOB', job) && kind <= SeatKind.POWER);
  need(giver.job === Job.LEADER || systemOf(server, legion) === JobSystem.APPOINTMENT, Text.NOT_YOURS_TO_GIVE);

  const holder = job === Job.MEMBER ? undefined : holderOfSeat(legion, { job, kind, site });
  // Another officer may just have given one of the two a post: this change must not undo that one.
  need(!isUnseen(member.changed, context), Text.POST_CHANGED);
  if (holder) need(!isUnseen(legion.members[holder].changed, context), Text.POST_CHANGED);

  let previousHolder: string | undefined;
  if (job === Job.LEADER) {
    need(giver.job === Job.LEADER, Text.NOT_YOURS_TO_GIVE);
    Object.assign(giver, WITHOUT_POST);
    Object.assign(member, LEADERSHIP);
  } else {
    need(job > giver.job, Text.NOT_YOURS_TO_GIVE);
    previousHolder = giveSeat(legion, uid, { job, kind, site });
  }

  announcePost(context, legion, uid, changedBy(context), previousHolder);
  return { playerUid, jobTitle: member.job, jobType: member.kind, jobSite: member.site };
});

/** Refuses a player who may not compete now for this seat of a post in the legion. */
function needContest({ server, player, now }: Context, seat: Seat): Legion {
  const { job, kind, site } = seat;
  const legion = needLegion({ server, player });
  const member = legion.members[player.uid];
  need(systemOf(server, legion) === JobSystem.CONTEST);
  need(kind === SeatKind.CONTRIBUTION || kind === SeatKind.POWER);
  const isContestedPost = job === Job.DEPUTY || job === Job.CAPTAIN;
  // The higher a post, the lower is its number.
  const isOwnPostOrHigher = job <= member.job;
  need(isContestedPost && isOwnPostOrHigher);
  const doesSeatExist = site > 0 && site <= seatsOf(levelRow(legion).jobnum, job);
  need(doesSeatExist, Text.POST_CHANGED);
  // Members must wait after a contest, and after they have joined the legion.
  const lastContest = lastContestsOf(player)[contestIndex(seat)];
  const mustWaitUntil = nextContest(lastContest, numberSetting(Setting.CONTEST_PAUSE), member.joined);
  need(mustWaitUntil <= now);
  return legion;
}

/** Takes a free seat of a post in the legion. For a seat with a holder there is a battle instead. */
on('ProtoFaction_FactionChallengeJobReq', (request, context) => {
  const { challengeUid: holder, challengeJobType: kind, challengeJobSite: site, challengeJobTitle: job } = request;
  const { server, player, now } = context;
  const seat = { job, kind, site };
  const legion = needContest(context, seat);
  need(!holder && !holderOfSeat(legion, seat), Text.POST_CHANGED);
  giveSeat(legion, String(player.uid), seat);
  lastContestsOf(player)[contestIndex(seat)] = Math.floor(now);
  announcePost(context, legion, String(player.uid), takenFrom(server));
});

/** Reads the parameters of a battle for a seat: "holder|kind|job|site". */
function contestedSeat(params: string): { seat: Seat; holder: string } {
  const [holder, kind, job, site] = params.split('|').map(Number);
  return { seat: { kind, job, site }, holder: String(holder) };
}

/** Whether the winner of a battle for a seat may still get it. The legion may have changed during the battle. */
function mayTakeSeat({ server, player, now }: Context, legion: Legion, seat: Seat): boolean {
  const member = legion.members[player.uid];
  if (!member) return false;
  // Newcomers cannot begin such a battle: the player has left the legion and joined it again since.
  if (isNewcomer(member.joined, now)) return false;
  // A player who has received a higher post during the battle keeps it. The higher a post, the lower is its number.
  if (member.job < seat.job) return false;
  const isStillContested = systemOf(server, legion) === JobSystem.CONTEST;
  const battleBeganAt = lastContestsOf(player)[contestIndex(seat)];
  return isStillContested && now < battleBeganAt + LONGEST_CONTEST;
}

onBattle(BattleType.COMBAT_TYPE_JOBCHALLENGE, {
  isBinding: true,
  /**
   * Begins a battle against the holder of a seat. The player must have more power or more contribution, depending on
   * the kind of seat.
   */
  open(context, instId, params) {
    const { server, player, now } = context;
    const { seat, holder } = contestedSeat(params);
    const legion = needContest(context, seat);
    const rival = server.playerByUid(Number(holder));
    need(rival && rival !== player && holderOfSeat(legion, seat) === holder, Text.POST_CHANGED);
    const isForPower = seat.kind === SeatKind.POWER;
    const valueOf = (fighter: Player) =>
      isForPower ? attributesOf(fighter)[POWER] : legion.members[fighter.uid].contribution;
    need(valueOf(player) > valueOf(rival), isForPower ? Text.POWER_TOO_LOW : Text.CONTRIBUTION_TOO_LOW);
    const setup = duelAgainst(player, rival, BattleType.COMBAT_TYPE_JOBCHALLENGE, instId);
    lastContestsOf(player)[contestIndex(seat)] = Math.floor(now);
    sendLegionInfo(server, legion);
    return setup;
  },
  /** The player's legion and post before the battle. */
  stake(context) {
    const legion = legionOf(context);
    return { legion: legion?.uid ?? 0, job: legion?.members[context.player.uid].job ?? Job.MEMBER };
  },
  /** Gives the winner the seat, unless something has changed in the legion during the battle. */
  end(context, { stars, params, stake }) {
    const { server, player } = context;
    const isDefeat = !stars;
    if (isDefeat) return;
    const legion = legionByUid(server, stake.legion);
    const { seat, holder: beatenHolder } = contestedSeat(params);
    if (!legion || !mayTakeSeat(context, legion, seat)) return WON_WITHOUT_POST;

    const uid = String(player.uid);
    const currentHolder = holderOfSeat(legion, seat);
    // The seat may also have become free, or the player may have received it without the battle.
    const hasThirdMemberWon = currentHolder && currentHolder !== beatenHolder && currentHolder !== uid;
    if (hasThirdMemberWon) {
      // The player can compete for such a seat again at once, without the usual pause after a contest.
      lastContestsOf(player)[contestIndex(seat)] = 0;
      sendLegionInfo(server, legion);
      return WON_WITHOUT_POST;
    }

    const previousHolder = giveSeat(legion, uid, seat);
    announcePost(context, legion, uid, takenFrom(server, previousHolder), previousHolder);
    // Clients show the old and the new post.
    return { params: `${stake.job}:${seat.job}` };
  },
});

/** The leader decides whether posts are given by officers or won by contest. */
on('ProtoFaction_FactionChangeJobGetTypeReq', ({ jobGetType }, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const posts = postsOf(server, legion);
  need(legion.members[player.uid].job === Job.LEADER && row('FACTION_TYPE', jobGetType));
  need(posts.changed + numberSetting(Setting.JOB_SYSTEM_PAUSE) <= now);
  posts.system = jobGetType;
  posts.changed = Math.floor(now);
  sendLegionInfo(server, legion);
  return { jobGetType };
});

/** Takes the place of a leader who has been away for days. */
on('ProtoFaction_FactionImpeachReq', (_request, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const leader = leaderOf(legion);
  const online = onlineUids(server);
  const members = Object.entries(legion.members).map(([uid, { job, seen }]) => ({
    isLord: isComputerPlayer(Number(uid)),
    job,
    seen,
    online: online.has(Number(uid)),
  }));
  need(mayImpeach(legion.members[player.uid], members, now));
  Object.assign(legion.members[leader], WITHOUT_POST);
  Object.assign(legion.members[player.uid], LEADERSHIP);
  announcePost(context, legion, String(player.uid), takenFrom(server, String(leader)), String(leader));
  return { playerName: playerNameOf(server, leader) };
});

/** The player has seen the news about his post. */
on('ProtoFaction_FactionChangeJobMarkReq', (_request, context) => {
  delete postsOf(context.server, needLegion(context)).news[context.player.uid];
});
