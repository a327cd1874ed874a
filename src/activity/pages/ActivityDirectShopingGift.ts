import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { PackChoices } from '../../ui/widgets/PackChoices';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { firstRows, isOnSale } from '../activityRows';
import { WAITING } from '../ActivityItemInfo';
import { stateOf } from '../rowStates';
import { drawSaleButton } from '../stateButton';
import { formerPriceOf } from '../productPrices';
import { drawPicture } from './packPicture';

type Item = UiOf<'TimeDirect/TimeDirect.lst_item_item'>;
type Pack = RowOf<'TimeDirect_1'>;

const LEFT_TEXT = 1106023;

/**
 * Packs that are on sale for a limited time. The contents of a pack can be "3:10001:300|1,2": a fixed reward
 * ("type:id:count"), and one reward from each of the boxes 1 and 2, which the player chooses before he pays.
 *
 * `drawPack` draws a pack: its picture, its texts, its contents and the button that buys it. `tick` runs every second,
 * updates the times left, and redraws the page when a sale begins or ends.
 */
export class ActivityDirectShopingGift extends ActivityPage<'TimeDirect/TimeDirect'> {
  protected override readonly background = 'armoury';
  protected override readonly hero = 1205;
  private m_tabName = '';
  /** Number of times that the page was opened. A pack with several pictures shows another one each time. */
  private m_OpenIdx = -1;
  /** Ids of the packs that are shown. */
  private m_aryShowItem: number[] = [];
  private readonly choices = new PackChoices();

  constructor() {
    super('TimeDirect/TimeDirect');
  }

  override onDisplay(record: ActivityParam): boolean {
    this.m_OpenIdx++;
    this.m_tabName = record.tabName;
    return super.onDisplay(record);
  }

  refresh(activity: ActivityInfo): void {
    const packs = this.packsOf(activity);
    this.m_aryShowItem = packs.map(({ id }) => id);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: Item) => this.drawPack(activity, packs[index], item));
    list.numItems = packs.length;
  }

  /** The packs that are on sale now, on the tab of this page. */
  private packsOf(activity: ActivityInfo): Pack[] {
    return firstRows<Pack>(activity)
      .filter((row) => isOnSale(activity, row) && (!this.m_tabName || row.tabname === this.m_tabName))
      .sort((a, b) => a.sort - b.sort);
  }

  /** Draws a pack with its price, its contents and the time left. */
  private drawPack(activity: ActivityInfo, pack: Pack, item: Item): void {
    const { id, title, text, rechargeid, discount, ratio, discounticon: hasBadge } = pack;
    const { left: purchasesLeft } = stateOf(activity, pack);
    item.name = `pack_${id}`;
    drawPicture(pack, item, this.m_OpenIdx);
    item.getChild('text_title').text = title;
    item.getChild('text_gift').text = text;

    const badge = item.getChild('com_badge');
    badge.visible = !!hasBadge;
    badge.getChild('title').text = ratio;
    item.getChild('text_paytime').text = TemplateReader.getLanguageById2(LEFT_TEXT, purchasesLeft);
    item.getChild('text_time').text = timeText(activity, pack);

    const isDiscounted = rechargeid > 0 && discount > 0;
    item.getChild('text_oldpirce').text = isDiscounted ? formerPriceOf(rechargeid, discount) : '';
    this.drawContents(activity, pack, item);
  }

  /**
   * Draws the contents of a pack and the button that buys it. The contents are "fixed reward,…|choice box,…". The
   * player must choose a reward from each box before he pays.
   */
  private drawContents(activity: ActivityInfo, pack: Pack, item: Item): void {
    const { activityId } = activity;
    const { id, rechargeid } = pack;
    const { status } = stateOf(activity, pack);
    const contents = LegionLogic.screenRewardByLegion(pack.rewards);
    const [fixedRewards, choiceBoxes] = contents.split('|');
    const hasChoice = !!choiceBoxes;
    item.setPage('c_type', hasChoice);
    // `com_choose` shows the fixed rewards too if the player has a choice.
    fillRewards(item.getChild('lst_rewards'), hasChoice ? '' : fixedRewards);
    const choice = item.getChild('com_choose');
    if (hasChoice && status === WAITING) this.choices.showForSale(choice, id, contents);
    else if (hasChoice) this.choices.showBought(choice, contents, activity.tempRewards.get(id));

    // The payment also names the rewards that the player has chosen.
    const order = `${activityId}_${id}`;
    const ext = hasChoice ? () => this.choices.paymentText(choice, order) : order;
    // Packs without a product are free.
    const sale = rechargeid > 0 ? { product: rechargeid, ext } : {};
    drawSaleButton(item.getChild('btn_buy'), status, sale, () => sendGetReward(activityId, id));
  }

  /** Updates the times left. Redraws the page when a sale begins or ends. */
  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const packs = this.packsOf(activity);
    // `m_aryShowItem` contains the ids of the packs that are shown now.
    const hasChanged = String(packs.map(({ id }) => id)) !== String(this.m_aryShowItem);
    if (hasChanged) return this.refresh(activity);
    packs.forEach((pack, index) => {
      const item = this.view.getChild('lst_item').rowAt(index) as Item | null;
      if (item) item.getChild('text_time').text = timeText(activity, pack);
    });
  }
}

/** Time until the sale of a pack ends. */
function timeText({ startTime }: ActivityInfo, { time, closetime }: Pack): string {
  const secondsLeft = startTime + time + closetime - CharData.getCurServerTime();
  return (
    TemplateReader.getLanguageById(Text.REFRESHES_IN) + ComFunConfig.frameTime(Math.max(Math.ceil(secondsLeft), 0))
  );
}
