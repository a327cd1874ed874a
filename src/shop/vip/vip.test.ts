/*
 * Checks the VIP limits, daily counts, purchase replies and gift states against small tables set
 * up before each test. Replies are passed to the `VipLogic` receivers, which store them in the
 * static maps of `VipData`, and the tests then read the results through its getters. Panels that
 * the code opens are collected in `shown` and outgoing requests in `sent`, so both side effects
 * can be compared as plain arrays.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Proto } from '../../proto/Proto';
import { VipData } from './VipData';
import { VipLogic } from './VipLogic';
import '../../player/testing/player';
import { connection, sent } from '../../core/testing/sentRequests';

const BUY = Proto.API.ProtoCampaign_CampaignTogetherBuyPurchaseReq;
const { COMBAT_TYPE_JJC: ARENA, COMBAT_TYPE_TOWER: TOWER, COMBAT_TYPE_LEGION_BOSS: BOSS } = BattleType;
const shown: unknown[] = [];
const { inst } = VipData;

beforeEach(() => {
  // Empties both arrays in place, because the panel stub below keeps pushing to this same `shown`
  // array.
  sent.length = shown.length = 0;
  // One test hides payment through this hook. Left in place, it would turn the limits of later
  // tests into 0.
  delete hostPage.showPay;
  TemplateReader.useTables({
    Language: { key: ['id', 'name'], data: [[915021, 'Bought']] },
    Purchase: {
      key: ['id', 'freetime', 'time', 'vip_item', 'reset_time'],
      data: [
        [ARENA, 1, 5, 'buyArenaTimes', 5],
        [BOSS, 3, 1, 'buyLegionBoss', 0],
      ],
    },
    Vip: {
      key: ['id', 'buyArenaTimes', 'tenRecruitRate', 'buyGod', 'freeBag', 'describe'],
      data: [
        [0, 1, 100, 0, '3:1:1', ''],
        [1, 2, 95, 0, '3:1:2,3:2:1', '|a|b'],
        [2, 4, 90, 0, '3:1:3', ''],
      ],
    },
  });
  // At VIP level 1 the tables have one level below the player and one above him that he has not
  // reached.
  Object.assign(ManageBasis, {
    CharData: { vipLv: 1 },
    PanelManage: { getPanelUIParam: () => ({}), showPanel: (id: number, record: object) => shown.push(id, record) },
    GameSocket: connection,
  });
  Requests.clearData();
  // The maps are static, so counts and gifts would otherwise carry over from one test to the next.
  inst.clearData();
});

/** Receives a reply to the request with this number; 0 for a push. */
const receive = (sequence: number, type: number, buyCount: number, boo1 = 1) =>
  Requests._received(BUY, sequence, 1, () =>
    VipLogic.recvCampaignTogetherBuyPurchase({ type, buyCount, count: 0, boo1 }),
  );

// The arena gives 1 free use and 5 per purchase. One purchase and 2 uses leave 1 + 1 * 5 - 2 = 4;
// with both purchases that level 1 allows, 4 uses leave 1 + 2 * 5 - 4 = 7.
test.each([
  ['free ones', 0, 0, false, 1],
  ['and bought ones', 1, 2, false, 4],
  ['never less than none', 0, 3, false, 0],
  ['as if all were bought', 0, 4, true, 7],
])('uses left: %s', (_what, bought, used, all, left) => {
  VipLogic.recvGetBuyCount({ buyCount: { [ARENA]: bought }, challengeCount: { [ARENA]: used } });
  expect(VipData.getSurplusValue(ARENA, all)).toBe(left);
});

test('returns the allowance of the level and of higher ones, and none while payment is hidden', () => {
  expect([
    VipData.getVipAnyTimes('buyArenaTimes'),
    VipData.getVipAnyTimes('buyArenaTimes', true),
    VipData.getMaxBuyValue(ARENA),
  ]).toEqual([2, 4, 2]);
  // No level has `buyGod` above 0, so the last call returns its fallback, 1.
  expect([
    VipData.getNextVipLv('buyArenaTimes', 2),
    VipData.getNextVipLv('buyArenaTimes', 4),
    VipData.getVipOpenFuncLv('buyGod'),
  ]).toEqual([2, -1, 1]);
  hostPage.showPay = () => false;
  expect([
    VipData.getVipAnyTimes('buyArenaTimes'),
    VipData.getVipAnyTimes('tenRecruitRate'),
    VipData.getMaxBuyValue(ARENA),
  ]).toEqual([0, 95, 0]);
});

test('each purchase calls its own handler once; pushed counts call none', () => {
  const listener = vi.fn();
  VipLogic.sendCampaignTogetherBuyPurchase(ARENA, Callback.of(null, listener, ['arena']));
  VipLogic.sendCampaignTogetherBuyPurchase(TOWER, Callback.of(null, listener, ['tower']));
  expect(shown).toEqual([]);
  // The replies arrive in the opposite order to the requests, so a handler must be matched by
  // request number.
  receive(2, TOWER, 1);
  receive(0, ARENA, 0, 0);
  expect(listener.mock.calls.map(([who]) => who)).toEqual(['tower']);
  expect(shown).toEqual([PanelManageIdx.COMMON_PROMPT_TEXT, { des: 'Bought' }]);
  receive(1, ARENA, 1);
  receive(0, ARENA, 1, 0);
  expect([listener.mock.calls.map(([who]) => who), VipData.getBuyCount(ARENA)]).toEqual([['tower', 'arena'], 1]);
});

test('a new day resets the daily counts and requests them; a new login starts empty', () => {
  VipLogic.receiveLogin();
  inst.receiveLogin();
  VipLogic.recvGetBuyCount({ buyCount: { [ARENA]: 2, [BOSS]: 2 }, challengeCount: {} });
  GameEventManager.event(GameEventType.EVERY_DAY_RESET);
  // The arena has a `reset_time` and drops to 0, while the boss has 0 there and keeps its 2
  // purchases.
  expect([VipData.getBuyCount(ARENA), VipData.getBuyCount(BOSS), sent]).toEqual([
    0,
    2,
    [[Proto.API.ProtoCampaign_CampaignGetBuyCountReq, null]],
  ]);
  VipLogic.clearData();
  inst.clearData();
  expect(VipData.getBuyCount(BOSS)).toBe(0);
});

test('gifts of reached levels show a red dot until they are claimed', () => {
  VipLogic.recvGetInfo({
    receivStatuList: [0, 1, 2, 9].map((vipLv) => ({ vipLv, vipFreeGift: vipLv ? 0 : 1, vipBuyGift: 0 })),
  });
  // Level 0 is already claimed, level 2 is not reached, and level 9 has no table row, so `init`
  // skips it. Only level 1 can light the dot.
  expect([inst.isShowRedDot(), inst.getVipRedPoint(1), inst.getVipRedPoint(0, 1), VipData.m_mapData.has(9)]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  // A refused claim leaves the gift claimable, shows no rewards and requests the gift states
  // again.
  VipLogic.recvGetFreeInfo({ vipLv: 1, ret: 0 });
  expect([inst.isShowRedDot(), shown, sent]).toEqual([true, [], [[Proto.API.ProtoPlayer_PlayerVipGiftInfoReq, null]]]);
  VipLogic.recvGetFreeInfo({ vipLv: 1, ret: 1 });
  expect([inst.isShowRedDot(), shown]).toEqual([
    false,
    [PanelManageIdx.COMMON_OBTAIN_DIALOG, expect.objectContaining({ item: ['3:1:2', '3:2:1'] })],
  ]);
  expect([inst.isTimesInfo(1), inst.isNewTimesInfo(1)]).toEqual([['', 'a', 'b'], null]);
});
