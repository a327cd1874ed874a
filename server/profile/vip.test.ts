/*
 * Tests buying extra attempts and stamina with gold, and claiming VIP gifts. Every test starts
 * with 1000 gold and VIP level 1 at the same hour, so the expected balances can be read as sums of
 * prices.
 */
import { beforeEach, expect, it } from 'vitest';
import { DAY, HOUR } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { ItemId } from '../../src/core/testing/ids';
import '../contests/pantheon';
import '../modes/eternalTower';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import './vipRequests';
import { testPlayer } from '../testing/testPlayer';
import { bagOf } from '../player/rewards';

const ARENA = BattleType.COMBAT_TYPE_JJC;
const STAMINA = 10011;
/**
 * Daily counts turn over at this hour: the first test still sees them one second before it
 * returns, and finds 0 when it does.
 */
const MORNING = 10 * DAY + 5 * HOUR;
let { player, server, ask } = testPlayer();

/**
 * Uses the `ask` variable at call time, so it reaches the player created by the latest
 * `beforeEach`.
 */
const buy = (id: number, num = 1) => ask('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { id, num });

beforeEach(() => {
  ({ player, server, ask } = testPlayer({ now: MORNING }));
  Object.assign(attributesOf(player), { [GOLD]: 1000, [VIP_LEVEL]: 1 });
});

it('sells as many attempts a day as the VIP level allows, at rising prices', () => {
  expect(buy(ARENA)).toMatchObject({ type: ARENA, buyCount: 1, boo1: 1 });
  expect(buy(ARENA, 2).buyCount).toBe(3);
  // The first two attempts cost 20 each and the third 50, which leaves 910.
  expect(attributesOf(player)[GOLD]).toBe(1000 - 20 - 20 - 50);
  // A fourth attempt, a count of zero and the largest unsigned 32-bit number are all refused.
  for (const num of [1, 0, 4_294_967_295]) expect(() => buy(ARENA, num)).toThrow('refused');
  server.now += 86_399;
  expect(ask('ProtoCampaign_CampaignGetBuyCountReq').buyCount).toMatchObject({ [ARENA]: 3 });
  server.now++;
  expect(ask('ProtoCampaign_CampaignGetBuyCountReq').buyCount[ARENA]).toBe(0);
  buy(ARENA, 3);
});

it('takes nothing from a player who cannot pay, and gives bought stamina as packs', () => {
  attributesOf(player)[GOLD] = 30;
  // Two attempts would cost 40. The refusal must leave all 30 gold, from which the stamina then
  // takes 20.
  expect(() => buy(ARENA, 2)).toThrow('refused');
  buy(STAMINA);
  expect([attributesOf(player)[GOLD], bagOf(player)]).toEqual([10, { [ItemId.STAMINA_PACK]: 1 }]);
});

it.each([BattleType.COMBAT_TYPE_TOWER, BattleType.COMBAT_TYPE_PANTHEON])(
  'sells no attempt that lapses before it can be used: %i',
  (id) => {
    attributesOf(player)[VIP_LEVEL] = 10;
    buy(id);
    // On Sunday evening the week's contests are over, so no more attempts are sold.
    server.now += 17 * HOUR;
    expect(() => buy(id)).toThrow('refused');
    // Only the first purchase was charged.
    expect(attributesOf(player)[GOLD]).toBe(1000 - 20);
  },
);

it('gives the gift of each reached level once', () => {
  // Lists levels 0 to 2 as pairs of free and paid gift, where 1 means taken.
  const open = () =>
    ask('ProtoPlayer_PlayerVipGiftInfoReq')
      .receivStatuList.slice(0, 3)
      .map(({ vipFreeGift, vipBuyGift }) => [vipFreeGift, vipBuyGift]);
  expect(open()).toEqual([
    [0, 0],
    [0, 0],
    [0, 0],
  ]);
  expect(ask('ProtoPlayer_PlayerVipFreeGiftReq', { vipLv: 1 })).toEqual({ vipLv: 1, ret: 1 });
  expect(ask('ProtoPlayer_PlayerVipCheapGiftReq', { vipLv: 0 })).toEqual({ vipLv: 0, ret: 1 });
  expect(open()).toEqual([
    [0, 1],
    [1, 0],
    [0, 0],
  ]);
  // Both gifts together change the balance from 1000 to 960.
  expect(attributesOf(player)[GOLD]).toBe(1000 + 50 - 90);
  // Level 1 is already claimed, and the other two lie above the player's level.
  for (const vipLv of [1, 2, 99]) expect(() => ask('ProtoPlayer_PlayerVipFreeGiftReq', { vipLv })).toThrow('refused');
});
