/*
 * Lists the points and rewards of each entry from `scoreAwards`, which is read again for the row
 * count and for each row, so both follow the current kind of war.
 */
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { scoreAwards } from './HMapMission';

/** List of all rewards for points. */
export class HMapMissionPreview extends QF_Window<'Resource/Com_kingreward'> {
  constructor() {
    super('Resource/Com_kingreward');
    this.view.getChild('list_reward').setRenderer(this, this.showAward);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('list_reward').numItems = scoreAwards().length;
    return true;
  }

  private showAward(index: number, row: UiOf<'Resource/Com_kingreward.list_reward_item'>): void {
    const { integral, rewards } = scoreAwards()[index];
    // Alternates two pages: rows 0, 2, 4 use page 0, and rows 1, 3, 5 use page 1.
    row.setPage('c_tyoe', index % 2);
    row.getChild('text_damage').text = String(integral);
    fillRewards(row.getChild('lst_rewards'), rewards);
  }
}
