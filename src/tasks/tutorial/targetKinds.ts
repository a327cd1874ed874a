import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { GuideMissionData } from '../GuideMissionData';
import { TaskLogic } from '../TaskLogic';
import { GuideSceneIdx } from './GuideSceneIdx';

// What the address of a tutorial target says, without looking for the target. `targets.ts` explains the addresses.

/** Address of a mission in the mission bar, without its id. Steps use it to let the player claim the mission. */
const MISSION_ADDRESS = `${GuideSceneIdx.MAIN_INTERFACE_PANEL_IDX}:img_bg|gro_mission|`;
/** Address of the first daily task. Steps use it to let the player claim the task. */
const FIRST_DAILY_TASK = `${P.TASK_DLG}:com_page:TaskDaily:`;

/** Id of the mission that the address lets the player claim, or 0. */
export const missionAt = (address: string): number =>
  address.startsWith(MISSION_ADDRESS) ? Number(address.slice(MISSION_ADDRESS.length)) : 0;

/** Whether the address is that of a city on the world map. */
export const isCity = (address: string): boolean =>
  address === 'CLICK_MAX_CITY' || address.startsWith(`${GuideSceneIdx.SCENE_WMAP}:`);

/** Whether the address is a mission or daily task that can't be claimed. A tap on it would open another panel. */
export const hasNothingToClaim = (address: string): boolean =>
  address.startsWith(FIRST_DAILY_TASK)
    ? !TaskLogic.isDailyClaimable()
    : missionAt(address) > 0 && !GuideMissionData.isClaimable(missionAt(address));
