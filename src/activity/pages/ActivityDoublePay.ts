import { sendGetReward } from '../claims';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { drawGoalCard } from '../offerCard';
import { rowStates, type RowState } from '../rowStates';
import { isStart } from '../runningActivities';

const PAID_TEXT = 110210;
const MISSING_TEXT = 110211;
const PAY_MORE_TEXT = 110216;

const moneyOf = ({ row }: RowState): number => Number(row.money);

/** The amount that a reward requires, with its currency. */
function priceText(target: RowState): string {
  const currency = TemplateReader.getTemplateArray(TemplateReader.RECHARGE)[0]?.symbol ?? '';
  return `${currency}${moneyOf(target)}`;
}

/** Rewards for paying certain amounts. Shows the first reward that is not claimed. */
export class ActivityDoublePay extends ActivityPage<'Activity/Doublepay'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1017;

  constructor() {
    super('Activity/Doublepay', [GameEventType.RECHARGE_UPDATA]);
  }

  /** Draws the first amount whose reward is not claimed, and a line with the states of all amounts. */
  refresh(activity: ActivityInfo): void {
    const targets = rowStates(activity).sort((a, b) => moneyOf(a) - moneyOf(b) || a.id - b.id);
    const lastTarget = targets.at(-1);
    const currentTarget = targets.find(({ status }) => status !== CLAIMED) ?? lastTarget;
    if (!lastTarget || !currentTarget) return;

    // Until the server has sent the goal, the amount in the table is used.
    const neededAmount = currentTarget.goal || moneyOf(currentTarget);
    const missingAmount = Math.max(neededAmount - currentTarget.count, 0);
    const { count: paidAmount } = lastTarget;
    const paidText = TemplateReader.getLanguageById2(PAID_TEXT, paidAmount);
    const missingText = TemplateReader.getLanguageById2(MISSING_TEXT, missingAmount);

    const goal = {
      title: priceText(currentTarget),
      progress: `${paidText}  ·  ${missingText}`,
      rewards: String(currentTarget.row.rewards),
      status: currentTarget.status,
    };
    const buttonBeforeGoal = {
      title: TemplateReader.getLanguageById(Text.NOT_REACHED),
      go: isStart(activity.activityId) ? () => prompt(PAY_MORE_TEXT) : null,
    };
    const claim = () => sendGetReward(activity.activityId, currentTarget.id);
    drawGoalCard(this.view.getChild('com_goal'), goal, buttonBeforeGoal, claim);
    this.drawTargets(targets);
  }

  /** Draws a line with all amounts, and whether their rewards are claimed. */
  private drawTargets(targets: readonly RowState[]): void {
    const list = this.view.getChild('lst_pay');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/Doublepay.lst_pay_item'>) => {
      item.setPage('cState', targets[index].status);
      item.getChild('title').text = priceText(targets[index]);
    });
    list.numItems = targets.length;
  }
}
