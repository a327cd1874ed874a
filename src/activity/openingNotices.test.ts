import { beforeAll, beforeEach, expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { noteSeen } from '../core/seenToday';
import { startPanels, table } from '../ui/framework/testing/panels';
import { activities } from './heldActivities';
import { forgetNotices, nameOf, nextNotice, silence } from './openingNotices';

const NOW = 1_700_000_000;
const activity = { temActivityDefine: { id: 45 }, status: 1, startTime: NOW - 300, showTime: NOW - 5000 };

activities.set(1, activity as never);

beforeAll(() => {
  startPanels({
    ActivityNow: table(
      'id state desc timeLast OpenFun functionID',
      [4501, 0, '', 600, '', 0],
      [4502, 0, '', 600, '', 0],
      [4601, 0, '', 600, '', 0],
    ),
  });
  ManageBasis.CharData = { ...ManageBasis.CharData, time: NOW } as never;
});
beforeEach(forgetNotices);

it.each([
  ['has begun', { status: 1, startTime: NOW - 300 }, 4501],
  ['began too long ago', { status: 1, startTime: NOW - 700 }, undefined],
  ['is announced', { status: 0, showTime: NOW - 300 }, 4502],
  ['was announced too long ago', { status: 0, showTime: NOW - 700 }, undefined],
])('tells of an activity that %s', (_, state, notice) => {
  Object.assign(activity, state);
  expect(nextNotice(NOW)?.notice.id).toBe(notice);
});

it('tells of an event once a day, however often the player logs in', () => {
  Object.assign(activity, { status: 1, startTime: NOW - 200 });
  const next = nextNotice(NOW)!;
  noteSeen(nameOf(next.notice, next));
  forgetNotices();
  expect(nextNotice(NOW)).toBeNull();
  activity.startTime = NOW - 100;
  expect(nextNotice(NOW)?.notice.id, 'the next event').toBe(4501);
});

it('keeps quiet for the rest of the day when asked to', () => {
  Object.assign(activity, { status: 1, startTime: NOW - 300 });
  silence(4501);
  expect(nextNotice(NOW)).toBeNull();
});
