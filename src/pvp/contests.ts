import { BattleType } from '../core/BattleType';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { ChallengeTaskData } from '../pve/challengeTasks/ChallengeTaskData';
import { TowerData } from '../pve/tower/TowerData';
import { VipData } from '../shop/VipData';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';
import { PantheonData } from './PantheonData';

interface Contest {
  /** Something there calls for the player. */
  waits(): boolean;
  /** The number of the season, for those that have one. */
  season?(): number;
  /** When it ends, in server seconds; those without an end are always on. */
  endTime?(): number;
  /** Asks for what is shown of it. */
  ask?(): void;
}

const hasTask = (functionId: F) => ChallengeTaskData.inst.isShowRedP(functionId);

/** What the list of contests shows of each, by its function. */
export const CONTESTS: Partial<Record<number, Contest>> = {
  [F.HOME_ARENA]: { waits: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_JJC) > 0 || hasTask(F.HOME_ARENA) },
  [F.HOME_PANTHEON]: {
    season: () => PantheonData.inst.season,
    waits: () =>
      PantheonData.inst.getChallengeTimes() > 0 || hasTask(F.HOME_PANTHEON) || PantheonData.inst.IsNotWorshipped(),
  },
  [F.HOME_GODOFWAR]: {
    waits: () => GodOfWarData.inst.aryRedRewards.length > 0,
    season: () => (GodOfWarData.inst.datainit ? GodOfWarData.inst.season : 0),
    endTime: () => GodOfWarData.inst.endTime ?? Infinity,
    ask: () => void (GodOfWarData.inst.datainit || GodOfWarLogic.sendGetGodOfWarInfo()),
  },
  [F.HOME_TOWER]: {
    waits: () => hasTask(F.HOME_TOWER),
    endTime: () => {
      const { endTime } = TowerData.inst;
      return endTime === undefined ? Infinity : TowerData.isStart ? endTime : 0;
    },
  },
};
