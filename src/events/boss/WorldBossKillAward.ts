/*
 * Fills the reward strip from `killRewards` each time the window is displayed; no message handler
 * is registered here, so the strip keeps what it was given until the next display.
 */
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { WorldBossData } from '../WorldBossData';

/** Window with the rewards for killing the boss. */
export class WorldBossKillAward extends QF_Window<'AcEvent/com_killAward'> {
  constructor() {
    super('AcEvent/com_killAward');
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    fillRewards(this.view.getChild('lst_item'), WorldBossData.inst.killRewards);
    return true;
  }
}
