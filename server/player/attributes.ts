import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { grownStamina } from '../../src/player/rules';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';

// The player's attributes: resources, level, experience and other values that the client keeps too. Each change is sent
// to it.

export const GOLD = 10001;
export const COLOR_GOLD = 10010;
export const SILVER = 10002;
export const FOOD = 10003;
/** Stamina grows with time: read the present value with `staminaOf`. */
export const STAMINA = 10011;
export const EXPERIENCE = 10021;
/** The level of the home city's prosperity. */
export const PROSPERITY = 20150;
/** Points that the home city needs for its next prosperity level. */
export const PROSPERITY_POINTS = 20151;
/** The level of the player's territory. */
export const TERRITORY = 20152;
/** The power of the player's strongest team. */
export const POWER = 20190;
/** The world's level is the same for all players, but clients read it among the player's own attributes. */
export const WORLD_LEVEL = 20195;
export const VIP_EXPERIENCE = 20196;
export const VIP_LEVEL = 20197;
export const LEVEL = 20199;
/** Server seconds at which the last point of stamina was added. */
const STAMINA_SINCE = 20193;

const firstAttributes = ({ record }: Player): Record<string, number> => ({
  [GOLD]: 2360,
  [SILVER]: 482_000,
  [FOOD]: 120_000,
  10004: 31_800,
  10005: 9640,
  10006: 4100,
  10008: 0,
  10009: 0,
  [COLOR_GOLD]: 0,
  [STAMINA]: 100,
  [EXPERIENCE]: 0,
  [PROSPERITY]: 1,
  [PROSPERITY_POINTS]: 0,
  [TERRITORY]: 1,
  [POWER]: 0,
  20191: 0,
  20192: 0,
  [STAMINA_SINCE]: record.created,
  20194: 0,
  [VIP_EXPERIENCE]: 0,
  [VIP_LEVEL]: 0,
  [LEVEL]: 4,
});

/** Amounts by attribute id: resources, level, experience and other values of the player. */
export const attributesOf = (player: Player): Record<string, number> => player.slice('attributes', firstAttributes);

/** Adds an amount, which may be negative, and sends the change to the client. Refuses to go below 0. */
export function changeAttribute(context: Context, id: number, amount: number): void {
  changeAttributes(context, { [id]: amount });
}

/**
 * Adds amounts to several attributes, such as gold and food, and sends all changes to the client in one message. If one
 * of them would fall below 0, the request is refused and none changes.
 */
export function changeAttributes(context: Context, amounts: Record<string, number>): void {
  const attributes = attributesOf(context.player);
  const before = { ...attributes };
  // Stamina that has grown since the last change must be there before some is taken.
  refreshStamina(context.player, context.now);
  for (const [id, amount] of Object.entries(amounts)) need((attributes[id] ?? 0) + amount >= 0, Text.NOT_ENOUGH);
  for (const [id, amount] of Object.entries(amounts)) attributes[id] = (attributes[id] ?? 0) + amount;
  const changed = Object.fromEntries(Object.entries(attributes).filter(([key, value]) => before[key] !== value));
  context.push('ProtoPlayer_PlayerSyncLocalAttrReq', {
    // The client computes the growth of stamina itself: it needs both values, or it would count from another time than
    // the server.
    attrs: { ...changed, [STAMINA]: attributes[STAMINA], [STAMINA_SINCE]: attributes[STAMINA_SINCE] },
  });
}

/** Adds the stamina that has grown since the last call. The player's VIP level determines the most that he can have. */
export function refreshStamina(player: Player, now: number): void {
  const attributes = attributesOf(player);
  const maxStamina = row('VIP', attributes[VIP_LEVEL])?.mxPt ?? 0;
  const { stamina, since } = grownStamina(
    { stamina: attributes[STAMINA], since: attributes[STAMINA_SINCE] },
    now,
    maxStamina,
    numberSetting(Setting.SECONDS_PER_STAMINA),
  );
  Object.assign(attributes, { [STAMINA]: stamina, [STAMINA_SINCE]: since });
}

export function staminaOf(player: Player, now: number): number {
  refreshStamina(player, now);
  return attributesOf(player)[STAMINA];
}
