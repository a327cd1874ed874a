/*
 * Checks how timed offers run out: the arithmetic of `periodAt`, the gift groups in
 * `TriggerGiftLogic` and the shops in `TriggerShopLogic`. Both logics are singletons that keep
 * their data between tests, so they are emptied before each one, and small tables stand in for the
 * game's. Server time comes from `now`, which a test can move by hand.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { ItemId } from '../../core/testing/ids';
import { CharData } from '../../player/CharData';
import { periodAt } from './giftPeriod';
import { TriggerGiftLogic } from './TriggerGiftLogic';
import { TriggerShopLogic } from '../TriggerShopLogic';

let now = 0;

beforeAll(() => {
  const packs = [2, 5, 6].map((id) => [id, `3:${ItemId.GOLD}:5`, 2]);
  TemplateReader.useTables({
    PayGift: { key: ['id', 'rewards', 'showtime'], data: packs },
    GiftPlanItem: { key: ['id', 'tabname', 'expireTime'], data: [[2, 'Load', 14_400]] },
    ShopEx: { key: ['id', 'group'], data: [101, 102, 103, 104].map((id) => [id, 1]) },
    ShopTypeEx: { key: ['id', 'name', 'time'], data: [[1, 'Armourer', 7200]] },
  });
});

beforeEach(() => {
  now = 1000;
  // The function reads `now` at each call, so changing the variable later moves the clock without
  // a new mock.
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => now);
  TriggerGiftLogic.inst.clearData();
  TriggerShopLogic.inst.clearData();
});

/**
 * A pack's uid is ten times the uid of its group plus the pack's id: pack 5 of group 2 gets 25.
 */
const group = (uid: number, ...packs: number[]) => ({
  id: uid,
  uid,
  startTime: 1000,
  times: 1,
  isFirst: false,
  infos: packs.map((id) => ({ id, uid: uid * 10 + id, state: 0, extraItem: '', planid: 2 })),
});

// At 5000 period 1 has ended (3600) and period 2 ends at 7200, which leaves 2200. At 11,000 the
// last period ended 200 seconds ago, and the negative rest becomes 0.
it.each([
  [5000, 2, 2200],
  [10_799, 3, 1],
  [11_000, 3, 0],
])('three periods of an hour: after %i seconds period %i has %i seconds left', (at, times, left) => {
  expect(periodAt(0, 1, 3600, 3, at)).toEqual({ times, left });
});

it('lists an offer once, and removes it after its last pack or its time', () => {
  const { inst } = TriggerGiftLogic;
  const listener = vi.fn();
  GameEventManager.on(GameEventType.TRIGGER_GIFT_UPDATE, listener, listener);
  // `PayGift` has no row 999, so group 3 must not appear.
  TriggerGiftLogic.recvGetInfo({ infos: [group(2, 5, 6), group(1, 2), group(3, 999)] });
  TriggerGiftLogic.recvAddInfo({ info: group(2, 5, 6) });
  expect(inst.m_aryItem.map(({ uid }) => uid)).toEqual([1, 2]);
  TriggerGiftLogic.inst.deleteData(25, '');
  expect(inst.m_aryItem).toHaveLength(2);
  TriggerGiftLogic.inst.deleteData(26, '');
  expect(inst.m_aryItem.map(({ uid }) => uid)).toEqual([1]);
  // The clock now stands at 1000 + 28,800 = 29,800, the very end of two spans of 14,400 seconds.
  now += 2 * 14_400;
  inst.updateList();
  expect([inst.m_aryItem.length, inst.getLeftTimesShortest(), listener.mock.calls.length]).toEqual([0, Infinity, 4]);
});

it('closes a shop after its last purchase, but ignores a shop without goods', () => {
  const send = vi.spyOn(Requests, 'send').mockReturnValue(true);
  const shop = (goods: bigint, shopData = {}) => ({ group: goods, addTime: 1_000_000n, shopData });
  TriggerShopLogic.recvGetShopInfo({ shopMap: { 7: shop(1n, { 101: 1, 102: 1, 103: 1 }), 8: shop(99n) } });
  expect([...TriggerShopLogic.inst.m_MapShop.keys(), send.mock.calls.length]).toEqual([7, 0]);
  // `addTime` is in milliseconds: 1,000,000 is second 1000, which is `now`, so all 7200 seconds
  // remain.
  expect(TriggerShopLogic.inst.getLeftTimesShortest()).toBe(7200);
  TriggerShopLogic.inst.m_MapShop.get(7)!.shopData.set(104, 1);
  expect(TriggerShopLogic.inst.checkShopIsAllBuyBySid(7)).toBe(true);
  expect([TriggerShopLogic.inst.getIsOpenTimesShop(), send.mock.calls.length]).toEqual([true, 1]);
});
