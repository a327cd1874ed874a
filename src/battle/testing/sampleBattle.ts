/*
 * Reads the game's tables and builds setups of battles between random teams from them.
 * `sampleSetup` draws everything from one seeded sequence: first the attackers, then each wave of
 * defenders, then the map, the battle's own random numbers and the extras of both sides. The same
 * options and tables therefore give the same setup, while a draw that is added or moved changes
 * those that follow. `heroInfo` and `armyInfo` turn table rows into units without drawing.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readProps } from '../../core/readProps';
import { seeded } from '../../core/seeded';
import { INBORN } from '../../hero/heroes/rules';
import { isBoss } from '../isBoss';
import { BattleConfig } from '../sim/BattleConfig';
import { BattleTemplate } from '../sim/BattleTemplate';
import type {
  BattleSetup,
  BattleTables,
  CampaignBatBase,
  CampaignBatBaseInfo,
  CampaignHeroAndArmyInfo,
  HeroBattleInfo,
  Row,
} from '../sim/types';

const FOLDER = join(import.meta.dirname, '../../../content/tables');
/**
 * Filled by the first call of `battleTables` and shared by all callers, who must not change it.
 */
let read: BattleTables | undefined;

/** Returns the tables of the game. */
export function battleTables(): BattleTables {
  read ??= Object.fromEntries(
    Object.values(BattleTemplate.TABLES).map((name) => [
      name,
      JSON.parse(readFileSync(join(FOLDER, `${name}.json`), 'utf8')),
    ]),
  );
  return read;
}

/**
 * Turns the cells of each row into an object by column name: the key id, pt and the cells 11, 5
 * give id 11 and pt 5.
 */
export function rowsOf(name: string, tables = battleTables()): Row[] {
  const { key, data } = tables[name];
  return data.map((cells) => Object.fromEntries(key.map((column, i) => [column, cells[i]])));
}

export interface SampleOptions {
  seed: number;
  type?: number;
  heroes?: number;
  troops?: boolean;
  /** Number of the defender's waves. */
  waves?: number;
  level?: number;
  /** Number of skills of each hero besides the normal attack. */
  skills?: number;
  special?: boolean;
  /** Ids of additional skills for every hero. */
  extraSkills?: number[];
  /** Whether heroes at the same place in both teams have the same quality. */
  even?: boolean;
  /** Template ids of the attackers and of the defenders. Without them the heroes are random. */
  lineups?: readonly (readonly number[])[];
  /** Returns the troop type of a hero. Without it, the one in the hero's template is used. */
  troopOf?: (hero: Row) => number;
}

function heroInfo(row: Row, uid: string, level: number, skills: number, extra: readonly number[]): HeroBattleInfo {
  // Adds 6% per level above the first: the factor is 1 at level 1 and 2.14 at level 20.
  const growth = 1 + 0.06 * (level - 1);
  const props: Record<string, number> = { ...INBORN };
  // Template values replace the inborn ones. `spd`, `atkspd` and `pt` stay the same at every
  // level.
  for (const { key, flat } of readProps(row.prop))
    props[key] = Math.round(flat * (['spd', 'atkspd', 'pt'].includes(key) ? 1 : growth));
  // Set after the growth, so that the hero starts with full hit points.
  props.hp = props.maxhp;
  // From 1:11,2:21|22|23 this takes 11 and 21|22|23. With `skills` = 2, the hero gets 11, 21 and
  // 22.
  const [plain, normal] = String(row.sk)
    .split(',')
    .map((group) => group.split(':')[1]);
  const ids = [plain, ...normal.split('|').slice(0, skills), ...extra];
  return {
    heroUid: uid,
    defId: row.id,
    lv: level,
    star: 3,
    power: props.atk * 10 + props.maxhp,
    qua: 0,
    skill: Object.fromEntries(ids.map((id) => [id, level])),
    props,
  };
}

function armyInfo(row: Row, uid: string, level: number): HeroBattleInfo {
  const growth = 1 + 0.06 * (level - 1);
  // `INBORN` replaces values before it and is replaced by those after it, so the order of these
  // lines matters.
  const props = {
    atk: Math.round(180 * growth),
    def: Math.round(100 * growth),
    maxhp: Math.round(9000 * growth),
    hp: Math.round(9000 * growth),
    ...INBORN,
    hit: 100,
    crit: 100,
    spd: row.job === 5 ? 150 : 110,
    atkspd: 700,
  };
  // A `sk1` of 31|32 gives the skill 3201.
  return {
    heroUid: uid,
    defId: row.id,
    lv: level,
    power: props.atk * 8 + props.maxhp,
    skill: { [row.sk]: level, [`${String(row.sk1).split('|').at(-1)}01`]: level },
    props,
  };
}

/** Creates the setup of a battle between random teams of the game's heroes. */
export function sampleSetup(options: SampleOptions): BattleSetup {
  const {
    seed,
    type = 100,
    heroes = 5,
    troops = true,
    waves = 1,
    level = 20,
    skills = 4,
    special = false,
    extraSkills = [],
    even = false,
    lineups = [],
    troopOf = (hero) => hero.army2,
  } = options;
  const random = seeded(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
  const heroRows = rowsOf('Hero').filter((hero) => !isBoss(hero));
  const armyRows = rowsOf('Army');
  let uid = 1000;

  // Quality of the hero at each place. The attackers fill it first, and with `even`, the
  // defenders' heroes are then chosen to match.
  const grades: number[] = [];
  const team = (ids?: readonly number[]): CampaignHeroAndArmyInfo[] => {
    // A fresh copy for each team: no hero stands twice in one team, but both teams may have the
    // same one. A lineup must therefore not repeat an id, or no row is left for it and the setup
    // fails.
    const left = [...heroRows];
    return Array.from({ length: ids?.length ?? heroes }, (_, place) => {
      const wanted = ids
        ? left.filter(({ id }) => id === ids[place])
        : even && grades[place]
          ? left.filter(({ potential }) => potential === grades[place])
          : left;
      const row = wanted[Math.floor(random() * wanted.length)];
      left.splice(left.indexOf(row), 1);
      grades[place] = row.potential;
      const info: CampaignHeroAndArmyInfo = {
        heroInfo: heroInfo(row, String(uid++), level, skills, extraSkills),
        pos: place + 1,
      };
      if (troops) {
        const troop = troopOf(row);
        // A random troop is drawn only if the wanted type has no row.
        info.armyInfo = armyInfo(armyRows.find(({ id }) => id === troop) ?? pick(armyRows), String(uid++), level);
      }
      return info;
    });
  };
  const base = (isPlayer: boolean): CampaignBatBaseInfo => {
    const record: CampaignBatBaseInfo = {
      dmgRate: 10000,
      isPlayer: isPlayer ? 1 : 0,
      playerUid: isPlayer ? '77' : '0',
      homeLv: 5,
    };
    const unit = (idStr: string, ids: number[]): CampaignBatBase => ({
      idStr,
      skills: Object.fromEntries(ids.map((id) => [id, level])),
      intMap: { lv: 2, lvId: 1, pt: rowsOf('Horse').find(({ id }) => String(id) === idStr)?.pt ?? 0 },
    });
    if (special) {
      record.baseMap = {
        [BattleConfig.UNIT_TYPE_MOUNT]:
          random() < 0.5 ? unit('11', [4000011, 4000012]) : unit('12', [4000021, 4000022, 4000023]),
        [BattleConfig.UNIT_TYPE_WEAPON]: unit('100', [6003011, 6006011, 6008011]),
        [BattleConfig.UNIT_TYPE_ZHANGU]: unit('0', [5000011, 5000012]),
        [BattleConfig.UNIT_TYPE_EQUIP]: unit('1', [6500011]),
        [BattleConfig.UNIT_TYPE_KING]: unit('1', [7000011]),
      };
    }
    return record;
  };

  const atkInfos = team(lineups[0]);
  // A lineup for the defenders is used again in every wave.
  const defWaves = Array.from({ length: waves }, () => team(lineups[1]));
  // `defInfos` holds all waves in a row, and `defGroupNum` tells how many heroes belong to each:
  // two waves of 5 give ten entries and [5, 5].
  return {
    type,
    instId: 1,
    mapId: 1 + Math.floor(random() * 3),
    mask: `sample-${seed}`,
    battleStr: '',
    limitif: 0,
    oriPlayer: '77',
    rands: Array.from({ length: 100 }, () => Math.floor(random() * 10000)),
    atkInfos,
    defInfos: defWaves.flat(),
    atkBaseArr: [base(true)],
    defBaseArr: defWaves.map(() => base(false)),
    groupInfo: {
      atkGroupNum: [atkInfos.length],
      defGroupNum: defWaves.map((wave) => wave.length),
      atkLanArr: [],
      defLanArr: [],
    },
  };
}
