import { DAY } from '../../../src/core/day';
import { GameDataConfig as D } from '../../../src/core/GameDataConfig';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { CharData } from '../../../src/player/CharData';
import { RechargeLogic } from '../../../src/shop/RechargeLogic';
import { ShopData } from '../../../src/shop/ShopData';
import { ShopLogic } from '../../../src/shop/ShopLogic';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const goods = (type: number) =>
  TemplateReader.getTemplateArray(TemplateReader.SHOP).filter((row) => Number(row.type) === type);

/** Somebody who has bought the first thing of every shop. */
function shops(): void {
  heroes();
  for (const type of [D.SHOP_TYPE_JI_SHI, D.SHOP_TYPE_GEM, D.SHOP_TYPE_ARMY]) {
    const shop = new ShopData().init(goods(type));
    Object.assign(shop.aryItem[0], { buyNum: 1, historyTimes: 1, weekTimes: 1, status: 1 });
    ShopLogic.inst.m_mapShopData.set(type, shop);
  }
}

export const panels: PanelSamples = {
  SHOP_DLG: () => {
    shops();
    return { tab: D.SHOP_TYPE_GEM };
  },
  SHOP_BUY_WND: () => {
    shops();
    return { shopId: 8006, shopType: D.SHOP_TYPE_JI_SHI, discount: 0.8, isPayCard: 1 };
  },
  ARMY_SHOP: () => {
    shops();
    return {};
  },
  RECHARGE_DLG: () => {
    heroes();
    const expire = CharData.time + 12 * DAY;
    RechargeLogic.recvRechargeInfo({
      infos: [
        { id: 3, count: 1, expire: 0n },
        { id: 102, count: 1, expire: BigInt(Math.floor(expire)) },
      ],
      firstWeek: 1,
      firstWeekTime: 0n,
    });
    return { tab: 2 };
  },
};
