import { isBoss } from '../../src/battle/isBoss';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { attributeHelps } from '../../src/core/attributeScope';
import { type Prop, readProps, sumProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import {
  fieldValues,
  growthOf,
  INBORN,
  shownSkillLevel,
  stationedBonus,
  TRAINING_SLOTS,
} from '../../src/hero/heroes/rules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import { attributesOf, POWER } from '../player/attributes';
import { bonusesOf, onBonus } from '../player/bonuses';
import { opensWith } from '../player/functions';
import { learnsByTraining } from '../player/profile';
import { warStatusOf } from '../troops/groups';
import { phantomText, skinOf, wornBy, type Phantom } from './phantoms';
import type { Player } from '../core/Player';
import { memoize, row, type Row, table } from '../core/tables';
import {
  refinementOf,
  supportOfHero,
  TROOP_ATTRIBUTES,
  troopAttributes,
  troopSkills,
  type Troop,
} from '../troops/troops';

/** A union line that was never raised has level 0 and step 1. */
export type UnionProgress = [level: number, step: number];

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

type WireHero = Init<Reply<'ProtoHero_HeroGetHeroInfoReq'>['heroInfomap'][string]>;
type WireTroop = Init<Reply<'ProtoBarracks_BarracksGetSoldierInfoReq'>['soldierInfos'][number]>;
type WireProps = Init<Reply<'ProtoHero_HeroUpdatePropReq'>['heroProps'][number]>;

/** All heroes except bosses, which players cannot get. */
export const heroRows = (): Row<'HERO'>[] => [...table('HERO').values()].filter((hero) => !isBoss(hero));

/** Heroes of a new player: one of each job, so that the first battle shows them all. */
export const FIRST_HEROES = [1001, 1002, 1003, 1006, 1004];
/** The uid of a hero is his owner's uid times this, plus a number. */
const UIDS_PER_PLAYER = 10_000;
const AWAKENED = 5_000_000;
/** Kind of a phantom card's skill that works in battle. Others help outside battles. */
const BATTLE_SKILL = '1';
/** Stars that awaken the fighting skills, by their places. */
const AWAKENING_STARS = [6, 7, 8, 9];

/** Battle attributes in the order in which hero records list them. */
export const HERO_ATTRIBUTES = [
  ...['atk', 'def', 'maxhp', 'spd', 'atkspd', 'pt', 'hit', 'dodge', 'crit', 'decrit'],
  ...TROOP_ATTRIBUTES.map(growthOf),
];
/** Bonuses for the city in ten-thousandths: production, building speed and research speed. */
const CITY_ATTRIBUTES = ['mfood', 'mmoney', 'mwood', 'mstone', 'miron', 'bt', 'rt'];
const percentageKey = (name: string) => name + GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;
/**
 * Attributes outside battles, in the order of the records: march speed to gather and to hunt, gathering speed, load,
 * and the bonuses for the city.
 */
export const STATIONED_ATTRIBUTES = [
  'p',
  'h_QinHuang',
  'pspd_QinHuang',
  'pcount_QinHuang',
  ...CITY_ATTRIBUTES.map(percentageKey),
];

export function heroesOf(player: Player): Record<string, Hero> {
  return player.slice('heroes', () => {
    const heroes: Record<string, Hero> = {};
    for (const id of FIRST_HEROES) newHero(player, heroes, id);
    return heroes;
  });
}

export function heroById(player: Player, id: number): Hero | undefined {
  return Object.values(heroesOf(player)).find((hero) => hero.id === id);
}

/** Levels of a new hero's four skills of one kind: 1 for those that his stars open, 0 for locked ones. */
const firstLevels = (star: number, neededStars: number[] = []) =>
  [0, 1, 2, 3].map((place) => (neededStars[place] <= star ? 1 : 0));

/** Adds a new hero to `heroes`. He leads the troop type of his template, unless another hero has it already. */
export function newHero(player: Player, heroes: Record<string, Hero>, id: number): Hero {
  const uid = player.uid * UIDS_PER_PLAYER + Object.keys(heroes).length + 1;
  const template = row('HERO', id);
  const usualTroop = template?.army2 ?? 0;
  const isTroopTaken = Object.values(heroes).some((other) => other.troop === usualTroop);
  const star = template?.star ?? 1;
  const [starsForFightingSkills, starsForStationedSkills] = skillStars(id);
  const hero = {
    uid,
    id,
    level: 1,
    exp: 0,
    rank: 1,
    star,
    skills: firstLevels(star, starsForFightingSkills),
    stationed: firstLevels(star, starsForStationedSkills),
    trained: [0, 0, 0, 0],
    troop: isTroopTaken ? 0 : usualTroop,
  };
  heroes[uid] = hero;
  return hero;
}

export function qualityOf(hero: Hero): number {
  return hero.quality ?? row('HERO', hero.id)?.potential ?? 2;
}

/** Stars that open each fighting skill, and stars that open each stationed skill. */
export const skillStars = memoize((id: number): number[][] =>
  (row('HERO', id)?.skill ?? '1;').split(';').map((stars) => splitList(stars).map(Number)),
);

/**
 * Opens the skills for which the hero has enough stars or, if the player's heroes learn by training, a sufficient rank.
 * Open skills keep their levels.
 */
export function openReached(player: Player, hero: Hero): void {
  const starsOrRank = learnsByTraining(player) ? hero.rank : hero.star;
  skillStars(hero.id).forEach((neededForSkills, kind) => {
    // `skillStars` has the fighting skills first, then the stationed ones.
    const levels = kind === 0 ? hero.skills : hero.stationed;
    neededForSkills.forEach((needed, skill) => {
      const isLocked = !levels[skill];
      if (isLocked && needed <= starsOrRank) levels[skill] = 1;
    });
  });
}

/** The hero's template, or the row that replaces it after his quality was raised. */
function valueRowOf(hero: Hero) {
  return (hero.quality ? row('HERO_QUALITY', `${hero.quality}${hero.id}`) : undefined) ?? row('HERO', hero.id);
}

/** Reads the ids of a hero's skills from "kind:id|id,…". */
const skillsByKind = memoize((cell: string) =>
  cell.split(',').map((kind) => splitList(kind.split(':')[1], '|').map(Number)),
);

/** Kinds of skills in the order in which the table lists them. */
enum SkillKind {
  NORMAL_ATTACK,
  FIGHTING,
  /** Works outside battles. */
  STATIONED,
}

/** Ids of the hero's skills of one kind. */
const skillIds = (hero: Hero, kind: SkillKind): number[] => skillsByKind(valueRowOf(hero)?.sk ?? '')[kind] ?? [];

/** Levels of the bonds between heroes, by the id of the bond. */
export function fatesOf(player: Player): Record<string, number> {
  return player.slice('fates', () => ({}));
}

const propsOf = memoize<unknown, Prop[]>(readProps);

const commonPropsCache = new WeakMap<Player, { text: string; props: Prop[] }>();

/** Bonuses that all heroes of a player share, parsed only once as long as they do not change. */
export function commonProps(player: Player): Prop[] {
  const text = bonusesOf(player, 'heroes');
  let cached = commonPropsCache.get(player);
  if (cached?.text !== text) commonPropsCache.set(player, (cached = { text, props: sumProps(readProps(text)) }));
  return cached.props;
}

const trainingPropsCache = new Map<string, Prop[]>();

/** Costs and bonuses of the training slots that a hero with this job fills at this rank. */
export const trainingRow = (job: unknown, rank: number) => row('HEROTRAIN', 1000 * Number(job) + rank);

/** Bonuses of a hero's ranks and training. Heroes with the same job, rank and training share the cached result. */
function trainingProps(job: unknown, hero: Hero): Prop[] {
  const key = [job, hero.rank, ...hero.trained].join();
  let props = trainingPropsCache.get(key);
  if (!props) trainingPropsCache.set(key, (props = sumProps(trainingBonuses(job, hero).flatMap(readProps))));
  return props;
}

/** Bonus texts of all ranks that the hero has completed, and of the slots that he has filled at his present rank. */
function trainingBonuses(job: unknown, hero: Hero): unknown[] {
  const bonuses: unknown[] = [];
  for (let rank = 1; rank <= hero.rank; rank++) {
    const isCompleted = rank < hero.rank;
    const training = trainingRow(job, rank);
    for (const slot of TRAINING_SLOTS)
      if (isCompleted || hero.trained[slot - 1]) bonuses.push(training?.[`prop${slot}`]);
    if (isCompleted) bonuses.push(row('HEROUPGRADE', rank)?.prop);
  }
  return bonuses;
}

/** Bonuses of the hero's stars, training, talents and bonds with other heroes. The client computes them as well. */
function propsEarned(hero: Hero, player: Player): Prop[][] {
  const template = row('HERO', hero.id);
  const earned = [propsOf(row('HEROSTAR', hero.star)?.prop), trainingProps(template?.job, hero)];
  // "talent:0:skill,…". These talents give a skill instead of attributes.
  const talentsWithSkill = (template?.talentSkill ?? '').split(',').map((entry) => Number(entry.split(':')[0]));
  for (let talent = 1; talent <= (hero.talents ?? 0); talent++)
    if (!talentsWithSkill.includes(talent)) earned.push(propsOf(row('HEROTALENTLV', talent)?.prop));
  for (const bond of splitList(template?.heroYuan)) {
    const level = fatesOf(player)[bond] ?? 0;
    if (!level) continue;
    const bonusesByLevel = String(row('HEROYUAN', bond)?.prop).split('|');
    earned.push(propsOf(bonusesByLevel[level - 1]));
  }
  return earned;
}

/** All bonuses of a hero: his own and those that the player's heroes share. */
const propsGiven = (hero: Hero, player: Player, common: Prop[]): Prop[][] => [
  ...propsEarned(hero, player),
  ...jobSteps(hero).map((step) => propsOf(step.prop)),
  ...wornBy(player, hero.uid).map((card) => propsOf(skinOf(card).prop)),
  common,
  ...unionProps(hero).map(propsOf),
];

type Values = Record<string, number>;

/** Battle attributes of a hero with all bonuses. */
export const heroAttributes = (hero: Hero, player: Player, common?: Prop[]): Values =>
  strengthOf(hero, player, common).values;

/** The factor 1 in ten-thousandths, the unit of bonuses. */
const NO_BONUS = 10_000;

/**
 * The bonus that the client has to add to those it knows, in ten-thousandths. If a hero has 50 % in all and the client
 * knows 20 % of them, the missing bonus is 2,500 (25 %), because 1.2 × 1.25 = 1.5.
 */
const missingBonus = (totalFactor: number, knownFactor: number): number =>
  Math.round((NO_BONUS * NO_BONUS * totalFactor) / knownFactor) - NO_BONUS;

/**
 * Battle attributes for the client. The client itself adds the bonuses that the hero has earned. For attack, defence and
 * health, a field of its own (`growthOf`) holds the bonus that is then still missing.
 */
function shownAttributes(hero: Hero, player: Player, common?: Prop[]): Values {
  const { values, relativeBonuses } = strengthOf(hero, player, common);
  const bonusesKnownToClient = propsEarned(hero, player).flat();
  for (const name of TROOP_ATTRIBUTES) {
    const totalFactor = 1 + (relativeBonuses[name] ?? 0);
    const knownFactor = factorOf(bonusesKnownToClient, name);
    values[growthOf(name)] = missingBonus(totalFactor, knownFactor);
  }
  return values;
}

/** The factor by which bonuses raise an attribute, in ten-thousandths: 12,000 for 20 percent. */
const factorOf = (bonuses: readonly Prop[], name: string): number =>
  bonuses.reduce((sum, { key, share }) => sum + (key === name ? share : 0), NO_BONUS);

/**
 * Battle attributes of a hero with all bonuses: (own value + fixed bonuses) × (1 + relative bonuses). Also returns the
 * sums of the relative bonuses, 0.1 for 10 percent.
 */
function strengthOf(
  hero: Hero,
  player: Player,
  common = commonProps(player),
): { values: Values; relativeBonuses: Values } {
  const values = valuesWithoutBonuses(hero);
  const relativeBonuses: Values = {};
  for (const { key, share: per10000, flat: fixedBonus } of bonusesThatHelp(hero, player, common)) {
    values[key] = (values[key] ?? 0) + fixedBonus;
    relativeBonuses[key] = (relativeBonuses[key] ?? 0) + per10000 / 10000;
  }
  const bonusesOfTroop = hero.troop ? supportOfHero(troopsOf(player)[hero.troop], hero.id) : {};
  for (const [name, bonus] of Object.entries(bonusesOfTroop))
    relativeBonuses[name] = (relativeBonuses[name] ?? 0) + bonus;
  for (const [name, bonus] of Object.entries(relativeBonuses)) values[name] *= 1 + bonus;
  for (const name of Object.keys(values)) values[name] = Math.floor(values[name]);
  return { values, relativeBonuses };
}

/** The hero's bonuses, without those that only help heroes of another job, country or sex. */
function bonusesThatHelp(hero: Hero, player: Player, common: Prop[]): Prop[] {
  const template = row('HERO', hero.id);
  const bonuses = propsGiven(hero, player, common).flat();
  return template ? bonuses.filter(({ kind }) => attributeHelps(kind, template)) : [];
}

/** Attributes that every hero has, replaced by those of his template and increased by his level. */
function valuesWithoutBonuses(hero: Hero): Values {
  const values: Values = { ...INBORN };
  for (const { key, flat } of propsOf(valueRowOf(hero)?.prop)) values[key] = flat;
  const level = row('HEROLV', hero.level);
  for (const name of ['atk', 'def', 'maxhp'] as const) values[name] = (values[name] ?? 0) + (level?.[name] ?? 0);
  return values;
}

/** Table row of a step in the union line with this number, counted from 1. */
export const unionRow = (line: number, [level, step]: UnionProgress) =>
  row('HERO_UNION', 10000 * line + 100 * level + step);

/** Bonuses of the union lines that the player has raised. */
export const unionProps = ({ unions = [] }: Hero): string[] =>
  unions.flatMap(([level, step], i) => {
    const isRaised = level || step > 1;
    return isRaised ? (unionRow(i + 1, [level, step])?.prop ?? '') : [];
  });

/** Upgrade steps that the hero has reached in his second job. */
function jobSteps({ job }: Hero) {
  return job ? [...table('HERO_TRANSFER').values()].filter((step) => step.job === job[0] && step.id <= job[1]) : [];
}

/** What the hero does outside battles: marching and gathering on the field map, and strengthening the city. */
export function stationedAttributes(hero: Hero): Record<string, number> {
  const values = fieldValues(valueRowOf(hero) ?? { inte: 0, cmd: 0 }, hero.level);
  for (const [name, value] of stationedSkills(hero)) {
    const key = CITY_ATTRIBUTES.includes(name) ? percentageKey(name) : name;
    values[key] = (values[key] ?? 0) + value;
  }
  return values;
}

/** Bonuses of the stationed skills that the hero has learned. */
const stationedSkills = (hero: Hero): [name: string, value: number][] =>
  skillIds(hero, SkillKind.STATIONED).flatMap((id, i) =>
    hero.stationed[i] > 0 ? Object.entries(stationedBonus(row('SKILLS', id)?.prop)) : [],
  );

onBonus('city', (player) =>
  Object.values(heroesOf(player))
    .flatMap(stationedSkills)
    .filter(([name]) => CITY_ATTRIBUTES.includes(name))
    .map(([name, share]) => `${name}_${share}_0`)
    .join(),
);

const POWER_PER_POINT = { atk: 10, def: 5, maxhp: 1 };
/** Power of a hero or of a troop type with these attributes. */
export const powerOfValues = ({ atk, def, maxhp }: Record<string, number>): number =>
  Math.floor(atk * POWER_PER_POINT.atk + def * POWER_PER_POINT.def + maxhp * POWER_PER_POINT.maxhp);

export const heroPower = (hero: Hero, player: Player, common?: Prop[]): number =>
  powerOfValues(heroAttributes(hero, player, common));

const teamPowerAdditions: ((player: Player) => number)[] = [];
/** Registers a function whose result is added to the power of each team of a player. */
export const onTeamPower = (count: (player: Player) => number): void => void teamPowerAdditions.push(count);

/**
 * Total power of the `most` strongest of these heroes, with their troops. Client windows compute a team's power in the
 * same way.
 */
function powerOfStrongest(
  player: Player,
  heroes: readonly { hero: Hero; power: number }[],
  most = heroes.length,
): number {
  return player.read(() => {
    const troops = troopsOf(player);
    const bonus = bonusesOf(player, 'troops');
    const troopPower = (id: number) => (id ? powerOfValues(troopValues(player, troops[id], bonus)) : 0);
    const heroesAndTroops = heroes
      .map(({ hero, power }) => power + troopPower(hero.troop))
      .sort((a, b) => b - a)
      .slice(0, most)
      .reduce((sum, power) => sum + power, 0);
    // A team without heroes has no power, so nothing is added to it.
    if (!heroesAndTroops) return 0;
    return teamPowerAdditions.reduce((sum, addition) => sum + addition(player), heroesAndTroops);
  });
}

export function powerOf(player: Player, team: readonly Hero[]): number {
  const common = commonProps(player);
  return powerOfStrongest(
    player,
    team.map((hero) => ({ hero, power: heroPower(hero, player, common) })),
  );
}

/** A player's heroes and their power, the strongest first. */
export function heroesByPower(player: Player): { hero: Hero; power: number }[] {
  return player.read(() => {
    const common = commonProps(player).filter(({ key }) => key in POWER_PER_POINT);
    return Object.values(heroesOf(player))
      .map((hero) => ({ hero, power: heroPower(hero, player, common) }))
      .sort((a, b) => b.power - a.power);
  });
}

/** The player's strongest hero at the last call of `countPower`. */
export const strongestOf = (player: Player) => player.look('strongest', () => strongestRecord(heroesByPower(player)));

const strongestRecord = ([best]: ReturnType<typeof heroesByPower>) => ({
  id: best?.hero.id ?? 0,
  power: best?.power ?? 0,
});

/** Computes and saves the player's power, which rankings and profiles show. */
export function countPower(player: Player, best = heroesByPower(player)): number {
  Object.assign(
    player.slice('strongest', () => strongestRecord(best)),
    strongestRecord(best),
  );
  return (attributesOf(player)[POWER] = teamPower(player, best));
}

/** Power of the player's strongest team. */
export function teamPower(player: Player, best = heroesByPower(player)): number {
  return powerOfStrongest(player, best, MAX_TEAM_HEROES);
}

/** The hero whose skill is in this place: the one with whom the skill is exchanged, or the hero himself. */
function skillOwnerOf(player: Player, hero: Hero, place: number): Hero {
  return heroById(player, Number(hero.exchanged?.[place]?.split(':')[0])) ?? hero;
}

/** Id of the skill in a place. It is the awakened form if the hero who provides it has enough stars. */
function skillIdAt(player: Player, hero: Hero, place: number): number {
  const lender = skillOwnerOf(player, hero, place);
  const id = skillIds(lender, SkillKind.FIGHTING)[place];
  return lender.star >= AWAKENING_STARS[place] ? id + AWAKENED : id;
}

/** Ids of the skills that the hero has got by exchange, by place; 0 if he uses his own. */
export const lentSkills = (player: Player, hero: Hero): number[] =>
  skillIds(hero, SkillKind.FIGHTING).map((_ownSkill, place) =>
    skillOwnerOf(player, hero, place) === hero ? 0 : skillIdAt(player, hero, place),
  );

/**
 * Skills that the hero has in battle: his normal attack, the fighting skills that he has learned, and passive skills.
 */
export function battleSkills(player: Player, hero: Hero): { id: number; level: number }[] {
  const fighting = skillIds(hero, SkillKind.FIGHTING).flatMap((_ownSkill, place) => {
    const level = hero.skills[place];
    // The skill in this place may be exchanged with that of another hero.
    return level > 0 ? [{ id: skillIdAt(player, hero, place), level: shownSkillLevel(level) }] : [];
  });
  return [
    ...skillIds(hero, SkillKind.NORMAL_ATTACK).map((id) => ({ id, level: 1 })),
    ...fighting,
    ...[...passiveSkills(player, hero)].map((id) => ({ id, level: 1 })),
  ];
}

/** Ids of the skills that the hero's unions, talents, bonds, second job and phantom cards give him in battle. */
function passiveSkills(player: Player, hero: Hero): Set<number> {
  const bondSkills = (row('HERO', hero.id)?.heroYuan ?? '').split(',').map((bond) => {
    const level = fatesOf(player)[bond] ?? 0;
    const skillsByLevel = (row('HEROYUAN', bond)?.sk ?? '').split(',');
    return skillsByLevel[level - 1];
  });
  const ids = [
    unionSkill(hero),
    talentSkill(hero),
    ...bondSkills,
    ...jobSteps(hero).map((step) => step.skill),
    ...wornBy(player, hero.uid).map(cardSkill),
  ];
  return new Set(ids.map(Number).filter((id) => id > 0));
}

/** A hero has four union lines (series of bonuses). Only the most advanced line gives its skill. */
function unionSkill({ unions = [] }: Hero): number | undefined {
  const lines = unions.map(([level, step], i) => ({ line: i + 1, level, step }));
  const [best] = lines.sort((a, b) => b.level - a.level || b.step - a.step);
  return best && unionRow(best.line, [best.level, best.step])?.skill;
}

/** The last skill that the hero has reached with his talents. The table lists them as "talent:0:skill,…". */
function talentSkill(hero: Hero): number | undefined {
  const reached = (row('HERO', hero.id)?.talentSkill ?? '')
    .split(',')
    .map((entry) => entry.split(':').map(Number))
    .filter(([talent]) => talent <= (hero.talents ?? 0));
  return reached.at(-1)?.[2];
}

/** The battle skill that a phantom card gives its wearer, 0 for none. The table has "kind:skill". */
function cardSkill(card: Phantom): string | number {
  const [kind, skill] = skinOf(card).skill.split(':');
  return kind === BATTLE_SKILL ? skill : 0;
}

/**
 * Converts the uid of a hero into the uid of his copy under `owner`: players of other servers are copies of players of
 * this server.
 */
export const heroUidOf = (owner: number, uid: number): number => owner * UIDS_PER_PLAYER + (uid % UIDS_PER_PLAYER);

export function troopUid(player: Player, id: number): number {
  return player.uid * UIDS_PER_PLAYER + id;
}

export function troopId(player: Player, uid: number): number {
  return uid - player.uid * UIDS_PER_PLAYER;
}

/** Troop types of a player, by id. Those that his heroes lead always belong to him. */
export function troopsOf(player: Player): Record<string, Troop> {
  const addLedTroops = (troops: Record<string, Troop>) => {
    for (const { troop } of Object.values(heroesOf(player))) if (troop && !troops[troop]) newTroop(troops, troop);
    return troops;
  };
  return addLedTroops(player.slice('troops', () => addLedTroops({})));
}

export function newTroop(troops: Record<string, Troop>, id: number): Troop {
  return (troops[id] = { id, level: 1, exp: 0, star: row('ARMY', id)?.initStar ?? 1, refined: [0, 0, 0, 0, 0] });
}

/** Attributes of a troop type with its phantom cards and the bonuses of all troops. */
export function troopValues(
  player: Player,
  troop: Troop,
  bonus = bonusesOf(player, 'troops'),
): Readonly<Record<string, number>> {
  const phantoms = wornBy(player, troopUid(player, troop.id)).map((card) => skinOf(card).prop);
  return troopAttributes(troop, [bonus, ...phantoms].filter(Boolean).join(','));
}

/** A troop type with its levels, skills and attributes for the client, which shows it in the barracks. */
export function troopRecord(player: Player, troop: Troop): WireTroop {
  const uid = troopUid(player, troop.id);
  const leader = Object.values(heroesOf(player)).find((hero) => hero.troop === troop.id);
  const values = troopValues(player, troop);
  // Values that the player has refined: attack, defence, health, hit and critical.
  const [patk, pdef, php, phit, pcrit] = troop.refined;
  return {
    soldierId: troop.id,
    soldierUid: uid,
    lv: troop.level,
    soldierExp: troop.exp,
    star: troop.star,
    patk,
    pdef,
    php,
    phit,
    pcrit,
    ithero: leader?.uid ?? 0,
    skills: troopSkills(troop),
    wakenId: troop.wakeSite,
    armyStunt: Object.entries(troop.support ?? {}).map(([root, site]) => ({ type: Number(root), site })),
    power: powerOfValues(values),
    propvalue: TROOP_ATTRIBUTES.map((name) => values[name]),
    phantomBodyInfo: phantomText(player, uid),
  };
}

/** Message that updates changed troop types at the client, with the refinement level that all troop types share. */
export function troopUpdate(
  player: Player,
  ids: readonly number[],
): Init<Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>> {
  const troops = troopsOf(player);
  const { level, exp } = refinementOf(player);
  return {
    soldierInfo: ids.map((id) => troopRecord(player, troops[id])),
    propkey: TROOP_ATTRIBUTES,
    armyRefELv: level,
    armyRefExp: exp,
  };
}

/** The city war in which the hero is, and the troop type that he leads: "state,city,cityState,troop,troopUid". */
export function heroStatus(player: Player, hero: Hero): string {
  return [warStatusOf(player, hero.uid), hero.troop, hero.troop && troopUid(player, hero.troop)].join();
}

/**
 * A hero with everything that the client knows of him. The fields `inSk…` are the levels of his skills outside battles,
 * the fields `equ…` his training slots.
 */
export function heroRecord(player: Player, hero: Hero, common?: Prop[]): WireHero {
  const attributes = shownAttributes(hero, player, common);
  const field = stationedAttributes(hero);
  const [sk1Lv, sk2Lv, sk3Lv, sk4Lv] = hero.skills;
  const [inSk1Lv, inSk2Lv, inSk3Lv, inSk4Lv] = hero.stationed;
  const [equ1Valid, equ2Valid, equ3Valid, equ4Valid] = hero.trained;
  return {
    heroUid: hero.uid,
    defId: hero.id,
    rank: hero.rank,
    star: hero.star,
    lv: hero.level,
    exp: hero.exp,
    quality: hero.quality ?? 0,
    talentSite: hero.talents ?? 0,
    sk1Lv,
    sk2Lv,
    sk3Lv,
    sk4Lv,
    inSk1Lv,
    inSk2Lv,
    inSk3Lv,
    inSk4Lv,
    equ1Valid,
    equ2Valid,
    equ3Valid,
    equ4Valid,
    power: powerOfValues(attributes),
    armyUid: hero.troop && troopUid(player, hero.troop),
    armyDefId: hero.troop,
    heroStatus: heroStatus(player, hero),
    // Level and step of each union line.
    heroAttack: hero.unions?.map(([lv, num], i) => ({ type: i + 1, lv, num })) ?? [],
    jobStr: hero.job?.join(':') ?? '',
    resonanceSks: hero.exchanged?.join(',') ?? '',
    phantomBodyInfo: phantomText(player, hero.uid),
    propvalue: HERO_ATTRIBUTES.map((name) => attributes[name] ?? 0),
    propsvalue: STATIONED_ATTRIBUTES.map((name) => field[name] ?? 0),
  };
}

/** Only the power and the attributes of a hero, for updates that do not need his whole record. */
export function heroProps(player: Player, hero: Hero, common?: Prop[]): WireProps {
  const attributes = { ...shownAttributes(hero, player, common), ...stationedAttributes(hero) };
  return {
    heroId: hero.id,
    power: powerOfValues(attributes),
    armyUid: hero.troop && troopUid(player, hero.troop),
    quality: hero.quality ?? 0,
    propvalue: [...HERO_ATTRIBUTES, ...STATIONED_ATTRIBUTES].map((name) => attributes[name] ?? 0),
  };
}

export function highestRank(): number {
  return table('HEROUPGRADE').size;
}

opensWith([FunctionManageIdx.HERO_TALENT, FunctionManageIdx.INSTANCE_DFDJ], (player) =>
  Object.values(heroesOf(player)).some(({ talents }) => !!talents),
);
opensWith(
  [
    FunctionManageIdx.HOME_CAMP,
    FunctionManageIdx.HOME_CAMP_LEVEL,
    FunctionManageIdx.HOME_CAMP_UPSTAR,
    FunctionManageIdx.HOME_CAMP_REFREMENT,
    FunctionManageIdx.INSTANCE_HERO_CHAPTER,
  ],
  (player) => Object.values(troopsOf(player)).some(({ level }) => level > 1),
);
