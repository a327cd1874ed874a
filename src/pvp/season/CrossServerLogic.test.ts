/*
 * Checks the season's truce times, server names and flags, and when a season result is marked to
 * be shown. The tests share one `season` and one `player`; `beforeEach` restores the settings, the
 * season's data and the server id, while each truce test sets `player.time` itself. Login data is
 * not restored there, so the order of the name tests matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { GameConfig } from '../../core/GameConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { DAY, HOUR } from '../../core/day';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import { partOf } from '../../core/testing/partOf';
import '../../player/testing/player';

const season = new CrossServerLogic();
const player = { time: 0, m_nServerID: 12 };

beforeEach(() => {
  player.m_nServerID = 12;
  GameConfig.serverZone = 0;
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [1022016, '0,1,1,0'],
        [501003, '6'],
      ],
    },
  });
  Object.assign(ManageBasis, { CharData: player });
  // The season starts on day 100 at 10:00. With the truce hour at 6, its first day counts from
  // 6:00 that day. Server 13 lacks the flag field, so its whole entry counts as incomplete.
  Object.assign(season, {
    scopeType: 1,
    fourwartime: 100 * DAY + 10 * HOUR,
    mapServerInfo: { 12: '5|x|1:2:#ffffff', 13: '5|x' },
  });
});

// Columns: end hour, days since day 100, hour, whether there is a truce, and the day on which it
// ends. Day 3 at 5:00 still belongs to index 2 of "0,1,1,0", because the next day begins only at
// 6:00.
test.each([
  ['on the day of the start', 6, 0, 12, false, 0],
  ['before the hour of the next day', 6, 1, 5, false, 0],
  ['on the first day of the truce', 6, 1, 12, true, 103],
  ['in the last hour of the truce', 6, 3, 5, true, 103],
  ['after the truce', 6, 3, 12, false, 0],
  ['before the end hour in the settings', 9, 3, 8, true, 103],
  ['from midnight, if the truce ends at midnight', 0, 1, 0, true, 103],
  ['after the midnight at which it ends', 0, 3, 0, false, 0],
])('truce between cities %s', (_when, endHour, day, hour, isTruce, until) => {
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [1022016, '0,1,1,0'],
        [501003, String(endHour)],
      ],
    },
  });
  player.time = (100 + day) * DAY + hour * HOUR;
  expect(season.IsCrossTruce()).toBe(isTruce);
  // `until &&` keeps the expected value at 0 without a truce; otherwise the end hour would be
  // added to it.
  expect(season.getCrossTruceTime()).toBe(until && until * DAY + endHour * HOUR);
});

test('a truce on the last listed day ends after that day', () => {
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [1022016, '0,1,1'],
        [501003, '6'],
      ],
    },
  });
  player.time = 101 * DAY + 12 * HOUR;
  // No later day without a truce exists, so the length of the list sets the end: day 100 at 6:00
  // plus 3 days.
  expect(season.getCrossTruceTime()).toBe(103 * DAY + 6 * HOUR);
});

test('there is a season only with scope and start time; incomplete server entries are ignored', () => {
  expect([season.getSeason(), season.getServiceFlatInfo(12), season.getServiceFlatInfo(13)]).toEqual([
    5,
    '1:2:#ffffff',
    '',
  ]);
  season.fourwartime = 0;
  expect(season.isCrossService()).toBe(false);
  expect(season.IsCrossTruce()).toBe(false);
});

test("server names come from the login list; the player's own is the one selected there", () => {
  // Expects '' because no login data is set yet.
  expect(season.getServiceName()).toBe('');
  ManageBasis.classes.LoginLogic = partOf({
    selectServer: { id: 3, name: 'Rivers' },
    serverList: [
      { id: 3, name: 'Rivers', actualId: '12' },
      { id: 12, name: 'Hills', actualId: 13 },
    ],
  });
  // Id 12 finds Rivers through `actualId`, although Hills has 12 as its list id. Id 3 is only a
  // list id, so it gives ''.
  expect([
    season.getServiceName(0, true),
    season.getServiceName(12),
    season.getServiceName(13, true),
    season.getServiceName(3),
  ]).toEqual(['[s12]Rivers', 'Rivers', '[s13]Hills', '']);
});

test('with equal server ids, the own server has its name from the login, rivals theirs from the season', () => {
  // Without `actualId` no listed server matches. Server 1 is the player's own and takes the
  // selected name, Hills; server 2 falls back to the season's data.
  const worlds = [1, 2].map((id) => ({ id, serverId: id, name: ['Rivers', 'Hills'][id - 1] }));
  ManageBasis.classes.LoginLogic = partOf({ selectServer: worlds[1], serverList: worlds });
  player.m_nServerID = 1;
  season.mapServerInfo = { 1: '0|Riverlands|1:2', 2: '0|Highmoor|1:3' };
  expect([1, 2].map((server) => season.getServiceName(server))).toEqual(['Hills', 'Highmoor']);
  expect(['Riverlands', 'Highmoor', 'Plots'].map((name) => season.asPlayersKnow(name))).toEqual([
    'Hills',
    'Highmoor',
    'Plots',
  ]);
});

test('a new season result is shown later, unless its window is open', () => {
  let shown = false;
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  Object.assign(ManageBasis, { PanelManage: { IsPanelShow: () => shown } });
  const result = () =>
    CrossSettlementLogic.recvCrossServerResult(partOf({ fourRank: [{ rank: 2 }, { rank: 1 }], gloryList: [] }));
  const { inst } = CrossSettlementLogic;
  result();
  expect([inst.isShowSettlement(), inst.Data?.fourRank.map(({ rank }) => rank)]).toEqual([true, [1, 2]]);
  shown = true;
  // Cleared so that a true value left by the first result cannot affect the second check.
  inst.crossShowState = false;
  result();
  expect(inst.isShowSettlement()).toBe(false);
});
