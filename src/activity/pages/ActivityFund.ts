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
import { rowsOf } from '../activityRows';
import { inClaimOrder, type RowState, stateOf } from '../rowStates';
import { drawSaleButton } from '../stateButton';
import { drawTargetRow } from '../targetRow';

const OWNERS_TEXT = 108118;
const BUY_FIRST_TEXT = 108379;
/** Rows with a lower type belong to a fund that is no longer sold. */
const FIRST_TYPE = 200;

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

  refresh(activity: ActivityInfo): void {
    const { mapItem, mapOtherInfo } = activity;
    const rows = rowsOf('Fund_2').filter(({ id, type }) => mapItem.has(id) && Number(type) >= FIRST_TYPE);
    const isBought = (type: number) => !!mapOtherInfo[`fund${Math.floor(type / 100)}`];
    const top = this.view.getChild('com_buy');
    const owners = mapOtherInfo[`globalfund${Number(rows.at(-1)?.type)}`] ?? 0;
    top.getChild('text_people').text = TemplateReader.getLanguageById2(OWNERS_TEXT, owners);
    drawSaleButton(top.getChild('btn_buy'), isBought(FIRST_TYPE) ? CLAIMED : WAITING, {
      product: GameDataConfig.ACTIVITY_FUND_BIG_2,
      taken: Text.BOUGHT,
    });
    const steps = inClaimOrder(rows.map((row) => stateOf(activity, row)));
    const list = this.view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.renderReward(item, steps[index], isBought(Number(steps[index].row.type))),
    );
    list.numItems = steps.length;
  }

  private renderReward(item: UiOf<'Activity/target_row'>, step: RowState, isBought: boolean): void {
    const waits = step.status === CLAIMABLE && !isBought;
    const title = ComFunConfig.formate(String(step.row.desc), step.count, step.goal);
    const go = waits ? () => prompt(BUY_FIRST_TEXT) : null;
    drawTargetRow(item, this.binding.m_activityId, waits ? { ...step, status: WAITING } : step, title, {
      go,
      title: waits ? TemplateReader.getLanguageById(Text.CLAIM) : undefined,
    });
  }
}
