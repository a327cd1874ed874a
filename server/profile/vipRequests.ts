import { attributesOf, GOLD, STAMINA, VIP_LEVEL } from '../player/attributes';
import { purchasesOf } from '../modes/attempts';
import { buyAttempts, onPurchase } from '../modes/attemptSales';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, ITEM, pay } from '../player/rewards';
import { row, table } from '../core/tables';

/** The item that the player gets for bought stamina. He uses it when he likes. */
const STAMINA_PACK = 40022;

/** VIP levels whose gifts the player has claimed. */
const gifts = (player: Player) => player.slice('vipGifts', () => ({ free: [] as number[], bought: [] as number[] }));

/** Returns all VIP levels, so that the client can offer a gift as soon as the player reaches its level. */
on('ProtoPlayer_PlayerVipGiftInfoReq', (_request, { player }) => {
  const { free, bought } = gifts(player);
  return {
    receivStatuList: [...table('VIP').values()].map(({ id: vipLv }) => ({
      vipLv,
      vipFreeGift: Number(free.includes(vipLv)),
      vipBuyGift: Number(bought.includes(vipLv)),
    })),
  };
});

function takeGift(context: Context, vipLv: number, kind: 'free' | 'bought') {
  const taken = gifts(context.player)[kind];
  const level = row('VIP', vipLv);
  need(level && vipLv <= attributesOf(context.player)[VIP_LEVEL] && !taken.includes(vipLv));
  if (kind === 'bought') pay(context, `${ITEM}:${GOLD}:${level.cheapBagCost2}`);
  taken.push(vipLv);
  give(context, kind === 'free' ? level.freeBag : level.cheapBag);
  return { vipLv, ret: 1 };
}

on('ProtoPlayer_PlayerVipFreeGiftReq', ({ vipLv }, context) => takeGift(context, vipLv, 'free'));
on('ProtoPlayer_PlayerVipCheapGiftReq', ({ vipLv }, context) => takeGift(context, vipLv, 'bought'));

on('ProtoCampaign_CampaignGetBuyCountReq', (_request, context) => {
  const { bought, used } = purchasesOf(context);
  return { buyCount: bought, challengeCount: used };
});

onPurchase(STAMINA, (context, count) => give(context, `${ITEM}:${STAMINA_PACK}:${count}`));

on('ProtoCampaign_CampaignTogetherBuyPurchaseReq', ({ id, num }, context) => {
  buyAttempts(context, id, num);
  const { bought, used } = purchasesOf(context);
  return { type: id, count: used[id] ?? 0, buyCount: bought[id], boo1: 1 };
});
