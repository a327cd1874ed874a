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
const BANNERS: Record<number, [gate: FunctionManageIdx, look: ComAchieveState]> = {
  [TaskType.Daily]: [FunctionManageIdx.TASK_DAILY, ComAchieveState.TASK],
  [TaskType.Achievement]: [FunctionManageIdx.TASK_ACHIEVEMENT, ComAchieveState.TASK_ACHIEVEMENT],
};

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

  /** Returns false if the table has no row for the task. */
  init(record: Messages['ProtoMission.MissionData']): boolean {
    this.nID = record.mId;
    this.copy(record);
    const row = TABLES[this.nType] && TemplateReader.getTemplateById(TABLES[this.nType], record.mId);
    if (row) this.temMission = row as unknown as TaskRow;
    return !!row;
  }

  update(record: Messages['ProtoMission.MissionData']): void {
    if (record.mId !== this.nID) return;
    if (this.nStatus === OPEN && record.status === CLAIMABLE) this.celebrate();
    this.copy(record);
  }

  get isReached(): boolean {
    return FunctionManage.inst.IsOpenEx(this.temMission.openlv);
  }

  private copy({ totalProgress, progress, status, bindIds }: Messages['ProtoMission.MissionData']): void {
    this.nTotalProgress = num(totalProgress);
    this.nProgress = num(progress);
    this.nStatus = status;
    this.aryBindIds = [...bindIds];
  }

  private celebrate(): void {
    const [gate, tab] = BANNERS[this.nType] ?? [];
    if (gate === undefined || !FunctionManage.inst.IsOpen(gate)) return;
    openPanel(PanelManageIdx.COMMON_ACHIEVE, {
      tab,
      strTitle: ComFunConfig.formate(this.temMission.desc, this.temMission.times),
    });
    ManageBasis.DataStatistics.TaskUpload(TASK_EVENTS[this.nType], this.nID, TaskStatus.COMPLETED);
  }
}
