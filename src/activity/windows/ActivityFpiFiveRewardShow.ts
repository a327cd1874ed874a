import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';

/** Id of the box with the possible contents of a fortune. */
const FORTUNE_BOX = 20001;

/** Possible contents of a fortune, sorted by quality. */
export class ActivityFpiFiveRewardShow extends QF_Window<'ActivityGoodFortune/com_RewardShow'> {
  constructor() {
    super('ActivityGoodFortune/com_RewardShow');
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const qualityOf = (reward: string) => itemRow(Number(reward.split(':')[1]))?.quality ?? 0;
    const contents = TemplateReader.getRateBoxItemArray(FORTUNE_BOX) ?? [];
    const bestFirst = [...contents].sort((a, b) => qualityOf(b) - qualityOf(a));
    fillRewards(this.view.getChild('list_hero'), bestFirst.join(','));
    return true;
  }
}
