import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { rowsOf, type Run, runIn } from './schedule';

/** The festival in which deeds bring coins, if it is running. */
export const holidayOf = (clock: Parameters<typeof runIn>[0]): Run | undefined =>
  runIn(clock, PanelManageIdx.ACTIVITY_HOLIDAY_WELFARE);

/** Coins that the festival adds to other rewards. "" if none is running. */
export function holidayExtra(clock: Parameters<typeof runIn>[0]): string {
  const run = holidayOf(clock);
  const [first] = run ? rowsOf(run, 'HolidayWelfare_1').values() : [];
  return first?.top ?? '';
}

export const withHoliday = (clock: Parameters<typeof runIn>[0], rewards: string): string =>
  [rewards, holidayExtra(clock)].filter(Boolean).join();
