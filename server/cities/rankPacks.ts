import { Text } from '../../src/core/texts';
import { onSale } from '../shop/payments';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { officeOf } from './seats';
import { signsOf } from '../player/signs';
import { table } from '../core/tables';
import { translate } from '../core/translation';

// The gift packs that officers can buy for their rank. Each player can buy a pack once. An order stays valid if he is
// promoted before he pays for it.

/** Product type of the packs. */
const RANK_PACKS = 6;

onSale(RANK_PACKS, (context, product) => {
  const rank = [...table('CITYOFFICERLEVEL').values()].find(({ rechargeid }) => rechargeid === product.id);
  const signs = signsOf(context);
  const sign = `cityPos_${rank?.id}`;
  need(rank && !signs[sign], Text.BOUGHT);
  return {
    name: translate('Pack of the {s1}', rank.name),
    closed: officeOf(context.player).rank === rank.id ? undefined : Text.HAS_CHANGED,
    // Runs when the player has paid.
    credit() {
      signs[sign] = String(Math.floor(context.now * 1000));
      give(context, rank.GiftRewards);
      context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: 1, signMap: { [sign]: signs[sign] } });
    },
  };
});
