import { beforeEach, expect, test } from 'vitest';
import { GameConfig } from '../core/GameConfig';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { CrossServerLogic } from './CrossServerLogic';

const HOUR = 3600;
const DAY = 24 * HOUR;
const season = new CrossServerLogic();
const player = { time: 0, m_nServerID: 12 };

beforeEach(() => {
  GameConfig.serverZone = 0;
  TemplateReader.useTables({ GameConfig: { key: ['id', 'data'], data: [[1022016, '0,1,1,0'], [501003, '6']] } });
  Object.assign(ManageBasis, { CharData: player });
  Object.assign(season, { scopeType: 1, fourwartime: 100 * DAY + 10 * HOUR, mapServerInfo: { 12: '5|x|1:2:#ffffff', 13: '5|x' } });
});

test.each([
  ['on the day of the start', 0, 12, false, 0],
  ['before the hour of the next day', 1, 5, false, 0],
  ['on the first day of rest', 1, 12, true, 103],
  ['in the last hour of rest', 3, 5, true, 103],
  ['after it', 3, 12, false, 0],
])('cities rest %s', (_when, day, hour, rests, until) => {
  player.time = (100 + day) * DAY + hour * HOUR;
  expect(season.IsCrossTruce()).toBe(rests);
  expect(season.getCrossTruceTime()).toBe(until && until * DAY + 6 * HOUR);
});

test('a season needs its scope and its start; half an entry of a server is none', () => {
  expect([season.getSeason(), season.getServiceFlatInfo(12), season.getServiceFlatInfo(13)]).toEqual([5, '1:2:#ffffff', '']);
  season.fourwartime = 0;
  expect(season.isCrossService()).toBe(false);
  expect(season.IsCrossTruce()).toBe(false);
});
