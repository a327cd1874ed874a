/*
 * Runs `urgencyOf` on a table of rules while the mocked clock and opening time keep the server 10
 * days old.
 */
import { expect, it, vi } from 'vitest';
import { DAY } from '../core/day';
import { CharData } from '../player/CharData';
import { urgencyOf } from './popUpChoice';

it('calculates the urgency from the rules: always, once a day, or by the age of the server', () => {
  // Half a day past a multiple of `DAY`, so `now - 60` does not cross into the previous day.
  const now = 20_000 * DAY + DAY / 2;
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(now);
  vi.spyOn(CharData, 'OpenSeverTimeStamp', 'get').mockReturnValue(now - 10 * DAY);
  // With two rules the first that applies wins: at age 10, `lt:7` fails and `gte:10` gives 3.
  const table: [rules: string, opened: number | undefined, urgency: number | null][] = [
    ['1:5', now, 5],
    ['2:9', undefined, 9],
    ['2:9', now - 60, null],
    ['2:9', now - 2 * DAY, 9],
    ['2:9:lt:7,1:3:gte:10', undefined, 3],
    ['1:9:eq:10', undefined, 9],
    ['1:9:gt:10', undefined, null],
  ];
  for (const [rules, opened, urgency] of table) expect(urgencyOf(rules, opened), `${rules} ${opened}`).toBe(urgency);
});
