import { prompt } from '../core/prompt';
import { CharData } from './CharData';
import { GameEventManager } from '../core/GameEventManager';
import { Proto, type Reply } from '../proto/Proto';
import { Requests } from '../core/Requests';

// Gift codes, which the player redeems in the window `CDKConvert`.

const GIFT_CODE_REDEEMED_TEXT = 1011001;

export function sendActivateGift(code: string): void {
  Requests.send(Proto.API.ProtoPlayer_PlayerActivateGiftReq, { code }, { once: true });
}

/** Called when a gift code has been redeemed. With the code for followers, the player has claimed their gift too. */
export function recvActivateGift(reply: Reply<'ProtoPlayer_PlayerActivateGiftReq'>): void {
  prompt(GIFT_CODE_REDEEMED_TEXT);
  const isFollowerCode = !!reply?.quilloGift;
  if (!isFollowerCode || CharData.FollowGifts) return;
  CharData.FollowGifts = reply.quilloGift;
  GameEventManager.eventMsg(Proto.API.ProtoPlayer_PlayerActivateGiftReq);
}
