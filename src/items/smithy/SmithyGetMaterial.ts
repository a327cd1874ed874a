import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { costItem, costOf, type ShopRow, soldItem } from '../../shop/ShopItemData';
import { priceOf } from '../../shop/shopRules';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource } from '../../ui/widgets/costLine';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import type { SmithyGetMaterialData } from './smithyRecords';
import { ONE_MATERIAL, findBoxes } from './materialBoxes';

/** Corner mark of the boxes that contain the wanted material. */
const WANTED_MARK = 3;
/** Value of `type` in the record of the count window: it only asks for the count and buys nothing itself. */
const ASKS_FOR_COUNT = 1;

/**
 * Window that sells boxes of materials, from which the player forges equipment, and opens them at once. It is opened
 * for a material that the player lacks, and lists the boxes that contain this material, or all boxes of a set.
 */
export class SmithyGetMaterial extends QF_Window<'Smithy/GetMaterial'> {
  private record!: SmithyGetMaterialData;
  /** Shop entries of the boxes. */
  private goods: ShopRow[] = [];
  /** Boxes that contain the wanted material. The window marks them. */
  private wanted = new Set<ShopRow>();

  constructor() {
    super('Smithy/GetMaterial');
    const list = this.view.getChild('lst_shop');
    list.setVirtual();
    list.setRenderer(this, this.drawGoods);
  }

  override onDisplay(record: SmithyGetMaterialData): boolean {
    super.onDisplay(record);
    this.record = record;
    ({ goods: this.goods, wanted: this.wanted } = findBoxes(record));
    this.refresh();
    this.view.setPage('c_aim', record.type === ONE_MATERIAL);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerSyncLocalAttrReq, this, this.refresh);
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  /** Shows how much the player has of the wanted material, and the boxes. */
  private refresh(): void {
    const { view, record } = this;
    const material = itemRow(record.itemID);
    if (material) {
      nameItem(view.getChild('text_name'), material);
      const count = ComFunConfig.frameColorCurrAndNeed2(BagData.inst.getItemNum(record.itemID), record.needNum);
      view.getChild('text_num').text = `(${count})`;
    }
    view.getChild('lst_shop').numItems = this.goods.length;
  }

  /** Draws a box with the button to open it or, if the player has none, to buy it. */
  private drawGoods(index: number, line: UiOf<'Smithy/GetMaterial.lst_shop_item'>): void {
    const row = this.goods[index];
    const box = soldItem(row);
    const ownedBoxes = BagData.inst.getItemNum(box);
    const isWanted = this.wanted.has(row);
    const button = line.getChild('btn_OK');
    button.title = TemplateReader.getLanguageById(ownedBoxes ? Text.USE : Text.BUY);
    button.getChild('ani_light').visible = isWanted;
    button.offAll(this).onClick(this, this.buyOrOpen, [row]);

    const slotText = `${ComSlot.ITEM}:${box}:${ownedBoxes}`;
    ComSlot.setComSlot(line.getChild('com_icon'), slotText, ownedBoxes > 0).setAngleMark(isWanted ? WANTED_MARK : 0);
    nameItem(line.getChild('text_name'), itemRow(box));
    line.getChild('text_des').text = itemRow(box)?.desc ?? '';

    const priceLabel = line.getChild('com_cost');
    priceLabel.visible = !ownedBoxes;
    priceLabel.icon = ResConfig.getUItemIconUrl(costItem(row));
    // Red if the player cannot pay.
    const color = canPay(priceOf(row), 1) ? GameDataConfig.RGB_C_WHITE : GameDataConfig.RGB_C_JINGSHIHONGColor;
    priceLabel.title = ComFunConfig.frameColor(costOf(row), color);
  }

  /**
   * Opens the player's boxes of this kind. If he has none, he chooses how many to buy, and these are opened at once.
   */
  private buyOrOpen(row: ShopRow): void {
    const itemID = soldItem(row);
    const ownedBoxes = BagData.inst.getItemNum(itemID);
    if (ownedBoxes === 1) this.open(row, 1);
    else if (ownedBoxes > 1) openPanel(PanelManageIdx.BAG_USE_WND, { itemID });
    else if (payOrSource(priceOf(row).split(',')[0])) this.askForCount(row);
  }

  private askForCount(row: ShopRow): void {
    const panels = ManageBasis.PanelManage;
    const choice = panels.getPanelUIParam(PanelManageIdx.SHOP_BUY_WND)!;
    const onCallbackOK = Callback.of(null, () => this.open(row, choice.useNum));
    panels.showPanel(
      PanelManageIdx.SHOP_BUY_WND,
      Object.assign(choice, { type: ASKS_FOR_COUNT, itemID: soldItem(row), shopId: row.id, onCallbackOK }),
    );
  }

  /** Opens `count` boxes. The same request buys the missing ones. */
  private open(row: ShopRow, count: number): void {
    const itemID = soldItem(row);
    const itemNum = Math.min(BagData.inst.getItemNum(itemID), count);
    BagLogic.sendUseItem({ itemID, shopID: row.id, itemNum, buyNum: count - itemNum });
  }
}
