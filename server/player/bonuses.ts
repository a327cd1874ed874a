import type { CampaignBatBase } from '../../src/battle/sim/types';
import type { Player } from '../core/Player';

// What strengthens a player: bonuses for his heroes, troops and city, and what he adds to his side in a battle. Each
// feature registers its own bonuses here, so nothing else has to know all of them.

/**
 * Returns bonuses as attribute text, in the format of the tables: "name_share_flat,…". Shares are in ten-thousandths.
 */
type Source = (player: Player) => string;

const sources = { heroes: [] as Source[], troops: [] as Source[], city: [] as Source[] };
const basics: Source[] = [];

/** Adds a bonus for all heroes or all troops of a player, or for the yield and speed of his city. */
export function onBonus(of: keyof typeof sources, source: Source): void {
  sources[of].push(source);
}

/**
 * Adds a bonus for all heroes, such as that of the player's reputation or portrait frames. The window that shows
 * another player lists the sum of these bonuses.
 */
export function onBasicBonus(source: Source): void {
  basics.push(source);
  onBonus('heroes', source);
}

const shared: Source[] = [];

/** Marks a bonus that other players can change. Players who are online receive such changes without a request. */
export function addSharedSource(source: Source): Source {
  shared.push(source);
  return source;
}

export const bonusesFromOthers = (player: Player): string => join(shared, player);

export const basicBonuses = (player: Player): string => join(basics, player);

export function bonusesOf(player: Player, of: keyof typeof sources): string {
  return join(sources[of], player);
}

const join = (all: Source[], player: Player) =>
  all
    .map((source) => source(player))
    .filter(Boolean)
    .join(',');

type Skills = Record<string, number>;
const skillSources: ((player: Player) => Skills)[] = [];

/** Adds skills that the player's side has in every battle: their levels by skill id. */
export function onTeamSkills(source: (player: Player) => Skills): void {
  skillSources.push(source);
}

/** If several sources give the same skill, its highest level counts. */
export function teamSkills(player: Player): Skills {
  const skills: Skills = {};
  for (const [id, level] of skillSources.flatMap((source) => Object.entries(source(player))))
    skills[id] = Math.max(level, skills[id] ?? 0);
  return skills;
}

type LordUnit = (player: Player) => CampaignBatBase | null;
const units = new Map<number, LordUnit>();

/** Adds a unit that stands beside the battlefield on the player's side: his beast, war drum or artifacts. */
export function onLordUnit(type: number, unit: LordUnit): void {
  units.set(type, unit);
}

/** The player's units beside the battlefield, by unit type. */
export function lordUnits(player: Player): Record<number, CampaignBatBase> {
  const all: Record<number, CampaignBatBase> = {};
  for (const [type, unit] of units) {
    const own = unit(player);
    if (own) all[type] = own;
  }
  return all;
}
