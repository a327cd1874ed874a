/*
 * Plays through escorts by sending the same requests as a client and then moving the server's
 * clock by hand. `setUp` gives each test its own player and server, and time passes only when
 * `clock` is called, so a march changes state at moments the test picks from its `until`. The raid
 * tests edit marches directly: a new leader uid makes cart and raider enemies, and a power of 1
 * leaves the cart no chance.
 */
import { expect, it, vi } from 'vitest';
import { GOLD, SILVER } from '../player/attributes';
import { BattleType } from '../../src/core/BattleType';
import { SYSTEM_STAGE } from '../../src/events/escortRules';
import { ItemId } from '../../src/core/testing/ids';
import './escorts';
import './treasureMap';
import { cartsOn } from './carts';
import { tradeOf } from './escortTrade';
import { type March, placeAt } from './March';
import { MarchStatus } from '../../src/fieldmap/rules';
import { marchesOn } from './marches';
import { saveMarch } from './marchUpdates';
import { chase } from './marchWays';
import { newMarch } from './marchTeams';
import { groupsOf, newGroup } from '../troops/groups';
import { heroesOf } from '../heroes/heroes';
import { countInBag } from '../player/rewards';
import type { GameServer } from '../core/GameServer';
import { passSecond } from '../core/seconds';
import { fighter } from '../testing/fighter';

// At 1,800,000,000 seconds it is eight in the morning, when rewards are not doubled.
const setUp = () => {
  const game = fighter();
  const { player, server } = game;
  // Only the test's own player can be found by uid; the invented opponents with uid 5 yield null.
  Object.assign(server, { playerByUid: (uid: number) => (uid === player.uid ? player : null), pushTo: () => {} });
  // Jumps straight to a time and runs the tasks of one second there, without the seconds between.
  const clock = (time: number) => {
    Object.assign(server, { now: time });
    passSecond(server);
  };
  const info = () => game.ask('ProtoEscort_EscortGetBaseEscortInfoReq').reply.baseInfo;
  const send = (uids: string[]) => game.ask('ProtoEscort_EscortEscortMarchSetOffReq', { ownHeroIdsStr: `${uids},-1` });
  const carts = (): March[] => cartsOn(server);
  return { ...game, clock, info, send, carts, uids: Object.keys(heroesOf(player)) };
};

it('a cart brings its reward once, and its heroes cannot escort two carts at a time', () => {
  const { player, ask, clock, info, send, carts, uids } = setUp();
  expect(send([])).toMatchObject({ refused: true });
  send(uids.slice(0, 2));
  const [{ key, until, cart }] = carts();
  expect(key).toBe(`${uids.slice(0, 2)},-1,-1,-1,-1,-1`);
  // The second hero is already with the first cart. This is refused before an attempt is counted,
  // so `escortNum` is still 1 below.
  expect(send(uids.slice(1, 3))).toMatchObject({ refused: true });
  const claim = () => ask('ProtoEscort_EscortReceiveEscortAwardReq', { escortUid: BigInt(cart!.uid) });
  expect(claim()).toMatchObject({ refused: true });
  clock(until + 1);
  expect(carts()).toEqual([]);
  expect(info()).toMatchObject({ escortNum: 1, escortExp: 1 });
  const before = countInBag(player, SILVER);
  expect(claim().reply.rewardStr).toBe(`3:${SILVER}:3000,3:${ItemId.DRILL_NOTES}:4`);
  expect(countInBag(player, SILVER)).toBe(before + 3000);
  expect(claim()).toMatchObject({ refused: true });
});

it('the first search for a better cart is free, no search makes it worse, and the best cart costs gold', () => {
  const { player, ask, info } = setUp();
  const gold = countInBag(player, GOLD);
  // With 0.7 the search finds 1 + floor(5 × 0.49) = 3; with 0 it finds 1, and the higher quality 3
  // is kept.
  const luck = vi.spyOn(Math, 'random').mockReturnValue(0.7);
  const refresh = (refreshType: number) => ask('ProtoEscort_EscortRefreshEscortQualityReq', { refreshType });
  refresh(0);
  expect(info()).toMatchObject({ escortQuality: 3, refreshEscortNum: 1 });
  luck.mockReturnValue(0);
  refresh(0);
  expect(info().escortQuality).toBe(3);
  refresh(1);
  expect(info().escortQuality).toBe(5);
  expect(gold - countInBag(player, GOLD)).toBe(50 + 200);
  expect(refresh(1)).toMatchObject({ refused: true });
  // The spy sits on the global `Math.random`, so without this the next tests would still draw 0.
  luck.mockRestore();
});

it('a raider gets a reward, and the cart moves on', async () => {
  const { player, server, clock, send, carts, info, fight, uids } = setUp();
  send(uids.slice(0, 1));
  const [cart] = carts();
  // A cart can be attacked only by a march whose leader has another uid.
  Object.assign(cart, { leader: { ...cart.leader, uid: 5, name: 'Merchant' }, power: 1 });
  const group = Object.assign(newGroup(player, 0), { heroes: [...uids.slice(0, 3), -1, -1, -1].join(',') });
  groupsOf(player).all[group.uid] = group;
  // Each step reads `until` anew: first the pursuit ends, then the fight or a refused raider's way
  // home, then the winner's way home.
  const raid = (goes: boolean) => {
    const raider = newMarch(player, group, { x: 24, y: 96 }, server.now);
    saveMarch(server, raider);
    expect(chase(server, raider, cart, server.now)).toBe(true);
    clock(raider.until + 0.1);
    expect(raider.status).toBe(goes ? MarchStatus.FIGHTS : MarchStatus.RETURNS);
    clock(raider.until + 0.1);
    const { goods } = raider;
    clock(raider.until + 0.1);
    return goods;
  };
  const pushTo = vi.spyOn(server as GameServer, 'pushTo');
  expect(raid(true)).toBe(`3:${SILVER}:600,3:${ItemId.DRILL_NOTES}:1`);
  // The fight must arrive in a separate message. Otherwise clients would not let the cart move on after it.
  const alone = {
    marchRouteInfos: [expect.objectContaining({ heroUidStr: cart.key, marchingStatus: MarchStatus.FIGHTS })],
  };
  await vi.waitFor(
    () => expect(pushTo).toHaveBeenCalledWith(expect.anything(), expect.anything(), expect.objectContaining(alone)),
    { timeout: 60_000 },
  );
  const place = placeAt(cart, server.now);
  expect(placeAt(cart, server.now + 10)).not.toEqual(place);
  expect(cart).toMatchObject({ status: MarchStatus.MOVES, cart: { raids: 1, rate: 0.9 } });
  // Uses up the second of the cart's two raids, so the next raider turns back without a fight and
  // without using an attempt.
  raid(true);
  // A cart can be raided only twice.
  expect(raid(false)).toBe('');
  expect(info()).toMatchObject({ kidnapEscortNum: 2 });
  // The newest entry comes first, and the commas within the goods have become semicolons.
  expect(tradeOf(player).log[0]).toMatchObject({
    battleResult: 1,
    content: `Merchant,3:${SILVER}:600;3:${ItemId.DRILL_NOTES}:1`,
  });
  // The smugglers share the daily raids with carts: two raids and this battle use up all three, so
  // the next one is closed.
  expect(fight(BattleType.COMBAT_TYPE_ESCORT2, SYSTEM_STAGE)).toBeGreaterThan(0);
  expect(fight(BattleType.COMBAT_TYPE_ESCORT2, SYSTEM_STAGE)).toBe('closed');
  expect(Object.keys(marchesOn(server))).toEqual([cart.key]);
});

it("the log of a raided cart's owner contains what the cart has lost", () => {
  const { player, server, clock, send, carts, uids } = setUp();
  send(uids.slice(0, 1));
  const [cart] = carts();
  cart.power = 1;
  const raider = newMarch(
    player,
    { uid: 0, heroes: uids.slice(1, 4).join(','), figures: [0, 0] },
    { x: 24, y: 96 },
    server.now,
  );
  Object.assign(raider.leader, { uid: 5, name: 'Robber' });
  chase(server, saveMarch(server, raider), cart, server.now);
  clock(raider.until + 0.1);
  // The owner loses a tenth of 3000 silver, although a raider gains 600. The entry exists as soon
  // as the fight begins.
  expect(tradeOf(player).log[0].content).toBe(`Robber,3:${SILVER}:300`);
});
