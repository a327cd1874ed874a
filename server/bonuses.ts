import type { Player } from './Player';

/** Attribute texts as in the tables: "name_share_flat,…", shares per 10000. */
type Source = (player: Player) => string;

const sources = { heroes: [] as Source[], troops: [] as Source[] };

/** Something that strengthens all heroes or all troops of a player. */
export function onBonus(of: keyof typeof sources, source: Source): void {
  sources[of].push(source);
}

export function bonuses(player: Player, of: keyof typeof sources): string {
  return sources[of].map((source) => source(player)).filter(Boolean).join(',');
}
