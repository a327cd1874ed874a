import type { ComPublicData } from '../core/ComPublicData';
import { TemplateReader } from '../core/TemplateReader';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillRewards } from '../ui/widgets/rewardStrip';

const REWARDS_SETTING = 930015;
const WINDOW_HEIGHT = { withRewards: 300, ofText: 170 };

/** Explains one benefit of a legion and shows some of its rewards. */
export class LegionJoinDetails extends QF_Window<'Legion/com_LegionTips'> {
  constructor() {
    super('Legion/com_LegionTips');
  }

  /** Shows a text about the benefit with the index `record.tab`, and its rewards if it has some. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const benefit = record.tab;
    // The rewards of all benefits, separated by "|"; "0" for none.
    const rewards = TemplateReader.getGameConfig(REWARDS_SETTING).split('|')[benefit] ?? '0';
    const hasRewards = rewards !== '0';
    this.view.setPage('c_type', benefit);
    fillRewards(this.view.getChild('list_item'), hasRewards ? rewards : '');
    this.view.height = hasRewards ? WINDOW_HEIGHT.withRewards : WINDOW_HEIGHT.ofText;
    return true;
  }
}
