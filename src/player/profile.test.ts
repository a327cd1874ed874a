/*
 * Feeds server replies to the logic classes of the player and checks what they then store,
 * calculate or request. The classes keep their state between calls, so it is emptied before each
 * test, and small tables are loaded whose row ids the tests use directly. Where a request may
 * follow, a spy on `Requests.send` catches it. Tests that depend on time set `CharData.time`
 * themselves.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import { CharData } from './CharData';
import { HBuffLogic } from './HBuffLogic';
import { MilitaryLogic } from './MilitaryLogic';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { PlayerLogic } from './PlayerLogic';
import { PropertySLogic } from './PropertySLogic';
import { ReputationLogic } from './ReputationLogic';
import { BagData } from '../items/BagData';
import { partOf } from '../core/testing/partOf';

Object.assign(ManageBasis.classes, { BagData });

const COIN = 20090;

beforeEach(() => {
  // Has to come before the spy on `IsOpen` below, which it would otherwise undo. It also removes
  // the clock and texts that an earlier test has mocked.
  vi.restoreAllMocks();
  TemplateReader.useTables({
    HBuff: {
      key: ['id', 'gp'],
      data: [
        [1, 21],
        [2, 23],
        [3, 35],
        [4, 0],
        [5, 0],
      ],
    },
    Reputation: {
      key: ['id', 'lv', 'exp', 'cost'],
      data: [
        [30, 2, 0, ''],
        [31, 3, 0, ''],
        [32, 3, 100, ''],
        [33, 3, 150, ''],
        [34, 3, 200, `3:${COIN}:5`],
      ],
    },
    Military: {
      key: ['id', 'upCost', 'add_range'],
      data: [
        [100, `3:${COIN}:2`, 'atk_200_10'],
        [101, `3:${COIN}:2`, 'atk_200_10'],
        [200, '', ''],
      ],
    },
    Item: { key: ['id', 'type', 'data'], data: [[COIN, 2, '10']] },
    HeadFrame: {
      key: ['id', 'operator', 'operIgnore'],
      data: [
        [1, 'all', ''],
        [2, 'all', '7,1'],
        [3, '-1', ''],
        [4, '1,2', ''],
        [5, '2', ''],
      ],
    },
  });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  ManageBasis.CharData = CharData;
  ManageBasis.SdkProcess = partOf({ UserUploadData: () => {} });
  SysGameConfig.Platform = 1;
  CharData.m_aryBaseAttr = {};
  ReputationLogic.clearData();
  MilitaryLogic.clearData();
  HBuffLogic.clearData();
  PlayerHeadFrameLogic.inst.clearData();
});

it('a new item buff replaces buffs of its group with a lower or equal grade', () => {
  HBuffLogic.getNewData({ 1: 500n, 4: 500n, 5: 500n });
  // Buff 2 (`gp` 23) and buff 1 (`gp` 21) are both in group 2, so grade 3 removes grade 1. Buffs 4
  // and 5 have `gp` 0 and thus no group, so they remain side by side. Afterwards buff 1 is
  // outranked, buff 2 may be renewed at its own grade, and id 99, which has no row, is not
  // blocked.
  HBuffLogic.getNewData({ 2: 900n });
  expect(HBuffLogic.m_pData).toEqual({ 2: 900, 4: 500, 5: 500 });
  expect([1, 2, 3, 4, 99].map((id) => HBuffLogic.canUseBuffItem(id))).toEqual([false, true, true, true, true]);
  // The field is unsigned: -1 for an endless buff arrives as the largest number.
  HBuffLogic.getNewData({ 3: BigInt.asUintN(64, -1n), 4: 0n });
  // An end time of 0 removes buff 4. Buffs that the message doesn't mention keep their times.
  expect(HBuffLogic.m_pData).toEqual({ 2: 900, 3: -1, 5: 500 });
});

// The `exp` of a row counts from the stage before it, not from zero. Stage 33 therefore begins at
// 100 + 150 = 250 and stage 34 at 250 + 200 = 450.
it.each([
  [0, 31],
  [99, 31],
  [100, 32],
  [250, 33],
  [449, 33],
  [450, 34],
])('%i experience reaches reputation stage %i', (exp, stage) => {
  expect(ReputationLogic.getTemplateID(3, exp)).toBe(stage);
});

it('shows the red dot of reputation only while the next stage can be paid', () => {
  // 250 experience is stage 33, and the cost of 5 coins is in the row of stage 34. The coins are
  // still there at 450, but no stage follows 34, so the dot goes out.
  ReputationLogic.recvGetInfo({ nowLv: 3, nowExp: 250 });
  expect(ReputationLogic.isShowRedDot()).toBe(false);
  CharData.m_aryBaseAttr[COIN] = 5;
  expect(ReputationLogic.isShowRedDot()).toBe(true);
  ReputationLogic.recvGetInfo({ nowLv: 3, nowExp: 450 });
  expect(ReputationLogic.isShowRedDot()).toBe(false);
});

it('claims the reward of the lowest rank first, and a promotion adds the reward of the new rank', () => {
  const sent = vi.spyOn(Requests, 'send').mockReturnValue(true);
  MilitaryLogic.recvGetInfo({ nowId: 101, nowExp: 10n, reward: '0,0' });
  MilitaryLogic.sendGetReward();
  expect(sent).not.toHaveBeenCalled();
  MilitaryLogic.recvUpgradePrestige({ nowId: 200, nowExp: 0n, crit: 0 });
  MilitaryLogic.sendGetReward();
  expect(sent).toHaveBeenCalledWith(Proto.API.ProtoPlayer_PlayerMilitaryDayRewardReq, { id: 200 }, { once: true });
});

// Ten experience gives half of `atk_200_10`: 100 of the 200 and 5 of the 10. The result is 0
// without experience, for row 200 with its empty `add_range`, and for an attribute that the row
// lacks.
it('experience within a star raises the attributes', () => {
  const add = (exp: number, kind: number, row = 101, key = 'atk') => MilitaryLogic.inst.getAddAttr(key, row, exp, kind);
  expect([add(10, 1), add(10, 2), add(0, 1), add(10, 1, 200), add(10, 1, 101, 'def')]).toEqual([100, 5, 0, 0, 0]);
});

it('lists the head frames of the platform, and requests them again only when one has expired', () => {
  const frames = PlayerHeadFrameLogic.inst;
  // The platform is 1. Frame 2 is for all platforms but excludes 7 and 1, frame 3 has only -1, and
  // frame 5 is for platform 2 only.
  expect(frames.m_aryHeadFrame.map((frame) => frame.nID)).toEqual([1, 4]);
  PlayerHeadFrameLogic.recvGetInfo({
    titleId: 1,
    playerTitle: [
      { titleId: 1, state: 2, endTime: 0n },
      { titleId: 5, state: 2, endTime: 0n },
    ],
  });
  expect([frames.m_nCurID, frames.getHeadFrame(1)?.nState, frames.isShowRedDot()]).toEqual([1, 2, false]);
  const sent = vi.spyOn(Requests, 'send').mockReturnValue(true);
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(1000);
  // The end time 0 doesn't count as expired, although the clock is at 1000. The 900 of frame 4
  // below does.
  frames['updateTime']();
  expect(sent).not.toHaveBeenCalled();
  PlayerHeadFrameLogic.recvActivation({ playerTitle: { titleId: 4, state: 2, endTime: 900n } });
  frames['updateTime']();
  expect(sent).toHaveBeenCalledOnce();
});

it('uses the costs that the server has sent, otherwise those of the table', () => {
  const none = { techAttr: [], factionAttr: [], buildAttr: [], createBuildAttr: [], fourWarAttr: [] };
  PropertySLogic.recvGetInfo({
    propertySInfo: {
      ...none,
      totalAttr: { smoney: 5 },
      buildAttr: [{ manorId: 3, buildAttr: { conbt: 60n, conbfood: 70n } }],
    },
  });
  // Detached from its class, so the calls below pass it no `this`.
  const cost = PropertySLogic.getBuildAttr;
  expect([
    cost(3),
    cost(3, 10003),
    cost(3, 10002, 9),
    cost(4, 0, 3600),
    PropertySLogic.inst.getTotalAttr('smoney'),
    PropertySLogic.inst.getTotalAttr('x'),
  ]).toEqual([60, 70, 9, 3600, 5, 0]);
  // An update replaces the earlier data instead of adding to it: without an entry for manor 3 the
  // cost falls back to the third argument, and the missing total becomes 0.
  PropertySLogic.recvUpdateInfo({ propertySInfo: { ...none, totalAttr: {} } });
  expect([cost(3, 0, 1), PropertySLogic.inst.getTotalAttr('smoney')]).toEqual([1, 0]);
});

it.each([
  [80, 80, []],
  [81, 80, [1]],
])('a price of %i with %i gold: says how much is missing', (price, gold, missing) => {
  const shownAmounts: unknown[] = [];
  CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_GOLD] = gold;
  // Collects the values meant for the message text. `push` returns a number, which `String` turns
  // into the text that the caller expects.
  vi.spyOn(TemplateReader, 'getLanguageById2').mockImplementation((_text, ...values) =>
    String(shownAmounts.push(...values)),
  );
  ManageBasis.PanelManage = { getPanelUIParam: () => ({}), showPanel: () => true } as never;
  expect([CharData.isShortOfGold(price), shownAmounts]).toEqual([missing.length > 0, missing]);
});

it('stamina grows again from the moment at which it was no longer full', () => {
  const { PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH: stamina, PLAYER_ATTR_LAST_REFRESH_TILI_TIME: since } = SysGameConfig;
  TemplateReader.useTables({ Vip: { key: ['id', 'mxPt'], data: [[0, 100]] } });
  vi.spyOn(TemplateReader, 'getGameConfig').mockReturnValue('300');
  const clock = vi.spyOn(CharData, 'time', 'get');
  const after = (time: number) => {
    clock.mockReturnValue(time);
    CharData.timeUpdateTili();
    return CharData.m_aryBaseAttr[stamina];
  };
  // The maximum is 100 and a point takes 300 seconds. If the start stayed at 1 while stamina is
  // full, the 9000 seconds up to 9001 would add 30 points at once to the 20.
  Object.assign(CharData.m_aryBaseAttr, { [stamina]: 100, [since]: 1 });
  expect(after(9000)).toBe(100);
  CharData.m_aryBaseAttr[stamina] = 20;
  // One point is due at 9301. The next 3600 seconds add 12, which makes 33, and the rest of the
  // ten hours would exceed 100, so stamina stops there.
  expect([after(9001), after(9301)]).toEqual([20, 21]);
  // Stamina after the page was inactive for an hour, then for ten hours.
  expect([after(9301 + 3600), after(9301 + 36_000)]).toEqual([33, 100]);
  // An attribute push may be handled late, after a long battle.
  PlayerLogic.dealSyncLocalAttr({ attrs: { [stamina]: 20n, [since]: BigInt(9301 + 36_000 - 600) } });
  // The pushed start lies 600 seconds before the clock, so two points are added to the pushed 20.
  expect(CharData.m_aryBaseAttr[stamina]).toBe(22);
});
