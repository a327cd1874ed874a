import { BattleSkActionData } from './BattleSkActionData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { GameDataConfig } from '../../core/GameDataConfig';
import type { Param, SkillRow, TableRow } from './types';
import { readSkillParameters } from './skillParameters';

/**
 * Difference between the ids of an awakened skill and its first form. The battle engine contains no other code of the
 * game, so the value is written here again; its type makes sure that both are the same.
 */
const AWAKENED_ID_OFFSET: typeof GameDataConfig.HERO_UP_SKILL = 5_000_000;

const { SKACTION, SUMMONNPC } = BattleTemplate.TABLES;

/**
 * What a skill does, as its row in the table of skills says. An event triggers the skill (`when`). If its conditions
 * hold (`judge`), it chooses targets (`object`) and does something to them (`action`). Each of these columns has
 * parameters, which the skill's level can raise: the action "addbuff" with "fire,5" burns the targets for 5 seconds.
 */
export class SkillColumns {
  /** The whole table row. `readRow` copies all its columns to fields of the same names; these are used: */
  temp: SkillRow = {} as SkillRow;
  lv = 0;

  id = 0;
  name = '';
  type = 0;
  /** Tag that the defeat window counts. */
  sign = 0;
  /** Event that triggers the skill, such as "normal" (a normal attack) or "onstart". */
  when = '';
  /** Names of the conditions, separated by "|". */
  judge = '';
  /** The partner that the skill needs, such as "myarmy:103". Empty or "0" for none. */
  isactive: string | number = '';
  /** 1 if targets can dodge the skill. */
  canDodged = 0;
  /** What the multiplier of the hits depends on, such as the number of living heroes. */
  preAction = '';
  /** Kind of targets. `object2` chooses among them, and `postobj` is used if there are none. */
  object = '';
  object2 = '';
  postobj = '';
  /** What happens to the targets, such as "atk" or "addbuff". */
  action = '';
  /** Id of the minor skill; 0 for none. */
  nxt = 0;
  /** Id of the row with the skill's timing. */
  skAction = 0;
  /** Effects at the target, at the caster, of the projectile, and on the full screen, also for connect skills. */
  eff: string | number = '';
  releff: string | number = '';
  bulleteff: string | number = '';
  fulleff: string | number = '';
  confulleff: string | number = '';
  /** Sound of the cast. */
  audio: string | number = '';

  // Parameters for the columns above, at the skill's level. See `readSkillParameters`.
  judageArr: string[] = [];
  judgeParamArr: Param[][] = [];
  /** Conditions that each target must meet. */
  obJudgeArr: string[] = [];
  obJudgeParamArr: Param[][] = [];
  preParamArr: Param[] = [];
  actParamArr: Param[] = [];
  objParamArr: Param[] = [];
  objParam2Arr: Param[] = [];
  postParamArr: Param[] = [];

  // Computed from the columns
  /** When the attack, the projectile and the effects of a cast begin. */
  skActionData: BattleSkActionData | undefined = undefined;
  /** The unit that the skill summons. */
  summonTemp: TableRow<'SummonNPC'> | undefined = undefined;
  /** Whether the skill is the unit's power skill: it needs full morale and empties it. */
  isPower = false;
  hasProjectile = false;

  /** Copies the columns of a table row, and reads the parameters in them at the skill's level. */
  protected readRow(row: SkillRow, level: number): void {
    Object.assign(this, row, readSkillParameters(row, level));
    this.temp = row;
    this.lv = level;
    this.isPower = row.judge === 'power';
    this.hasProjectile = !BattleTemplate.isNull(row.bulleteff);
    const timing = BattleTemplate.getTemplateById(SKACTION, row.skAction);
    if (timing) this.skActionData = BattleSkActionData.of(timing);
    if (row.action === BattleSkillConfig.ACTION_CALLHERO)
      this.summonTemp = BattleTemplate.getTemplateById(SUMMONNPC, String(this.actParamArr[0]));
  }

  /** Whether this is the skill with the given id, or its awakened form. Tables always name the first form. */
  isNamed(id: number): boolean {
    return this.id === id || this.id === id + AWAKENED_ID_OFFSET;
  }

  hasJudge(name: string): boolean {
    return this.judageArr.includes(name);
  }
}
