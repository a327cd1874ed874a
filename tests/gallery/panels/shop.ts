import { DAY } from '../../../src/core/day';
import { GameDataConfig as D } from '../../../src/core/GameDataConfig';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { BaseMinisterPowerClass } from '../../../src/court/BaseMinisterPowerClass';
import { PalaceData } from '../../../src/court/PalaceData';
import { CharData } from '../../../src/player/CharData';
import { RechargeLogic } from '../../../src/shop/recharge/RechargeLogic';
import { ShopData } from '../../../src/shop/ShopData';
import { AuctionData } from '../../../src/shop/auction/AuctionData';
import { CommonGiftDetailLogic } from '../../../src/shop/gifts/CommonGiftDetailLogic';
import { TriggerGiftLogic } from '../../../src/shop/gifts/TriggerGiftLogic';
import { TriggerShopLogic } from '../../../src/shop/TriggerShopLogic';
import { ShopLogic } from '../../../src/shop/ShopLogic';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';
import { temple } from './temple';

const goods = (type: number) => TemplateReader.getTemplateArray(TemplateReader.SHOP).filter((row) => row.type === type);

/** A shop with all goods of its type. */
export function fullShop(type: number): ShopData {
  const shop = new ShopData().init(goods(type));
  ShopLogic.inst.m_mapShopData.set(type, shop);
  return shop;
}

/** A player who has money, and has bought the first item of every shop. */
function shops(): void {
  heroes();
  Object.assign(CharData.m_aryBaseAttr, { [D.RESOURCE_ID_GOLD]: 2480, [D.RESOURCE_ID_SILVER]: 186_000 });
  for (const type of [D.SHOP_TYPE_JI_SHI, D.SHOP_TYPE_GEM, D.SHOP_TYPE_ARMY])
    Object.assign(fullShop(type).aryItem[0], { buyNum: 1, historyTimes: 1, weekTimes: 1, status: 1 });
}

/** A special offer of each kind. */
function offers(): void {
  heroes();
  const startTime = Math.floor(CharData.getCurServerTime()) - 1000;
  const packs = [[1], [2], [3], [4], [5, 6]];
  TriggerGiftLogic.recvGetInfo({
    infos: packs.map((ids, i) => ({
      id: i + 1,
      uid: 100 + i,
      startTime,
      times: 1,
      isFirst: !i,
      infos: ids.map((id) => ({ id, uid: id, state: 0, extraItem: '', planid: i + 1 })),
    })),
  });
}

/** An auction that accepts bids. */
function auction(): void {
  heroes();
  const now = Math.floor(CharData.getCurServerTime());
  const info = (auctionUid: bigint, auctionId: number, leader: number, price: number, over = 0n) => ({
    auctionUid,
    auctionId,
    auctionPlayerUid: BigInt(leader),
    price,
    auctionStatus: over,
  });
  const me = CharData.playerUid;
  const record = (uid: bigint, auctionId: number, price: number, auctionStatus: bigint, auctionItemStr: string) => ({
    playerAuctionUid: uid,
    auctionId,
    price,
    auctionStatus,
    auctionEndTime: BigInt(now - 4000 * Number(uid)),
    receiveAuctionStatus: uid % 2n,
    auctionType: 100,
    auctionItemStr,
  });
  const { inst } = AuctionData;
  inst.AuctionInfoUpData();
  inst.setState({
    auctionInfo: [
      info(1n, 1001, me, 60),
      info(2n, 1002, 801, 48),
      info(3n, 1003, 0, 80),
      info(4n, 1004, 802, 80),
      info(5n, 1005, me, 240, 2n),
    ],
    auctionStartTime: BigInt(now - 300),
    auctionEndTime: BigInt(now + 300),
    attentionAuctionUidStr: '3',
    todayAuctionShare: 85,
    auctionType: 100,
    bidingAuctionUidStr: '1,2,5',
    joinAuctionPlayerUid: [BigInt(me), 801n, 802n],
    dayRewardsTime: 0n,
    ownBidCounts: 1,
  });
  const playerAuctionInfo = [
    record(2n, 0, 85, 1n, ''),
    record(3n, 1005, 240, 2n, '3:20024:80'),
    record(4n, 1001, 90, 1n, '3:30103:1'),
  ];
  inst.setAllSuccessAuctionItem({ playerAuctionInfo });
  inst.playerAuctionRecording = playerAuctionInfo.slice(1);
}

export const panels: PanelSamples = {
  AUCTION: () => {
    auction();
    return { IsRecv: true };
  },
  AUCTION_BUYTIPS: () => {
    auction();
    CharData.m_aryBaseAttr[D.RESOURCE_ID_GOLD] = 500;
    return { type: 0, auctionUid: 3, price: 80 };
  },
  AUCTION_MYBID: () => {
    auction();
    return { AuctionInfo: AuctionData.inst.playerAuctionRecording! };
  },
  AUCTION_COLLECTITEMS: () => {
    auction();
    return {};
  },
  TRIGGER_GIFT: () => {
    offers();
    return { tab: 0 };
  },
  COMMON_GIFT_DETAIL: () => {
    heroes();
    temple();
    const mapMyPower = { 1: 104, 2: 202, 3: 303, 4: 401, 5: 502 };
    PalaceData.inst.MinisterPowerInfo = Object.assign(new BaseMinisterPowerClass(), { mapMyPower });
    const items = [20024, 12101, 20501, 20092, 20701, 20702, 20880];
    return { itemTypeArr: CommonGiftDetailLogic.inst.getInitData(items.map((id) => `3:${id}:10`).join()) };
  },
  INSTANCE_XB_SHOP: () => {
    heroes();
    const addTime = BigInt(Math.floor(CharData.getCurServerTime() * 1000));
    TriggerShopLogic.recvGetShopInfo({
      shopMap: { 1: { group: 1n, addTime, shopData: { 102: 1 } }, 2: { group: 2n, addTime, shopData: {} } },
    });
    return {};
  },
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
