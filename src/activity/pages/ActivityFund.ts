import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { type ActivityRow, rowsOf } from '../activityRows';
import { inClaimOrder, type RowState, stateOf } from '../rowStates';
import { drawSaleButton } from '../stateButton';
import { drawTargetRow } from '../targetRow';

const OWNERS_TEXT = 108118;
const BUY_FIRST_TEXT = 108379;
/** Lowest column `type` of the fund that is sold. Rows with a lower type belong to an earlier fund. */
const FIRST_TYPE_ON_SALE = 200;

/** Whether the player has bought the fund of a row. The hundreds digit of its `type` is the number of the fund. */
const isFundBought = ({ mapOtherInfo }: ActivityInfo, type: number): boolean =>
  !!mapOtherInfo[`fund${Math.floor(type / 100)}`];

/**
 * A fund that the player buys once. The fund pays a reward for each goal in the table `Fund_2`, including goals that
 * the player has already reached.
 */
export class ActivityFund extends ActivityPage<'Activity/Fund'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1019;

  constructor() {
    super('Activity/Fund', [GameEventType.RECHARGE_UPDATA]);
  }

  /** Draws the price of the fund and its rewards, which the player sees before he buys it. */
  refresh(activity: ActivityInfo): void {
    // The `type` of a row says to which fund it belongs.
    const isOfEarlierFund = ({ type }: ActivityRow) => Number(type) < FIRST_TYPE_ON_SALE;
    const rows = rowsOf('Fund_2').filter((row) => activity.mapItem.has(row.id) && !isOfEarlierFund(row));
    const typeOnSale = Number(rows.at(-1)?.type);
    this.drawOffer(activity, typeOnSale);
    const steps = inClaimOrder(rows.map((row) => stateOf(activity, row)));
    const list = this.view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.renderReward(item, steps[index], isFundBought(activity, Number(steps[index].row.type))),
    );
    list.numItems = steps.length;
  }

  /** Draws the button that buys the fund, and how many players own it. */
  private drawOffer(activity: ActivityInfo, typeOnSale: number): void {
    const top = this.view.getChild('com_buy');
    const ownerCount = activity.mapOtherInfo[`globalfund${typeOnSale}`] ?? 0;
    top.getChild('text_people').text = TemplateReader.getLanguageById2(OWNERS_TEXT, ownerCount);
    drawSaleButton(top.getChild('btn_buy'), isFundBought(activity, FIRST_TYPE_ON_SALE) ? CLAIMED : WAITING, {
      product: GameDataConfig.ACTIVITY_FUND_BIG_2,
      taken: Text.BOUGHT,
    });
  }

  /** Draws a level and its reward. A player who has reached it without the fund is told to buy the fund first. */
  private renderReward(item: UiOf<'Activity/target_row'>, step: RowState, isBought: boolean): void {
    const needsFund = step.status === CLAIMABLE && !isBought;
    const title = ComFunConfig.formate(String(step.row.desc), step.count, step.goal);
    const shownStep = needsFund ? { ...step, status: WAITING } : step;
    drawTargetRow(item, this.binding.m_activityId, shownStep, title, {
      go: needsFund ? () => prompt(BUY_FIRST_TEXT) : null,
      title: needsFund ? TemplateReader.getLanguageById(Text.CLAIM) : undefined,
    });
  }
}
