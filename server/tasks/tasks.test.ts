/*
 * Checks the rewards for daily tasks, achievements, kills and missions of functions by sending
 * requests as a test player and comparing replies, pushes and mails. Imports without names are
 * loaded for their side effects. Progress is made by counting victories, kills or deeds in a
 * `context()`, and a new day begins by moving `server.now`. Work that follows a reply or a login
 * runs when a test calls `addFollowingChanges` or `sendAtLogin`.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { ItemId } from '../../src/core/testing/ids';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { countVictory } from '../battle/battles';
import { countDeed, Deed } from './deeds';
import '../campaign/campaign';
import '../player/signRequests';
import { mergeRewards } from '../player/rewards';
import { countKills } from './tasksOfKills';
import './functionMissions';
import { addFollowingChanges, sendAtLogin } from '../core/handlers';
import { passSecond } from '../core/seconds';
import { mailboxOf } from '../social/mailbox';
import { testPlayer } from '../testing/testPlayer';
import { row } from '../core/tables';

function newPlayer() {
  const { ask, ...others } = testPlayer();
  // Asking for the lists also stores them as what the client received last. Until that has
  // happened, changed tasks are not pushed.
  const tasks = (kind: number) => ask('ProtoMission_MissionGetAllMissionInfoReq').allMissionData[kind].missionData;
  const claim = (mtype: number, mId: number[], getall = 0) =>
    ask('ProtoMission_MissionAcqMissionRewardReq', { mtype, mId, getall });
  return { ...others, ask, tasks, claim };
}

it('daily tasks count victories, are rewarded once, fill the boxes and start again the next day', () => {
  const { player, server, context, ask, tasks, claim } = newPlayer();
  const won = Number(row('MISSION', 2)!.times);
  expect(tasks(1)[2]).toMatchObject({ progress: 0, status: 0 });
  // This pass counts the login and pushes the task that it changes. Otherwise that push would join
  // those of the victories, and the comparison below, which also checks the number of pushes,
  // would fail.
  addFollowingChanges(context());
  expect(() => claim(1, [2])).toThrow(`refused with ${Text.NOT_OPEN}`);
  const after = context();
  // All victories share one context and are compared with the last sent lists once, so each
  // changed task is pushed once with its final progress.
  for (let times = 0; times < won; times++) countVictory(after, BattleType.COMBAT_TYPE_ZX);
  addFollowingChanges(after);
  // The same victories count for the shared mission of the server.
  expect(after.pushesAfterReply).toMatchObject([
    { name: 'ProtoMission_MissionUpdateReq', body: { type: 1, mId: 2, progress: won, status: 1 } },
    { name: 'ProtoMission_MissionUpdateReq', body: { type: 4, mId: 101, progress: won } },
  ]);
  // An id that the request repeats is paid only once.
  expect(claim(1, [2, 2])).toMatchObject({ mId: [2], activeNum: 20 });
  // A claimed task has left the list of the day, so its id is no longer found and the claim is
  // refused.
  expect(() => claim(1, [2])).toThrow(`refused with ${Text.NOT_OPEN}`);
  expect(ask('ProtoMission_MissionGetActiveNumRewardReq', { activeNum: 20 }).activeReward).toBe('20');
  // Box 20 has just been taken, and 40 and 21 are more than the 20 points earned.
  for (const activeNum of [20, 40, 21])
    expect(() => ask('ProtoMission_MissionGetActiveNumRewardReq', { activeNum })).toThrow(
      `refused with ${Text.NOT_OPEN}`,
    );
  expect(tasks(1)[2]).toBeUndefined();
  server.now += DAY;
  expect(tasks(1)[2]).toMatchObject({ progress: 0, status: 0 });
  // A player who stays online is counted as logged in on the new day.
  expect(tasks(1)[1]).toMatchObject({ progress: 0 });
  // The login of the new day is counted in this pass, which is why the progress was still 0 before
  // it.
  addFollowingChanges(context());
  expect(tasks(1)[1]).toMatchObject({ progress: 1, status: 1 });
  // Points and taken boxes are kept in the same daily counts as the tasks, so they start anew as
  // well.
  expect(ask('ProtoMission_MissionGetAllMissionInfoReq')).toMatchObject({ activeNum: 0, activeReward: '' });
  expect(attributesOf(player)[LEVEL]).toBeGreaterThan(0);
});

it('achievements follow one another, and all that are reached can be claimed together', () => {
  const { player, tasks, claim } = newPlayer();
  // Level 16 reaches the goals of 1101 to 1103 but not that of 1104.
  attributesOf(player)[LEVEL] = 16;
  expect(tasks(2)[1101]).toMatchObject({ status: 1, bindIds: [1101, 1102, 1103] });
  const gold = attributesOf(player)[GOLD];
  // Without `getall` only the named id is paid, although `bindIds` holds three: 20 gold.
  claim(2, [1101]);
  expect(attributesOf(player)[GOLD]).toBe(gold + 20);
  expect(tasks(2)).toMatchObject({ 1102: { bindIds: [1102, 1103] } });
  // With `getall`, the `bindIds` of 1102 are claimed too, so 1102 and 1103 bring 40 + 60 gold.
  claim(2, [1102], 1);
  expect(attributesOf(player)[GOLD]).toBe(gold + 20 + 40 + 60);
  expect(tasks(2)[1104]).toMatchObject({ status: 0, bindIds: [1104] });
});

it('rewards kills once a day, from the required level on; unclaimed rewards are sent by mail', () => {
  const { player, server, context, ask } = newPlayer();
  const claim = (index: number) => ask('ProtoMission_MissionGetDayMissRewardReq', { type: 1, index });
  expect(() => claim(101)).toThrow(`refused with ${Text.NOT_OPEN}`);
  countKills(context(), 1, 600);
  claim(101);
  // 101 is already claimed. 102 has enough kills, as the mail below shows, but the player's level
  // is still too low for it.
  for (const index of [101, 102]) expect(() => claim(index)).toThrow(`refused with ${Text.NOT_OPEN}`);
  expect(ask('ProtoMission_MissionGetDayMissRankReq', { type: 1 })).toMatchObject({
    dayMiss: { rank: 1, warScore: 600, qhScore: 0, warIndex: '101' },
    dayMissRank: [{ killNum: 600 }],
  });
  countKills(context(), 2, 600);
  // The level is raised after the kills were counted: saved rewards keep their required level, and
  // it is compared when the mail is made.
  attributesOf(player)[LEVEL] = 20;
  server.now += DAY;
  const login = context();
  sendAtLogin(login);
  addFollowingChanges(login);
  // 101 is missing because it was claimed. The rest is mailed with its rewards merged.
  const left = [row('FACTION_KILL_REWARD', 102), ...[201, 202].map((id) => row('BATTLE_KILL_REWARD', id))];
  expect(mailboxOf(player, server.now).mails.at(-1)?.rewards).toBe(mergeRewards(left.map((goal) => goal!.reward)));
});

it('missions of functions follow the player’s progress, one function after another', () => {
  const { player, context, ask } = newPlayer();
  const missions = () => ask('ProtoMission_MissionGetFunctionMissionsReq').missions;
  const claim = (defId: number) => ask('ProtoMission_MissionGetFunctionMissionRewardReq', { defId });
  attributesOf(player)[LEVEL] = 8;
  expect(missions()).toMatchObject({ 101: { state: 0, funcId: 20300 } });
  countDeed(context(), Deed.HERO_TAUGHT);
  expect(missions()[101]).toMatchObject({ state: 1, num: 1 });
  claim(101);
  // Unlike a daily task, a claimed mission stays in the list, with state 2.
  expect(missions()[101].state).toBe(2);
  expect(() => claim(101)).toThrow(`refused with ${Text.NOT_OPEN}`);

  // In some missions the player answers questions, and the client sends a sign when he has finished.
  const answered = (value: string) => ask('ProtoPlayer_PlayerGetComRwdSignReq', { key: 'diaochaFunc', value });
  expect(() => answered('301'), 'before the first set is done').toThrow(`refused with ${Text.CLAIMED}`);
  // Marks 102 and 103 as claimed directly in the saved data, so that their deeds need not be
  // played. With 101 this completes the first set.
  player.slice('functionMissions', () => ({ claimed: [] as number[] })).claimed.push(102, 103);
  // Keys that are whole numbers come in rising order, whatever the order in which they were added.
  expect(Object.keys(missions())).toEqual(['101', '102', '103', '301']);
  expect(answered('301').signMap.playRwd).toContain(`3:${ItemId.DRILL_NOTES}:8`);
  // The sign claims 301 at once, and the next function starts with 201.
  expect(missions()).toMatchObject({ 301: { state: 2 }, 201: { state: 0 } });
  for (const mission of ['301', '201'])
    expect(() => answered(mission), mission).toThrow(`refused with ${Text.CLAIMED}`);
});

it.each(['on the next day', 'after the server was stopped for two days'])(
  'the best players in kills of a day are rewarded once: %s',
  (who) => {
    const { player, server, context } = newPlayer();
    // The server's list of players is replaced by this one player, whose pushes are dropped.
    Object.assign(server, { everyone: [{ player, push: () => {} }] });
    passSecond(server);
    sendAtLogin(context());
    for (const field of [1, 2] as const) countKills(context(), field, 500);
    // The title of the case also selects the time that passes: two days if it contains "two",
    // otherwise one.
    server.now += who.includes('two') ? 2 * DAY : DAY;
    // The second round would bring the prizes again if they were not remembered as given.
    for (let i = 0; i < 2; i++, server.now++) passSecond(server);
    const titles = mailboxOf(player, server.now).mails.map(({ title }) => title);
    expect(titles.filter((title) => title.startsWith('Kills'))).toEqual([
      'Kills in City Wars',
      'Kills on the Wide Land',
    ]);
  },
);
