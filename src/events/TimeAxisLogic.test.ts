/*
 * Checks in which of the seven columns `TimeAxisLogic.updateData` places its bars. The clock
 * stands at noon on a Wednesday, so column 1 is Tuesday, column 2 is today and column 7 is Monday.
 * `spans` puts a single event in the tables, runs the update and reads the columns back from
 * `m_mapMap`.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { DAY, HOUR } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { ServerMissionLogic } from './ServerMissionLogic';
import { TimeAxisLogic } from './TimeAxisLogic';
import { partOf } from '../core/testing/partOf';

/** Noon of a Wednesday. */
const NOW = TimeUtil.dateToTimestamp('2026-05-06 12:00:00');
const TODAY = TimeUtil.getMidNightTime(NOW);

const plan = (type: number, param: string, time = DAY, opentime = 0) => ({ type, param, time, opentime });

/**
 * An event without bars never gets an entry in the map, so the result is then an empty list.
 */
function spans(one: ReturnType<typeof plan> | null, opened: number): number[][] {
  TemplateReader.useTables({
    Calendar: { key: ['id', 'activity', 'name'], data: [[7, one ? '500' : '-1', 'Hunt']] },
    ActivityPlan: {
      key: ['id', 'operator', 'type', 'param', 'time', 'opentime'],
      data: one ? [[500, 'all', one.type, one.param, one.time, one.opentime]] : [],
    },
  });
  CharData.m_startOpenTimeStamp = opened;
  TimeAxisLogic.updateData();
  return (TimeAxisLogic.m_mapMap.get(7)?.aryItem ?? []).map(({ wStar, wEnd }) => [wStar, wEnd]);
}

// `restoreAllMocks` undoes the spies, but `ActivityLogic` is assigned directly. It is set again
// here, or the value from the mission test would stay.
beforeEach(() => {
  vi.restoreAllMocks();
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(NOW);
  ManageBasis.ActivityLogic = partOf({ getDataByDefineType: () => null, getDataByPlanID: () => null });
});

/**
 * The number of days is even, so a repetition every 2 days falls on today: columns 2, 4 and 6.
 */
const OLD = TODAY - 1000 * DAY;

it('the bar of the server missions lasts from the first chapter to the last', () => {
  const { inst } = ServerMissionLogic;
  ManageBasis.ActivityLogic = { getDataByDefineType: () => ({}), getDataByPlanID: () => null } as never;
  TemplateReader.useTables({ Calendar: { key: ['id', 'activity', 'name'], data: [[1, '-1', 'Missions']] } });
  CharData.m_startOpenTimeStamp = TODAY;
  vi.spyOn(inst, 'getChapterCount').mockReturnValue(3);
  vi.spyOn(inst, 'getChapterStarTime').mockImplementation((chapter) => TODAY + (chapter - 1) * DAY);
  vi.spyOn(inst, 'getChapterEndTime').mockImplementation((chapter) => TODAY + chapter * DAY);
  TimeAxisLogic.updateData();
  // Chapter 3 ends at TODAY + 3 * DAY, and `addSpan` takes off one second.
  expect(TimeAxisLogic.m_mapMap.get(1)?.aryItem).toMatchObject([{ tStar: TODAY, tEnd: TODAY + 3 * DAY - 1 }]);
});

// The weekly event of a server opened on Sunday at 14:00 returns next Sunday, column 6. Its day
// counts from midnight; from 14:00 on it would reach into column 7. With days 1,2,3 and an opening
// today, Tuesday is left out, and Monday comes first because bars keep the order of the list.
it.each([
  ['always, old server', null, OLD, [[1, 7]]],
  ['always, opened today', null, TODAY + 10 * HOUR, [[2, 7]]],
  ['once after the opening, over', plan(6, '0'), TODAY - 3 * DAY + 14 * HOUR, []],
  ['again every week', plan(6, '0,7'), TODAY - 3 * DAY + 14 * HOUR, [[6, 6]]],
  [
    'every second day for years',
    plan(6, '0,2'),
    OLD,
    [
      [2, 2],
      [4, 4],
      [6, 6],
    ],
  ],
  ['a repetition every 0 days', plan(6, '0,0'), TODAY, [[2, 2]]],
  ['from a date', plan(3, '2026-05-06 10:00:00', 2 * DAY), OLD, [[2, 4]]],
  [
    'days of the week',
    plan(4, '0|2,5'),
    OLD,
    [
      [1, 1],
      [4, 4],
    ],
  ],
  [
    'days of the week, opened today',
    plan(4, '0|1,2,3'),
    TODAY + 10 * HOUR,
    [
      [7, 7],
      [2, 2],
    ],
  ],
  ['after a merge, on a server that was never merged', plan(8, '0'), OLD, []],
] as const)('columns of the bars: %s', (_name, one, opened, expected) => {
  expect(spans(one, opened)).toEqual(expected);
});
