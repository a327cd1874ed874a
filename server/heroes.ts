import type { Init } from '../src/proto/codec';
import type { Reply } from '../src/proto/Proto';
import type { Player } from './Player';
import { row } from './tables';

export interface Hero {
  uid: number;
  id: number;
  level: number;
  exp: number;
  rank: number;
  star: number;
  /** Levels of the fighting skills and of those that work when he is stationed; 0 is locked. */
  skills: number[];
  stationed: number[];
  /** Training slots of this rank that are filled. */
  trained: number[];
  /** Template id of his soldiers, 0 for none. */
  troop: number;
}

type WireHero = Init<Reply<'ProtoHero_HeroGetHeroInfoReq'>['heroInfomap'][string]>;

/** One of each job, so that a first battle shows what they do. */
const FIRST_HEROES = [1001, 1002, 1003, 1006, 1004];
/** Uids of heroes name their owner too. */
const UIDS_PER_PLAYER = 10_000;
const GROWTH_PER_LEVEL = 0.04;

/** The records carry their attributes in this order. */
export const HERO_ATTRIBUTES = ['atk', 'def', 'maxhp', 'spd', 'atkspd', 'pt', 'hit', 'dodge', 'crit', 'decrit'];

export function heroes(player: Player): Record<string, Hero> {
  return player.slice('heroes', () => {
    const all: Record<string, Hero> = {};
    for (const id of FIRST_HEROES) newHero(player, all, id);
    return all;
  });
}

export function heroById(player: Player, id: number): Hero | undefined {
  return Object.values(heroes(player)).find((hero) => hero.id === id);
}

export function newHero(player: Player, all: Record<string, Hero>, id: number): Hero {
  const uid = player.uid * UIDS_PER_PLAYER + Object.keys(all).length + 1;
  const template = row('HERO', id);
  const troop = Number(template?.army2 ?? 0);
  const hero = {
    uid, id, level: 1, exp: 0, rank: 1, star: Number(template?.star ?? 1), skills: [1, 0, 0, 0], stationed: [0, 0, 0, 0], trained: [0, 0, 0, 0],
    // A troop type follows one hero only.
    troop: Object.values(all).some((other) => other.troop === troop) ? 0 : troop,
  };
  all[uid] = hero;
  return hero;
}

/** His attributes by name, from his template and his level. */
export function heroAttributes(hero: Hero): Record<string, number> {
  const values: Record<string, number> = { hit: 200, dodge: 100, crit: 300, decrit: 100 };
  for (const [name, , flat] of String(row('HERO', hero.id)?.prop ?? '').split(',').map((entry) => entry.split('_'))) values[name] = Number(flat);
  for (const name of ['atk', 'def', 'maxhp']) values[name] = Math.floor((values[name] ?? 0) * (1 + GROWTH_PER_LEVEL * (hero.level - 1)));
  return values;
}

export function heroPower(hero: Hero): number {
  const { atk, def, maxhp } = heroAttributes(hero);
  return Math.floor(atk * 10 + def * 5 + maxhp);
}

/** The uid of a troop type of this player. */
export function troopUid(player: Player, id: number): number {
  return player.uid * UIDS_PER_PLAYER + id;
}

export function heroRecord(player: Player, hero: Hero): WireHero {
  const attributes = heroAttributes(hero);
  const [sk1Lv, sk2Lv, sk3Lv, sk4Lv] = hero.skills;
  const [inSk1Lv, inSk2Lv, inSk3Lv, inSk4Lv] = hero.stationed;
  const [equ1Valid, equ2Valid, equ3Valid, equ4Valid] = hero.trained;
  const armyUid = hero.troop && troopUid(player, hero.troop);
  return {
    heroUid: hero.uid, defId: hero.id, rank: hero.rank, star: hero.star, lv: hero.level, exp: hero.exp,
    sk1Lv, sk2Lv, sk3Lv, sk4Lv, inSk1Lv, inSk2Lv, inSk3Lv, inSk4Lv, equ1Valid, equ2Valid, equ3Valid, equ4Valid,
    power: heroPower(hero), armyUid, armyDefId: hero.troop, heroStatus: `0,0,0,${hero.troop},${armyUid}`,
    propvalue: HERO_ATTRIBUTES.map((name) => attributes[name] ?? 0),
  };
}
