import { BattleConfig } from './BattleConfig';
import { BattleLog } from './BattleLog';
import { BattleSkActionData } from './BattleSkActionData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import { isForBattleType, isLimited } from './skillLimits';
import { readSkillParameters } from './skillParameters';
import type { Param, SkillRow, TableRow } from './types';

const { SKILL, ARMYSKILL, SKACTION, SUMMONNPC } = BattleTemplate.TABLES;

/** Difference between the ids of an awakened skill and its first form. */
const AWAKENED_ID_OFFSET = 5_000_000;

/**
 * A skill of one unit in one battle. An event triggers it (`when`). If its conditions hold (`judge`), it chooses targets
 * (`object`) and does something to them (`action`). `BattleSkillLogic` runs these casts.
 *
 * A skill can name a minor skill (`nxt`), which runs as part of each cast and can name a further one. `create` creates
 * the whole chain, and the unit keeps only its first skill, the main skill.
 */
export class BattleSkillData {
  // Columns of the table row with the same names. `initData` copies all columns; these are used.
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
  /** Casts left in this battle; -1 is unlimited. */
  count = 0;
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

  // Other values that are set at creation
  /** The whole table row. */
  temp: SkillRow = {} as SkillRow;
  lv = 0;
  skActionData: BattleSkActionData | undefined = undefined;
  /** The unit that the skill summons. */
  summonTemp: TableRow<'SummonNPC'> | undefined = undefined;
  /** Whether the skill is the unit's power skill: it needs full morale and empties it. */
  isPower = false;
  hasProjectile = false;

  // The chain of a main skill and its minor skills
  /** False for minor skills. */
  main = true;
  mainSkill: BattleSkillData = this;
  nextSkill: BattleSkillData | undefined = undefined;
  /** Ids of all skills of the chain. Only filled in the main skill. */
  readonly chainIds: number[] = [];

  // Values that change during the battle. Times are in ms.
  /** False until the partner is there that the skill needs. */
  active = true;
  /** A bonus skill that strengthens this skill's hits on targets with a certain buff. */
  addSkill: BattleSkillData | undefined = undefined;
  /** Time since the last cast. */
  timeCount = 0;
  /** Time until the next cast is possible. Each cast sets it to `cdTime`. */
  cd = 0;
  cdTime = 0;
  /** Sum of the hit point changes of the running cast. */
  mainhurt = 0;
  totaldmg = 0;
  totalAddHpNum = 0;

  /**
   * Creates a skill of a unit, with its minor skills. Returns undefined if the skill has no table row or cannot be used
   * in this type of battle. `mainSkill` is set if the new skill is a minor skill.
   */
  static create(
    unit: BattleUnitData,
    battleType: number,
    unitType: number,
    id: number,
    level: number,
    mainSkill?: BattleSkillData,
  ): BattleSkillData | undefined {
    // Soldiers and heroes have their own tables, but can also have skills of the other table.
    const isSoldier = unitType === BattleConfig.UNIT_TYPE_SOLDIER;
    const [ownTable, otherTable] = isSoldier ? [ARMYSKILL, SKILL] : [SKILL, ARMYSKILL];
    const row = BattleTemplate.getTemplateById(ownTable, id) ?? BattleTemplate.getTemplateById(otherTable, id);
    if (!row) {
      BattleLog.error(`can't find skillid ${id}`);
      return undefined;
    }
    // Followers (soldiers that are only shown) only make normal attacks.
    const isForUnit = unit.armyMain || row.when === BattleSkillConfig.WHEN_NORMAL;
    if (isLimited(row, unit, battleType) || !isForBattleType(row, battleType) || !isForUnit) return undefined;
    const skill = new BattleSkillData();
    skill.initData(unit, battleType, unitType, row, level, mainSkill);
    return skill;
  }

  /** Fills a new skill from its table row, and creates the minor skill that the row names. */
  initData(
    unit: BattleUnitData,
    battleType: number,
    unitType: number,
    row: SkillRow,
    level: number,
    mainSkill?: BattleSkillData,
  ): void {
    Object.assign(this, row, readSkillParameters(row, level));
    this.temp = row;
    this.cdTime = Number(row.cdTime) || 0;
    this.lv = level;
    this.isPower = row.judge === 'power';
    this.hasProjectile = !BattleTemplate.isNull(row.bulleteff);
    this.active = BattleTemplate.isNull(row.isactive);

    const timing = BattleTemplate.getTemplateById(SKACTION, row.skAction);
    if (timing) this.skActionData = BattleSkActionData.of(timing);
    if (row.action === BattleSkillConfig.ACTION_CALLHERO)
      this.summonTemp = BattleTemplate.getTemplateById(SUMMONNPC, String(this.actParamArr[0]));

    if (mainSkill) {
      this.mainSkill = mainSkill;
      this.main = false;
    }
    const { chainIds } = this.mainSkill;
    chainIds.push(row.id);
    if (BattleTemplate.isNull(row.nxt)) return;
    const isEndless = chainIds.includes(row.nxt);
    if (isEndless) {
      BattleLog.error(`skill chain ${chainIds.join('-')} returns to ${row.nxt}`);
      return;
    }
    this.nextSkill = BattleSkillData.create(unit, battleType, unitType, row.nxt, level, this.mainSkill);
    this.nextSkill?.takeTiming(this);
  }

  /** Gives a minor skill, and those after it, the timing of their main skill. */
  private takeTiming(from: BattleSkillData): void {
    this.skAction = from.skAction;
    this.skActionData = from.skActionData;
    this.nextSkill?.takeTiming(this);
  }

  /** Whether this is the skill with the given id, or its awakened form. Tables always name the first form. */
  isNamed(id: number): boolean {
    return this.id === id || this.id === id + AWAKENED_ID_OFFSET;
  }

  hasJudge(name: string): boolean {
    return this.judageArr.includes(name);
  }
}
