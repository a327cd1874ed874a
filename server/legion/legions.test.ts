/*
 * Plays four players through the requests of a legion's life: founding, entry, posts, contests,
 * wages and leaving. Each request gets its own context and returns either the reply or the text id
 * of a refusal, while messages to the players online collect in `pushed`. World, players and
 * messages are made anew before each test, and time passes where a test moves `server.now`. Most
 * steps therefore depend on the ones before: a legion is founded, others join it, and the clock
 * moves past a waiting time before the next request. Some tests write to the saved legion directly
 * to reach a state quickly.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { Job, JobSystem, Wage } from '../../src/legion/postRules';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import { ItemId } from '../../src/core/testing/ids';
import { REFUSED } from '../../src/proto/errorNumbers';
import { attributesOf, GOLD, LEVEL, POWER } from '../player/attributes';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import { Context } from '../core/Context';
import './legion';
import './legionLevel';
import './legionProfile';
import './legionPosts';
import { heroesOf } from '../heroes/heroes';
import { type Legion, legionOf, membershipOf, ofLegion } from './legions';
import { addMember } from './membership';
import type { Player } from '../core/Player';
import { give, pay } from '../player/rewards';
import { passSecond } from '../core/seconds';
import { numberSetting, row } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { answerOf } from '../testing/answerOf';
import { type TestServer, worldOf } from '../testing/worldOf';
import '../cities/battleEnds';
import './legionLeaving';

/**
 * The uids run from 1 without gaps, because `player` turns a uid into an index of `players`.
 */
const ANNA = 1;
const BORIS = 2;
const CLARA = 3;
const DORA = 4;
const NAME_TAKEN_TEXT = 601940;
const WRONG_SIGNS_TEXT = 105208;
const START = 1_700_000_000;
/**
 * Messages to the players in `everyone`, in the order of sending. Messages that a context collects
 * around its reply are read from that context instead.
 */
const pushed: [uid: number, name: string, body: { members?: { playerUid: number }[] }][] = [];
let players: Player[];
let server: TestServer;

/**
 * Limits `ask` to legion requests. The battle requests of a contest go through `answerOf`
 * directly.
 */
type Name = Extract<RequestName, `ProtoFaction_${string}`>;
/**
 * Dora, uid 4, is `players[3]`. A computer player whom a test appends lies at index 4 whatever his
 * uid is, so he cannot be looked up by uid here.
 */
const player = (uid: number) => players[uid - 1];
/**
 * Each call makes a new context. A test that wants to read the pushes around a reply must keep the
 * context itself, as `founding` and `leaving` do.
 */
const context = (uid: number) => new Context(server, player(uid));
/**
 * Null for a player without a legion. Otherwise this is the saved object itself, so tests can
 * compare it with `toBe` and set posts in it.
 */
const own = (uid: number) => legionOf(context(uid));
/** The reply, or the text id of a refusal. */
const ask = <N extends Name>(uid: number, name: N, request?: Init<Request<N>>) => answerOf(name, request, context(uid));
const found = (uid: number, name: string, iconName: string) =>
  ask(uid, 'ProtoFaction_FactionCreateReq', { name, iconName, iconStr: '1100:1:#ffffff' });
/**
 * The reply alone does not show whether the player got in: he may have to wait, or an officer may
 * have to approve. Tests check `own` afterwards.
 */
const join = (uid: number, legion: number, state = 1) =>
  ask(uid, 'ProtoFaction_FactionJoinReq', { factionUid: legion, state });
/**
 * A `result` of 1 admits the applicant `other`, 0 turns him down.
 */
const decide = (uid: number, other: number, result: number) =>
  ask(uid, 'ProtoFaction_FactionApplyResultReq', { result, playerUid: BigInt(other) });

beforeEach(() => {
  pushed.length = 0;
  players = [ANNA, BORIS, CLARA, DORA].map(newPlayer);
  // Level 10 meets an entry limit of 5 but fails one of 11. The gold pays for founding one legion,
  // which costs 500, and leaves 500.
  for (const one of players) Object.assign(attributesOf(one), { [LEVEL]: 10, [GOLD]: 1000 });
  // The world gets a function, so it also finds players whom a test appends to `players` later.
  // The list `everyone` is fixed here: an appended computer player does not count as online.
  server = worldOf(() => players, {
    now: START,
    everyone: players.map((one) => ({
      player: one,
      push: (name: string, body: object) => pushed.push([one.uid, name, body]),
    })),
  });
});

it('founding a legion costs gold and needs a free name and a high enough level', () => {
  attributesOf(player(CLARA))[LEVEL] = 4;
  expect(found(CLARA, 'Wolves', 'WLV')).toBe(REFUSED);
  // The space and the bracket are dropped from the name, and the three letters become capitals.
  // The later attempts are compared with these cleaned values.
  expect(found(ANNA, 'Wol ves[', 'wlv')).toMatchObject({
    info: { name: 'Wolves', factionIconName: 'WLV', myJobTitle: 1 },
  });
  expect(attributesOf(player(ANNA))[GOLD]).toBe(500);
  expect(found(BORIS, 'Wolves', 'ABC')).toBe(NAME_TAKEN_TEXT);
  // Names that differ only in capitals count as the same.
  expect(found(BORIS, 'wolves', 'ABC')).toBe(NAME_TAKEN_TEXT);
  // An invisible sign is refused rather than dropped, unlike the space above.
  expect(found(BORIS, 'Wol\u200bves', 'ABC')).toBe(WRONG_SIGNS_TEXT);
  expect(found(BORIS, 'Others', 'WLV')).toBe(NAME_TAKEN_TEXT);
  // Length is counted in whole signs: a wolf takes two UTF-16 units, so 13 of them have a `length`
  // of 26. Twelve, with a `length` of 24, are accepted below.
  expect(found(BORIS, '🐺'.repeat(13), 'ABC')).toBe(Text.LEGION_NAME_LENGTH);
  // None of the refused attempts has cost Boris any gold.
  expect(attributesOf(player(BORIS))[GOLD]).toBe(1000);
  expect(found(BORIS, '🐺'.repeat(12), 'ABC')).toMatchObject({ info: { myJobTitle: 1 } });
});

it('sends a new flag to all players at once, but limits the messages when it keeps changing', () => {
  found(ANNA, 'Wolves', 'WLV');
  server.now += 60;
  const pushedFlags: string[] = [];
  const pushToAll = (
    _name: string,
    { factionSimpleInfoMap }: { factionSimpleInfoMap: Record<number, { factionFlag: string }> },
  ) => pushedFlags.push(...Object.values(factionSimpleInfoMap).map(({ factionFlag }) => factionFlag));
  // Replaced after the founding, so `pushedFlags` contains nothing from before the three changes.
  Object.assign(server, { pushToAll });
  const flags = ['1100:1:#ff0000', '1100:1:#ffffff', '1100:1:#0000ff'];
  for (const iconStr of flags) ask(ANNA, 'ProtoFaction_FactionSetFlagReq', { iconStr });
  // All three changes happen in the same second. The first goes out at once, the others are held
  // back.
  expect(pushedFlags).toEqual([flags[0]]);
  server.now += 5;
  passSecond(server);
  // After the pause the latest flag is sent. The white one in between was already out of date and
  // is skipped.
  expect(pushedFlags).toEqual([flags[0], flags[2]]);

  const founding = context(BORIS);
  answerOf('ProtoFaction_FactionCreateReq', { name: 'Bears', iconName: 'BRS', iconStr: flags[0] }, founding);
  // Still two flags sent to all: the founder gets his list through his own context, before the
  // reply, and need not wait for the next message to everyone.
  expect(
    [pushedFlags.length, founding.pushesBeforeReply.map(({ name }) => name)],
    'a player who founds a legion receives the flags at once',
  ).toEqual([2, expect.arrayContaining(['ProtoFaction_FactionGetFactionSimpleInfoReq'])]);
});

it('admits players at once or after approval, and then deletes their other applications', () => {
  found(ANNA, 'Wolves', 'WLV');
  found(BORIS, 'Bears', 'BRS');
  const wolves = own(ANNA)!;
  const bears = own(BORIS)!;
  for (const uid of [ANNA, BORIS])
    ask(uid, 'ProtoFaction_FactionSetLimitReq', { limitLv: 5, limitPower: 0n, approve: 1 });
  // With `approve: 1` both requests become applications, though Clara's level 10 is above the
  // limit of 5. She can apply to several legions at a time.
  join(CLARA, wolves.uid);
  join(CLARA, bears.uid);
  expect(own(CLARA)).toBeNull();
  expect(decide(CLARA, CLARA, 1)).toBe(Text.NO_LEGION);
  decide(BORIS, CLARA, 0);
  const [, , refusal] = pushed.find(([uid, name]) => uid === CLARA && name === 'ProtoFaction_FactionJoinReq')!;
  expect(refusal).toMatchObject({ message: { factionUid: bears.uid, applyOrNot: 0 } });
  // A refusal does not bar her from applying again, so both legions have her application when Anna
  // accepts it.
  join(CLARA, bears.uid);
  decide(ANNA, CLARA, 1);
  expect([own(CLARA), Object.keys(bears.applicants)]).toEqual([wolves, []]);
  const applications = pushed.filter(([uid, name]) => uid === BORIS && name === 'ProtoFaction_FactionGetApplyListReq');
  expect(applications.at(-1)![2], 'officers of the other legion receive the deletion').toMatchObject({ applys: [] });
  expect(pushed.filter(([uid, name]) => uid === CLARA && name === 'ProtoFaction_FactionGetInfoReq')).not.toEqual([]);
  // The application went away when Clara joined the Wolves, so a late approval finds nothing to
  // decide and cannot move her.
  expect(decide(BORIS, CLARA, 1)).toBe(REFUSED);

  // Dora has level 10 and is turned away. At exactly 11 she gets in, at once, because approval is
  // off.
  ask(ANNA, 'ProtoFaction_FactionSetLimitReq', { limitLv: 11, limitPower: 0n, approve: 0 });
  expect(join(DORA, wolves.uid)).toBe(Text.HAS_CHANGED);
  attributesOf(player(DORA))[LEVEL] = 11;
  join(DORA, wolves.uid);
  expect(own(DORA)).toBe(wolves);
});

it('an officer cannot undo a change of the entry rules that he has not seen', () => {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  join(BORIS, wolves.uid);
  wolves.members[BORIS].job = Job.DEPUTY;
  const rule = (uid: number, limitLv: number, approve: number) =>
    ask(uid, 'ProtoFaction_FactionSetLimitReq', { limitLv, limitPower: 0n, approve });
  rule(ANNA, 30, 0);
  // Anna changed the rules in this same second, so Boris's request must come from an outdated
  // view. Five seconds later his change is accepted.
  expect(rule(BORIS, 0, 1)).toBe(Text.HAS_CHANGED);
  server.now += 5;
  rule(BORIS, 30, 1);
  expect(wolves.entry).toMatchObject({ level: 30, approval: true });
});

it('members can leave or be dismissed only after some time, and those who leave must wait before they join again', () => {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  for (const uid of [BORIS, CLARA]) join(uid, wolves.uid);
  // Leaving too early is answered with the time from which it is allowed, one hour after joining,
  // instead of a refusal.
  expect(ask(BORIS, 'ProtoFaction_FactionExitReq')).toEqual({ time: START + HOUR });
  server.now += DAY;
  expect(ask(ANNA, 'ProtoFaction_FactionExitReq')).toBe(Text.HAND_OVER_FIRST);
  const leaving = context(BORIS);
  answerOf('ProtoFaction_FactionExitReq', {}, leaving);
  expect(leaving.pushesAfterReply).toMatchObject([{ body: { leaveNum: 1 } }]);
  // The entries are evaluated from left to right: Boris is out, his attempt to return tells him to
  // wait an hour, and he is still out after it.
  expect([own(BORIS), join(BORIS, wolves.uid).time, own(BORIS)]).toEqual([null, server.now + HOUR, null]);
  server.now += HOUR;
  join(BORIS, wolves.uid);
  expect(own(BORIS)).toBe(wolves);

  expect(ask(BORIS, 'ProtoFaction_FactionKickFactionMemberReq', { playerUid: 3n })).toBe(Text.POST_FORBIDS);
  // Drops the member lists sent so far, so that `find` below gets the one from the dismissal.
  pushed.length = 0;
  ask(ANNA, 'ProtoFaction_FactionKickFactionMemberReq', { playerUid: 3n });
  const [, , list] = pushed.find(([uid, name]) => uid === CLARA && name === 'ProtoFaction_FactionGetMemberReq')!;
  expect(list.members!.map(({ playerUid }) => playerUid)).toEqual([ANNA, BORIS]);
  // A dismissal does not count as leaving: `left` stays 0.
  expect(membershipOf(player(CLARA))).toMatchObject({ legion: 0, left: 0 });
});

it('a legion has one leader, who can hand over the post and is replaced after a long absence', () => {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  for (const uid of [BORIS, CLARA]) join(uid, wolves.uid);
  const jobs = () => [ANNA, BORIS, CLARA].map((uid) => wolves.members[uid].job);
  const handOver = (uid: number, to: number) =>
    ask(uid, 'ProtoFaction_FactionChangeJobReq', {
      playerUid: BigInt(to),
      jobTitle: Job.LEADER,
      jobType: 0,
      jobSite: 1,
    });
  // A refusal is a number and a successful reply is an object, so this accepts any refusal text.
  expect(handOver(BORIS, CLARA)).toEqual(expect.any(Number));
  handOver(ANNA, BORIS);
  expect(jobs()).toEqual([Job.MEMBER, Job.LEADER, Job.MEMBER]);

  const impeach = () => ask(CLARA, 'ProtoFaction_FactionImpeachReq');
  expect(impeach(), 'the leader is online').toBe(REFUSED);
  // Nobody is online from here on. Absence is then judged by the time that passes, here 30 days.
  Object.assign(server, { everyone: [] });
  server.now += 30 * DAY;
  expect(impeach()).toEqual({ playerName: 'Lord 2' });
  expect(jobs()).toEqual([Job.MEMBER, Job.MEMBER, Job.LEADER]);
  // The part after the comma is 1 for a member who gained a post and 0 for one who lost it.
  expect(lastHolder(CLARA)).toBe('Lord 2,1');
});

/** The `jobChangeMark` of a member with a new post. It names the player who gave him the post or held it before. */
const lastHolder = (uid: number) =>
  (ask(uid, 'ProtoFaction_FactionGetInfoReq') as { info: { jobChangeMark: string } }).info.jobChangeMark;

it('each member can bring a limited amount of legion experience per day', () => {
  give(context(ANNA), `3:${ItemId.LEGION_EXPERIENCE}:50`);
  found(ANNA, 'Wolves', 'WLV');
  give(context(ANNA), `3:${ItemId.LEGION_EXPERIENCE}:700,3:${ItemId.WAR_MERIT}:30`);
  give(context(ANNA), `3:${ItemId.LEGION_EXPERIENCE}:700`);
  pay(context(ANNA), `3:${ItemId.WAR_MERIT}:20`);
  // The first 50 came before the legion existed and did not use up any of the day's amount. Of the
  // later 700 + 700 = 1400, the legion keeps 1000.
  expect(own(ANNA)!.exp).toBe(1000);
  expect(ask(ANNA, 'ProtoFaction_FactionGetInfoReq'), 'contribution includes merit that has been spent').toMatchObject({
    info: { exploit: 30 },
  });
  server.now += DAY;
  give(context(ANNA), `3:${ItemId.LEGION_EXPERIENCE}:5`);
  expect(own(ANNA)!.exp).toBe(1005);
});

/** Boris becomes captain, and Clara begins a battle for his seat. */
function contest() {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  for (const uid of [BORIS, CLARA, DORA]) join(uid, wolves.uid);
  // A `challengeUid` of 0 claims the seat as a free one. If somebody holds it by then, the request
  // is refused with `POST_CHANGED`.
  const take = (uid: number) =>
    ask(uid, 'ProtoFaction_FactionChallengeJobReq', {
      challengeUid: 0n,
      challengeJobType: 1,
      challengeJobSite: 1,
      challengeJobTitle: Job.CAPTAIN,
    });
  const appoint = (uid: number, jobTitle: number) =>
    ask(ANNA, 'ProtoFaction_FactionChangeJobReq', { playerUid: BigInt(uid), jobTitle, jobType: 1, jobSite: 1 });
  const begin = () =>
    answerOf(
      'ProtoCampaign_CampaignBatValidReq',
      { type: BattleType.COMBAT_TYPE_JOBCHALLENGE, instId: -1, params: `${BORIS}|1|3|1` },
      context(CLARA),
    );
  const end = () =>
    answerOf(
      'ProtoCampaign_CampaignBattleCallBackReq',
      { type: BattleType.COMBAT_TYPE_JOBCHALLENGE, instId: -1, star: 3, validStr: 'x' },
      context(CLARA),
    );
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(take(BORIS), 'members cannot compete for posts while the leader gives them').toEqual(expect.any(Number));
  ask(ANNA, 'ProtoFaction_FactionChangeJobGetTypeReq', { jobGetType: JobSystem.CONTEST });
  expect(take(BORIS), 'a new member must wait').toBe(REFUSED);
  const { info } = ask(BORIS, 'ProtoFaction_FactionGetInfoReq') as { info: { challengeTime1: number } };
  // `challengeTime1` is in milliseconds and lies one pause before the end of the wait, because the
  // client adds the pause itself. For a member who has just joined, the sum is three days from
  // now.
  expect(
    info.challengeTime1 / 1000 + numberSetting(Setting.CONTEST_PAUSE) - server.now,
    'the client receives the end of the waiting time',
  ).toBe(3 * DAY);
  server.now += 3 * DAY;
  take(BORIS);
  expect(wolves.members[BORIS]).toMatchObject({ job: Job.CAPTAIN, kind: 1, site: 1 });
  // The seat was free, so the mark names no previous holder.
  expect(lastHolder(BORIS)).toBe('nobody,1');
  expect(take(CLARA)).toBe(Text.POST_CHANGED);
  server.now += DAY;
  expect(begin()).toBe(Text.POWER_TOO_LOW);
  for (const hero of Object.values(heroesOf(player(CLARA)))) Object.assign(hero, { level: 60, star: 5 });
  // One point more than the holder has is enough to begin.
  attributesOf(player(CLARA))[POWER] = 1 + attributesOf(player(BORIS))[POWER];
  expect(begin()).toMatchObject({ type: BattleType.COMBAT_TYPE_JOBCHALLENGE, instId: -1 });
  // Gives `undefined` for a member who has left, as the table of cases below expects.
  const jobs = () => [ANNA, BORIS, CLARA, DORA].map((uid) => wolves.members[uid]?.job);
  return { wolves, take, appoint, begin, end, jobs };
}

function giveByHand({ uid }: Legion) {
  // Sets the time of the last change to 0, so that the switch to contests made in `contest` does
  // not count as recent when the leader changes the system again.
  ofLegion(server, uid, 'posts', () => ({ changed: 0 })).changed = 0;
  ask(ANNA, 'ProtoFaction_FactionChangeJobGetTypeReq', { jobGetType: JobSystem.APPOINTMENT });
}

/** What happens during the contest, and the posts (`Job`) of Anna, Boris, Clara and Dora afterwards. */
it.each<[string, (fight: ReturnType<typeof contest>) => void, (number | undefined)[]]>([
  ['the holder is still in the post', () => {}, [1, 4, 3, 4]],
  ['the holder has left the legion', () => ask(BORIS, 'ProtoFaction_FactionExitReq'), [1, undefined, 3, 4]],
  ['the holder has lost the post', ({ appoint }) => appoint(BORIS, Job.MEMBER), [1, 4, 3, 4]],
  ['another member has been given the post', ({ appoint }) => appoint(DORA, Job.CAPTAIN), [1, 4, 4, 3]],
  ['the winner has become deputy', ({ appoint }) => appoint(CLARA, Job.DEPUTY), [1, 3, 2, 4]],
  ['the winner leads the legion', ({ appoint }) => appoint(CLARA, Job.LEADER), [4, 3, 1, 4]],
  ['the battle ends days later', () => void (server.now += 2 * DAY), [1, 3, 4, 4]],
  ['the leader now gives the posts', ({ wolves }) => giveByHand(wolves), [1, 3, 4, 4]],
  ['the winner has left the legion', () => ask(CLARA, 'ProtoFaction_FactionExitReq'), [1, 3, undefined, 4]],
])('a victory over the holder of a post gives it only to a member who may have it: %s', (_what, meanwhile, jobs) => {
  const fight = contest();
  meanwhile(fight);
  // Must be read before the battle ends, since the victory itself takes the post from Boris.
  const hadHolder = fight.jobs()[1] === Job.CAPTAIN;
  // A winner who gets no post receives 'invalid'.
  expect(fight.end()).toMatchObject({ star: 3, params: jobs[2] === Job.CAPTAIN ? '4:3' : 'invalid' });
  // The seat goes to the winner if Boris still holds it or it has become free. If Dora has it by
  // now, the result is 1, 4, 4, 3: Clara did not fight her and stays a member.
  expect(fight.jobs()).toEqual(jobs);
  if (hadHolder && jobs[1] === Job.MEMBER) expect(lastHolder(CLARA)).toBe('Lord 2,1');
});

it('pays the wage of a post once a day, even if its holder changes', () => {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  // Wages are taken from the `FACTION_FAME` row for this value, the same row from which the
  // expected ones are read below.
  wolves.fame = 1;
  for (const uid of [BORIS, CLARA]) join(uid, wolves.uid);
  const wage = (uid: number) => ask(uid, 'ProtoFaction_FactionGetJobSalaryReq');
  const handOver = (uid: number, to: number) =>
    ask(uid, 'ProtoFaction_FactionChangeJobReq', {
      playerUid: BigInt(to),
      jobTitle: Job.LEADER,
      jobType: 0,
      jobSite: 1,
    });
  const { wages1: ofLeader, wages4: ofMember } = row('FACTION_FAME', 1)!;
  expect(wage(ANNA).rewardStr).toBe(ofLeader);
  handOver(ANNA, BORIS);
  const promised = () =>
    [ANNA, BORIS].map(
      (uid) => (ask(uid, 'ProtoFaction_FactionGetInfoReq') as { info: { myJobSalary: number } }).info.myJobSalary,
    );
  // The leader's seat was paid to Anna today, so Boris is promised a member's wage although he
  // leads now.
  expect(promised()).toEqual([Wage.CLAIMED, Wage.MEMBER_WAGE]);
  expect([wage(BORIS).rewardStr, wage(BORIS)]).toEqual([ofMember, REFUSED]);
  server.now += DAY;
  // Both counters start again with the new day. Anna also gets `POST_WAGE`, because the wage of an
  // ordinary member is now that of her own post.
  expect(promised()).toEqual([Wage.POST_WAGE, Wage.POST_WAGE]);
  expect([wage(BORIS).rewardStr, wage(ANNA).rewardStr]).toEqual([ofLeader, ofMember]);
});

it('an officer who has seen a post free cannot replace its new holder, and a holder who is replaced later is notified', () => {
  found(ANNA, 'Wolves', 'WLV');
  const { uid: wolves, members } = own(ANNA)!;
  for (const uid of [BORIS, CLARA, DORA]) join(uid, wolves);
  const give = (by: number, to: number, jobTitle: number) =>
    ask(by, 'ProtoFaction_FactionChangeJobReq', { playerUid: BigInt(to), jobTitle, jobType: 1, jobSite: 1 });
  give(ANNA, BORIS, Job.DEPUTY);
  give(ANNA, CLARA, Job.CAPTAIN);
  server.now += 1;
  // Clara got the seat one second ago, so Boris cannot have seen it. After six seconds the same
  // request replaces her.
  expect(give(BORIS, DORA, Job.CAPTAIN)).toBe(Text.POST_CHANGED);
  expect(give(BORIS, CLARA, Job.MEMBER), 'the post has changed meanwhile').toBe(Text.POST_CHANGED);
  expect([members[CLARA].job, members[DORA].job]).toEqual([Job.CAPTAIN, Job.MEMBER]);
  server.now += 5;
  give(BORIS, DORA, Job.CAPTAIN);
  expect([members[CLARA].job, members[DORA].job]).toEqual([Job.MEMBER, Job.CAPTAIN]);
  expect(lastHolder(CLARA)).toBe('Lord 2,0');
});

it('a legion without a leader gets a new one', () => {
  found(ANNA, 'Wolves', 'WLV');
  const { uid, members } = own(ANNA)!;
  for (const other of [BORIS, CLARA]) join(other, uid);
  // Takes the post away in the saved data, which leaves the legion without a leader.
  members[ANNA].job = Job.MEMBER;
  members[CLARA].job = Job.CAPTAIN;
  // Merely listing the legions, even for an outsider, makes `leaderOf` appoint one. Clara's post
  // has the lowest number, 3 against 4 for the others, so she comes first.
  expect(ask(DORA, 'ProtoFaction_FactionGetListReq')).toMatchObject({ factions: [{ leaderName: 'Lord 3' }] });
  expect(members[CLARA].job).toBe(Job.LEADER);
});

it('entry rules of a former leader end when a computer player leads the legion', () => {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  const computerPlayer = newPlayer(FIRST_COMPUTER_PLAYER);
  players.push(computerPlayer);
  // Added directly instead of through a request to join.
  addMember(server, wolves, computerPlayer);
  ask(ANNA, 'ProtoFaction_FactionSetLimitReq', { limitLv: 99, limitPower: 10n ** 12n, approve: 0 });
  const shown = () => ask(BORIS, 'ProtoFaction_FactionGetListReq');
  expect([join(BORIS, wolves.uid), shown().factions[0].limitLv]).toEqual([Text.HAS_CHANGED, 99]);
  ask(ANNA, 'ProtoFaction_FactionChangeJobReq', {
    playerUid: BigInt(FIRST_COMPUTER_PLAYER),
    jobTitle: Job.LEADER,
    jobType: 0,
    jobSite: 1,
  });
  server.now += DAY;
  ask(ANNA, 'ProtoFaction_FactionExitReq');
  // The fixed level is at most 3 * 3 = 9, whatever the legion's uid, so Boris with level 10 meets
  // it. The stored limit of 99 no longer applies.
  expect(shown().factions[0].limitLv).toBeLessThan(10);
  join(BORIS, wolves.uid);
  expect(own(BORIS)).toBe(wolves);
});

it.each([
  ['a player', false],
  ['a computer player', true],
])('a deputy cannot harm a legion led by %s: %s', (_leader, isHis) => {
  found(ANNA, 'Wolves', 'WLV');
  const wolves = own(ANNA)!;
  for (const uid of [BORIS, CLARA]) join(uid, wolves.uid);
  // Set directly, so no recent change of post gets in the way of the requests below.
  wolves.members[BORIS].job = Job.DEPUTY;
  if (isHis) {
    const computerPlayer = newPlayer(FIRST_COMPUTER_PLAYER);
    players.push(computerPlayer);
    addMember(server, wolves, computerPlayer);
    ask(ANNA, 'ProtoFaction_FactionChangeJobReq', {
      playerUid: BigInt(FIRST_COMPUTER_PLAYER),
      jobTitle: Job.LEADER,
      jobType: 0,
      jobSite: 1,
    });
  }
  handOver(server, cityById(server, 1)!, wolves.uid);
  // Long enough that no waiting time decides the outcome. The replies to the four requests are
  // ignored, and their effects are checked together at the end.
  server.now += 30 * DAY;
  ask(BORIS, 'ProtoFaction_FactionSetLimitReq', { limitLv: 99, limitPower: 0n, approve: 0 });
  ask(BORIS, 'ProtoFaction_FactionGiveUpCityReq', { cityId: 1 });
  ask(BORIS, 'ProtoFaction_FactionChangeJobReq', {
    playerUid: BigInt(CLARA),
    jobTitle: Job.CAPTAIN,
    jobType: 0,
    jobSite: 1,
  });
  // Read before the dismissal, after which Clara may no longer be among the members.
  const { job } = wolves.members[CLARA];
  ask(BORIS, 'ProtoFaction_FactionKickFactionMemberReq', { playerUid: BigInt(CLARA) });
  // Each entry is true if the deputy's attempt had no effect. The stored `entry` is read, because
  // `legionEntry` would hide a changed limit behind the fixed rules.
  const kept = [wolves.entry.level < 99, cityById(server, 1)!.owner === wolves.uid, job === Job.MEMBER, !!own(CLARA)];
  // Under a player all four attempts succeed, so all entries are false. Under a computer player
  // all four fail, because `hasRight` keeps these rights for the leader.
  expect(kept).toEqual(Array(4).fill(isHis));
});
