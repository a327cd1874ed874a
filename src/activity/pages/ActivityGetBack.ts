import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { canPay } from '../../core/costs';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { MessageBoxID } from '../../core/MessageBoxID';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice, showSource } from '../../ui/widgets/costLine';
import { ActivityGetBackLogic } from '../ActivityGetBackLogic';
import { fetched, type GetBackItemInfo, GETBACK_STATUS } from '../missedResources';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ASK_GOLD_TEXT = 1019001;

/** Pages of the controller `c_status` of the view: what the player can still get. */
enum Offer {
  HALF_FREE,
  PAID_ONLY,
  NOTHING_LEFT,
  NOTHING_MISSED,
}
type Item = UiOf<'Welfare/GetBack.lst_getback_item'>;
/** Value used instead of the id of a feature: claims the resources of all features. */
const ALL_FEATURES = 0;

const claimFreeHalf = (functionId: number) => ActivityGetBackLogic.sendReceiveMsg(functionId, true);
const claimRestForPrice = (functionId: number) => ActivityGetBackLogic.sendReceiveMsg(functionId, false);
/** The resources of a feature that the player can still claim. */
const restOf = (missed: GetBackItemInfo) => fetched(missed, false);
/** `NOT_GET`: nothing is claimed yet. `MONEY_GET`: everything is claimed. */
const { NOT_GET, MONEY_GET } = GETBACK_STATUS;

/**
 * Resources that the player missed yesterday, listed by the game features that would have brought them. He can claim half
 * of them for free, and the rest for a price: for each feature, or for all at once.
 */
export class ActivityGetBack extends ActivityPage<'Welfare/GetBack'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1008;
  /** The listed game features, in the order that the player sees. */
  private rows: GetBackItemInfo[] = [];

  constructor() {
    super('Welfare/GetBack', [GameEventType.GETBACK_RESOURCES_UPDATE]);
    ActivityGetBackLogic.isFirstShow = false;
    this.view.getChild('btn_half').onClick(this, () => claimFreeHalf(ALL_FEATURES));
    this.view.getChild('btn_all').onClick(this, () => this.buy(ALL_FEATURES, this.openFeatures.length));
  }

  override onDisplay(record: ActivityParam): boolean {
    this.rows = [];
    return super.onDisplay(record);
  }

  /**
   * Called when the page opens and after each change: lists the game features with the resources that the player missed
   * there, and the price for all of them.
   */
  refresh(): void {
    const { view, openFeatures } = this;
    const completed = ActivityGetBackLogic.resourcesArr.filter(({ status }) => status === MONEY_GET);
    const features = [...openFeatures, ...completed];
    const idsToShow = features.map(({ functionId }) => functionId);
    // On a new day, the features of the previous day disappear.
    const shownBefore = this.rows.filter(({ functionId }) => idsToShow.includes(functionId));
    // Completed features are last when the page opens. After that, no row moves while the player claims.
    const rows = keepRows(shownBefore, features, ({ functionId }) => functionId);
    this.rows = rows;

    const offer = this.offerFor(rows);
    view.setPage('c_status', offer);
    const list = view.getChild('lst_getback');
    list.setRenderer(this, (index: number, item: Item) => this.drawRow(item, rows[index]));
    list.numItems = rows.length;
    showPrice(view.getChild('com_cost_all'), ActivityGetBackLogic.price, openFeatures.length);
    view.getChild('btn_half').showRedPoint(offer === Offer.HALF_FREE);
  }

  /** Features whose resources are not yet claimed completely. */
  private get openFeatures() {
    return ActivityGetBackLogic.resourcesArr.filter(({ status }) => status !== MONEY_GET);
  }

  /** What the player can still get, for the whole page. */
  private offerFor(rows: readonly GetBackItemInfo[]): Offer {
    if (!rows.length) return Offer.NOTHING_MISSED;
    if (!this.openFeatures.length) return Offer.NOTHING_LEFT;
    const hasFreeClaim = rows.some(({ status }) => status === NOT_GET);
    return hasFreeClaim ? Offer.HALF_FREE : Offer.PAID_ONLY;
  }

  /** Draws a feature with the missed resources, and with buttons for the free half and for all that is left. */
  private drawRow(item: Item, missed: GetBackItemInfo): void {
    const { functionId, status } = missed;
    item.name = `missed_${functionId}`;
    item.setPage('c_status', status);
    item.getChild('text_name').text =
      TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, functionId)?.name ?? '';
    this.drawResources(item, missed);
    showPrice(item.getChild('com_cost_all'), ActivityGetBackLogic.price);

    const [freeButton, payButton] = [item.getChild('btn_half'), item.getChild('btn_all')];
    // Rows are reused: remove the listeners for the previous feature.
    for (const button of [freeButton, payButton]) button.offAll(this);
    freeButton.showRedPoint(status === NOT_GET);
    freeButton.onClick(this, () => claimFreeHalf(functionId));
    const featureCount = 1;
    payButton.onClick(this, () => this.buy(functionId, featureCount));
  }

  /** Draws the resources that the player can still get. Once everything is claimed, draws all that he has missed. */
  private drawResources(item: Item, missed: GetBackItemInfo): void {
    const isAllClaimed = missed.status === MONEY_GET;
    const resources = isAllClaimed ? missed.resoucesArr : restOf(missed);
    const slots = item.getChild('lst_rewards');
    slots.itemRenderer = (index: number, slot: UiOf<'Common/Com_Slot_Default'>) => {
      const [, id, count] = resources[index].split(':').map(Number);
      const comSlot = ComSlot.setComSlot(slot, resources[index]);
      if (id === GameDataConfig.RESOURCE_ID_EXP) comSlot.showSetExp(count, ActivityGetBackLogic.rate);
    };
    slots.numItems = resources.length;
  }

  /** Buys back all that is left of one feature, or of `ALL_FEATURES`. `featureCount` is the number to pay for. */
  private buy(functionId: number, featureCount: number): void {
    const [type, id, pricePerFeature] = ActivityGetBackLogic.price.split(':').map(Number);
    const price = pricePerFeature * featureCount;
    const cost = `${type}:${id}:${price}`;
    const claim = () => claimRestForPrice(functionId);
    if (!canPay(cost)) return showSource(cost);

    // The player is only asked before he spends gold.
    const costsGold = id === GameDataConfig.RESOURCE_ID_GOLD;
    if (!costsGold) return claim();
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.SHOP_USE_GOLD,
      price,
      // Closes the question when the number of features changes, because the price may be wrong then.
      about: () => this.openFeatures.length,
      content: TemplateReader.getLanguageById2(ASK_GOLD_TEXT, price),
      okHandler: Callback.of(null, claim),
    });
  }
}
