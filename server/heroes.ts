import type { Init } from '../src/proto/codec';
import type { Reply } from '../src/proto/Proto';
import type { Player } from './Player';
import { row, table } from './tables';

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
  /** What his template says until it is raised. */
  quality?: number;
  /** Talents that are active. */
  talents?: number;
  /** Level and step of each union line. */
  unions?: [level: number, step: number][];
}

export interface Troop {
  id: number;
  level: number;
  exp: number;
  star: number;
  /** Refined attack, defence, health, hit and critical; 0 as long as nothing is refined. */
  refined: number[];
}

type WireHero = Init<Reply<'ProtoHero_HeroGetHeroInfoReq'>['heroInfomap'][string]>;
type WireTroop = Init<Reply<'ProtoBarracks_BarracksGetSoldierInfoReq'>['soldierInfos'][number]>;
type WireProps = Init<Reply<'ProtoHero_HeroUpdatePropReq'>['heroProps'][number]>;

/** One of each job, so that a first battle shows what they do. */
const FIRST_HEROES = [1001, 1002, 1003, 1006, 1004];
/** Uids of heroes name their owner too. */
const UIDS_PER_PLAYER = 10_000;
const GROWTH_PER_LEVEL = 0.04;
const SLOTS = [1, 2, 3, 4] as const;
const AWAKENED = 5_000_000;
/** The star that awakens the skill of each slot. */
const AWAKENING_STARS = [6, 7, 8, 9];

/** The records carry their attributes in this order. */
export const HERO_ATTRIBUTES = ['atk', 'def', 'maxhp', 'spd', 'atkspd', 'pt', 'hit', 'dodge', 'crit', 'decrit'];
export const TROOP_ATTRIBUTES = ['atk', 'def', 'maxhp'];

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

/** A hero brings the soldiers of his template, unless they follow another one. */
export function newHero(player: Player, all: Record<string, Hero>, id: number): Hero {
  const uid = player.uid * UIDS_PER_PLAYER + Object.keys(all).length + 1;
  const template = row('HERO', id);
  const troop = Number(template?.army2 ?? 0);
  const hero = {
    uid, id, level: 1, exp: 0, rank: 1, star: Number(template?.star ?? 1), skills: [1, 0, 0, 0], stationed: [0, 0, 0, 0], trained: [0, 0, 0, 0],
    troop: Object.values(all).some((other) => other.troop === troop) ? 0 : troop,
  };
  all[uid] = hero;
  return hero;
}

export function quality(hero: Hero): number {
  return hero.quality ?? Number(row('HERO', hero.id)?.potential ?? 2);
}

/** Levels of the bonds between heroes. */
export function fates(player: Player): Record<string, number> {
  return player.slice('fates', () => ({}));
}

/** What a hero has from his template, his level and everything that was done for him. */
export function heroAttributes(hero: Hero, player?: Player): Record<string, number> {
  const values: Record<string, number> = { hit: 200, dodge: 100, crit: 300, decrit: 100 };
  const shares: Record<string, number> = {};
  const add = (text: unknown) => {
    for (const [name, share, flat] of String(text ?? '').split(',').filter(Boolean).map((entry) => entry.split('_'))) {
      values[name] = (values[name] ?? 0) + (Number(flat) || 0);
      shares[name] = (shares[name] ?? 0) + (Number(share) || 0) / 10000;
    }
  };
  const template = row('HERO', hero.id);
  for (const [name, , flat] of String((hero.quality && row('HERO_QUALITY', `${hero.quality}${hero.id}`)?.prop) || template?.prop || '').split(',').map((entry) => entry.split('_'))) {
    values[name] = Number(flat);
  }
  for (const name of TROOP_ATTRIBUTES) values[name] = (values[name] ?? 0) * (1 + GROWTH_PER_LEVEL * (hero.level - 1));
  if (hero.star > Number(template?.star ?? 1)) add(row('HEROSTAR', hero.star)?.prop);
  for (let rank = 1; rank <= hero.rank; rank++) {
    const training = row('HEROTRAIN', 1000 * Number(template?.job) + rank);
    for (const slot of SLOTS) if (rank < hero.rank || hero.trained[slot - 1]) add(training?.[`prop${slot}`]);
    if (rank < hero.rank) add(row('HEROUPGRADE', rank)?.prop);
  }
  for (let site = 1; site <= (hero.talents ?? 0); site++) add(row('HEROTALENTLV', site)?.prop);
  for (const [i, [level, step]] of (hero.unions ?? []).entries()) if (level || step > 1) add(row('HERO_UNION', 10000 * (i + 1) + 100 * level + step)?.prop);
  for (const fate of player ? String(template?.heroYuan ?? '').split(',').filter(Boolean) : []) {
    const level = fates(player!)[fate] ?? 0;
    if (level) add(String(row('HEROYUAN', fate)?.prop).split('|')[level - 1]);
  }
  for (const [name, share] of Object.entries(shares)) values[name] *= 1 + share;
  for (const name of Object.keys(values)) values[name] = Math.floor(values[name]);
  return values;
}

export function heroPower(hero: Hero, player?: Player): number {
  const { atk, def, maxhp } = heroAttributes(hero, player);
  return Math.floor(atk * 10 + def * 5 + maxhp);
}

/** His fighting skills with their levels, awakened as far as his stars go. */
export function fightingSkills(hero: Hero): { id: number; level: number }[] {
  const fighting = String(row('HERO', hero.id)?.sk ?? '').split(',')[1]?.split(':')[1] ?? '';
  return fighting.split('|').filter(Boolean).map(Number).flatMap((id, i) => {
    return hero.skills[i] > 0 ? [{ id: hero.star >= AWAKENING_STARS[i] ? id + AWAKENED : id, level: hero.skills[i] }] : [];
  });
}

/** The uid of a troop type of this player. */
export function troopUid(player: Player, id: number): number {
  return player.uid * UIDS_PER_PLAYER + id;
}

export function troopId(player: Player, uid: number): number {
  return uid - player.uid * UIDS_PER_PLAYER;
}

/** The troop types that a player owns: at first those that came with his heroes. */
export function troops(player: Player): Record<string, Troop> {
  const all = player.slice<Record<string, Troop>>('troops', () => ({}));
  for (const { troop } of Object.values(heroes(player))) if (troop && !all[troop]) newTroop(all, troop);
  return all;
}

export function newTroop(all: Record<string, Troop>, id: number): Troop {
  return (all[id] = { id, level: 1, exp: 0, star: Number(row('ARMY', id)?.initStar ?? 1), refined: [0, 0, 0, 0, 0] });
}

export function troopAttributes(troop: Troop): Record<string, number> {
  const template = row('ARMY', troop.id);
  const level = row('ARMYLV', troop.level);
  const star = Object.fromEntries(String(row('ARMYSTAR', troop.star)?.prop ?? '').split(',').map((entry) => entry.split('_')).map(([name, share, flat]) => [name, [Number(share), Number(flat)]]));
  const caps = [template?.patk, template?.pdef, template?.pmaxhp];
  return Object.fromEntries(TROOP_ATTRIBUTES.map((name, i) => {
    const own = (troop.refined[i] || Math.ceil(Number(caps[i]) / 10)) + Number(level?.[name as 'atk'] ?? 0);
    const [share = 0, flat = 0] = star[name] ?? [];
    return [name, Math.floor((own + flat) * (1 + share / 10000))];
  }));
}

export function troopRecord(player: Player, troop: Troop): WireTroop {
  const values = troopAttributes(troop);
  const [patk, pdef, php, phit, pcrit] = troop.refined;
  return {
    soldierId: troop.id, soldierUid: troopUid(player, troop.id), lv: troop.level, soldierExp: troop.exp, star: troop.star, patk, pdef, php, phit, pcrit,
    ithero: Object.values(heroes(player)).find((hero) => hero.troop === troop.id)?.uid ?? 0,
    skills: String(row('ARMY', troop.id)?.sk1 ?? '').split('|').filter(Boolean).map(Number),
    power: values.atk * 10 + values.def * 5 + values.maxhp, propvalue: TROOP_ATTRIBUTES.map((name) => values[name]),
  };
}

export function heroStatus(player: Player, hero: Hero): string {
  return `0,0,0,${hero.troop},${hero.troop && troopUid(player, hero.troop)}`;
}

export function heroRecord(player: Player, hero: Hero): WireHero {
  const attributes = heroAttributes(hero, player);
  const [sk1Lv, sk2Lv, sk3Lv, sk4Lv] = hero.skills;
  const [inSk1Lv, inSk2Lv, inSk3Lv, inSk4Lv] = hero.stationed;
  const [equ1Valid, equ2Valid, equ3Valid, equ4Valid] = hero.trained;
  return {
    heroUid: hero.uid, defId: hero.id, rank: hero.rank, star: hero.star, lv: hero.level, exp: hero.exp, quality: hero.quality ?? 0, talentSite: hero.talents ?? 0,
    sk1Lv, sk2Lv, sk3Lv, sk4Lv, inSk1Lv, inSk2Lv, inSk3Lv, inSk4Lv, equ1Valid, equ2Valid, equ3Valid, equ4Valid,
    power: heroPower(hero, player), armyUid: hero.troop && troopUid(player, hero.troop), armyDefId: hero.troop, heroStatus: heroStatus(player, hero),
    heroAttack: hero.unions?.map(([lv, num], i) => ({ type: i + 1, lv, num })) ?? [],
    propvalue: HERO_ATTRIBUTES.map((name) => attributes[name] ?? 0),
  };
}

/** Only what a step has changed of his strength. */
export function heroProps(player: Player, hero: Hero): WireProps {
  const attributes = heroAttributes(hero, player);
  return {
    heroId: hero.id, power: heroPower(hero, player), armyUid: hero.troop && troopUid(player, hero.troop), quality: hero.quality ?? 0,
    propvalue: HERO_ATTRIBUTES.map((name) => attributes[name] ?? 0),
  };
}

export function highestRank(): number {
  return table('HEROUPGRADE').size;
}
