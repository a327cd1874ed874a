import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { isRunning, rowsOf, type Run, runs } from './schedule';

/** The festival on which deeds bring coins. */
export const holidayOf = (clock: Parameters<typeof runs>[0]): Run | undefined =>
  runs(clock).find(
    (run) => run.define.panelid === PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE && isRunning(run, clock.now),
  );

/** What it adds to other rewards; "" without one. */
export function holidayExtra(clock: Parameters<typeof runs>[0]): string {
  const run = holidayOf(clock);
  const [first] = run ? rowsOf(run, 'HolidayWelfare_1').values() : [];
  return first?.top ?? '';
}

export const withHoliday = (clock: Parameters<typeof runs>[0], rewards: string): string =>
  [rewards, holidayExtra(clock)].filter(Boolean).join();
