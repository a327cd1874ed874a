import { readProps } from '../core/readProps';
import { INBORN } from '../hero/heroes/rules';
import { drawHeroes, inFormation, randomOf, TEAM_SIZE } from './npcHeroes';
import { BattleTemplate } from './sim/BattleTemplate';
import { runBattle, type BattleOutcome } from './sim/runBattle';
import type { BattleSetup, BattleTables, CampaignHeroAndArmyInfo, HeroBattleInfo, Row } from './sim/types';

// Battle functions for the server: random numbers, computer opponents, and the check of reported results.

/** The random numbers of a battle, computed from its token (`mask`), so that the battle can be repeated. */
export function battleRands(mask: string): number[] {
  const chance = randomOf(mask);
  return Array.from({ length: 100 }, () => Math.floor(chance() * 10000));
}

export interface NpcTeam {
  /**
   * Name of the fight, such as "trial12". The random heroes depend on this name: the same name always gives the same
   * team.
   */
  stage: string;
  level: number;
  /** Combat power of the whole team. */
  power: number;
  /** Template id of the leading hero. */
  chief?: number;
  /** The number of heroes, or their template ids. */
  heroes?: number | readonly number[];
  troops?: boolean;
}

/** Stars of all units of a computer opponent. */
const STARS = 3;
const SOLDIER_ATTACK_SPEED = 700;
/** Attributes that stay the same when a computer opponent is scaled to a combat power. */
const UNSCALED_ATTRIBUTES = new Set(['spd', 'atkspd', 'pt', ...Object.keys(INBORN)]);

/** Creates a computer opponent from the named heroes and random others, scaled to the given combat power. */
export function npcTeam(wanted: NpcTeam): CampaignHeroAndArmyInfo[] {
  const { level, power, chief, troops = true } = wanted;
  const { ARMY } = BattleTemplate.TABLES;
  const heroes = heroesOf(wanted);
  const places = inFormation(heroes).map((row, i): CampaignHeroAndArmyInfo => {
    const troop = troops ? BattleTemplate.getTemplateById(ARMY, row.army2) : undefined;
    const heroInfo = { ...unitInfo(row, level), isChief: Number(row.id) === chief ? 1 : 0 };
    return { pos: i + 1, heroInfo, ...(troop ? { armyInfo: unitInfo(troop, level, heroInfo.props) } : {}) };
  });
  const units = places.flatMap(({ heroInfo, armyInfo }) => (armyInfo ? [heroInfo, armyInfo] : [heroInfo]));
  scaleToPower(units, power);
  return places;
}

/** The number of heroes in a team, and the ids of those that are not chosen at random. */
function namedHeroes({ chief, heroes = TEAM_SIZE }: NpcTeam): { size: number; named: readonly number[] } {
  if (typeof heroes !== 'number') return { size: heroes.length, named: heroes };
  return { size: heroes, named: chief ? [chief] : [] };
}

/** The rows of the team's heroes. */
function heroesOf(wanted: NpcTeam): Row[] {
  const heroes = BattleTemplate.getTemplateArray(BattleTemplate.TABLES.HERO);
  const { size, named } = namedHeroes(wanted);
  return drawHeroes(heroes, wanted.stage, size, named);
}

/** Changes the attributes of all units by the same factor, so that their combat power adds up to `power`. */
function scaleToPower(units: readonly HeroBattleInfo[], power: number): void {
  const currentPower = units.reduce((sum, { power: unitPower = 0 }) => sum + unitPower, 0);
  const factor = power / Math.max(1, currentPower);
  for (const info of units) {
    const props = info.props!;
    for (const name of Object.keys(props))
      if (!UNSCALED_ATTRIBUTES.has(name)) props[name] = Math.max(1, Math.round(props[name] * factor));
    info.power = Math.round(info.power! * factor);
  }
}

/**
 * A unit of a computer opponent, before `scaleToPower`: a hero or, with `leaderProps`, the soldiers whom he leads. They
 * get a share of his attributes (`leaderProps`).
 */
function unitInfo(row: Row, level: number, leaderProps?: Record<string, number>): HeroBattleInfo {
  const ownProps = leaderProps ? soldierProps(leaderProps) : heroProps(row);
  const props: Record<string, number> = { ...INBORN, ...ownProps };
  // The unit begins with full hit points.
  props.hp = props.maxhp;
  return {
    heroUid: '0',
    defId: Number(row.id),
    lv: level,
    star: STARS,
    skill: Object.fromEntries(combatSkillsOf(row).map((id) => [id, level])),
    props,
    power: combatPower(props),
  };
}

/** A point of attack counts as much as 10 hit points, a point of defence as much as 5. */
const combatPower = ({ atk, def, maxhp }: Record<string, number>): number => atk * 10 + def * 5 + maxhp;

const heroProps = (row: Row): Record<string, number> =>
  Object.fromEntries(readProps(row.prop).map(({ key, flat }) => [key, flat]));

/** The tables have no attributes for soldiers. */
const soldierProps = ({ atk, def, maxhp, spd }: Record<string, number>): Record<string, number> => ({
  atk: atk * 0.5,
  def: def * 0.7,
  maxhp: maxhp * 0.7,
  spd,
  atkspd: SOLDIER_ATTACK_SPEED,
});

/**
 * Ids of the plain attack and of the combat skills, the first two groups in `sk`: "0:id,1:id|id,2:id|id". The last
 * group has skills of stationed heroes, which do not work in battles.
 */
function combatSkillsOf({ sk }: Row): string[] {
  const [plainAttack, combatSkills = ''] = String(sk).split(',');
  return [plainAttack, combatSkills].flatMap((group) => group.split(':').pop()!.split('|')).filter(Boolean);
}

/** Repeats a reported battle. The report is only accepted if its result text and stars are the same. */
export function checkReport(
  setup: BattleSetup,
  tables: BattleTables,
  star: number,
  validStr: string,
): { accepted: boolean; outcome: BattleOutcome } {
  const outcome = runBattle(setup, tables);
  return { accepted: outcome.result === validStr && outcome.star === star, outcome };
}
