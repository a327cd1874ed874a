import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import type { Reply } from '../../proto/Proto';

export type BattleResult = Reply<'ProtoCampaign_CampaignBattleCallBackReq'>;

/** The player's progress in the mode "breaking the ranks", as the server has sent it. */
export class InstanceBZLLData {
  curLayer = 1;
  /** Ids of the enemies whom the player has beaten in the current layer. */
  aryPass: number[] = [];
  /** Remaining resets and sweeps (a sweep gives the rewards without a battle). */
  resetCount = 0;
  surplusMopUpCount = 0;
  /**
   * When the player gets the next sweep (rewards without a battle), in server seconds; 0 until the server has sent it.
   */
  nextTime = 0;
  /** Uids of the heroes who have beaten a guard of the current layer. They cannot fight another one. */
  aryUsed: string[] = [];
  /** Number of defeats by commanders. */
  failed = 0;
  /** Number of commanders fought today. */
  passCountDaliy = 0;
  /** Result of the last battle. `takeBattle` returns and clears it, so that it is shown once. */
  battleInfo: BattleResult | null = null;

  init(reply: Reply<'ProtoCampaign_CampaignArmyCopyInfoReq'>): void {
    this.curLayer = reply.layerPass;
    this.aryPass = reply.pass;
    this.resetCount = Math.max(0, numberSetting(Setting.RANK_RESETS) - reply.resetCount);
    this.aryUsed = splitList(reply.heroId);
    this.failed = reply.fail;
    this.passCountDaliy = reply.alreadyPassCount;
    this.setSweeps(reply.surplusMopUpCount, reply.seconds);
  }

  setSweeps(left: number, next: bigint | number): void {
    this.surplusMopUpCount = left;
    this.nextTime = num(next) / 1000;
  }

  takeBattle(): BattleResult | null {
    const { battleInfo } = this;
    this.battleInfo = null;
    return battleInfo;
  }
}
