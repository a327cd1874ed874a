/** A row that says what kind of activity it is. */
export interface ActivityDefineRow {
  id: number | string;
  type: number | string;
  name: string;
  name2?: string;
  icon: string;
  panelid: number | string;
  single: number | string;
  icon_out: number | string;
  iconsort_left: string;
  admission?: number | string;
  animation?: number | string;
  percent?: number | string;
}

/** One running or announced activity. */
export interface ActivityInfo {
  activityId: number;
  /** 0 announced, 1 running, 2 closed. */
  status: number;
  startTime: number;
  endTime: number;
  temActivityPlan: { id: number | string; name: string; level1: string };
  temActivityDefine: ActivityDefineRow;
  mapItem: Map<number, { status: number }>;
  mapOtherInfo: Record<string, number>;
  getTemplateName(): string;
}
