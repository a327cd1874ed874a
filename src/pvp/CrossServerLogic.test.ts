/*
 * Tests the truces and server names of `CrossServerLogic` and the moment at which
 * `CrossSettlementLogic` has a result to show. The tests share one `season` and one `player`,
 * whose server id and season fields `beforeEach` sets again. In this setting the season starts on
 * day 100 at 10:00, and its second and third days have a truce. The truce tests set the time
 * themselves, and the naming tests put a login in place.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { DAY, HOUR } from '../core/day';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import '../player/testing/player';

const season = new CrossServerLogic();
const player = { time: 0, m_nServerID: 12 };

beforeEach(() => {
  player.m_nServerID = 12;
  // The expected times treat multiples of `DAY` as midnight, which needs a fixed zone.
  GameConfig.serverZone = 0;
  // The first setting has one entry per season day, counted from 0, so days 1 and 2 rest. The
  // second is the hour at which a season day begins.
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
  // Server 12 has season, name and flag. Server 13 lacks the flag, and such an entry is ignored as
  // a whole.
  Object.assign(season, {
    scopeType: 1,
    fourwartime: 100 * DAY + 10 * HOUR,
    mapServerInfo: { 12: '5|x|1:2:#ffffff', 13: '5|x' },
  });
});

// The columns are the hour at which a season day begins, the days since day 100, the hour, whether
// there is a truce, and the day on which it ends. With hour 6, day 101 at 5:00 still belongs to
// season day 0. At 12:00 it is season day 1, which rests; the next entry without a truce is 3, so
// the end is day 103 at 6:00.
test.each([
  ['on the day of the start', 6, 0, 12, false, 0],
  ['before the hour of the next day', 6, 1, 5, false, 0],
  ['on the first day of rest', 6, 1, 12, true, 103],
  ['in the last hour of rest', 6, 3, 5, true, 103],
  ['after it', 6, 3, 12, false, 0],
  ['until the hour that the settings name', 9, 3, 8, true, 103],
  ['from midnight', 0, 1, 0, true, 103],
  ['not past midnight', 0, 3, 0, false, 0],
])('cities rest %s', (_when, turn, day, hour, rests, until) => {
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [1022016, '0,1,1,0'],
        [501003, String(turn)],
      ],
    },
  });
  player.time = (100 + day) * DAY + hour * HOUR;
  expect(season.IsCrossTruce()).toBe(rests);
  // `until &&` keeps the 0 of the rows without a truce, which would otherwise become the turning
  // hour of day 0.
  expect(season.getCrossTruceTime()).toBe(until && until * DAY + turn * HOUR);
});

test('a truce up to the end of the list ends behind it', () => {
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
  // No entry without a truce follows, so the length of the list is used: day 100 + 3 at 6:00.
  expect(season.getCrossTruceTime()).toBe(103 * DAY + 6 * HOUR);
});

test('a season needs its scope and its start; half an entry of a server is none', () => {
  expect([season.getSeason(), season.getServiceFlatInfo(12), season.getServiceFlatInfo(13)]).toEqual([
    5,
    '1:2:#ffffff',
    '',
  ]);
  // `scopeType` is still 1, so this shows that a season without a start does not count.
  season.fourwartime = 0;
  expect(season.isCrossService()).toBe(false);
  expect(season.IsCrossTruce()).toBe(false);
});

test('a server is named by what players know it by, the own one by the choice at the login', () => {
  // Expects that no login has been set yet. `beforeEach` does not reset `LoginLogic`, so a test
  // that sets one must not run before this.
  expect(season.getServiceName()).toBe('');
  ManageBasis.classes.LoginLogic = {
    selectServer: { id: 3, name: 'Rivers' },
    serverList: [
      { id: 3, name: 'Rivers', actualId: '12' },
      { id: 12, name: 'Hills', actualId: 13 },
    ],
  } as never;
  // Servers are matched by `actualId`, given as text or as a number. Server 12 is therefore
  // "Rivers", although "Hills" has the list id 12, and 3 finds nothing because it is only a list
  // id.
  expect([
    season.getServiceName(0, true),
    season.getServiceName(12),
    season.getServiceName(13, true),
    season.getServiceName(3),
  ]).toEqual(['[s12]Rivers', 'Rivers', '[s13]Hills', '']);
});

test('each of two worlds that count alike is named as chosen at the login, its rivals as the season names them', () => {
  // Neither entry has an `actualId`, so the list yields no match. The own server 1 takes the
  // selected name "Hills", and server 2 falls back to the name in `mapServerInfo`.
  const worlds = [1, 2].map((id) => ({ id, serverId: id, name: ['Rivers', 'Hills'][id - 1] }));
  ManageBasis.classes.LoginLogic = { selectServer: worlds[1], serverList: worlds } as never;
  player.m_nServerID = 1;
  season.mapServerInfo = { 1: '0|Riverlands|1:2', 2: '0|Highmoor|1:3' };
  expect([1, 2].map((server) => season.getServiceName(server))).toEqual(['Hills', 'Highmoor']);
  // Only the name that the season gives the own server is replaced; a rival's name and an unknown
  // one come back unchanged.
  expect(['Riverlands', 'Highmoor', 'Plots'].map((name) => season.asPlayersKnow(name))).toEqual([
    'Hills',
    'Highmoor',
    'Plots',
  ]);
});

test('a result is due once it has come, unless the player is looking at one', () => {
  let shown = false;
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // The function reads `shown` at each call, so the assignment further down changes its answer.
  Object.assign(ManageBasis, { PanelManage: { IsPanelShow: () => shown } });
  const result = () =>
    CrossSettlementLogic.recvCrossServerResult({ fourRank: [{ rank: 2 }, { rank: 1 }], gloryList: [] } as never);
  const { inst } = CrossSettlementLogic;
  result();
  // The ranks arrive as 2, 1 and are expected as 1, 2, so the stored result has to be sorted.
  expect([inst.isShowSettlement(), inst.Data?.fourRank.map(({ rank }) => rank)]).toEqual([true, [1, 2]]);
  shown = true;
  // Cleared by hand, so that the flag of the first result cannot decide the outcome of the second.
  inst.crossShowState = false;
  result();
  expect(inst.isShowSettlement()).toBe(false);
});
