import { attributesOf, POWER } from '../player/attributes';
import { afterEachReply } from '../core/handlers';
import { countPower } from '../heroes/heroPower';

/**
 * Any request can strengthen the player's heroes, so his power is computed after each reply and pushed if it has
 * changed.
 */
afterEachReply((context) => {
  const before = attributesOf(context.player)[POWER];
  const power = countPower(context.player);
  if (power !== before) context.pushAfter('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [POWER]: power } });
});
