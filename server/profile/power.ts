import { attributes, POWER } from '../player/attributes';
import { afterEach } from '../core/handlers';
import { countPower } from '../heroes/heroes';

/** Whatever strengthens his heroes, the player sees his power rise. */
afterEach((context) => {
  const before = attributes(context.player)[POWER];
  const power = countPower(context.player);
  if (power !== before) context.pushAfter('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [POWER]: power } });
});
