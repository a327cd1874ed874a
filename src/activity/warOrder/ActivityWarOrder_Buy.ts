import type { ComPublicData } from '../../core/ComPublicData';
import { numberSetting } from '../../core/numberSetting';
import { purchaseCost } from '../../core/purchaseCost';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { ActivityWarOrderLogic } from './ActivityWarOrderLogic';
import { priceList, termsOf } from './warOrderRules';

const REWARDS_UP_TO_TEXT = 108163;
const LEVELS_MORE_TEXT = 108164;
const PURCHASES_LEFT_TEXT = 108165;
const LEVEL_TEXT = 108520;

interface Gain {
  entry: string;
  level: number;
}

/** Sells levels of a war order for gold. */
export class ActivityWarOrder_Buy extends ActivityWindow<'WarOrder/CrossWarOrder_nextlevel'> {
  /** Number of rewards for the selected levels. When it changes, the list scrolls to the last of them. */
  private gained = 0;

  constructor() {
    super('WarOrder/CrossWarOrder_nextlevel');
    const slider = this.view.getChild('bar_one');
    slider.on('change', this, () => this.binding.update());
    const step = (by: number) => () => {
      slider.value = Math.min(Math.max(slider.value + by, slider.min), slider.max);
      this.binding.update();
    };
    this.view.getChild('btn_add').onClick(this, step(1));
    this.view.getChild('btn_reduce').onClick(this, step(-1));
    this.view.getChild('btn_buy').onClick(this, this.doBuy);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const slider = this.view.getChild('bar_one');
    slider.min = slider.value = 1;
    this.gained = 0;
    return super.onDisplay(record);
  }

  refresh(activity: ActivityInfo): void {
    const { level = 0, buyLv = 0 } = activity.mapOtherInfo;
    const purchasesLeft = numberSetting(termsOf(activity.temActivityDefine.id).levelsForGold) - buyLv;
    const most = Math.min(ActivityWarOrderLogic.getMaxLv(activity.activityId) - level, purchasesLeft);
    if (most <= 0) {
      this.closeInterfaceAndRestore();
      return;
    }
    this.view.getChild('bar_one').max = most;
    this.refBuyRwd(activity, most);
    this.view.getChild('text_downtwo').text = TemplateReader.getLanguageById2(PURCHASES_LEFT_TEXT, purchasesLeft);
  }

  /** Lists the rewards of the next `most` levels, which can be bought, and shows the price of the selected levels. */
  private refBuyRwd(activity: ActivityInfo, most: number): void {
    const { view } = this;
    const { level = 0, isBuy = 0 } = activity.mapOtherInfo;
    const count = Math.min(view.getChild('bar_one').value, most);
    const gains = ActivityWarOrderLogic.levelRows(activity)
      .filter(({ warlv }) => warlv > level && warlv <= level + most)
      .flatMap(({ warlv, freerewards, payrewards }): Gain[] =>
        [...splitList(freerewards), ...splitList(isBuy ? payrewards : '')].map((entry) => ({ entry, level: warlv })),
      );
    const gained = gains.filter((gain) => gain.level <= level + count).length;
    const list = view.getChild('lst_icon');
    list.setRenderer(this, (index: number, item: UiOf<'WarOrder/CrossWarOrder_nextlevel.lst_icon_item'>) => {
      const gain = gains[index];
      ComSlot.setComSlot(item.getChild('com_slot_item'), gain.entry).setReceive(gain.level <= level + count);
      item.getChild('title').text = itemRow(Number(gain.entry.split(':')[1]))?.name ?? '';
      item.getChild('text_level').text = TemplateReader.getLanguageById2(LEVEL_TEXT, gain.level);
    });
    list.numItems = gains.length;
    if (gained !== this.gained) list.scrollToView(Math.max(gained - 1, 0));
    this.gained = gained;
    const [first] = splitList(TemplateReader.getGameConfig(termsOf(activity.temActivityDefine.id).prices));
    showPrice(view.getChild('com_price'), `${first.split(':').slice(0, 2).join(':')}:${this.price(activity, count)}`);
    view.getChild('text_upone').text = TemplateReader.getLanguageById2(REWARDS_UP_TO_TEXT, level + count, gained);
    view.getChild('text_downone').text = TemplateReader.getLanguageById2(LEVELS_MORE_TEXT, count, level + count);
  }

  private price({ mapOtherInfo: { buyLv = 0 }, temActivityDefine: define }: ActivityInfo, count: number): number {
    return purchaseCost(priceList(TemplateReader.getGameConfig(termsOf(define.id).prices)), buyLv, count);
  }

  private doBuy(): void {
    const { activity, m_activityId: activityId } = this.binding;
    if (!activity) return;
    const count = this.view.getChild('bar_one').value;
    if (CharData.isShortOfGold(this.price(activity, count))) return;
    this.closeInterfaceAndRestore();
    ActivityWarOrderLogic.sendBuyLvReq(activityId, count);
  }
}
