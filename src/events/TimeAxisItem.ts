/** One bar of the calendar. */
export interface TimeAxisItemData {
  /** First and last second; both -1 without end, both 0 for a day of the week. */
  tStar: number;
  tEnd: number;
  /** First and last day of the window: 1 is yesterday. */
  wStar: number;
  wEnd: number;
}

/** A row of the calendar with all its times in the window. */
export interface TimeAxisItem {
  id: number;
  strName: string;
  aryItem: TimeAxisItemData[];
}
