import { splitList } from '../../src/core/splitList';
import { isBoss } from '../../src/battle/isBoss';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { opensWith } from '../player/functions';
import type { Player } from '../core/Player';
import { memoize, row, type Row, table } from '../core/tables';

// The heroes of a player. A hero has a template (`id`, a row of `HERO`) and a uid that no other hero of the server has:
// his owner's uid times 10,000, plus a number. So 120001 is the first hero of player 12.
//
// `heroAttributes` computes their attributes, `heroSkills` says which skills they have, and `heroRecords` has what
// clients receive of them.

/** Highest star of heroes and of troop types. */
export const HIGHEST_STAR = 10;

export interface Hero {
  uid: number;
  id: number;
  level: number;
  exp: number;
  rank: number;
  star: number;
  /** Levels of the fighting skills; 0 is locked. */
  skills: number[];
  /** Levels of the skills that work outside battles; 0 is locked. */
  stationed: number[];
  /** Items spent on his skills so far, by id. */
  paidForSkills?: Record<number, number>;
  /** Training slots of the present rank: 1 if filled. */
  trained: number[];
  /** Id of the troop type that he leads, 0 for none. */
  troop: number;
  /** The hero's quality, if it was ever raised. Before that, the quality of his template counts. */
  quality?: number;
  /** Number of active talents. */
  talents?: number;
  /** Progress of the four union lines (series of attribute bonuses), which are raised with souls. */
  unions?: UnionProgress[];
  /**
   * An entry "hero id:time" for each fighting skill: the hero with whom the skill is exchanged (0 for none), and the
   * time at which the cooldown ends.
   */
  exchanged?: string[];
  /** Id of the hero's second job, and of the last upgrade step reached in it. */
  job?: [id: number, step: number];
}

/** A union line that was never raised has level 0 and step 1. */
export type UnionProgress = [level: number, step: number];

export function heroesOf(player: Player): Record<string, Hero> {
  return player.slice('heroes', () => {
    const heroes: Record<string, Hero> = {};
    for (const id of FIRST_HEROES) newHero(player, heroes, id);
    return heroes;
  });
}

/** Heroes of a new player: one of each job, so that the first battle shows them all. */
export const FIRST_HEROES = [1001, 1002, 1003, 1006, 1004];

/** Adds a new hero to `heroes`. He leads the troop type of his template, unless another hero has it already. */
export function newHero(player: Player, heroes: Record<string, Hero>, id: number): Hero {
  const uid = player.uid * UIDS_PER_PLAYER + Object.keys(heroes).length + 1;
  const template = row('HERO', id);
  const usualTroop = template?.army2 ?? 0;
  const isTroopTaken = Object.values(heroes).some((other) => other.troop === usualTroop);
  const star = template?.star ?? 1;
  const hero = {
    uid,
    id,
    level: 1,
    exp: 0,
    rank: 1,
    star,
    ...firstSkillLevels(id, star),
    trained: [0, 0, 0, 0],
    troop: isTroopTaken ? 0 : usualTroop,
  };
  heroes[uid] = hero;
  return hero;
}

/** Stars that open each fighting skill, and stars that open each stationed skill. */
export const skillStars = memoize((id: number): number[][] =>
  (row('HERO', id)?.skill ?? '1;').split(';').map((stars) => splitList(stars).map(Number)),
);

/** Levels of the skills of a new hero: 1 for those that his stars open, 0 for locked ones. */
function firstSkillLevels(id: number, star: number): Pick<Hero, 'skills' | 'stationed'> {
  const [starsForFighting, starsForStationed] = skillStars(id);
  const levelsOf = (neededStars: number[] = []) => [0, 1, 2, 3].map((place) => (neededStars[place] <= star ? 1 : 0));
  return { skills: levelsOf(starsForFighting), stationed: levelsOf(starsForStationed) };
}

/** The uid of a hero is his owner's uid times this, plus a number. */
export const UIDS_PER_PLAYER = 10_000;

/**
 * Converts the uid of a hero into the uid of his copy under `owner`: players of other servers are copies of players of
 * this server.
 */
export const heroUidOf = (owner: number, uid: number): number => owner * UIDS_PER_PLAYER + (uid % UIDS_PER_PLAYER);

export function heroById(player: Player, id: number): Hero | undefined {
  return Object.values(heroesOf(player)).find((hero) => hero.id === id);
}

/** All heroes except bosses, which players cannot get. */
export const heroRows = (): Row<'HERO'>[] => [...table('HERO').values()].filter((hero) => !isBoss(hero));

export function qualityOf(hero: Hero): number {
  return hero.quality ?? row('HERO', hero.id)?.potential ?? 2;
}

/** The row with the hero's attributes and skills: his template, or what replaces it after his quality was raised. */
export function valueRowOf(hero: Hero) {
  return (hero.quality ? row('HERO_QUALITY', `${hero.quality}${hero.id}`) : undefined) ?? row('HERO', hero.id);
}

export function highestRank(): number {
  return table('HEROUPGRADE').size;
}

// Bonds, unions and second jobs

/** Levels of the bonds between heroes, by the id of the bond. */
export function fatesOf(player: Player): Record<string, number> {
  return player.slice('fates', () => ({}));
}

/** Table row of a step in the union line with this number, counted from 1. */
export const unionRow = (line: number, [level, step]: UnionProgress) =>
  row('HERO_UNION', 10000 * line + 100 * level + step);

/** Upgrade steps that the hero has reached in his second job. */
export function jobSteps({ job }: Hero) {
  return job ? [...table('HERO_TRANSFER').values()].filter((step) => step.job === job[0] && step.id <= job[1]) : [];
}

// Players whose heroes have talents can use these functions, whatever their level.
opensWith([FunctionManageIdx.HERO_TALENT, FunctionManageIdx.INSTANCE_DFDJ], (player) =>
  Object.values(heroesOf(player)).some(({ talents }) => !!talents),
);
