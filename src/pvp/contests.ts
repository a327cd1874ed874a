import { BattleType } from '../core/BattleType';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { ChallengeTaskData } from '../pve/challengeTasks/ChallengeTaskData';
import { TowerData } from '../pve/tower/TowerData';
import { VipData } from '../shop/vip/VipData';
import { GodOfWarData } from './godOfWar/GodOfWarData';
import { GodOfWarLogic } from './godOfWar/GodOfWarLogic';
import { PantheonData } from './pantheon/PantheonData';

interface Contest {
  /** Whether the contest shows a red dot. */
  hasRedDot(): boolean;
  /** Number of the contest's current season; missing for contests without seasons. */
  season?(): number;
  /** End in server seconds. Contests without this function are always open. */
  endTime?(): number;
  /** Requests the data that the list shows. */
  request?(): void;
}

/** Whether the player can claim a reward for his challenges in a contest. */
const hasReward = (functionId: F) => ChallengeTaskData.inst.isShowRedP(functionId);

/** Data for the list of contests, by function id (the id of the game feature that unlocks at a player level). */
export const CONTESTS: Partial<Record<number, Contest>> = {
  [F.HOME_ARENA]: {
    hasRedDot: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_JJC) > 0 || hasReward(F.HOME_ARENA),
  },
  [F.HOME_PANTHEON]: {
    season: () => PantheonData.inst.season,
    hasRedDot: () =>
      PantheonData.inst.getChallengeTimes() > 0 || hasReward(F.HOME_PANTHEON) || PantheonData.inst.IsNotWorshipped(),
  },
  [F.HOME_GODOFWAR]: {
    hasRedDot: () => GodOfWarData.inst.aryRedRewards.length > 0,
    season: () => (GodOfWarData.inst.datainit ? GodOfWarData.inst.season : 0),
    endTime: () => GodOfWarData.inst.endTime ?? Infinity,
    request: () => void (GodOfWarData.inst.datainit || GodOfWarLogic.sendGetGodOfWarInfo()),
  },
  [F.HOME_TOWER]: {
    hasRedDot: () => hasReward(F.HOME_TOWER),
    endTime: () => {
      const { endTime } = TowerData.inst;
      return endTime === undefined ? Infinity : TowerData.isStart ? endTime : 0;
    },
  },
};
