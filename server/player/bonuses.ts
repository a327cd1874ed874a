import type { CampaignBatBase } from '../../src/battle/sim/types';
import type { Player } from '../core/Player';

/** Attribute texts as in the tables: "name_share_flat,…", shares per 10000. */
type Source = (player: Player) => string;

const sources = { heroes: [] as Source[], troops: [] as Source[], city: [] as Source[] };
const basics: Source[] = [];

/** Something that strengthens all heroes or all troops of a player, or what his city yields and how fast it works. */
export function onBonus(of: keyof typeof sources, source: Source): void {
  sources[of].push(source);
}

/** The same for heroes, from what a lord is: others see all of it in one list. */
export function onBasicBonus(source: Source): void {
  basics.push(source);
  onBonus('heroes', source);
}

const shared: Source[] = [];

/** A source that changes by what others do: whoever is there hears of it by himself. */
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

/** Skills by id, with their levels, that the lord's side has in every battle. */
export function onTeamSkills(source: (player: Player) => Skills): void {
  skillSources.push(source);
}

/** Of a skill that comes from several sides the highest level counts. */
export function teamSkills(player: Player): Skills {
  const skills: Skills = {};
  for (const [id, level] of skillSources.flatMap((source) => Object.entries(source(player))))
    skills[id] = Math.max(level, skills[id] ?? 0);
  return skills;
}

type LordUnit = (player: Player) => CampaignBatBase | null;
const units = new Map<number, LordUnit>();

/** What stands beside the field on the lord's side: his beast, his drum, his artifacts. */
export function onLordUnit(type: number, unit: LordUnit): void {
  units.set(type, unit);
}

/** By unit type. */
export function lordUnits(player: Player): Record<number, CampaignBatBase> {
  const all: Record<number, CampaignBatBase> = {};
  for (const [type, unit] of units) {
    const own = unit(player);
    if (own) all[type] = own;
  }
  return all;
}
