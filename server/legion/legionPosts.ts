import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { Setting } from '../../src/core/settings';
import { isNewcomer, Job, JobSystem, mayImpeach, nextContest, SeatKind, seatsOf, Wage } from '../../src/legion/rules';
import { attributesOf, POWER } from '../player/attributes';
import { duelAgainst, onBattle } from '../battle/battles';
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
} from './legions';
import { isComputerPlayer, onlineUids } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { playerNameOf, sendLegionInfoToAll, sendLegionInfo, sendMembers } from './legion';
import { writeJournal } from './legionLevel';
import { updateCityBonuses } from '../cities/territory';

const BY_CONTEST = 1;
const NOBODY = 'nobody';
/**
 * Seconds within which a player must win the battle for a post. He may have left the battle and returned to it much
 * later.
 */
const LONGEST_CONTEST = DAY;
/** What the client receives if the player has won the battle but does not get the post. */
const WON_WITHOUT_POST = { params: 'invalid' };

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

/**
 * When the player last competed for a seat, by `kindOfSeat`. Each post has seats for contribution and seats for power.
 */
const lastContestsOf = (player: Player) => player.slice('seatContests', () => ({ times: [0, 0, 0, 0] })).times;

const kindOfSeat = (job: Job, kind: SeatKind) => (job - Job.DEPUTY) * 2 + kind;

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

function wageOf({ server, player, now }: Context, legion: Legion): Wage {
  if (dailyCountsOf(player, now).legionWage) return Wage.CLAIMED;
  const member = legion.members[player.uid];
  return postForWage(server, legion, member) === member.job ? Wage.POST_WAGE : Wage.MEMBER_WAGE;
}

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

const holderOfSeat = ({ members }: Legion, job: Job, kind: SeatKind, site: number): string | undefined =>
  Object.keys(members).find((uid) => {
    const one = members[uid];
    return one.job === job && one.kind === kind && one.site === site;
  });

/** Number of the first free seat of a post in the legion; 0 if there is none. */
function freeSite(legion: Legion, job: Job, kind: SeatKind): number {
  const sites = Array.from({ length: seatsOf(levelRow(legion).jobnum, job) }, (_, i) => i + 1);
  return sites.find((site) => !holderOfSeat(legion, job, kind, site)) ?? 0;
}

const withoutPost: Pick<Member, 'job' | 'kind' | 'site'> = { job: Job.MEMBER, kind: 0, site: 0 };

/**
 * Gives a member a seat of a post in the legion. The holder before him becomes an ordinary member; his uid is returned.
 */
function giveSeat(legion: Legion, uid: string, job: Job, kind: SeatKind, site: number): string | undefined {
  if (job === Job.MEMBER) {
    Object.assign(legion.members[uid], withoutPost);
    return;
  }
  const wanted = site || freeSite(legion, job, kind);
  need(wanted > 0 && wanted <= seatsOf(levelRow(legion).jobnum, job), Text.POST_CHANGED);
  const before = holderOfSeat(legion, job, kind, wanted);
  if (before) Object.assign(legion.members[before], withoutPost);
  Object.assign(legion.members[uid], { job, kind, site: wanted });
  return before;
}

const givenBy = ({ player }: Context): string => `${profileOf(player).name},0`;

/** The news for a member who has won a post, with the name of its previous holder. */
const takenFrom = (server: GameServer, before?: string): string =>
  `${before ? playerNameOf(server, Number(before)) : NOBODY},${BY_CONTEST}`;

/** Notifies the legion of a new post. `loser` held it before. */
function announcePost(context: Context, legion: Legion, uid: string, how: string, loser?: string): void {
  const { server, player, now } = context;
  const { news } = postsOf(server, legion);
  if (loser && loser !== uid) news[loser] = givenBy(context);
  news[uid] = how;
  legion.members[uid].changed = { at: now, by: player.uid };
  writeJournal(
    server,
    legion,
    `${playerNameOf(server, Number(uid))}: ${row('FACTION_JOB', legion.members[uid].job)!.name}`,
  );
  updateCityBonuses(server, legion);
  if (legion.members[uid].job === Job.LEADER) sendLegionInfoToAll(server);
  sendMembers(server, legion);
  sendLegionInfo(server, legion);
}

/** Gives a post to a member of lower rank, or hands over the leadership. */
on('ProtoFaction_FactionChangeJobReq', ({ playerUid, jobTitle, jobType, jobSite }, context) => {
  const { server, player } = context;
  const legion = needLegion(context, 'changejob');
  const giver = legion.members[player.uid];
  const uid = String(playerUid);
  const other = legion.members[uid];
  need(other, Text.HAS_CHANGED);
  need(other.job > giver.job && row('FACTION_JOB', jobTitle) && jobType <= SeatKind.POWER);
  need(giver.job === Job.LEADER || systemOf(server, legion) === JobSystem.APPOINTMENT, Text.NOT_YOURS_TO_GIVE);
  const holder = jobTitle === Job.MEMBER ? undefined : holderOfSeat(legion, jobTitle, jobType, jobSite);
  for (const one of [uid, holder ?? uid]) need(!isUnseen(legion.members[one].changed, context), Text.POST_CHANGED);
  let loser: string | undefined;
  if (jobTitle === Job.LEADER) {
    need(giver.job === Job.LEADER, Text.NOT_YOURS_TO_GIVE);
    Object.assign(giver, withoutPost);
    other.job = Job.LEADER;
    other.kind = 0;
    other.site = 1;
  } else {
    need(jobTitle > giver.job, Text.NOT_YOURS_TO_GIVE);
    loser = giveSeat(legion, uid, jobTitle, jobType, jobSite);
  }
  announcePost(context, legion, uid, givenBy(context), loser);
  return { playerUid, jobTitle: other.job, jobType: other.kind, jobSite: other.site };
});

interface Seat {
  job: Job;
  kind: SeatKind;
  site: number;
}

/** Refuses a player who may not compete now for this seat of a post in the legion. */
function needContest({ server, player, now }: Context, { job, kind, site }: Seat): Legion {
  const legion = needLegion({ server, player });
  const member = legion.members[player.uid];
  const system = systemOf(server, legion);
  need(system === JobSystem.CONTEST && (kind === SeatKind.CONTRIBUTION || kind === SeatKind.POWER));
  need((job === Job.DEPUTY || job === Job.CAPTAIN) && job <= member.job && member.job !== Job.LEADER);
  need(site > 0 && site <= seatsOf(levelRow(legion).jobnum, job), Text.POST_CHANGED);
  const last = lastContestsOf(player)[kindOfSeat(job, kind)];
  need(nextContest(last, numberSetting(Setting.CONTEST_PAUSE), member.joined) <= now);
  return legion;
}

/** Takes a free seat of a post in the legion. For a seat with a holder there is a battle instead. */
on('ProtoFaction_FactionChallengeJobReq', (request, context) => {
  const { challengeUid, challengeJobType: kind, challengeJobSite: site, challengeJobTitle: job } = request;
  const { server, player, now } = context;
  const legion = needContest(context, { job, kind, site });
  need(!challengeUid && !holderOfSeat(legion, job, kind, site), Text.POST_CHANGED);
  giveSeat(legion, String(player.uid), job, kind, site);
  lastContestsOf(player)[kindOfSeat(job, kind)] = Math.floor(now);
  announcePost(context, legion, String(player.uid), takenFrom(server));
});

/** The seat for which a player fights, and its holder. */
function contestedSeat(params: string): Seat & { holder: string } {
  const [holder, kind, job, site] = params.split('|').map(Number);
  return { holder: String(holder), kind, job, site };
}

onBattle(BattleType.COMBAT_TYPE_JOBCHALLENGE, {
  isBinding: true,
  open(context, instId, params) {
    const { server, player, now } = context;
    const wanted = contestedSeat(params);
    const { holder, kind, job, site } = wanted;
    const legion = needContest(context, wanted);
    const rival = server.playerByUid(Number(holder));
    need(rival && rival !== player && holderOfSeat(legion, job, kind, site) === holder, Text.POST_CHANGED);
    const worth = (fighter: Player) =>
      kind === SeatKind.POWER ? attributesOf(fighter)[POWER] : legion.members[fighter.uid].contribution;
    need(worth(player) > worth(rival), kind === SeatKind.POWER ? Text.POWER_TOO_LOW : Text.CONTRIBUTION_TOO_LOW);
    const setup = duelAgainst(player, rival, BattleType.COMBAT_TYPE_JOBCHALLENGE, instId);
    lastContestsOf(player)[kindOfSeat(job, kind)] = Math.floor(now);
    sendLegionInfo(server, legion);
    return setup;
  },
  stake(context) {
    const legion = legionOf(context);
    return { legion: legion?.uid ?? 0, job: legion?.members[context.player.uid].job ?? Job.MEMBER };
  },
  end(context, { stars, params, stake }) {
    const { server, player, now } = context;
    const legion = legionByUid(server, stake.legion);
    const member = legion?.members[player.uid];
    const { holder, job, kind, site } = contestedSeat(params);
    if (!stars) return;
    // A player who has received a better post during the battle keeps it.
    if (!legion || !member || member.job < job) return WON_WITHOUT_POST;
    // The holder keeps his seat if the battle took too long or posts are no longer won by contest.
    const began = lastContestsOf(player)[kindOfSeat(job, kind)];
    const isContested = systemOf(server, legion) === JobSystem.CONTEST && !isNewcomer(member.joined, now);
    if (!isContested || began + LONGEST_CONTEST <= now) return WON_WITHOUT_POST;
    const uid = String(player.uid);
    if (![undefined, holder, uid].includes(holderOfSeat(legion, job, kind, site))) {
      // Another member has won the seat during the battle: the player may compete for the next one at once.
      lastContestsOf(player)[kindOfSeat(job, kind)] = 0;
      sendLegionInfo(server, legion);
      return WON_WITHOUT_POST;
    }
    const before = giveSeat(legion, uid, job, kind, site);
    announcePost(context, legion, uid, takenFrom(server, before), before);
    return { params: `${stake.job}:${job}` };
  },
});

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
  Object.assign(legion.members[leader], withoutPost);
  Object.assign(legion.members[player.uid], { job: Job.LEADER, kind: 0, site: 1 });
  announcePost(context, legion, String(player.uid), takenFrom(server, String(leader)), String(leader));
  return { playerName: playerNameOf(server, leader) };
});

on('ProtoFaction_FactionChangeJobMarkReq', (_request, context) => {
  delete postsOf(context.server, needLegion(context)).news[context.player.uid];
});
