import { ActivityLogic } from '../activity/ActivityLogic';
import { tablesOf } from '../activity/activityRows';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { RechargeLogic } from '../shop/recharge/RechargeLogic';
import { TaskData } from './TaskData';
import { TaskLogic, WAR_ORDER } from './TaskLogic';
import { TaskType } from './TaskType';

/** Type of the daily task for owners of the life card. Its row shows a hero. */
export const LIFE_CARD = 24;

/** `nType` of war-order tasks. The server does not use this number. */
export const WAR_ORDER_TASK = 999;

/** Daily tasks that the player's level allows. The task of the life card is listed only if he owns this card. */
export function dailyTasks(): TaskData[] {
  const showsLifeCard = RechargeLogic.isBuyZSK() || GameConfig.iosVerify;
  return TaskLogic.m_mapTask[TaskType.Daily].filter(
    (task) => task.isReached && (showsLifeCard || Number(task.temMission.type) !== LIFE_CARD),
  );
}

/** Tasks of the running war order, from its second table. The activity keeps their progress, not `TaskLogic`. */
export function warOrderTasks(): TaskData[] {
  const warOrder = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
  const [, taskTable] = warOrder ? tablesOf(warOrder) : [];
  if (!warOrder || !taskTable) return [];
  return TemplateReader.getTemplateArray(taskTable).flatMap((row) => {
    const state = warOrder.mapItem.get(Number(row.id));
    const isUnlocked = FunctionManage.inst.IsOpenEx(row.openlv);
    if (!state || !isUnlocked) return [];
    return Object.assign(new TaskData(WAR_ORDER_TASK), {
      nID: Number(row.id),
      nProgress: Number(state.proc),
      nTotalProgress: Number(state.totalproc),
      nStatus: state.status,
      temMission: row,
    });
  });
}
