import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TaskStatus } from '../core/TaskStatus';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import { ComAchieveState } from '../ui/widgets/ComAchieveState';
import { TaskType } from './TaskType';

export const OPEN = 0;
export const CLAIMABLE = 1;
export const TAKEN = 2;

/** Names of the kinds of tasks in the analytics. */
export const TASK_EVENTS: Record<number, string> = { [TaskType.Daily]: '每日任务', [TaskType.Achievement]: '成就任务' };

/** Columns that all tables of tasks have in common. */
export interface TaskRow {
  id: number | string;
  type: number | string;
  openlv: string;
  name: string;
  desc: string;
  times: string;
  icon: string;
  rewards: string;
  sort: number | string;
  pl_id: string;
  pl_param: string;
  /** Only achievements have a class: 0 for the legion, otherwise the player himself. */
  class?: number | string;
}

const TABLES: Record<number, string> = {
  [TaskType.Daily]: TemplateReader.MISSION,
  [TaskType.Achievement]: TemplateReader.ACHIEVE,
  [TaskType.City]: TemplateReader.CITY_REWARDS,
  [TaskType.ServerMission]: TemplateReader.SERVER_MISSION,
};
/** Kinds of tasks that show a banner when they are completed. */
const BANNERS: Record<number, { gate: FunctionManageIdx; tab: ComAchieveState } | undefined> = {
  [TaskType.Daily]: { gate: FunctionManageIdx.TASK_DAILY, tab: ComAchieveState.TASK },
  [TaskType.Achievement]: { gate: FunctionManageIdx.TASK_ACHIEVEMENT, tab: ComAchieveState.TASK_ACHIEVEMENT },
};

/** Whose achievements: values of the column `class`. */
export enum AchievementOf {
  LEGION,
  PLAYER,
}

/** One task, achievement or server mission of the player. */
export class TaskData {
  nID = 0;
  nTotalProgress = 0;
  nProgress = 0;
  nStatus = OPEN;
  /** Ids of the achievements that are claimed together with this one. */
  aryBindIds: number[] = [];
  temMission!: TaskRow;
  /** Time at which a page has shown the task as claimed, in seconds; 0 before. */
  nShowRewdrdTime = 0;
  sortK = 0;

  constructor(readonly nType: number) {}

  /** Takes over a task from the server. Returns false if no table has a row for the task. */
  init(record: Messages['ProtoMission.MissionData']): boolean {
    this.nID = record.mId;
    this.copyProgress(record);
    const table = TABLES[this.nType];
    const row = table && TemplateReader.getTemplateById(table, record.mId);
    if (row) this.temMission = row as unknown as TaskRow;
    return !!row;
  }

  /** Takes over the new progress, and shows a banner if this completes the task. */
  update(record: Messages['ProtoMission.MissionData']): void {
    if (record.mId !== this.nID) return;
    const isNowComplete = this.nStatus === OPEN && record.status === CLAIMABLE;
    if (isNowComplete) this.showBanner();
    this.copyProgress(record);
  }

  /** Whether the player has the level, or has unlocked the function, that the task needs. */
  get isReached(): boolean {
    return FunctionManage.inst.IsOpenEx(this.temMission.openlv);
  }

  private copyProgress({ totalProgress, progress, status, bindIds }: Messages['ProtoMission.MissionData']): void {
    this.nTotalProgress = num(totalProgress);
    this.nProgress = num(progress);
    this.nStatus = status;
    this.aryBindIds = [...bindIds];
  }

  /** Announces the completed task, and reports it to the analytics. */
  private showBanner(): void {
    const banner = BANNERS[this.nType];
    if (!banner || !FunctionManage.inst.IsOpen(banner.gate)) return;
    openPanel(PanelManageIdx.COMMON_ACHIEVE, {
      tab: banner.tab,
      strTitle: ComFunConfig.formate(this.temMission.desc, this.temMission.times),
    });
    ManageBasis.DataStatistics.TaskUpload(TASK_EVENTS[this.nType], this.nID, TaskStatus.COMPLETED);
  }
}
