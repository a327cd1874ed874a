import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { drawGoalCard } from '../offerCard';
import { rowStates } from '../rowStates';
import { isStart } from '../runningActivities';

const PAID_TEXT = 110210;
const MISSING_TEXT = 110211;
const PAY_MORE_TEXT = 110216;

/** Rewards for paying certain amounts. Shows the first reward that is not claimed. */
export class ActivityDoublePay extends ActivityPage<'Activity/Doublepay'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1017;

  constructor() {
    super('Activity/Doublepay', [GameEventType.RECHARGE_UPDATA]);
  }

  refresh(activity: ActivityInfo): void {
    const money = ({ row }: { row: Record<string, unknown> }) => Number(row.money);
    const tiers = rowStates(activity).sort((a, b) => money(a) - money(b) || a.id - b.id);
    const tier = tiers.find(({ status }) => status !== CLAIMED) ?? tiers.at(-1);
    if (!tier) return;
    const symbol = TemplateReader.getTemplateArray(TemplateReader.RECHARGE)[0]?.symbol ?? '';
    const paid = TemplateReader.getLanguageById2(PAID_TEXT, tiers.at(-1)!.count);
    const missing = TemplateReader.getLanguageById2(MISSING_TEXT, Math.max((tier.goal || money(tier)) - tier.count, 0));
    drawGoalCard(
      this.view.getChild('com_goal'),
      {
        title: `${symbol}${money(tier)}`,
        progress: `${paid}  ·  ${missing}`,
        rewards: String(tier.row.rewards),
        status: tier.status,
      },
      {
        title: TemplateReader.getLanguageById(Text.NOT_REACHED),
        go: isStart(activity.activityId) ? () => prompt(PAY_MORE_TEXT) : null,
      },
      () => ActivityLogic.sendGetReward(activity.activityId, tier.id),
    );
    const list = this.view.getChild('lst_pay');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/Doublepay.lst_pay_item'>) => {
      item.setPage('cState', tiers[index].status);
      item.getChild('title').text = `${symbol}${money(tiers[index])}`;
    });
    list.numItems = tiers.length;
  }
}
