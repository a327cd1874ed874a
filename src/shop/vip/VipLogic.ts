import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Text } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from './VipData';
import { GRANTED } from './VipGifts';

const { API } = Proto;
const TOWER_BOUGHT_TEXT = 915021;

type Purchase = Reply<'ProtoCampaign_CampaignTogetherBuyPurchaseReq'>;

/** Requests and replies for VIP gifts, for today's uses of limited features, and for purchases of additional uses. */
export class VipLogic {
  /**
   * Callbacks by purchase id, called with the server's reply. Features register here to update their own counts or
   * windows.
   */
  static readonly onPurchase = new Map<number, (reply: Purchase) => void>([
    [SysGameConfig.RMAP_POWER, ({ boo1 }) => boo1 === 1 && prompt(Text.BOUGHT)],
    // Prompt only after the player's own request: some servers also push this message without a purchase.
    [BattleType.COMBAT_TYPE_TOWER, () => Requests.answered !== undefined && prompt(TOWER_BOUGHT_TEXT)],
    [BattleType.COMBAT_TYPE_PANTHEON, () => GameEventManager.event(GameEventType.PANTHEON_BUY_TIMES)],
    [
      BattleType.COMBAT_TYPE_WJ_ELITE,
      ({ boo1 }) => {
        if (boo1 === 1) prompt(Text.NOW_BOUGHT);
        GameEventManager.event(GameEventType.INSTANCE_WJSL_ELITE_UPDATE);
      },
    ],
  ]);

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, VipLogic, VipLogic.everyDayReset);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, VipLogic, VipLogic.everyDayReset);
  }

  private static everyDayReset(): void {
    if (ManageBasis.GameSocket.canSend()) VipLogic.sendGetBuyCount();
  }

  static sendGetInfo(): void {
    Requests.send(API.ProtoPlayer_PlayerVipGiftInfoReq);
  }

  static recvGetInfo(reply: Reply<'ProtoPlayer_PlayerVipGiftInfoReq'>): void {
    VipData.inst.init(reply.receivStatuList);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerVipGiftInfoReq);
  }

  static sendGetFreeInfo(vipLv: number): void {
    Requests.send(API.ProtoPlayer_PlayerVipFreeGiftReq, { vipLv }, { once: vipLv });
  }

  static recvGetFreeInfo(reply: Reply<'ProtoPlayer_PlayerVipFreeGiftReq'>): void {
    VipData.inst.initFree(reply);
    if (reply.ret !== GRANTED) VipLogic.sendGetInfo();
  }

  static sendGetCheapInfo(vipLv: number): void {
    Requests.send(API.ProtoPlayer_PlayerVipCheapGiftReq, { vipLv }, { once: vipLv });
  }

  static recvGetCheapInfo(reply: Reply<'ProtoPlayer_PlayerVipCheapGiftReq'>): void {
    VipData.inst.initCheap(reply);
    if (reply.ret !== GRANTED) VipLogic.sendGetInfo();
  }

  static sendGetBuyCount(): void {
    Requests.send(API.ProtoCampaign_CampaignGetBuyCountReq);
  }

  static recvGetBuyCount(reply: Reply<'ProtoCampaign_CampaignGetBuyCountReq'>): void {
    VipData.mapBuyCountInfo = new Map(Object.entries(reply.buyCount));
    VipData.mapChallengeCount = new Map(Object.entries(reply.challengeCount));
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignGetBuyCountReq);
    // The client requests these counts when a new day begins. The two events make open windows show the new counts.
    GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /**
   * Buys `num` additional uses of the limited feature `id`. The caller must have checked the VIP limit and the price.
   * `handler` receives the reply to this request only.
   */
  static sendCampaignTogetherBuyPurchase(id: number, handler: Callback | null = null, num = 1): void {
    Requests.send(API.ProtoCampaign_CampaignTogetherBuyPurchaseReq, { id, num }, { once: id, context: handler });
  }

  /**
   * Handles the reply to a purchase of additional uses. The server also pushes this message after every fight, with the
   * number of today's uses.
   */
  static recvCampaignTogetherBuyPurchase(reply: Purchase): void {
    const { type: feature, count: usedToday, buyCount: boughtToday } = reply;
    VipData.setBuyCountInfo(feature, boughtToday);
    VipData.setChallengeCount(feature, usedToday);
    GameEventManager.event(GameEventType.VIP_PURCHASE_UPDATE);
    VipLogic.onPurchase.get(feature)?.(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTogetherBuyPurchaseReq, reply);
    // Both events make open windows show the new counts.
    GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, [reply]);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE, [reply]);
    // The window from which the player has bought the uses.
    const buyer = Requests.answered as Callback | null | undefined;
    buyer?.runWith(reply);
  }
}
