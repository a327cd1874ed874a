import type { Context } from '../core/Context';
import { hasten, payFor } from './helps';
import { Errand, MarchStatus } from '../../src/fieldmap/rules';
import { holderOf, marchByKey } from './marches';
import { saveMarch } from './marchUpdates';
import { usePotion } from './potions';
import { areEnemies } from './encounters';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { ITEM, pay, parseRewards } from '../player/rewards';
import { existingRow, table } from '../core/tables';
import { needOwnMarch } from './marchRequests';

// Items that players use on their marches: speed-ups, covers that protect from attacks, and potions.

on('ProtoQinHuangTreasure_TreasureSpeedMarchingReq', ({ heroIdsStr, shopId }, context) =>
  hasten(context, needOwnMarch(context.server, context.player, heroIdsStr), shopId),
);

on('ProtoQinHuangTreasure_TreasureUseBloodBottleReq', ({ heroIdsStr, itemId }, context) => {
  const march = needOwnMarch(context.server, context.player, heroIdsStr);
  need(march.status !== MarchStatus.FIGHTS);
  usePotion(context, march, itemId);
  saveMarch(context.server, march);
});

// Covers

/** Value of `type` in the table `SHOP` for covers, which protect a march from attacks. */
const COVERS_SHOP = 108;

on('ProtoQinHuangTreasure_TreasureBuyProtectiveCoverReq', ({ heroIdsStr, shopId }, context) => {
  needOwnMarch(context.server, context.player, heroIdsStr);
  protect(context, heroIdsStr, payFor(context, shopId, COVERS_SHOP));
});

on('ProtoQinHuangTreasure_TreasureUseProtectiveCoverReq', ({ heroIdsStr, itemId }, context) => {
  needOwnMarch(context.server, context.player, heroIdsStr);
  need(
    [...table('SHOP').values()].some(({ type, item }) => type === COVERS_SHOP && parseRewards(item)[0].id === itemId),
  );
  pay(context, `${ITEM}:${itemId}:1`);
  protect(context, heroIdsStr, Number(existingRow('ITEM', itemId).data));
});

on('ProtoQinHuangTreasure_TreasureRemoveProtectiveCoverReq', ({ heroIdsStr }, { server, player }) => {
  saveMarch(server, needOwnMarch(server, player, heroIdsStr), { coverUntil: 0 });
});

const COVERS_NO_ATTACK_TEXT = 800302;

/** Protects a march from attacks, in addition to the time for which it already is protected. */
function protect({ server, player, now }: Context, key: string, seconds: number): void {
  const march = needOwnMarch(server, player, key);
  const target = march.follows ? marchByKey(server, march.follows) : holderOf(server, march.target);
  const isAttacking = march.status === MarchStatus.MOVES && !!target && areEnemies(march, target);
  need(!isAttacking, COVERS_NO_ATTACK_TEXT);
  saveMarch(server, march, {
    coverUntil: Math.max(march.coverUntil, now) + seconds,
    // Clients mark a protected march on the map, so it cannot stay in ambush.
    ...(march.status === MarchStatus.AMBUSHES && { status: MarchStatus.STATIONED, errand: Errand.GO }),
  });
}
