/*
 * Checks which state and text a war gets in the event list before, during and after it, using one
 * table row and one evening.
 */
import { beforeEach, expect, test } from 'vitest';
import { DAY, HOUR } from '../core/day';
import { GameConfig } from '../core/GameConfig';
import { warInfo } from './listedWars';
import { type EventRow, Notice } from './eventInfo';

/**
 * Each column has its own wording, so the matched text also reveals which column was used.
 */
const row = { showTime: 'in {s1} days', today: 'tonight', wait: 'in {s1}', now: 'for {s1}', end: 'closes in {s1}' };
const start = 50 * DAY + 20 * HOUR;
/**
 * The war lasts one hour and closes an hour later, so exactly at `end` it already counts as over.
 * With `isEmpty`, the closing text appears even before the start.
 */
const evening = { start, end: start + HOUR, closes: start + 2 * HOUR, isEmpty: false };

beforeEach(() => void (GameConfig.serverZone = 0));

test.each([
  [-DAY, false, evening, Notice.ANOTHER_DAY, 'in 1 days'],
  [-HOUR, false, evening, Notice.TODAY, 'tonight'],
  [-HOUR, true, evening, Notice.NEXT, /^in .*1/],
  [0, true, evening, Notice.RUNS, /^for /],
  [HOUR, true, evening, Notice.ENDS, /^closes in /],
  [-HOUR, true, { ...evening, isEmpty: true }, Notice.ENDS, /^closes in /],
] as const)(
  'text for a war %i seconds after its beginning (is it the next event: %s)',
  (from, isNext, night, state, text) => {
    const info = warInfo(row as EventRow, start + from, isNext, night);
    expect(info.state).toBe(state);
    expect(info.text).toMatch(text);
  },
);
