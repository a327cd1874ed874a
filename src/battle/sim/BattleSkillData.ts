import { BattleConfig } from './BattleConfig';
import { BattleLog } from './BattleLog';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import { isForBattleType, isLimited } from './skillLimits';
import type { SkillRow } from './types';
import { SkillColumns } from './SkillColumns';

const { SKILL, ARMYSKILL } = BattleTemplate.TABLES;

/**
 * A skill of one unit in one battle: what the skill does (`SkillColumns`) and how the unit has used it up to now.
 * `BattleSkillLogic` casts the skills.
 *
 * A skill can name a minor skill (`nxt`), which runs as part of each cast and can name a further one. `create` creates
 * the whole chain, and the unit keeps only its first skill, the main skill.
 */
export class BattleSkillData extends SkillColumns {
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
  /** Casts left in this battle; -1 is unlimited. */
  count = 0;
  /** A bonus skill that strengthens this skill's hits on targets with a certain buff. */
  addSkill: BattleSkillData | undefined = undefined;
  /** Time since the last cast. */
  timeCount = 0;
  /** Time until the next cast is possible. Each cast sets it to `cdTime`. */
  cd = 0;
  cdTime = 0;
  /** Sum of the hit point changes of the running cast. */
  mainhurt = 0;
  /** Damage and healing of all casts, for the developers' log. */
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
    this.readRow(row, level);
    this.count = row.count;
    this.cdTime = Number(row.cdTime) || 0;
    this.active = BattleTemplate.isNull(row.isactive);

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
}
