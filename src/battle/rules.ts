import { readProps } from '../core/readProps';
import { seeded } from '../core/seeded';
import { INBORN } from '../hero/heroes/rules';
import { isBoss } from './isBoss';
import { BattleTemplate } from './sim/BattleTemplate';
import { runBattle, type BattleOutcome } from './sim/runBattle';
import type { BattleSetup, BattleTables, CampaignHeroAndArmyInfo, HeroBattleInfo, Row } from './sim/types';

// What a server needs around a battle: chance, opponents, and the check of a reported result.

/** Chance that a text decides: one text always gives the same numbers. */
function chanceOf(text: string): () => number {
  let hash = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193);
  return seeded(hash);
}

/** A battle's random numbers, from the token that names it: any battle can be fought again. */
export function battleRands(mask: string): number[] {
  const chance = chanceOf(mask);
  return Array.from({ length: 100 }, () => Math.floor(chance() * 10000));
}

export interface NpcTeam {
  /** What the team is for, as text: the same stage always meets the same team. */
  stage: string;
  level: number;
  /** Combat power of the whole team. */
  power: number;
  /** Template id of the hero who leads it. */
  chief?: number;
  /** How many, or who they are. */
  heroes?: number | readonly number[];
  troops?: boolean;
}

/** What a stage's power doesn't raise. */
const TEMPO = new Set(['spd', 'atkspd', 'pt', ...Object.keys(INBORN)]);

/** A team that no player has: who is named and others by chance, as strong as the stage says. */
export function npcTeam({ stage, level, power, chief, heroes = 5, troops = true }: NpcTeam): CampaignHeroAndArmyInfo[] {
  const { HERO, ARMY } = BattleTemplate.TABLES;
  const chance = chanceOf(stage);
  const [named, size] = typeof heroes === 'number' ? [[chief ?? 0], heroes] : [heroes, heroes.length];
  const team = named.flatMap((id) => BattleTemplate.getTemplateById(HERO, id) ?? []);
  const others = BattleTemplate.getTemplateArray(HERO).filter((row) => !named.includes(Number(row.id)) && !isBoss(row));
  while (team.length < size && others.length > 0) team.push(...others.splice(Math.floor(chance() * others.length), 1));
  // Close fighters take the front places.
  const front = team.filter((row) => Number(row.type) === 1);
  const back = team.filter((row) => Number(row.type) !== 1);
  const places = [...front, ...back];

  const units = places.map((row, i): CampaignHeroAndArmyInfo => {
    const army = troops ? BattleTemplate.getTemplateById(ARMY, row.army2) : undefined;
    const heroInfo = { ...unitInfo(row, level), isChief: Number(row.id) === chief ? 1 : 0 };
    return { pos: i + 1, heroInfo, ...(army ? { armyInfo: unitInfo(army, level, heroInfo.props) } : {}) };
  });
  const all = units.flatMap(({ heroInfo, armyInfo }) => (armyInfo ? [heroInfo, armyInfo] : [heroInfo]));
  const factor =
    power /
    Math.max(
      1,
      all.reduce((sum, { power: own = 0 }) => sum + own, 0),
    );
  for (const info of all) {
    for (const name of Object.keys(info.props!))
      if (!TEMPO.has(name)) info.props![name] = Math.max(1, Math.round(info.props![name] * factor));
    info.power = Math.round(info.power! * factor);
  }
  return units;
}

/** Soldiers have no attributes of their own in the tables: they take a share of their hero's. */
function unitInfo(row: Row, level: number, hero?: Record<string, number>): HeroBattleInfo {
  const props: Record<string, number> = { ...INBORN };
  if (hero) {
    props.atk = hero.atk * 0.5;
    props.def = hero.def * 0.7;
    props.maxhp = hero.maxhp * 0.7;
    props.spd = hero.spd;
    props.atkspd = 700;
  } else for (const { key, flat } of readProps(row.prop)) props[key] = flat;
  props.hp = props.maxhp;
  const skill = Object.fromEntries(
    String(row.sk)
      .split(',')
      .slice(0, 2)
      .flatMap((group) => group.split(':').pop()!.split('|'))
      .filter(Boolean)
      .map((id) => [id, level]),
  );
  return {
    heroUid: '0',
    defId: Number(row.id),
    lv: level,
    star: 3,
    skill,
    props,
    power: props.atk * 10 + props.def * 5 + props.maxhp,
  };
}

/** Fights a reported battle again. A result text that is not this engine's own is refused. */
export function checkReport(
  setup: BattleSetup,
  tables: BattleTables,
  star: number,
  validStr: string,
): { accepted: boolean; outcome: BattleOutcome } {
  const outcome = runBattle(setup, tables);
  return { accepted: outcome.result === validStr && outcome.star === star, outcome };
}
