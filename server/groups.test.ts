/*
 * Checks the requests about a player's hero groups, from forming and refilling them to dismissing
 * them and showing them as cards. Each test starts with a new player, and its requests share one
 * context, so later ones see what earlier ones stored. Teams are written as indexes into the
 * player's heroes, which `team` turns into the text of six places that the requests carry.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Reply, RequestName } from '../src/proto/Proto';
import { attributes, LEVEL } from './attributes';
import { Context } from './Context';
import './features/groups';
import { handlerOf } from './handlers';
import { heroes, newHero } from './heroes';
import { phantomCards } from './phantoms';
import { Player } from './Player';

const GROUPS_OPEN = 999;
let player: Player;
let uids: string[];
let context: Context;

const ask = <N extends RequestName>(name: N, request: object = {}) =>
  handlerOf(name)!(request as never, context) as Reply<N>;
/**
 * Places without a hero hold -1: `team(0, 1)` gives two uids and then four times -1.
 */
const team = (...members: number[]) => Array.from({ length: 6 }, (_, place) => uids[members[place]] ?? -1).join(',');
const save = (groupUid: number, name: string, heroStr: string) =>
  ask('ProtoGroups_GroupsAddGroupReq', { groupUid, name, heroStr }).playerGroups!;
const names = () => Object.values(ask('ProtoGroups_GroupsGetAllGroupsReq').playerGroups).map(({ name }) => name);

beforeEach(() => {
  player = new Player({ uid: 7, account: 'a', created: 0, slices: {} }, () => {});
  newHero(player, heroes(player), 1009);
  uids = Object.keys(heroes(player));
  attributes(player)[LEVEL] = GROUPS_OPEN;
  context = new Context({ now: 5000, playerByUid: (uid: number) => (uid === 7 ? player : null) } as never, player);
});

it('forms groups, renames them and fills them anew; a hero stands in one only', () => {
  // Group uid 0 asks for a new group. The comma is dropped from the name.
  expect(save(0, 'Van,guard', team(0, 1))).toMatchObject({
    uid: 1,
    name: 'Vanguard',
    heroStr: team(0, 1),
    createts: 5000,
  });
  save(0, 'Reserve', team(2));
  // Heroes 0 and 1 stand in group 1 and hero 2 in group 2, so the first two requests fail over a
  // hero who is taken. The others have one fault each, such as the unknown group 9.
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
  // An empty name keeps the old one. Hero 0 leaves the group here, which lets group 2 take him
  // next.
  expect(save(1, '', team(1, 3))).toMatchObject({ uid: 1, name: 'Vanguard', heroStr: team(1, 3) });
  save(2, 'Rear', team(0));
  expect(names()).toEqual(['Vanguard', 'Rear']);
});

it('dismisses groups, all that are named or none', () => {
  save(0, 'A', team(0));
  save(0, 'B', team(1));
  // One unknown uid refuses the whole request, and group 1 stays until the next one.
  expect(() => ask('ProtoGroups_GroupsDismissGroupsReq', { uids: [1, 5] })).toThrow('refused');
  expect(ask('ProtoGroups_GroupsDismissGroupsReq', { uids: [1] })).toEqual({ uids: [1] });
  expect(names()).toEqual(['B']);
  // The number of the dismissed group 1 is not given out again.
  expect(save(0, 'C', team(0)).uid).toBe(3);
});

it('shows a group as cards of the player, each in its own place', () => {
  save(0, 'A', team(0));
  const [hero, , troop] = Object.values(phantomCards(player)).map((card) => card.uid);
  const show = (heroShowPhathomId: number, armyShowPhathomId: number) =>
    ask('ProtoGroups_GroupsUpdateShowPhantomBodyReq', { uid: 1, heroShowPhathomId, armyShowPhathomId }).playerGroups;
  expect(show(hero, troop)).toMatchObject({ showPhantomBodyInfo: `${hero},${troop}` });
  expect(() => show(troop, hero)).toThrow('refused');
  expect(() => show(99, 0)).toThrow('refused');
});

it('tells who marches in a team of any player', () => {
  // Places with -1 or 0 are skipped, so two heroes remain.
  const { heroInfos } = ask('ProtoGroups_GroupsGetHeroInfoReq', { playerUid: 7n, heroUidStr: `${team(0, 4)},0` });
  expect(heroInfos.map(({ heroUid }) => String(heroUid))).toEqual([uids[0], uids[4]]);
  expect(() => ask('ProtoGroups_GroupsGetHeroInfoReq', { playerUid: 8n, heroUidStr: '' })).toThrow('refused');
});
