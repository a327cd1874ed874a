/*
 * Describes the tabs of the task dialog in two tables with the same keys. `taskTabs` holds the
 * title, the availability and the red dot of each task type, and `taskPages` creates the page.
 * Availability and red dots are functions, because both change while the game runs and have to be
 * asked again at each redraw.
 */
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { Text, type TextId } from '../core/texts';
import { LegionData } from '../legion/LegionData';
import { isShowRedDot_CityWar, isShowRedDot_BattleFiled } from './dailyKills';
import { TASK_TYPE } from './TASK_TYPE';
import { TaskAchievement } from './TaskAchievement';
import { TaskBattlefield } from './TaskBattlefield';
import { TaskCityWar } from './TaskCityWar';
import { TaskDaily } from './TaskDaily';
import { TaskLogic } from './TaskLogic';
import type { Page } from '../ui/framework/Page';

interface TaskTab {
  title: TextId;
  isOpen(): boolean;
  redDot(): boolean;
}

/**
 * Returns a function, so `FunctionManage.inst` is asked at each call. A plain boolean would keep
 * the state from when this module was loaded.
 */
const whenOpen = (id: FunctionManageIdx) => () => FunctionManage.inst.IsOpen(id);

/**
 * The `Record` type makes the compiler demand an entry for each task type except `END`.
 * `taskPages` is a map and has no such check.
 */
export const taskTabs: Record<Exclude<TASK_TYPE, TASK_TYPE.END>, TaskTab> = {
  [TASK_TYPE.DAILY]: {
    title: Text.TASKS,
    isOpen: whenOpen(FunctionManageIdx.TASK_DAILY),
    // The daily page also contains the war-order tasks, so either kind lights this tab.
    redDot: () => TaskLogic.isShowRedDot_Daily() || TaskLogic.isShowRedDot_WarOrderTask(),
  },
  [TASK_TYPE.ACHIEVEMENT]: {
    title: 105209,
    isOpen: whenOpen(FunctionManageIdx.TASK_ACHIEVEMENT),
    redDot: () => TaskLogic.isShowRedDot_Achievement(),
  },
  [TASK_TYPE.CITYWAR]: {
    title: Text.CITY_WAR,
    isOpen: whenOpen(FunctionManageIdx.MAP_CITY_FIGHTING),
    redDot: () => isShowRedDot_CityWar(),
  },
  [TASK_TYPE.RMAPWAR]: {
    title: 105744,
    isOpen: whenOpen(FunctionManageIdx.RMAP),
    redDot: () => isShowRedDot_BattleFiled(),
  },
  [TASK_TYPE.LEGION_MISSION_PERSON]: {
    title: 601883,
    isOpen: whenOpen(FunctionManageIdx.LEGION_MISSION_PERSON),
    // The type demands this entry although `taskPages` has none for it.
    redDot: () => LegionData.isShowRedDot_MissionPerson(),
  },
  [TASK_TYPE.WARORDER]: {
    title: 105766,
    // Depends on the payment flag and a current war order, not on `FunctionManage`.
    isOpen: () => !SysGameConfig.NOSHOWPAYFLAG && TaskLogic.hasWarOrder(),
    redDot: () => TaskLogic.isShowRedDot_WarOrder(),
  },
};

/**
 * How to create the page of each tab, and the UI packages it needs besides those of the dialog. A tab without an entry
 * is not shown.
 */
export const taskPages = new Map<TASK_TYPE, { make(): Page; packages?: string[] }>([
  [TASK_TYPE.DAILY, { make: () => new TaskDaily() }],
  [TASK_TYPE.ACHIEVEMENT, { make: () => new TaskAchievement() }],
  [TASK_TYPE.CITYWAR, { make: () => new TaskCityWar() }],
  [TASK_TYPE.RMAPWAR, { make: () => new TaskBattlefield() }],
]);
