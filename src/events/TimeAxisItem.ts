/** Value of `tStar` and `tEnd` for an event that never ends. */
export const ENDLESS = -1;

/** One bar in a row of the calendar. */
export interface TimeAxisItemData {
  /** Start and end in seconds, or `ENDLESS`. Both are 0 for an event on a fixed day of the week. */
  tStar: number;
  tEnd: number;
  /** First and last column of the bar. Column 1 is yesterday. */
  wStar: number;
  wEnd: number;
}

/** An event of the calendar with all its bars in the seven days. */
export interface TimeAxisItem {
  id: number;
  strName: string;
  aryItem: TimeAxisItemData[];
}
