import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';

// Items that start automatic building.

let m_aryAutoCreateItems: string[] = [];

/** Ids of the items for automatic building that the shop sells. */
export function getBuildAutoCreateItems(): string[] {
  if (!m_aryAutoCreateItems.length) {
    m_aryAutoCreateItems = (TemplateReader.getShopByType(GameDataConfig.SHOP_TYPE_BUILD_AUTO_CREATE) ?? []).map(
      (row) => row.item.split(':')[1],
    );
  }
  return m_aryAutoCreateItems;
}

export function isBuildAutoCreateItem(itemId: number | string): boolean {
  return getBuildAutoCreateItems().includes(String(itemId));
}
