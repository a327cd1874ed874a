import { Text } from '../../src/core/texts';
import { wayLength } from '../../src/fieldmap/marches/ways';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { countInBag, pay, parseRewards } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { isMoving, type March } from './March';
import { saveMarch } from './marchUpdates';

// Speed-ups for marches on all field maps, and `payFor`, which takes the price of every item that helps a march.

/** Value of `type` in the table `SHOP` for items that speed up a march. */
const SPEED_UPS_SHOP = 106;

/**
 * Takes the item of a shop row from the player, or its price if he has none. `type` is the shop that the row must belong
 * to. Returns the effect of the item.
 */
export function payFor(context: Context, shopId: number, type: number): number {
  const goods = row('SHOP', shopId);
  need(goods?.type === type);
  const [{ id: item }] = parseRewards(goods.item);
  pay(context, countInBag(context.player, item) ? goods.item : goods.cost);
  return Number(existingRow('ITEM', item).data);
}

/** Speeds up a march until it arrives. */
export function hasten(context: Context, march: March, shopId: number): void {
  // A march that waits at its target for the end of a fight has no way left: a speed-up would be wasted.
  need(isMoving(march) && wayLength(march.way) > 0, Text.NO_TARGET);
  const factor = payFor(context, shopId, SPEED_UPS_SHOP);
  saveMarch(context.server, march, { speed: march.speed * factor, haste: (march.haste ?? 1) * factor });
}
