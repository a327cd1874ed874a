import { attributesOf, POWER } from '../player/attributes';
import { afterEachAnswer } from '../core/handlers';
import { countPower } from '../heroes/heroes';

/** Whatever strengthens his heroes, the player sees his power rise. */
afterEachAnswer((context) => {
  const before = attributesOf(context.player)[POWER];
  const power = countPower(context.player);
  if (power !== before) context.pushAfter('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [POWER]: power } });
});
