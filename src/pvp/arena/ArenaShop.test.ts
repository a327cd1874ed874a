/*
 * Drives the coin shop from a tap on a ware's buy button to the purchase window, and checks the
 * number of pieces left that the window shows.
 */
import { expect, it } from 'vitest';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { ShopData } from '../../shop/ShopData';
import { ShopItemData } from '../../shop/ShopItemData';
import { ShopLogic } from '../../shop/ShopLogic';
import '../../shop/register';
import { childAt, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import './arenaRegister';

const FIVE_A_DAY = 26002;

it('offers no more pieces than can still be bought today', async () => {
  await loadPanelCode();
  startPanels();
  CharData.m_aryBaseAttr[GameDataConfig.RESOURCE_ID_LONG_BI] = 1000;
  const shop = new ShopData();
  shop.aryItem = [new ShopItemData(TemplateReader.getTemplateById(TemplateReader.SHOP, FIVE_A_DAY)!)];
  // Three of the five daily pieces are already bought, so 5 - 3 = 2 remain.
  shop.aryItem[0].buyNum = 3;
  // The goods must be stored before the panel opens, because the window lists them as soon as it
  // is displayed.
  ShopLogic.inst.m_mapShopData.set(GameDataConfig.SHOP_TYPE_AREAN, shop);
  openPanel(P.ARENA_SHOP);
  childAt(rowOf(viewOf(P.ARENA_SHOP), 'lst_rewards', 0), 'btn_buy').dispatch('click');
  expect(childAt(viewOf(P.SHOP_BUY_WND), 'text_have').text).toBe('Left: 2/5');
});
