import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import { BattleSkActionData } from './BattleSkActionData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import { BattleUtils } from './BattleUtils';
import type { BattleUnitData } from './BattleUnitData';
import { isForBattleType, isLimited } from './skillLimits';
import type { Param, SkillRow, TableRow } from './types';

const { SKILL, ARMYSKILL, SKACTION, SUMMONNPC } = BattleTemplate.TABLES;

/** Difference between the ids of an awakened skill and its first form. */
const AWAKENED_ID_OFFSET = 5_000_000;
/**
 * A skill of a unit: its table row, its parameters at the unit's level, its counters, and its minor skills, which run
 * as part of its casts.
 *
 * In the table row, `when` is the event that triggers the skill, `judge` its conditions, `object` the choice of targets, and
 * `action` what happens to them. `create` also creates the minor skill in the column `nxt`, which may have one of its own.
 */
export class BattleSkillData {
  // Values from the skill's table row
  id = 0;
  name = '';
  type = 0;
  sign = 0;
  scene: string | number = '';
  when = '';
  judge = '';
  isactive: string | number = '';
  /** Casts left; -1 is unlimited. */
  count = 0;
  cdTime = 0;
  canDodged = 0;
  preAction = '';
  object = '';
  object2 = '';
  postobj = '';
  action = '';
  nxt = 0;
  skAction = 0;
  eff: string | number = '';
  releff: string | number = '';
  bulleteff: string | number = '';
  fulleff: string | number = '';
  confulleff: string | number = '';
  icon: string | number = '';
  audio: string | number = '';
  desc = '';

  // Values computed from the table row and the skill's level
  temp: SkillRow = {} as SkillRow;
  lv = 0;
  judageArr: string[] = [];
  judgeParamArr: Param[][] = [];
  obJudgeArr: string[] = [];
  obJudgeParamArr: Param[][] = [];
  preParamArr: Param[] = [];
  actParamArr: Param[] = [];
  objParamArr: Param[] = [];
  objParam2Arr: Param[] = [];
  postParamArr: Param[] = [];
  skActionData: BattleSkActionData | undefined = undefined;
  summonTemp: TableRow<'SummonNPC'> | undefined = undefined;
  /** False for minor skills, which only run as part of a cast of their main skill. */
  main = true;
  mainSkill: BattleSkillData = this;
  nextSkill: BattleSkillData | undefined = undefined;
  /** A bonus skill that strengthens this skill's hits on targets with a certain buff. */
  addSkill: BattleSkillData | undefined = undefined;
  active = true;
  /** Whether the skill is the unit's power skill: it needs full morale and empties it. */
  isPower = false;
  hasProjectile = false;

  // Counters; times in ms
  timeCount = 0;
  cd = 0;
  /** Sum of the hit point changes of the running cast. */
  mainhurt = 0;
  totaldmg = 0;
  totalAddHpNum = 0;
  /**
   * Ids of this main skill and its minor skills. An id that comes twice means that a faulty table chains the skills
   * endlessly.
   */
  readonly chainIds: number[] = [];

  /** Whether this is the skill with the given id, or its awakened form. Tables always name the first form. */
  isNamed(id: number): boolean {
    return this.id === id || this.id === id + AWAKENED_ID_OFFSET;
  }

  /**
   * Creates a skill of a unit. Returns undefined if the skill has no table row or cannot be used in this type of
   * battle.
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
    if (isLimited(row, unit, battleType)) return undefined;
    if (!isForBattleType(row, battleType)) return undefined;
    // Followers (soldiers that are only shown) only make normal attacks.
    if (!unit.armyMain && row.when !== BattleSkillConfig.WHEN_NORMAL) return undefined;
    const skill = new BattleSkillData();
    skill.initData(unit, battleType, unitType, row, level, mainSkill);
    return skill;
  }

  /**
   * Reads a skill from its table row `row`, with the parameters raised to its level, and then the minor skills that the
   * row names. `mainSkill` is set for such a minor skill.
   */
  initData(
    unit: BattleUnitData,
    battleType: number,
    unitType: number,
    row: SkillRow,
    level: number,
    mainSkill?: BattleSkillData,
  ): void {
    Object.assign(this, row);
    this.temp = row;
    this.cdTime = Number(row.cdTime) || 0;
    this.lv = level;

    if (!BattleTemplate.isNull(row.judge)) this.judageArr = String(row.judge).split('|');
    this.judgeParamArr = paramLists(row.judgeParam);
    if (!BattleTemplate.isNull(row.objudge)) this.obJudgeArr = String(row.objudge).split('|');
    this.obJudgeParamArr = paramLists(row.objudgeparam);
    this.preParamArr = BattleUtils.paramStrToArr(row.preParam);
    this.actParamArr = BattleUtils.paramStrToArr(
      row.actParam,
      row.action === BattleSkillConfig.ACTION_CHANGEPROP ? '_' : ',',
    );

    BattleFormula.lvadd(this.actParamArr, BattleUtils.paramStrToArr(row.lvparam), level, this.id);
    raiseParamsByLevel(this.judgeParamArr, row.judgelvparam ?? row.judgelvParam, level, this.id);
    raiseParamsByLevel(this.obJudgeParamArr, row.objudgeparamlv, level, this.id);

    this.objParamArr = BattleUtils.paramStrToArr(row.objParam);
    this.objParam2Arr = BattleUtils.paramStrToArr(row.objParam2);
    this.postParamArr = BattleUtils.paramStrToArr(row.postParam);

    const actionRow = BattleTemplate.getTemplateById(SKACTION, this.skAction);
    if (actionRow) this.skActionData = BattleSkActionData.of(actionRow);
    if (this.action === BattleSkillConfig.ACTION_CALLHERO)
      this.summonTemp = BattleTemplate.getTemplateById(SUMMONNPC, String(this.actParamArr[0]));
    this.isPower = this.judge === 'power';
    this.hasProjectile = !BattleTemplate.isNull(this.bulleteff);

    if (mainSkill) {
      this.mainSkill = mainSkill;
      this.main = false;
    }
    // Each skill can name a minor skill that follows it (`nxt`).
    const chain = this.mainSkill.chainIds;
    chain.push(this.id);
    if (!BattleTemplate.isNull(this.nxt)) {
      const next = this.nxt;
      if (chain.includes(next)) BattleLog.error(`skill chain ${chain.join('-')} returns to ${next}`);
      else {
        this.nextSkill = BattleSkillData.create(unit, battleType, unitType, next, level, this.mainSkill);
        this.nextSkill?.takeTiming(this);
      }
    }
    if (!BattleTemplate.isNull(this.isactive)) this.active = false;
  }

  /** Minor skills use the timing of their main skill. */
  takeTiming(from: BattleSkillData): void {
    this.skAction = from.skAction;
    this.skActionData = from.skActionData;
    this.nextSkill?.takeTiming(this);
  }

  hasJudge(name: string): boolean {
    return this.judageArr.includes(name);
  }
}

function paramLists(text: unknown): Param[][] {
  return BattleUtils.paramStrToArr(text as string, '|', ',', true) as string[][];
}

/**
 * Raises the parameters of several conditions by the skill's level. `steps` has a part for each condition: "1:50|2:10".
 */
function raiseParamsByLevel(params: Param[][], steps: unknown, level: number, id: number): void {
  if (steps === undefined || steps === '') return;
  String(steps)
    .split('|')
    .forEach((group, i) => {
      if (params[i]) BattleFormula.lvadd(params[i], BattleUtils.paramStrToArr(group, ',', ':', true), level, id);
    });
}
