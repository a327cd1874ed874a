import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { costItem, costOf, type ShopRow, soldItem } from '../../shop/ShopItemData';
import { priceOf } from '../../shop/shopRules';
import { ShopLogic } from '../../shop/ShopLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource } from '../../ui/widgets/costLine';
import { BagData } from '../BagData';
import { BagLogic } from '../BagLogic';
import { itemRow } from '../itemRow';
import { nameItem } from '../names';
import { materialOf } from './forging';
import type { SmithyGetMaterialData } from './smithyRecords';

const ONE_MATERIAL = 0;
const WANTED = 3;
const USES_AT_ONCE = 1;

const idOf = (entry: string) => entry.split(':')[1];
const contentsOf = (box: string) =>
  (TemplateReader.getRateBoxItemArray(box) ?? []).flatMap((entry) => splitList(entry)).map(idOf);

/**
 * Whether the shop item `goods` contains a box that holds nothing but this material, in any quality. A box without
 * contents ends the search with false.
 */
export function yieldsOnly(goods: number, material: number | string): boolean {
  const kind = (id: string) => id.slice(0, -1);
  for (const box of splitList(itemRow(goods)?.data)) {
    const contents = contentsOf(box);
    if (!contents.length) return false;
    if (contents.every((id) => kind(id) === kind(String(material)))) return true;
  }
  return false;
}

/** Window that sells boxes of materials and opens them at once. */
export class SmithyGetMaterial extends QF_Window<'Smithy/GetMaterial'> {
  private record!: SmithyGetMaterialData;
  private goods: ShopRow[] = [];
  /** Shop entries that contain the wanted material. */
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
    this.find();
    this.refresh();
    this.view.setPage('c_aim', record.type === ONE_MATERIAL);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerSyncLocalAttrReq, this, this.refresh);
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  private find(): void {
    const { type, itemID, suitId } = this.record;
    if (type === ONE_MATERIAL) {
      this.goods = splitList(itemRow(materialOf(itemID, 0))?.data).flatMap(
        (id) => TemplateReader.getTemplateById(TemplateReader.SHOP, id) ?? [],
      );
      this.wanted = new Set(
        this.goods.filter((row) =>
          splitList(itemRow(soldItem(row))?.data).some((box) => contentsOf(box).includes(String(itemID))),
        ),
      );
      return;
    }
    const ofSet =
      suitId > 0
        ? ShopLogic.getShopData(GameDataConfig.SHOP_TYPE_EQUIP_MATERIAL)
            .aryItem.map(({ temShop }) => temShop)
            .filter((row) => row.tab === suitId)
        : [];
    const targets = ofSet.filter((row) => yieldsOnly(soldItem(row), itemID));
    this.wanted = new Set(targets);
    this.goods = [...targets, ...ofSet.filter((row) => !this.wanted.has(row)).sort((a, b) => a.id - b.id)];
  }

  private refresh(): void {
    const { view, record } = this;
    const row = itemRow(record.itemID);
    if (row) {
      nameItem(view.getChild('text_name'), row);
      view.getChild('text_num').text =
        `(${ComFunConfig.frameColorCurrAndNeed2(BagData.inst.getItemNum(record.itemID), record.needNum)})`;
    }
    view.getChild('lst_shop').numItems = this.goods.length;
  }

  private drawGoods(index: number, line: UiOf<'Smithy/GetMaterial.lst_shop_item'>): void {
    const row = this.goods[index];
    const item = itemRow(soldItem(row));
    const ownedCount = BagData.inst.getItemNum(soldItem(row));
    const wanted = this.wanted.has(row);
    const button = line.getChild('btn_OK');
    button.title = TemplateReader.getLanguageById(ownedCount ? Text.USE : Text.BUY);
    button.getChild('ani_light').visible = wanted;
    button.offAll(this).onClick(this, this.buyOrOpen, [row]);
    ComSlot.setComSlot(
      line.getChild('com_icon'),
      `${ComSlot.ITEM}:${soldItem(row)}:${ownedCount}`,
      ownedCount > 0,
    ).setAngleMark(wanted ? WANTED : 0);
    nameItem(line.getChild('text_name'), item);
    line.getChild('text_des').text = item?.desc ?? '';
    const price = line.getChild('com_cost');
    price.visible = !ownedCount;
    price.icon = ResConfig.getUItemIconUrl(costItem(row));
    price.title = ComFunConfig.frameColor(
      costOf(row),
      canPay(priceOf(row), 1) ? GameDataConfig.RGB_C_WHITE : GameDataConfig.RGB_C_JINGSHIHONGColor,
    );
  }

  private buyOrOpen(row: ShopRow): void {
    const itemID = soldItem(row);
    const ownedCount = BagData.inst.getItemNum(itemID);
    if (ownedCount === 1) this.open(row, 1);
    else if (ownedCount > 1) openPanel(PanelManageIdx.BAG_USE_WND, { itemID });
    else if (payOrSource(priceOf(row).split(',')[0])) {
      const panels = ManageBasis.PanelManage;
      const choice = panels.getPanelUIParam(PanelManageIdx.SHOP_BUY_WND)!;
      const onCallbackOK = Callback.of(null, () => this.open(row, choice.useNum));
      panels.showPanel(
        PanelManageIdx.SHOP_BUY_WND,
        Object.assign(choice, { type: USES_AT_ONCE, itemID, shopId: row.id, onCallbackOK }),
      );
    }
  }

  /** Opens `count` boxes. The same request buys the missing ones. */
  private open(row: ShopRow, count: number): void {
    const itemID = soldItem(row);
    const itemNum = Math.min(BagData.inst.getItemNum(itemID), count);
    BagLogic.sendUseItem({ itemID, shopID: row.id, itemNum, buyNum: count - itemNum });
  }
}
