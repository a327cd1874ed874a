import { type Prop } from '../../src/core/readProps';
import { growthOf } from '../../src/hero/heroes/rules';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import { warStatusOf } from '../troops/groups';
import { phantomText } from './phantoms';
import type { Player } from '../core/Player';
import { TROOP_ATTRIBUTES } from '../troops/troopAttributes';
import { CITY_ATTRIBUTES, percentageKey, stationedAttributes } from './stationedAttributes';
import { type Values, strengthOf } from './heroAttributes';
import { earnedBonuses } from './heroBonuses';
import { powerOfValues } from './heroPower';
import { type Hero } from './heroes';
import { troopUid } from '../troops/troops';

// Heroes as clients know them. `troopRecords` has the troop types.

/** Battle attributes in the order in which hero records list them. */
export const HERO_ATTRIBUTES = [
  ...['atk', 'def', 'maxhp', 'spd', 'atkspd', 'pt', 'hit', 'dodge', 'crit', 'decrit'],
  ...TROOP_ATTRIBUTES.map(growthOf),
];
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

type WireHero = Init<Reply<'ProtoHero_HeroGetHeroInfoReq'>['heroInfomap'][string]>;
type WireProps = Init<Reply<'ProtoHero_HeroUpdatePropReq'>['heroProps'][number]>;

/**
 * A hero with everything that the client knows of him. The fields `inSk…` are the levels of his skills outside battles,
 * the fields `equ…` his training slots.
 */
export function heroRecord(player: Player, hero: Hero, shared?: Prop[]): WireHero {
  const attributes = shownAttributes(hero, player, shared);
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
export function heroProps(player: Player, hero: Hero, shared?: Prop[]): WireProps {
  const attributes = { ...shownAttributes(hero, player, shared), ...stationedAttributes(hero) };
  return {
    heroId: hero.id,
    power: powerOfValues(attributes),
    armyUid: hero.troop && troopUid(player, hero.troop),
    quality: hero.quality ?? 0,
    propvalue: [...HERO_ATTRIBUTES, ...STATIONED_ATTRIBUTES].map((name) => attributes[name] ?? 0),
  };
}

/** The city war in which the hero is, and the troop type that he leads: "state,city,cityState,troop,troopUid". */
export function heroStatus(player: Player, hero: Hero): string {
  return [warStatusOf(player, hero.uid), hero.troop, hero.troop && troopUid(player, hero.troop)].join();
}

/**
 * Battle attributes for the client. The client itself adds the bonuses that the hero has earned. For attack, defence
 * and health, a field of its own (`growthOf`) holds the bonus that is then still missing.
 */
function shownAttributes(hero: Hero, player: Player, shared?: Prop[]): Values {
  const { values, relativeBonuses } = strengthOf(hero, player, shared);
  const bonusesKnownToClient = earnedBonuses(hero, player).flat();
  for (const name of TROOP_ATTRIBUTES) {
    const totalFactor = 1 + (relativeBonuses[name] ?? 0);
    const knownFactor = factorOf(bonusesKnownToClient, name);
    values[growthOf(name)] = missingBonus(totalFactor, knownFactor);
  }
  return values;
}

/** The factor 1 in ten-thousandths, the unit of bonuses. */
const NO_BONUS = 10_000;

/**
 * The bonus that the client has to add to those it knows, in ten-thousandths. If a hero has 50 % in all and the client
 * knows 20 % of them, the missing bonus is 2,500 (25 %), because 1.2 × 1.25 = 1.5.
 */
const missingBonus = (totalFactor: number, knownFactor: number): number =>
  Math.round((NO_BONUS * NO_BONUS * totalFactor) / knownFactor) - NO_BONUS;

/** The factor by which bonuses raise an attribute, in ten-thousandths: 12,000 for 20 percent. */
const factorOf = (bonuses: readonly Prop[], name: string): number =>
  bonuses.reduce((sum, { key, share }) => sum + (key === name ? share : 0), NO_BONUS);
