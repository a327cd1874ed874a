import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { RewardState } from './limitArenaRewards';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

/** Tab of the ranking window with the rewards for points. */
const REWARDS_TAB = 1;

/** The next reward for the player's points in the contest for the three berths. A tap claims it. */
export class LimitArenaReward {
  constructor(
    private readonly view: UiOf<'AcEvent/Leitaimain'>,
    private readonly tapped: () => void,
  ) {
    view.getChild('com_mission').onClick(this, this.claim);
  }

  private get contest() {
    return LimitTimeArenaData.inst;
  }

  /** Shows the next reward for the player's points, and how many points he needs for it. */
  updateMyreward(): void {
    const reward = this.contest.getCanGetPiontReward();
    const box = this.view.getChild('com_mission');
    const canClaimReward = this.contest.getRedLimitTimeArenaRank();
    this.view.getChild('btn_reward').showRedPoint(canClaimReward);
    box.visible = !!reward && reward.state !== RewardState.TAKEN;
    if (!reward) return;
    const [firstItem = ''] = splitList(reward.row.rewards);
    // "type:item:count"
    const [, , count] = firstItem.split(':');
    const showsCount = false;
    ComSlot.setComSlot(box.getChild('slot_place').getChild('com_slot_hero'), firstItem, showsCount).setOnClick(false);
    box.getChild('text_num2').text = count ? `×${count}` : '';
    box.setPage('c_finish', reward.state === RewardState.READY);
    const progress = ComFunConfig.frameColorCurrAndNeed2(this.contest.m_point, reward.row.integral);
    box.getChild('text_title').text = TemplateReader.getLanguageById2(Text.POINTS_SO_FAR, progress);
  }

  /** Claims the next reward for points. If the player has too few, shows him all rewards. */
  private claim(): void {
    const reward = this.contest.getCanGetPiontReward();
    this.tapped();
    if (reward?.state === RewardState.READY) LimitTimeArenaLogic.sendGetSelfAward(reward.row.id);
    else openPanel(P.LIMIT_TIME_ARENA_RANK, { tab: REWARDS_TAB });
  }
}
