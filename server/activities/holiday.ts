import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { rowsOf, type Run, runIn } from './schedule';

/** The festival on which deeds bring coins. */
export const holidayOf = (clock: Parameters<typeof runIn>[0]): Run | undefined =>
  runIn(clock, PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE);

/** What it adds to other rewards; "" without one. */
export function holidayExtra(clock: Parameters<typeof runIn>[0]): string {
  const run = holidayOf(clock);
  const [first] = run ? rowsOf(run, 'HolidayWelfare_1').values() : [];
  return first?.top ?? '';
}

export const withHoliday = (clock: Parameters<typeof runIn>[0], rewards: string): string =>
  [rewards, holidayExtra(clock)].filter(Boolean).join();
