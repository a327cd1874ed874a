import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { GOLD } from '../player/attributes';
import { isOpen } from '../player/functions';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { onSign, signsOf } from '../player/signs';
import { setting } from '../core/tables';

// The slots for groups with automatic orders. The player's level unlocks them, or he buys the next one.

/**
 * Whether the player may give automatic orders to a group in this slot: his level has unlocked the slot, or he has
 * bought it.
 */
export const hasSlot = (player: Player, place: number): boolean =>
  isOpen(player, FunctionManageIdx.TROOPS_AUTO_CW_SLOT + place) || !!signsOf({ player })[`autoGroupUnLock_${place}`];

/** Sells the next slot for a group with automatic orders. Slots are unlocked one after the other. */
onSign('autoGroupUnLock', (value, context, signs) => {
  const slot = Number(value);
  // The table has "key:price,…" by slot.
  const price = Number(splitList(setting(Setting.AUTO_SLOT_PRICES))[slot]?.split(':')[1]);
  const isNextSlot = !hasSlot(context.player, slot) && hasSlot(context.player, slot - 1);
  need(price > 0 && isNextSlot);
  pay(context, `${ITEM}:${GOLD}:${price}`);
  signs[`autoGroupUnLock_${slot}`] = String(Math.floor(1000 * context.now));
  return '';
});
