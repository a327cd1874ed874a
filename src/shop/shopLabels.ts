import { GameDataConfig as D } from '../core/GameDataConfig';

/** Names of the shops in the purchase statistics. */
export const SHOP_LABELS: Partial<Record<number, string>> = {
  [D.SHOP_TYPE_JI_SHI]: '集市',
  [D.SHOP_TYPE_TIME_LIMIT]: '限购商城',
  [D.SHOP_TYPE_FACTION]: '军团宝库',
  [D.SHOP_TYPE_GEM]: '宝石商店',
  [D.SHOP_TYPE_FB_DW]: '队伍商店',
  [D.SHOP_TYPE_FB_YXSL]: '英雄试练商店',
  [D.SHOP_TYPE_FB_GWLR]: '怪物猎人商店',
  [D.SHOP_TYPE_TREASURE]: '珍宝商城(城战宝库)',
  [D.SHOP_TYPE_CROSS]: '跨服商城',
  [D.SHOP_TYPE_GODOFWAR]: '诸神之战',
  [D.SHOP_TYPE_TOWER]: '永恒之塔',
  [D.SHOP_TYPE_ZSXY]: '镇守西域',
  [D.SHOP_TYPE_SSMJ]: '神兽秘境',
  [D.SHOP_TYPE_XB]: '寻宝',
  [D.SHOP_TYPE_ARMY]: '侍卫商店',
  [D.SHOP_TYPE_OFFICER]: '官职商店',
  [D.SHOP_TYPE_PHANTOM]: '幻身商店',
  [D.SHOP_TYPE_RES_BUNDLE]: '资源包',
  [D.SHOP_TYPE_AREAN]: '竞技场',
  [D.SHOP_TYPE_ARENA_RANK]: '竞技场排名商店',
  [D.SHOP_TYPE_EQUIP_MATERIAL]: '装备锻造材料',
  [D.SHOP_TYPE_BUILD_CD]: '建筑cd',
  [D.SHOP_TYPE_TECH_CD]: '科技cd',
  [D.SHOP_TYPE_MARCH_CD]: '行军cd',
};
