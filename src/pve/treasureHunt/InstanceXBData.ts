import type { Reply } from '../../proto/Proto';
import { num } from '../../core/num';

/** The player's progress in the treasure hunt. */
export class InstanceXBData {
  /** Id of the ruins that the player is exploring. */
  curPass = 1;
  curPower = 0;
  nowVal = 0;
  /**
   * Start of the current interval, at whose end a point of power is added, in server seconds; 0 while power is full.
   */
  resetPowerTime = 0;
  isInFb = 0;
  /** Id of the highest ruins that the player has ever entered. */
  curMaxPass = 0;

  init(reply: Reply<'ProtoCampaign_CampaignExplorationInfoReq'>): this {
    this.curPass = reply.sweep + 1;
    this.curPower = reply.power;
    this.nowVal = reply.val;
    this.resetPowerTime = num(reply.resetTime);
    this.isInFb = reply.isInFb;
    this.curMaxPass = reply.maxFid;
    return this;
  }
}
