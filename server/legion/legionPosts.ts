import { Text } from '../../src/core/texts';
import { Setting } from '../../src/core/settings';
import { Job, JobSystem, mayImpeach, nextContest, SeatKind } from '../../src/legion/postRules';
import { isUnseen } from '../core/freshChange';
import { on } from '../core/handlers';
import { leaderOf, needLegion, LEADERSHIP } from './legions';
import { onLegionInfo } from './legionMessages';
import { isComputerPlayer, onlineUids } from '../core/uids';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import { sendLegionInfo } from './legion';
import { playerNameOf } from './legionList';
import {
  WITHOUT_POST,
  postsOf,
  systemOf,
  lastContestsOf,
  holderOfSeat,
  giveSeat,
  changedBy,
  takenFrom,
  announcePost,
} from './legionSeats';
import { wageOf } from './legionWages';
import './postContests';

// The posts of a legion: its leader, deputies and captains. Deputies and captains have several seats. Either officers
// give them to members, or members compete for them (`postContests`). Each post brings a daily wage (`legionWages`).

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
