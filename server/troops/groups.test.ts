/*
 * Sends group requests to the real handlers, and calls the functions that move groups directly,
 * for one player in a small in-memory world. The bare imports of the request modules matter:
 * loading them registers the handlers that `ask` looks up. Player, hero uids and context are
 * shared variables, rebuilt before each test, so group uids start at 1 again. Results come back as
 * replies, as thrown refusals or through the mock `push`. State rules sit in a map that outlives a
 * test, so tests that use `CAMP` or `RMAP` first call `twoStates` for fresh mocks.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { HeroState } from '../../src/citywar/HeroState';
import { ItemId } from '../../src/core/testing/ids';
import { Text } from '../../src/core/texts';
import { attributesOf, LEVEL } from '../player/attributes';
import { Context } from '../core/Context';
import './groupRequests';
import './warRequests';
import { callHome, changeGroup, arriveHome, needFreeGroup, groupOf, onGroupState, sendGroup } from './groups';
import { heroesOf, newHero } from '../heroes/heroes';
import { phantomCards } from '../heroes/phantoms';
import { Player } from '../core/Player';
import { bagOf } from '../player/rewards';
import { table } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { type Ask, answerOf, replyTo } from '../testing/answerOf';
import { worldOf } from '../testing/worldOf';

/** A level at which groups are open. */
const GROUPS_OPEN = 999;
const REVIVAL = ItemId.BREATH_OF_LIFE;
let player: Player;
let uids: string[];
let context: Context;
const push = vi.fn();

/**
 * Reads `context` at call time, so it follows the replacement made before each test and in the
 * restart test.
 */
const ask: Ask = (name, request) => replyTo(name, request, context);
/**
 * Takes indexes into `uids`, not uids. The text has six places, and those without a hero get -1:
 * `team(0, 1)` gives the first two uids and then four times -1.
 */
const team = (...members: number[]) => Array.from({ length: 6 }, (_, place) => uids[members[place]] ?? -1).join(',');
const save = (groupUid: number, name: string, heroStr: string) =>
  ask('ProtoGroups_GroupsAddGroupReq', { groupUid, name, heroStr }).playerGroups!;
const names = () => Object.values(ask('ProtoGroups_GroupsGetAllGroupsReq').playerGroups).map(({ name }) => name);

beforeEach(() => {
  player = newPlayer(7);
  // Gives the player each hero of the table that he lacks, so that there are enough heroes to fill
  // several groups.
  for (const id of [...table('HERO').keys()].map(Number))
    if (!Object.values(heroesOf(player)).some((hero) => hero.id === id)) newHero(player, heroesOf(player), id);
  // Taken once the heroes are complete. The list keeps its indexes even when a test deletes heroes
  // later.
  uids = Object.keys(heroesOf(player));
  attributesOf(player)[LEVEL] = GROUPS_OPEN;
  push.mockClear();
  // The listener must hold this same player object, because `changeGroup` compares players by
  // identity before it pushes.
  context = new Context(
    worldOf(() => [player], { now: 5000, everyone: [{ player, push }] }),
    player,
  );
});

it('forms groups, renames them and changes their heroes; a hero belongs to one group only', () => {
  expect(save(0, 'Van,guard', team(0, 1))).toMatchObject({
    uid: 1,
    name: 'Vanguard',
    heroStr: team(0, 1),
    createts: 5000,
  });
  save(0, 'Reserve', team(2));
  // In order: hero 1 is in group 1, hero 0 is too, group 9 does not exist, the name is empty once
  // cleaned, the hero is not the player's, and the team has no heroes.
  for (const [uid, name, heroStr] of [
    [0, 'Again', team(3, 1)],
    [2, '', team(0)],
    [9, 'Nobody', team(3)],
    [0, ':', team(3)],
    [0, 'Strangers', '1,-1,-1,-1,-1,-1'],
    [0, 'Empty', team()],
  ] as const) {
    expect(() => save(uid, name, heroStr), name).toThrow('refused');
  }
  // An empty name keeps the old one. Hero 1 may stay, since the group being edited is not counted
  // among the others, and hero 0 becomes free for group 2.
  expect(save(1, '', team(1, 3))).toMatchObject({ uid: 1, name: 'Vanguard', heroStr: team(1, 3) });
  save(2, 'Rear', team(0));
  expect(names()).toEqual(['Vanguard', 'Rear']);
});

it('allows as many groups as there are heroes to fill them, and always a first one', () => {
  const all = heroesOf(player);
  // Leaves four heroes, enough for the first group but not for a second.
  for (const uid of uids.slice(4)) delete all[uid];
  save(0, 'Small', team(0));
  expect(() => save(0, 'Second', team(1))).toThrow('refused');
  for (const id of [1, 2, 3, 4, 5, 6].map((place) => [...table('HERO').keys()].map(Number)[place]))
    newHero(player, all, id);
  save(0, 'Second', team(1));
  expect(() => save(0, 'Third', team(2))).toThrow('refused');
  // Editing skips the limit on the number of groups, so it works although a third group was just
  // refused.
  expect(save(2, 'Second', team(2)).heroStr).toBe(team(2));
});

it('dismisses all named groups or none', () => {
  save(0, 'A', team(0));
  save(0, 'B', team(1));
  // Group 5 does not exist. All uids are looked up before the first group is called home, so group
  // 1 survives.
  expect(() => ask('ProtoGroups_GroupsDismissGroupsReq', { uids: [1, 5] })).toThrow('refused');
  expect(ask('ProtoGroups_GroupsDismissGroupsReq', { uids: [1] })).toEqual({ uids: [1] });
  expect(names()).toEqual(['B']);
  // Uids come from a counter that dismissing does not lower: after groups 1 and 2 the next is 3,
  // although 1 is free.
  expect(save(0, 'C', team(0)).uid).toBe(3);
});

it('changes the look of a group with phantom cards of the player', () => {
  save(0, 'A', team(0));
  const [hero, , troop] = Object.values(phantomCards(player)).map((card) => card.uid);
  const show = (heroShowPhathomId: number, armyShowPhathomId: number) =>
    ask('ProtoGroups_GroupsUpdateShowPhantomBodyReq', { uid: 1, heroShowPhathomId, armyShowPhathomId }).playerGroups;
  expect(show(hero, troop)).toMatchObject({ showPhantomBodyInfo: `${hero},${troop}` });
  // Each card is valid, but in the wrong place: the first must not be a troop card and the second
  // must be one.
  expect(() => show(troop, hero)).toThrow('refused');
  expect(() => show(99, 0)).toThrow('refused');
});

it('returns the heroes of any player in a march', () => {
  // The text ends in -1 for the empty places and an extra 0. `membersOf` drops both, so two heroes
  // remain.
  const { heroInfos } = ask('ProtoGroups_GroupsGetHeroInfoReq', { playerUid: 7n, heroUidStr: `${team(0, 4)},0` });
  expect(heroInfos.map(({ heroUid }) => String(heroUid))).toEqual([uids[0], uids[4]]);
  expect(() => ask('ProtoGroups_GroupsGetHeroInfoReq', { playerUid: 8n, heroUidStr: '' })).toThrow('refused');
});

/** Registers two group states: a group can leave `CAMP` at once, but must march home from `RMAP`. */
function twoStates() {
  // `isBusy` is read through a closure, so a test can change it after registration. `walks` moves
  // nothing: the group stays in `RMAP` until the test calls `arriveHome`.
  const work = { left: vi.fn(), isBusy: true, walks: vi.fn() };
  onGroupState(HeroState.CAMP, { leave: work.left, isBusy: () => work.isBusy });
  onGroupState(HeroState.RMAP, { leave: work.left, isBusy: () => work.isBusy, startReturn: work.walks });
  return work;
}

it('keeps a group in its state, also after a restart, until it has nothing left to do there', () => {
  const work = twoStates();
  save(0, 'A', team(0, 1));
  const { server } = context;
  sendGroup(server, player, needFreeGroup(player, 1), { state: HeroState.CAMP, army: 40 });
  const away = { uid: 1, state: HeroState.CAMP, battleUid: 40 };
  // The group update is the last push because the war status stays "0,0,0" outside city wars, so
  // no hero status follows.
  expect(push).toHaveBeenLastCalledWith('ProtoGroups_GroupsUpdateGroupsReq', {
    playerGroups: { 1: expect.objectContaining(away) },
  });
  expect(() => save(1, 'B', team(2))).toThrow('refused');
  expect(() => needFreeGroup(player, 1)).toThrow('refused');

  // Copying the record through JSON stands for saving and loading: only what the record holds
  // survives.
  player = new Player(JSON.parse(JSON.stringify(player.record)), () => {});
  context = new Context(server, player);
  expect(ask('ProtoGroups_GroupsGetAllGroupsReq').playerGroups[1]).toMatchObject(away);
  // Asking for all groups calls idle ones home first, so the next request ends the stay and calls
  // `leave` once.
  work.isBusy = false;
  expect(ask('ProtoGroups_GroupsGetAllGroupsReq').playerGroups[1]).toMatchObject({ state: HeroState.NORMAL });
  expect([needFreeGroup(player, 1).name, work.left.mock.calls.length]).toEqual(['A', 1]);
});

it('calls `leave` of the state that a group leaves, which may refuse', () => {
  const { left } = twoStates();
  left.mockImplementation(({ second }) => {
    if (second === HeroCityWarState.COMBAT) throw new Error('refused: it fights');
  });
  save(0, 'A', team(0));
  save(0, 'B', team(1));
  for (const uid of [1, 2]) sendGroup(context.server, player, groupOf(player, uid), { state: HeroState.CAMP });
  // Changes only the detail of the state, without calling `leave`. Outside a city war `COMBAT`
  // does not count as a battle, so the dismissal gets as far as `leave`, which throws.
  changeGroup(context.server, player, groupOf(player, 2), { second: HeroCityWarState.COMBAT });
  expect(() => ask('ProtoGroups_GroupsDismissGroupsReq', { uids: [2] })).toThrow('it fights');
  ask('ProtoGroups_GroupsDismissGroupsReq', { uids: [1] });
  // One call failed and one succeeded. Group B remains because groups are deleted only after all
  // have been called home.
  expect([names(), left.mock.calls.length]).toEqual([['B'], 2]);
});

it('makes a group return home from the field map before it can be sent elsewhere', () => {
  const { walks } = twoStates();
  save(0, 'A', team(0));
  const group = groupOf(player, 1);
  sendGroup(context.server, player, group, { state: HeroState.RMAP });
  expect(() => sendGroup(context.server, player, group, { state: HeroState.CAMP })).toThrow('refused');
  callHome(context.server, player, group);
  expect([group.state, walks.mock.calls.length]).toEqual([HeroState.RMAP, 1]);
  arriveHome(context.server, player, group);
  expect(group.state).toBe(HeroState.NORMAL);
});

it('revives defeated groups at a rising price, as often as the VIP level allows', () => {
  save(0, 'A', team(0, 1, 2));
  save(0, 'B', team(3));
  // `place` holds city 4, the revivals so far and side 1. The army numbers are 71 and 72, by which
  // the war requests name the groups.
  const fall = (uid: number, revived: number) =>
    sendGroup(context.server, player, groupOf(player, uid), {
      state: HeroState.CITY_WAR,
      second: HeroCityWarState.DEAD,
      place: [4, revived, 1],
      army: 70 + uid,
    });
  // Gives undefined on success and a text id on refusal, so the checks below tell the two apart.
  const revive = (...groupUid: number[]) =>
    answerOf('ProtoCityWar_CityWarReviveHeroReq', { cityId: 4, groupUid }, context);
  fall(1, 0);
  fall(2, 0);
  // With this state the client shows the player that all his heroes in the city are defeated.
  expect(push).toHaveBeenLastCalledWith('ProtoHero_HeroUpdateStatusReq', {
    heroStatus: { [uids[3]]: `${HeroState.CITY_WAR},4,${HeroCityWarState.DEAD}` },
  });
  // One short of the 40 that reviving both groups costs.
  bagOf(player)[REVIVAL] = 39;
  expect([revive(71, 72), revive(71, 99), revive()]).not.toContain(undefined);
  bagOf(player)[REVIVAL] = 40;
  groupOf(player, 1).wounds = { [uids[0]]: 0 };
  expect([revive(71, 72), bagOf(player)[REVIVAL] ?? 0]).toEqual([undefined, 0]);
  // The revival count in `param` rose from 0 to 1, and the wound set above is gone.
  expect(ask('ProtoGroups_GroupsGetAllGroupsReq').playerGroups[1]).toMatchObject({
    state: HeroState.CITY_WAR,
    secstate: HeroCityWarState.NORMAL,
    param: '4,1,1',
    hpStr: '',
  });
  // Plenty of items, so that only the limit on revivals can cause the refusal.
  bagOf(player)[REVIVAL] = 1000;
  fall(1, 1);
  expect(revive(71)).toBe(Text.NO_REVIVALS_LEFT);
  expect(ask('ProtoCityWar_CityWarRetreatSingleGroupReq', { groupUid: 71 })).toEqual({
    cityId: 4,
    patchType: 1,
    groupUid: 71,
  });
  expect(needFreeGroup(player, 1).place).toEqual([]);
});
