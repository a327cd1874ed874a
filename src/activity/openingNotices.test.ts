/*
 * Checks which notice `nextNotice` picks at a fixed time, from a small table of notices and a map
 * of activities. The tests change one shared `activity` object in place, so each of them first
 * sets the fields it depends on. `forgetNotices` runs before each test, but a mark made with
 * `markSeenToday` outlives it.
 */
import { PubData } from '../recruit/PubData';
import '../recruit/register';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { markSeenToday } from '../core/seenToday';
import { INN_LEVEL } from '../recruit/innRules';
import { startPanels, table } from '../ui/framework/testing/panels';
import { activities } from './heldActivities';
import { forgetNotices, storageKeyOf, nextNotice, hideForToday } from './dueNotices';
import { partOf } from '../core/testing/partOf';

const NOW = 1_700_000_000;
const activity = { temActivityDefine: { id: 45 }, status: 1, startTime: NOW - 300, showTime: NOW - 5000 };

activities.set(1, partOf(activity));

beforeAll(() => {
  startPanels({
    ActivityNow: table(
      'id state desc timeLast OpenFun functionID',
      [4501, 0, '', 600, '', 0],
      [4502, 0, '', 600, '', 0],
      [4601, 0, '', 600, '', 0],
      [6401, 0, '', 600, 'OpenFun12', 0],
    ),
  });
  ManageBasis.CharData = partOf({ ...ManageBasis.CharData, time: NOW });
});
beforeEach(forgetNotices);

// Both notices have a `timeLast` of 600, so 300 ago is still in time and 700 ago is not. Status 1
// counts from `startTime`, status 0 from `showTime`.
it.each([
  ['has begun', { status: 1, startTime: NOW - 300 }, 4501],
  ['began too long ago', { status: 1, startTime: NOW - 700 }, undefined],
  ['is announced', { status: 0, showTime: NOW - 300 }, 4502],
  ['was announced too long ago', { status: 0, showTime: NOW - 700 }, undefined],
])('chooses the notice for an activity that %s', (_, state, notice) => {
  Object.assign(activity, state);
  expect(nextNotice(NOW)?.notice.id).toBe(notice);
});

it('shows the notice of an event only once, even after another login', () => {
  Object.assign(activity, { status: 1, startTime: NOW - 200 });
  const next = nextNotice(NOW)!;
  markSeenToday(storageKeyOf(next.notice, next));
  forgetNotices();
  expect(nextNotice(NOW)).toBeNull();
  // A later start gives another storage key, so the mark made for `NOW - 200` does not cover it.
  activity.startTime = NOW - 100;
  expect(nextNotice(NOW)?.notice.id, 'the next event').toBe(4501);
});

it('shows the notice of the inn only to players who can enter it', () => {
  // With `showTime` 0, the announcement of activity 45 is far older than 600, so only activity 64
  // can supply a notice.
  Object.assign(activity, { status: 0, showTime: 0 });
  activities.set(2, partOf({ ...activity, temActivityDefine: { id: 64 }, status: 1, startTime: NOW }));
  const level = numberSetting(INN_LEVEL);
  const shownNotices = [level - 1, level].map((recuitLv) => {
    PubData.current.recuitLv = recuitLv;
    return nextNotice(NOW)?.notice.id;
  });
  // Removed before the check, so that a failed expectation cannot leave the entry to the next
  // test.
  activities.delete(2);
  expect(shownNotices).toEqual([undefined, 6401]);
});

it('hides a notice for the rest of the day when the player has switched it off', () => {
  Object.assign(activity, { status: 1, startTime: NOW - 300 });
  // The same state gives 4501 in the first test, so the null below comes from this call.
  hideForToday(4501);
  expect(nextNotice(NOW)).toBeNull();
});
