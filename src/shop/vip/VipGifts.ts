import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';

export type VipRow = RowOf<typeof TemplateReader.VIP>;

interface VipGift {
  id: number;
  /** 0: the player has not claimed the free gift of this VIP level. */
  vipFreeGift: number;
  /** 0: the player has not bought the other gift. */
  vipBuyGift: number;
}

export enum GiftKind {
  CHEAP,
  FREE,
}

/** VIP levels below or above a level. */
export enum LevelSide {
  BELOW,
  ABOVE,
}

/** Status in the reply after a successful claim. With any other status the gift can still be claimed. */
export const GRANTED = 1;

/**
 * Gifts of the VIP levels. Each level has a free gift and one that can be bought once. `init` stores which ones the
 * player has got; `initFree` and `initCheap` receive a gift and show its items.
 */
export class VipGifts {
  /** Which gifts the player has got, by VIP level. */
  static m_mapData = new Map<number, VipGift>();

  /** Stores which gifts the player has got. */
  init(list: Reply<'ProtoPlayer_PlayerVipGiftInfoReq'>['receivStatuList']): void {
    for (const { vipLv, vipFreeGift, vipBuyGift } of list)
      if (this.getVipInfo(vipLv)) VipGifts.m_mapData.set(vipLv, { id: vipLv, vipFreeGift, vipBuyGift });
  }

  initFree({ vipLv, ret }: Reply<'ProtoPlayer_PlayerVipFreeGiftReq'>): void {
    if (ret === GRANTED) {
      this.getVip(vipLv).vipFreeGift = ret;
      showRewards(this.getGiftBag(vipLv, GiftKind.FREE));
    }
    GameEventManager.event(GameEventType.VIP_GET_BAG);
  }

  initCheap({ vipLv, ret }: Reply<'ProtoPlayer_PlayerVipCheapGiftReq'>): void {
    if (ret === GRANTED) {
      this.getVip(vipLv).vipBuyGift = ret;
      showRewards(this.getGiftBag(vipLv, GiftKind.CHEAP));
    }
    GameEventManager.event(GameEventType.VIP_GET_BAG);
  }

  /** Which gifts of a level the player has got. */
  getVip(level: number): VipGift {
    let gift = VipGifts.m_mapData.get(level);
    if (!gift) VipGifts.m_mapData.set(level, (gift = { id: level, vipFreeGift: 0, vipBuyGift: 0 }));
    return gift;
  }

  /** Whether the player can claim the free gift of a level that passes `test`. */
  private hasFreeGift(test: (level: number) => boolean): boolean {
    return [...VipGifts.m_mapData.values()].some(
      (gift) => gift.id <= CharData.vipLv && !gift.vipFreeGift && test(gift.id),
    );
  }

  isShowRedDot(): boolean {
    return this.hasFreeGift(() => true);
  }

  /** Whether the player can claim the free gift of a level below or above `level`. */
  getVipRedPoint(level: number, side = LevelSide.BELOW): boolean {
    return this.hasFreeGift((other) => (side === LevelSide.ABOVE ? other > level : other < level));
  }

  /** The items of a gift, as rewards "type:id:count". */
  getGiftBag(level: number, kind: GiftKind): string[] {
    const row = this.getVipInfo(level);
    return splitList(kind === GiftKind.FREE ? row?.freeBag : row?.cheapBag);
  }

  /** The items that the VIP page shows for a gift. */
  getGiftShow(level: number, kind: GiftKind): string[] {
    return this.getGiftBag(level, kind);
  }

  /** Table row of a VIP level, with its gifts and privileges. */
  getVipInfo(level: number): VipRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.VIP, level);
  }
}
