import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleConfig } from './BattleConfig';
import type { TableFiles } from '../../core/TableRows';
import type { BattleTableReader, Row, TableRow } from './types';

type NumberConstant = {
  [K in keyof typeof BattleConfig]: (typeof BattleConfig)[K] extends number ? K : never;
}[keyof typeof BattleConfig];

/**
 * Constants that the table of battle constants sets, by the names of its rows. "battle_length" and "job_repress" set
 * the same constant: the later row wins.
 */
const BASE_CONSTANTS: Record<string, NumberConstant> = {
  crit_ef: 'CAL_CRIT_EF',
  coe_hit: 'CAL_COE_HIT',
  coe_dodge: 'CAL_COE_DODGE',
  correct_hit: 'CAL_CORRECT_HIT',
  coe_crit: 'CAL_COE_CRIT',
  coe_decrit: 'CAL_COE_DECRIT',
  correct_crit: 'CAL_CORRECT_CRIT',
  atk_moraleInc: 'MoralePerAtk',
  blow_moraleInc: 'MoralePerHit',
  kill_moraleInc: 'MoraleKillSummoner',
  max_moraleInc: 'SKILL_MAX_PT',
  horse_max_moraleInc: 'SKILL_MAX_PT_HORSE',
  power_correct_max: 'POWER_CORRECT_MAX',
  power_correct: 'POWER_CORRECT',
  fatigue_add_damage: 'FATIGUE_ADD_DAMAGE',
  ld_repress: 'LD_REPRESS',
  battle_length: 'BLOCK_DIS_ADD',
  job_repress: 'BLOCK_DIS_ADD',
};

/** The battle's access to its tables. */
export class BattleTemplate {
  /** File names of the tables that a battle reads. */
  static readonly TABLES = {
    HERO: 'Hero',
    ARMY: 'Army',
    HORSE: 'Horse',
    HERO_JOB: 'HeroJob',
    SKILL: 'Skill',
    ARMYSKILL: 'ArmySkill',
    SKACTION: 'SkAction',
    SUMMONNPC: 'SummonNPC',
    BUFF: 'Buff',
    BASEDATA: 'BaseData',
    FORMATION: 'Formation',
    BATTLEMAP: 'BattleMap',
    ZHANGU: 'Zhangu',
  } as const;

  /** The client's table reader, or `TemplateReaderServer` outside the client. */
  static TemplateReader: BattleTableReader;
  static BUFF_TEMPLATE_INDEX_KEY = new Map<string, TableRow<'Buff'>>();

  static getTemplateById<Name extends keyof TableFiles>(table: Name, key: string | number): TableRow<Name> | undefined {
    return BattleTemplate.TemplateReader.getTemplateById(table, key) as TableRow<Name> | undefined;
  }

  static getTemplateArray<Name extends keyof TableFiles>(table: Name, filter?: Row): TableRow<Name>[] {
    return BattleTemplate.TemplateReader.getTemplateArray(table, filter) as TableRow<Name>[];
  }

  static getBuffTempData(key: string): TableRow<'Buff'> | undefined {
    return BattleTemplate.BUFF_TEMPLATE_INDEX_KEY.get(key);
  }

  /** Whether a table cell counts as empty. */
  static isNull(value: unknown): boolean {
    // The loose comparison is intended: it also finds "" and "0".
    return (
      value === undefined || value === null || value == 0 || value === -1 || value === '-1' || value === 'undefined'
    );
  }

  /** Called when the tables are loaded: prepares what battles need from them. */
  static initConfig(): void {
    readConstants();
    const buffRows = BattleTemplate.getTemplateArray(BattleTemplate.TABLES.BUFF);
    BattleTemplate.BUFF_TEMPLATE_INDEX_KEY = new Map(buffRows.map((row) => [String(row.key), row]));
    sortBuffsByStage(buffRows);
    BattleBuffConfig.initConfig(buffRows);
  }

  /** Rows with the same `handleorder` keep their order in the table. */
  static sortFun(a: TableRow<'Buff'>, b: TableRow<'Buff'>): number {
    return Number(a.handleorder) - Number(b.handleorder);
  }
}

function readConstants(): void {
  for (const { name, score } of BattleTemplate.getTemplateArray(BattleTemplate.TABLES.BASEDATA)) {
    const constant = Object.hasOwn(BASE_CONSTANTS, name) ? BASE_CONSTANTS[name] : undefined;
    if (constant) (BattleConfig as unknown as Record<string, number>)[constant] = Number(score);
    else if (name === 'dmg_lx') readComboDamage(String(score));
  }
}

/** Reads "1.2,1.2,1.2": the damage factors of skills that react to the buffs `fire`, `ice` and `yun` of an enemy. */
function readComboDamage(factors: string): void {
  [BattleConfig.SSS_FIRE_HURT, BattleConfig.SSS_ICE_HURT, BattleConfig.SSS_YUN_HURT] = factors.split(',').map(Number);
}

/** The column `handletime` says in which stage of a hit a buff takes effect, `handleorder` its order in this stage. */
function sortBuffsByStage(rows: readonly TableRow<'Buff'>[]): void {
  const keysOf = (stage: string) =>
    rows
      .filter((row) => row.handletime === stage)
      .sort(BattleTemplate.sortFun)
      .map((row) => String(row.key));
  BattleBuffConfig.AtkAddBuffArr = keysOf('addatk');
  BattleBuffConfig.AtkBuffArr = keysOf('atk');
  BattleBuffConfig.HurtAddBuffArr = keysOf('addhurt');
  BattleBuffConfig.HurtBuffArr = keysOf('hurt');
  BattleBuffConfig.ShieldDealBuffArr = keysOf('shield');
}
