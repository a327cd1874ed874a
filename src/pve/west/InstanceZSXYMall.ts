import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { InstanceZSXYLogic, RewardState } from './InstanceZSXYLogic';

/** Sort order of the states: rewards to claim, then those not reached, then claimed ones. */
const STATE_ORDER = [RewardState.CLAIMABLE, RewardState.OPEN, RewardState.CLAIMED];

/** Rewards for the total of the player's best stars. */
export class InstanceZSXYMall extends QF_Window<'FuBen/WestStarReward'> {
  private rows: RowOf<typeof TemplateReader.FB_WEST_REWARDS>[] = [];

  constructor() {
    super('FuBen/WestStarReward');
    this.view.getChild('lst_mission').setRenderer(this, this.drawRow);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_STARREWARD_UPDATE, this, this.update);
    return true;
  }

  /** Lists all rewards: first those that the player can claim now. */
  private update(): void {
    const orderOf = ({ star }: { star: number }) => STATE_ORDER.indexOf(InstanceZSXYLogic.stateOfReward(star));
    this.rows = [...TemplateReader.getTemplateArray(TemplateReader.FB_WEST_REWARDS)].sort(
      (a, b) => orderOf(a) - orderOf(b),
    );
    const list = this.view.getChild('lst_mission');
    list.numItems = this.rows.length;
    // The next reward to claim is at the top.
    list.scrollToView(0);
  }

  /** Draws the reward for a number of stars, with the player's best stars and the button that claims it. */
  private drawRow(index: number, item: UiOf<'FuBen/WestStarReward.lst_mission_item'>): void {
    const { id, star: neededStars, desc, rewards } = this.rows[index];
    const state = InstanceZSXYLogic.stateOfReward(neededStars);
    item.name = `reward_${id}`;
    item.setPage('c_state', state);
    item.getChild('text_mission').text = ComFunConfig.formate(
      desc,
      ComFunConfig.frameColorCurrAndNeed3(InstanceZSXYLogic.data.maxStar, neededStars),
    );
    fillRewards(item.getChild('lst_item'), rewards);
    const button = item.getChild('btn_get');
    button.showRedPoint(state === RewardState.CLAIMABLE);
    button.offAll(this);
    button.onClick(this, () => InstanceZSXYLogic.sendCampaignGetFbWestStarsAward(id));
  }
}
