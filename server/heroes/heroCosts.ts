import type { Player } from '../core/Player';
import { withStandIn } from '../player/rewards';
import { existingRow, row } from '../core/tables';

// What it costs to raise a hero: table columns for his quality, and souls.

/** Souls that can replace those of any hero, by the hero's quality. */
const COMMON_SOULS: Record<number, number> = { 3: 20501, 4: 20502, 5: 20503, 6: 20504 };

/** Entry of a list for this hero's quality. The first entry belongs to quality 2. */
export function byQuality(list: unknown, heroId: number): number {
  return Number(String(list ?? '').split(',')[Number(row('HERO', heroId)?.potential) - 2]) || 0;
}

/** Takes the hero's own souls first. Common souls of his quality replace missing ones. */
export function soulCost(player: Player, heroId: number, count: number): string {
  const { needSoul, potential } = existingRow('HERO', heroId);
  return withStandIn(player, needSoul, COMMON_SOULS[potential] ?? COMMON_SOULS[3], count);
}
