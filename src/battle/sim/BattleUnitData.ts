import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleSkillData } from './BattleSkillData';
import { ReviveState } from './states';
import { UnitBuffs } from './UnitBuffs';
import type { UnitInfo } from './UnitAttributes';
import { copyRecord, readTableRow } from './unitValues';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, BATTLE_LOOP_TIME, FRAME_REFRESH_MID } = BattleConfig;
/** After so many steps, `bolckCheck` compares a unit's position with the previous one. */
const STEPS_PER_BLOCK_CHECK = 10;
/** A unit that has hardly moved in so many checks in a row is stuck. */
const CHECKS_UNTIL_STUCK = 3;
/** Value of `timeSkillPre` while no power skill is being prepared. */
const NOT_PREPARING = -1;

/**
 * A unit on the battlefield: what it does in each step (`frameLoop`), its skills and its hit points. `UnitAttributes`
 * and `UnitBuffs` have its attributes and its buffs.
 *
 * A soldier unit is a group of soldiers: the main unit has the hit points of the whole group. Its followers (`armyMain`
 * false) move and attack only for display, and their buffs are those of the main unit. Times are in ms.
 */
export class BattleUnitData extends UnitBuffs {
  // Life and timers
  _alive = true;
  /** Whether the unit can block the way of others: only living heroes and soldiers can. */
  isNeigh = false;
  /** Ms until the next normal attack. */
  atkTimeCountdown = 0;
  /** Ms for which the unit cannot walk because of its own attack, or because of a hit. */
  atknomove = 0;
  hitnomove = 0;
  /**
   * Milliseconds until the power skill (which needs full morale) is ready to be cast; 0 when it can be cast, -1 while
   * it is not being prepared.
   */
  timeSkillPre = NOT_PREPARING;
  reviveState = ReviveState.NONE;
  /** Ms until the unit revives, and then until its protection ends. */
  reviveNoHurtTime = 0;
  /** Hit points after the revival, and the unit and the skill that cause it. */
  reviveHp = 0;
  reviveOrganizer: BattleUnitData | undefined = undefined;
  reveiSkill: BattleSkillData | undefined = undefined;
  /** Ms that a summoned unit, or a puppet, still has to live. */
  aliveTime = 0;
  puppet = 0;

  // Movement
  /** Direction in which the unit is shown walking. */
  dirframe = 0;
  /** Position when this direction was computed; -1 if the unit has not moved yet. */
  x_old = -1;
  y_old = -1;
  /** Whether the unit has reached the place from which it attacks. */
  inplace = false;
  /** Number of steps for which the unit has walked closer although its target is within range. */
  inplaceTime = 0;
  inatkRange = false;
  /** Number of steps since the current check of `bolckCheck` began. */
  blockCheckCount = 0;
  /** Position of the unit when the current check began. */
  blockCheckX = -1;
  blockCheckY = -1;
  /** Number of checks in a row in which the unit has hardly moved. */
  blockTime = 0;
  blockMode = false;
  blockPath: [number, number][] = [];
  blockPathBeginTime = 0;

  // Skills
  skillList: BattleSkillData[] = [];
  /** The same skills by the event that triggers them. */
  skillListByWhen = new Map<string, BattleSkillData[]>();
  /** Bonus skills, which strengthen the hits of other skills. */
  skillAddList: BattleSkillData[] = [];
  powerSkill: BattleSkillData | undefined = undefined;
  teamPowerSkill: BattleSkillData | undefined = undefined;

  // What the unit has done in the battle, for skills that depend on it and for the statistics
  atkNum = 0;
  hitNorNum = 0;
  hitUnitNum = 0;
  hitUnitMap = new Set<string>();
  critNum = 0;
  critNormalCNum = 0;
  summonNum = 0;
  baoku = 0;
  totaldmg = 0;
  totalAddHpNum = 0;
  totalSufferHurtNum = 0;
  totalHurtPer = 0;
  totalAddHpPer = 0;
  totalSufferHurtPer = 0;
  isMvp = false;

  static create(): BattleUnitData {
    return new BattleUnitData();
  }

  get alive(): boolean {
    return this._alive;
  }
  set alive(value: boolean) {
    const { agent } = this;
    if (agent && value !== this._alive) {
      if (value) {
        agent.maxNeighbors = 8;
        agent.setPosition(this._x, this._y);
        agent.ignore = false;
      } else agent.disable();
    }
    this._alive = value;
    this.isNeigh = value && (this.type === UNIT_TYPE_HERO || this.type === UNIT_TYPE_SOLDIER);
  }

  override get mainData(): BattleUnitData {
    return this.armyMainData ?? this;
  }

  /**
   * Fills a new unit from its record in the setup and from its table row. `armyMain` is false for followers: soldiers
   * that are only shown.
   */
  initDataNew(info: UnitInfo, battleType: number, armyMain = true): void {
    this.armyMain = armyMain;
    this.initdata = info;
    copyRecord(this, info);
    // At first, the start, current and target positions are the same.
    this.x_init = this.tx = this._x;
    this.y_init = this.ty = this._y;
    this.initSkill(this.skill ?? {}, battleType);

    if (this.type === UNIT_TYPE_HERO) this.maxmp = BattleConfig.SKILL_MAX_PT;
    if (this.type === UNIT_TYPE_MOUNT) this.maxmp = BattleConfig.SKILL_MAX_PT_HORSE;
    readTableRow(this);
    // The setup can give the unit another quality than its table row.
    if (info.qua) this.potential = info.qua;
    this.spdframe = (this.spd * BATTLE_LOOP_TIME) / 1000;
  }

  // Skills

  /**
   * Adds the unit's skills; `skills` are their levels by id. Then connects the bonus skills with the normal attacks or
   * the power skill that they strengthen.
   */
  initSkill(skills: Record<string, number>, battleType: number): void {
    const ids = Object.keys(skills)
      .map(Number)
      .sort((a, b) => a - b);
    for (const id of ids) this.addSkill(id, Math.floor(skills[id]), battleType);
    // A skill can have only one bonus skill: the last one counts.
    for (const skill of this.skillList)
      for (const bonus of this.skillAddList) if (isBonusFor(skill, bonus)) skill.addSkill = bonus;
  }

  addSkill(id: number, level: number, battleType: number): BattleSkillData | undefined {
    const skill = BattleSkillData.create(this, battleType, this.type, id, level);
    if (skill) this.addSkill1(skill);
    return skill;
  }

  /** Adds a skill to the lists in which events of the battle look for it. */
  addSkill1(skill: BattleSkillData): void {
    const isBonusSkill = skill.action === BattleSkillConfig.ACTION_LASTATK;
    if (isBonusSkill) {
      // Never cast: strengthens the hits of another skill.
      this.skillAddList.push(skill);
      return;
    }
    const { when: event } = skill;
    this.skillList.push(skill);
    const skillsForEvent = this.skillListByWhen.get(event);
    if (skillsForEvent) skillsForEvent.push(skill);
    else this.skillListByWhen.set(event, [skill]);
    // Tells the side that one of its units reacts to this event. Other events are skipped.
    this.side?.skillKinds.add(event);
    if (skill.isPower) this.powerSkill = skill;
    if (event === BattleSkillConfig.WHEN_TEAMONPOWER) this.teamPowerSkill = skill;
  }

  getSkillByWhen(when: string): BattleSkillData[] | undefined {
    return this.skillListByWhen.get(when);
  }

  getSkillById(id: number): BattleSkillData | undefined {
    return this.skillList.find((skill) => skill.isNamed(id));
  }

  protected override stopPreparing(): void {
    this.timeSkillPre = NOT_PREPARING;
  }

  // The unit's part of a battle step

  /** Advances the unit's timers, and casts its skills or makes a normal attack when they are ready. */
  frameLoop(controller: BattleProcessControler, steps: number): void {
    const elapsed = BATTLE_LOOP_TIME * steps;
    this.reviveNoHurtTime -= elapsed;

    if (this.puppet > 0) {
      this.puppet -= elapsed;
      if (this.puppet <= 0) {
        this.hp = 0;
        this.alive = false;
        this.puppet = 0;
      }
    }

    if (this.reviveState !== ReviveState.NONE && this.reviveNoHurtTime < 0) {
      this.rebirthStep(controller);
      return;
    }
    if (!this._alive) return;

    if (this.canAddMp()) controller.mpchange((this.pt * steps * BATTLE_LOOP_TIME) / 1000, this);
    // While the unit prepares its power skill, its attack has to wait.
    if (this.timeSkillPre > 0) this.timeSkillPre = Math.max(0, this.timeSkillPre - elapsed);
    else {
      this.atknomove -= elapsed;
      this.atkTimeCountdown -= elapsed;
    }

    const skills = this.skillList;
    for (let i = 0; i < skills.length; i++) {
      const skill = skills[i];
      skill.timeCount += elapsed;
      if (skill.cd > 0) skill.cd -= elapsed;
    }

    if (this.isSummon && this.aliveTime > 0) {
      this.aliveTime -= elapsed;
      if (this.aliveTime <= 0) {
        this.hp = 0;
        this.alive = false;
      }
    }

    if (this.timeSkillPre === 0 && this.powerSkill && BattleBuffLogic.useSkillJudge(this, this.powerSkill)) {
      controller.doSkill(this, this.powerSkill);
      this.timeSkillPre = NOT_PREPARING;
    }
    if (this.mp >= this.maxmp) controller.skillTrigger(this, BattleSkillConfig.WHEN_ONFULLPOWER);
    if (controller.skillTrigger(this, BattleSkillConfig.WHEN_TIME).length === 0 && this.atkTimeCountdown <= 0) {
      controller.skillTrigger(this, BattleSkillConfig.WHEN_NORMAL);
    }
    this.updateWalkingDirection();
  }

  /**
   * Called when the unit's waiting time has run out. A dead unit revives at its start position and is protected from
   * damage for a moment. After that its protection ends.
   */
  private rebirthStep(controller: BattleProcessControler): void {
    if (this.reviveState === ReviveState.WAITING) {
      this.reviveState = ReviveState.PROTECTED;
      this.pos_set(this.x_init, this.y_init);
      this.agent?.setPosition(this._x, this._y);
      this.reviveNoHurtTime = BattleConfig.REVIVE_TIME2;
      controller.revive(this);
    } else this.reviveState = ReviveState.NONE;
  }

  /**
   * Computes the direction in which the unit is shown walking (`dirframe`). After a movement of less than a third of
   * its normal speed, the unit keeps its direction: if others push it aside, it would otherwise turn back and forth.
   */
  private updateWalkingDirection(): void {
    const { x_old: lastX, y_old: lastY } = this;
    const isFirstTime = lastX === -1;
    const walked = Math.abs(this._x - lastX) + Math.abs(this._y - lastY);
    const walkedAtFullSpeed = this.spdframe * FRAME_REFRESH_MID;
    const hasWalked = !isFirstTime && walked > walkedAtFullSpeed / 3;
    this.dirframe = hasWalked ? BattleFormula.calcDir(lastX, lastY, this._x, this._y) : this.dir;
    if (isFirstTime || hasWalked) {
      this.x_old = this._x;
      this.y_old = this._y;
    }
  }

  /**
   * Whether the unit is stuck: in several checks in a row it has hardly moved. A check compares the unit's position
   * with that of `STEPS_PER_BLOCK_CHECK` steps before.
   */
  bolckCheck(steps: number): boolean {
    if (!this.canMove()) {
      this.restartBlockCheck();
      return false;
    }
    const isNewCheck = this.blockCheckCount === 0;
    if (isNewCheck) {
      this.blockCheckX = this._x;
      this.blockCheckY = this._y;
    }
    this.blockCheckCount += steps;
    if (this.blockCheckCount >= STEPS_PER_BLOCK_CHECK) this.endBlockCheck();
    const { blockTime: checksWithoutMovement } = this;
    const isStuck = checksWithoutMovement >= CHECKS_UNTIL_STUCK;
    this.blockMode = isStuck;
    return isStuck;
  }

  /** Counts a check in which the unit has walked less than a fifth of what its speed allows. */
  private endBlockCheck(): void {
    const walked = BattleFormula.calcDistance(this.blockCheckX, this.blockCheckY, this._x, this._y);
    const hasHardlyMoved = walked < (this.spdframe * this.blockCheckCount) / 5;
    // The time in which an attack holds the unit has run out in this step.
    const hasJustAttacked = this.atknomove === 0;
    this.blockTime = hasHardlyMoved && !hasJustAttacked ? this.blockTime + 1 : 0;
    this.blockCheckCount = 0;
  }

  /** From now on, `bolckCheck` measures anew whether the unit is stuck. */
  restartBlockCheck(): void {
    this.blockTime = 0;
    this.blockCheckCount = 0;
    this.blockMode = false;
  }

  // Hit points, morale and shields

  /**
   * Changes hit points within 0 and `maxhp`, and returns the change that was applied. The function `hpchangePure` calls
   * this method and also keeps the statistics.
   */
  hpchange(delta: number): number {
    // Followers (soldiers that are only shown) share the hit points of their main unit.
    const isFollower = !this.armyMain;
    if (isFollower) return 0;
    const before = this.hp;
    this.hp = Math.min(this.maxhp, Math.max(0, before + delta));
    this.refreshHprate();
    this.alive = this.hp > 0;
    if (this.groupArr.length > 0) this.refreshGroup();
    const applied = this.hp - before;
    if (BattleLog.OPEN) {
      const entry = ['hpchange:', this.index, applied, this.hp, this._x, this._y, this.spd, this.spdframe];
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_UNIT_DATA, entry);
    }
    return applied;
  }

  /** The fewer hit points a soldier unit has, the fewer soldiers of its group are shown alive. */
  private refreshGroup(): void {
    const aliveFigures = BattleFormula.getArmyAliveNum(this.hprate / 100, this.hp, this.groupArr.length);
    for (const figure of this.groupArr) figure.alive = figure.armyIndex < aliveFigures;
  }

  /** Changes morale by whole points; halves are rounded up. */
  ptchange(delta: number): number {
    const change = Math.round(delta);
    if (!this.armyMain || change === 0) return 0;
    const before = Number.isNaN(this.mp) ? 0 : this.mp;
    this.mp = Math.min(this.maxmp, Math.max(0, before + change));
    return this.mp - before;
  }

  // What the unit can do at the moment

  /** Whether the unit is free to cast this skill. The skill's own conditions are checked elsewhere. */
  canAtk(skill: BattleSkillData): boolean {
    const { when } = skill;
    if (!this._alive && when !== BattleSkillConfig.WHEN_ONDIE) return false;
    const isPreparingPowerSkill = this.timeSkillPre > 0;
    if (when === BattleSkillConfig.WHEN_NORMAL) {
      if (isPreparingPowerSkill || this.atkTimeCountdown > 0) return false;
    } else if (isPreparingPowerSkill && when === BattleSkillConfig.WHEN_TIME) return false;
    return BattleBuffLogic.useSkillJudge(this.mainData, skill);
  }

  /**
   * Whether the unit can walk. It cannot while it prepares its power skill (`timeSkillPre`), attacks (`atknomove`),
   * recovers from a hit (`hitnomove`) or revives, nor with buffs that forbid it.
   */
  canMove(): boolean {
    return (
      this._alive &&
      this.timeSkillPre <= 0 &&
      this.atknomove <= 0 &&
      this.hitnomove <= 0 &&
      this.reviveState === ReviveState.NONE &&
      BattleBuffLogic.moveJudge(this.mainData)
    );
  }

  canAddMp(): boolean {
    return (this.type === UNIT_TYPE_HERO || this.type === UNIT_TYPE_MOUNT) && BattleBuffLogic.addMpJudge(this.mainData);
  }

  /** Resets the unit for a new wave. Hit points, morale, skills and statistics stay. */
  roundEndClean(): void {
    this.clearBuffs();
    this.agent = undefined;
    this.pos_set(this.x_init, this.y_init);
    // -1 means that the unit has not moved yet.
    this.x_old = -1;
    this.y_old = -1;
    this.dir = this.isAtt ? BattleConfig.DIR_UP_RIGHT : BattleConfig.DIR_BOTTOM_LEFT;
    this.dirframe = this.dir;
    this.inplace = false;
    this.inplaceTime = 0;
    this.inatkRange = false;
    this.bindArmy = undefined;
    this.bingHero = undefined;
    this.puppet = 0;
  }
}

/** Whether a bonus skill strengthens this skill: some do so for normal attacks, others for the power skill. */
function isBonusFor(skill: BattleSkillData, { when }: BattleSkillData): boolean {
  return when === BattleSkillConfig.WHEN_ONNATK
    ? skill.when === BattleSkillConfig.WHEN_NORMAL
    : when === BattleSkillConfig.WHEN_ONSKATK && skill.isPower;
}
