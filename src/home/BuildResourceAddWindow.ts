import { ComFunConfig } from '../core/ComFunConfig';
import { costCount } from '../core/costs';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { BagLogic } from '../items/BagLogic';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { keepOffers } from './keepOffers';
import { getUseItem } from './packChoice';
import { ResourceNeed } from './panelRecords';
import { canAfford, drawPack, type PackOffer, packsOf, PacksPage } from './resourcePacks';
import { MessageBoxKind } from '../core/MessageBoxKind';

const PACKS_GIVE_TEXT = 702011;
const NO_PACKS_TEXT = 702210;

/** Window with the packs (items) that contain a missing resource. The player can use or buy them. */
export class BuildResourceAddWindow extends QF_Window<'Home/BuildResourceAddLayer'> {
  private need = new ResourceNeed();
  private offers: PackOffer[] = [];
  /** Displayed packs. Used-up packs keep their row, so that a repeated tap buys nothing. */
  private rows: PackOffer[] = [];

  constructor() {
    super('Home/BuildResourceAddLayer');
    const { use, buy } = this;
    this.view.getChild('list_item').setRenderer(this, (index, row) => {
      const offer = this.rows[index];
      drawPack(row, offer, { isAvailable: this.offers.includes(offer), owner: this, use, buy });
    });
    this.view.getChild('btn_auto').onClick(this, this.onAuto);
  }

  private get stock(): number {
    return CharData.getResValue(Number(this.need.needResType));
  }

  private get missing(): number {
    return Number(this.need.needResValue) - this.stock;
  }

  /**
   * Lists the packs with a resource that the player lacks. `record` names the resource and the amount that he needs. If
   * he has that amount already, this window stays closed.
   */
  override onDisplay(record: ResourceNeed | null = null): boolean {
    // When the player returns to this window, it shows the same resource as before.
    const isReturn = record?.isPanelBack;
    if (record && !isReturn) this.need = record;
    const hasEnough = this.missing <= 0;
    if (hasEnough) {
      // The player only wants to add to his stock. The warehouse lists the packs for that.
      const wantsMore = !isReturn;
      if (wantsMore) openPanel(P.WAREHOUSE_DLG, { resID: Number(this.need.needResType) });
      return false;
    }
    super.onDisplay(record);
    for (const type of [E.BUILD_UPDATE, E.BUILD_HARVEST]) GameEventManager.on(type, this, () => this.update());
    this.rows = [];
    this.update();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows how much of the resource is missing, and the packs that contain it. Closes as soon as nothing is missing. */
  update(): void {
    const { view, stock, missing } = this;
    if (missing <= 0) {
      this.closeInterface();
      return;
    }
    const resource = Number(this.need.needResType);
    ComSlot.setComSlot(view.getChild('com_Item_icon'), `${ComSlot.ITEM}:${resource}:0`);
    view.getChild('txt_item_value').text = TemplateReader.getLanguageById2(Text.NEEDED, itemRow(resource)?.name);
    view.getChild('txt_item_need_value').text = ComFunConfig.frameColorCurrAndNeed(
      stock,
      Number(this.need.needResValue),
    );
    this.offers = packsOf(resource);
    // Packs that have been used up keep their rows, so that a repeated tap does not use or buy another pack.
    this.rows = keepOffers(this.rows, this.offers);
    view.getChild('list_item').numItems = this.rows.length;
    view.setPage('c_type', this.rows.length ? PacksPage.PACKS : PacksPage.NO_PACKS);
    this.showAutomaticUse();
  }

  /** Shows how much the player gets if the game chooses which of his packs to use. */
  private showAutomaticUse(): void {
    const { view } = this;
    const amountIn = new Map(this.offers.map(({ itemID, amount }) => [itemID, amount]));
    const chosenPacks = getUseItem(this.plain, this.missing);
    const total = chosenPacks.reduce((sum, { itemID, itemNum: count }) => sum + count * amountIn.get(itemID)!, 0);
    view.getChild('txt_auto_item_total_vale').text = total
      ? TemplateReader.getLanguageById2(PACKS_GIVE_TEXT, total)
      : TemplateReader.getLanguageById(NO_PACKS_TEXT);
    view.getChild('btn_auto').enabled = total > 0;
  }

  /** Packs that contain nothing but this resource. The button "use automatically" uses only such packs. */
  private get plain(): PackOffer[] {
    return this.offers.filter(({ isPlain }) => isPlain);
  }

  /** Lets the player choose how many packs to use, and recommends as many as are missing. */
  private readonly use = ({ itemID }: PackOffer): void => {
    openPanel(P.BAG_USE_WND, { itemID, needValue: Math.max(this.missing, 0) });
  };

  /** Buys a pack and uses it at once, after the player has confirmed the price. */
  private readonly buy = (offer: PackOffer): void => {
    if (!canAfford(offer)) return;
    const { itemID, shopID, cost } = offer;
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.BUY_RES_PACK,
      price: costCount(cost),
      content: TemplateReader.getLanguageById2(Text.ASK_BUY_FOR_GOLD, costCount(cost), itemRow(itemID)?.name),
      okHandler: Callback.of(null, () => BagLogic.sendUseItem({ itemID, itemNum: 0, buyNum: 1, shopID })),
    });
  };

  /** Shows which packs the game has chosen, so that the player can use them all at once. */
  private onAuto(): void {
    openPanel(P.BUILD_RESOURCE_AUTO_ADD_WND, {
      needResType: this.need.needResType,
      needResValue: this.need.needResValue,
      maxValue: this.plain.reduce((sum, { amount, owned }) => sum + amount * owned, 0),
      aryItemUse: getUseItem(this.plain, this.missing),
    });
  }
}
