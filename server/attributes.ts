import type { Context } from './Context';
import type { Player } from './Player';

export const GOLD = 10001;
export const SILVER = 10002;
export const FOOD = 10003;
export const STAMINA = 10011;
export const EXPERIENCE = 10021;
export const LEVEL = 20199;

/** Amounts by attribute id: resources, level, experience and what else belongs to the player himself. */
export function attributes(player: Player): Record<string, number> {
  return player.slice('attributes', () => ({
    [GOLD]: 2360, [SILVER]: 482_000, [FOOD]: 120_000, 10004: 31_800, 10005: 9640, 10006: 4100, [STAMINA]: 100, [EXPERIENCE]: 0, [LEVEL]: 4,
  }));
}

/** Gives or takes, and tells the client. Refuses to go below 0. */
export function change(context: Context, id: number, amount: number): void {
  const all = attributes(context.player);
  const now = (all[id] ?? 0) + amount;
  context.need(now >= 0, 105_211);
  all[id] = now;
  context.push('ProtoPlayer_PlayerSyncLocalAttrReq', { attrs: { [id]: now } });
}
