import { GameDataConfig } from '../../core/GameDataConfig';
import { ShopLogic } from '../../shop/ShopLogic';
import { type ShopRow, soldItem } from '../../shop/ShopItemData';
import type { SmithyGetMaterialData } from './smithyRecords';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../itemRow';
import { materialOf } from './forging';
import { splitList } from '../../core/splitList';

// Boxes in the shop that contain materials for forging equipment. A box gives one of the items that it can contain.

/** Value of `type` in the window's record: sells the boxes that contain one material. */
export const ONE_MATERIAL = 0;

/**
 * The shop entries of the boxes to sell: those that contain one material (`type` is `ONE_MATERIAL`), or those for a set.
 * `wanted` are the boxes that give the wanted material.
 */
export function findBoxes({ type, itemID: material, suitId: set }: SmithyGetMaterialData): {
  goods: ShopRow[];
  wanted: Set<ShopRow>;
} {
  if (type === ONE_MATERIAL) {
    // The material with quality 0 lists the shop entries of its boxes.
    const goods = splitList(itemRow(materialOf(material, 0))?.data).flatMap(
      (id) => TemplateReader.getTemplateById(TemplateReader.SHOP, id) ?? [],
    );
    const containsMaterial = (row: ShopRow) =>
      splitList(itemRow(soldItem(row))?.data).some((box) => contentsOf(box).includes(String(material)));
    return { goods, wanted: new Set(goods.filter(containsMaterial)) };
  }

  const allGoods = set > 0 ? goodsOf(set) : [];
  const wantedGoods = allGoods.filter((row) => yieldsOnly(soldItem(row), material));
  const wanted = new Set(wantedGoods);
  const otherGoods = allGoods.filter((row) => !wanted.has(row)).sort((a, b) => a.id - b.id);
  // Boxes with only the wanted material come first.
  return { goods: [...wantedGoods, ...otherGoods], wanted };
}

/** The boxes with materials that the shop sells for a set. */
function goodsOf(set: number) {
  return ShopLogic.getShopData(GameDataConfig.SHOP_TYPE_EQUIP_MATERIAL)
    .aryItem.map(({ temShop }) => temShop)
    .filter((row) => row.tab === set);
}

const idOf = (entry: string) => entry.split(':')[1];
/** Ids of the items that a random box can contain. */
const contentsOf = (box: string) =>
  (TemplateReader.getRateBoxItemArray(box) ?? []).flatMap((entry) => splitList(entry)).map(idOf);

/**
 * Whether the shop item `goods` contains a box that holds nothing but this material, in any quality. A box without
 * contents ends the search with false.
 */
export function yieldsOnly(goods: number, material: number | string): boolean {
  const withoutQuality = (id: string) => id.slice(0, -1);
  for (const box of splitList(itemRow(goods)?.data)) {
    const contents = contentsOf(box);
    if (!contents.length) return false;
    if (contents.every((id) => withoutQuality(id) === withoutQuality(String(material)))) return true;
  }
  return false;
}
