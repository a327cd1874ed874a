/** One bar in a row of the calendar. */
export interface TimeAxisItemData {
  /** Start and end in seconds. Both are -1 for an event without end, and 0 for one on a fixed day of the week. */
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
