import { attributes, POWER } from '../attributes';
import { afterEach } from '../handlers';
import { teamPower } from '../heroes';

/** Whatever strengthens his heroes, the player sees his power rise. */
afterEach((context) => {
  const own = attributes(context.player);
  const power = teamPower(context.player);
  if (own[POWER] === power) return;
  own[POWER] = power;
  context.pushAfter('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [POWER]: power } });
});
