import { BattleBuffConfig } from './BattleBuffConfig';
import type { BattleBuffData } from './BattleBuffData';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleDataOne } from './BattleDataOne';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleSkillData } from './BattleSkillData';
import { BattleTemplate } from './BattleTemplate';
import type { Agent } from './rvo/Agent';
import { ReviveState } from './states';
import type { HeroBattleInfo, Row } from './types';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, BATTLE_LOOP_TIME, FRAME_REFRESH_MID, SKILL_PERCENT_D } =
  BattleConfig;
const { HERO, ARMY, HORSE, HERO_JOB } = BattleTemplate.TABLES;
/** The tables with the units of each type. Weapons, drums, equipment and kings have no rows there. */
const TABLES_BY_TYPE = new Map<number, typeof HERO | typeof ARMY | typeof HORSE>([
  [UNIT_TYPE_HERO, HERO],
  [UNIT_TYPE_SOLDIER, ARMY],
  [UNIT_TYPE_MOUNT, HORSE],
]);
/** After so many steps, `bolckCheck` compares a unit's position with the previous one. */
const STEPS_PER_BLOCK_CHECK = 10;
/** A unit that has hardly moved in so many checks in a row is stuck. */
const CHECKS_UNTIL_STUCK = 3;
/** Value of `timeSkillPre` while no power skill is being prepared. */
const NOT_PREPARING = -1;

/** Whether a new buff replaces the unit's earlier one of the same group. */
const isOnlyOneOfItsGroup = (buff: BattleBuffData): boolean => Number(buff.func) === BattleBuffConfig.BUFF_OVER;

/** The data of a new unit: its record from the setup and its place in the battle. */
export interface UnitInfo extends HeroBattleInfo {
  type: number;
  place: number;
  pos: number;
  isAtt: boolean;
  index: string;
  x: number;
  y: number;
  dir: number;
  isSummon?: boolean;
}

/**
 * A unit on the battlefield. A soldier unit is a group of soldiers: the main unit has the hit points of the whole
 * group. Its followers (`armyMain` false) move and attack only for display, and their buffs are those of the main unit.
 * Times are in ms, positions in whole pixels.
 */
export class BattleUnitData {
  /** Number of the unit in the battle; -1 for special units such as mounts. */
  uni_c = -1;
  index = '';
  place = 0;
  pos = 0;
  type = 0;
  isAtt = true;
  defId = 0;
  heroUid = '0';
  armyMain = true;
  armyMainData: BattleUnitData | undefined = undefined;
  armyIndex = 0;
  groupArr: BattleUnitData[] = [];
  bindArmy: BattleUnitData | undefined = undefined;
  bingHero: BattleUnitData | undefined = undefined;
  isSummon = false;
  summonerIndex = '';
  initdata!: UnitInfo;
  skill: Record<string, number> | undefined = undefined;
  props: Record<string, number> | undefined = undefined;
  agent: Agent | undefined = undefined;
  side!: BattleDataOne;

  name = '';
  radius = 30;
  atkDis = 0;
  atkDisBase = 0;
  skillAct: string | number = '';
  atkframe = 0;
  job = 0;
  profession = 0;
  country = 0;
  sex = 0;
  realJob = 0;
  restraintId = -1;
  width_half = 0;
  height = 0;
  atkRange = 0;
  faceTo = 0;
  skPtArr: number[][] = [
    [0, 0],
    [0, 0],
    [0, 0],
    [0, 0],
    [0, 0],
  ];
  potential = 1;
  lv = 0;
  star = 3;
  rank = 0;
  talent = 0;
  power = 0;
  isChief = 0;
  avgSkLv = 0;
  qua = 0;

  atk = 0;
  def = 0;
  hp = 0;
  maxhp = 0;
  /** Hit points per 10000 of `maxhp`, rounded up. */
  hprate = 0;
  /** Sum of the values of all shields. A removed shield takes its value out of the sum. */
  shieldhp = 0;
  mp = 0;
  maxmp = 0;
  pt = 0;
  crit = 0;
  decrit = 0;
  hit = 0;
  dodge = 0;
  critdmg = 0;
  critdmgup = 0;
  decritdmg = 0;
  dmg = 0;
  dedmg = 0;
  bdmg = 0;
  debdmg = 0;
  bdmgb = 0;
  debdmgb = 0;
  spd = 5;
  _spdframe = 1;
  spd_buff = 1;
  private _atkspd = 1000;
  atkInterval = 0;

  _alive = true;
  /** Whether the unit can block the way of others: only living heroes and soldiers can. */
  isNeigh = false;
  atkTimeCountdown = 0;
  atknomove = 0;
  hitnomove = 0;
  /**
   * Milliseconds until the power skill (which needs full morale) is ready to be cast; 0 when it can be cast, -1 while
   * it is not being prepared.
   */
  timeSkillPre = NOT_PREPARING;
  reviveState = ReviveState.NONE;
  reviveNoHurtTime = 0;
  reviveHp = 0;
  reviveOrganizer: BattleUnitData | undefined = undefined;
  reveiSkill: BattleSkillData | undefined = undefined;
  aliveTime = 0;
  puppet = 0;

  private _x = 0;
  private _y = 0;
  x_init = 0;
  y_init = 0;
  tx = 0;
  ty = 0;
  dir = 0;
  dirframe = 0;
  x_old = -1;
  y_old = -1;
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

  skillList: BattleSkillData[] = [];
  skillListByWhen = new Map<string, BattleSkillData[]>();
  skillAddList: BattleSkillData[] = [];
  powerSkill: BattleSkillData | undefined = undefined;
  teamPowerSkill: BattleSkillData | undefined = undefined;

  /**
   * Buffs by key. A key stays when its list becomes empty, so that buffs always run in the order in which their keys
   * were first added in the wave.
   */
  buffTotalList = new Map<string, BattleBuffData[]>();
  buffListByGid = new Map<string, BattleBuffData>();
  buffCount = 0;
  mark: Record<string, number> = {};
  readonly buff_no_move: number[] = [];
  readonly buff_no_n_skill: number[] = [];
  readonly buff_no_p_skill: number[] = [];
  readonly buff_no_heji_skill: number[] = [];
  readonly buff_no_fallbuff_skill: number[] = [];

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

  get x(): number {
    return this._x;
  }
  set x(value: number) {
    this._x = Math.floor(value);
  }
  get y(): number {
    return this._y;
  }
  set y(value: number) {
    this._y = Math.floor(value);
  }
  pos_set(x: number, y: number): void {
    this._x = Math.floor(x);
    this._y = Math.floor(y);
  }

  get spdframe(): number {
    return this._spdframe * this.spd_buff;
  }
  set spdframe(value: number) {
    this._spdframe = value;
  }

  get atkspd(): number {
    return this._atkspd;
  }
  set atkspd(value: number) {
    this._atkspd = value;
    this.atkInterval = BattleFormula.calAtkSpd(value);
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

  /** The unit itself, or the main unit of a follower. */
  get mainData(): BattleUnitData {
    return this.armyMainData ?? this;
  }

  /**
   * Fills a new unit from its record in the setup and from its table row. `armyMain` is false for followers: soldiers
   * that are only shown.
   */
  initDataNew(info: UnitInfo, battleType: number, armyMain = true): void {
    this.armyMain = armyMain;
    this.initdata = info;
    this.copyFields(info);
    if (info.props) for (const [name, value] of Object.entries(info.props)) this.copyField(name, value);
    // At first, the start, current and target positions are the same.
    this.x_init = this.tx = this._x;
    this.y_init = this.ty = this._y;
    this.initSkill(this.skill ?? {}, battleType);

    if (this.type === UNIT_TYPE_HERO) this.maxmp = BattleConfig.SKILL_MAX_PT;
    if (this.type === UNIT_TYPE_MOUNT) this.maxmp = BattleConfig.SKILL_MAX_PT_HORSE;
    this.readTableRow();
    // The setup can give the unit another quality than its table row.
    if (info.qua) this.potential = info.qua;
    this.spdframe = (this.spd * BATTLE_LOOP_TIME) / 1000;
  }

  private readTableRow(): void {
    const { type, defId } = this;
    const table = TABLES_BY_TYPE.get(type);
    const row = table && BattleTemplate.getTemplateById(table, defId);
    if (row) this.initTemplate(row);
    else BattleLog.log(BattleLog.LOG_ERROR, BattleLog.TYPE_UNIT_DATA, ['武将士兵坐骑为空 type:', type, 'id:', defId]);
  }

  /** Takes over the values of the unit's table row. */
  private initTemplate(row: Row): void {
    if (!this.name) this.name = String(row.name);
    if (this.type === UNIT_TYPE_HERO) this.potential = Number(row.potential);
    if (this.type === UNIT_TYPE_SOLDIER) this.potential = Number(row.quality);
    // Mounts only charge across the field: they need no other values.
    if (this.type === UNIT_TYPE_MOUNT) {
      this.spd = Number(row.spd);
      return;
    }
    for (const column of ['radius', 'atkDis', 'atkframe', 'job', 'profession', 'country', 'sex', 'faceTo'] as const)
      this[column] = Number(row[column]) || 0;
    this.atkDisBase = this.atkDis;
    this.skillAct = row.skillAct ?? '';
    this.atkRange = Number(row.type);
    this.readFigure(row);
    this.readJob();
    this.refreshHprate();
  }

  /** Reads the size of the unit's figure, and the points of the figure where skills begin ("x,y|x,y|…"). */
  private readFigure({ size, skPt: skillPoints }: Row): void {
    [this.width_half, this.height] = String(size).split(',').map(Number);
    if (skillPoints)
      this.skPtArr = String(skillPoints)
        .split('|')
        .map((point) => point.split(',').map(Number));
  }

  private readJob(): void {
    const job = BattleTemplate.getTemplateById(HERO_JOB, this.job);
    if (job) {
      this.realJob = Number(job.realJob);
      this.restraintId = Number(job.restraintId);
    } else BattleLog.log(BattleLog.LOG_ERROR, BattleLog.TYPE_UNIT_DATA, ['job:', this.job, 'Temp表为空']);
  }

  private copyFields(fields: Row): void {
    for (const name of Object.keys(fields)) this.copyField(name, fields[name]);
  }

  /** The setup chooses the names of these fields: they may add fields to the unit, but must not replace its methods. */
  private copyField(name: string, value: unknown): void {
    const self = this as Row;
    if (name !== '__proto__' && typeof self[name] !== 'function' && value !== undefined) self[name] = value;
  }

  private refreshHprate(): void {
    this.hprate = this.maxhp > 0 ? Math.ceil((this.hp / this.maxhp) * SKILL_PERCENT_D) : 0;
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
   * Computes the direction in which the unit is shown walking (`dirframe`). After a movement of less than a third of its
   * normal speed, the unit keeps its direction: if others push it aside, it would otherwise turn back and forth.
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
   * Whether the unit is stuck: in several checks in a row it has hardly moved. A check compares the unit's position with
   * that of `STEPS_PER_BLOCK_CHECK` steps before.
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

  shieldchange(delta: number): number {
    const [value, change] = BattleFormula.valueChange(this.shieldhp, delta);
    this.shieldhp = value;
    return change;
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

  isChaos(): boolean {
    return this.isHadBuffByKey(BattleBuffConfig.BUFF_CHAOS);
  }

  isForbiddenReviveBuff(): boolean {
    return this.isHadBuffByKey(BattleBuffConfig.BUFF_NORECOVER);
  }

  // Buff lists. `BattleBuffLogic` decides when buffs are added and removed.

  /** Adds a buff to the unit's lists. Returns all buffs of the unit with this key. */
  addBuff(buff: BattleBuffData): BattleBuffData[] | undefined {
    // Followers (soldiers that are only shown) use the buffs of their main unit.
    const isFollower = !this.armyMain;
    if (isFollower) return undefined;
    const buffsWithKey = this.listForKey(buff.key);
    buffsWithKey.push(buff);
    if (isOnlyOneOfItsGroup(buff)) this.buffListByGid.set(String(buff.group), buff);
    for (const forbiddingBuffs of this.listsOfForbidding(buff)) forbiddingBuffs.push(buff.index);
    const interruptsPowerSkill = buff.interrupt === 1;
    if (interruptsPowerSkill) this.timeSkillPre = NOT_PREPARING;
    return buffsWithKey;
  }

  private listForKey(key: string): BattleBuffData[] {
    let buffs = this.buffTotalList.get(key);
    if (!buffs) this.buffTotalList.set(key, (buffs = []));
    return buffs;
  }

  /** Removes a buff from the unit's lists. What it forbade is possible again, unless other buffs forbid it too. */
  delBuff(buff: BattleBuffData): void {
    // Followers (soldiers that are only shown) have no buffs of their own.
    const isFollower = !this.armyMain;
    if (isFollower) return;
    if (isOnlyOneOfItsGroup(buff)) this.buffListByGid.delete(String(buff.group));
    const buffsWithKey = this.buffTotalList.get(buff.key);
    if (buffsWithKey && buffsWithKey.length > 0) this.removeByIndex(buffsWithKey, buff.index);
    else BattleLog.error(`删除BUFF为空 ${this.name} buffkey:${buff.key}`);
    for (const forbiddingBuffs of this.listsOfForbidding(buff)) removeFirst(forbiddingBuffs, buff.index);
  }

  private removeByIndex(buffs: BattleBuffData[], index: number): void {
    // If two neighbouring buffs have the same index, only the first is removed: the second moves up, and the loop skips
    // it. Battle results depend on this behaviour.
    for (let i = 0; i < buffs.length; i++) {
      if (buffs[i].index !== index) continue;
      const [removed] = buffs.splice(i, 1);
      if (BattleBuffConfig.ShieldBuffArr.includes(removed.tempkey)) this.shieldchange(-removed.value1);
    }
  }

  /**
   * Each action, such as walking, has a list of the buffs that forbid it. Returns the lists to which this buff
   * belongs.
   */
  private listsOfForbidding(buff: BattleBuffData): number[][] {
    const lists: number[][] = [];
    if (buff.nomove) lists.push(this.buff_no_move);
    if (buff.nonatk) lists.push(this.buff_no_n_skill);
    if (buff.nopatk) lists.push(this.buff_no_p_skill);
    if (buff.hjlimit === 1) lists.push(this.buff_no_heji_skill);
    if (buff.fallbufflimit === 1) lists.push(this.buff_no_fallbuff_skill);
    return lists;
  }

  getBuffByKey(key: string): BattleBuffData[] | undefined {
    return this.mainData.buffTotalList.get(key);
  }

  getBuffTotalList(): Map<string, BattleBuffData[]> {
    return this.mainData.buffTotalList;
  }

  getBuffTypeNum(): number {
    let count = 0;
    for (const list of this.mainData.buffTotalList.values()) if (list.length > 0) count++;
    return count;
  }

  isHadBuffByKey(key: string): boolean {
    const list = this.mainData.buffTotalList.get(key);
    return list !== undefined && list.length > 0;
  }

  isHadBuffByKeyArr(keys: readonly string[]): boolean {
    return keys.some((key) => this.isHadBuffByKey(key));
  }

  /** Removes all buffs without ending their effects: no scripts run and no skills react. */
  private clearBuffs(): void {
    this.shieldhp = 0;
    this.buffTotalList.clear();
    this.buffListByGid.clear();
    for (const list of [
      this.buff_no_move,
      this.buff_no_n_skill,
      this.buff_no_p_skill,
      this.buff_no_heji_skill,
      this.buff_no_fallbuff_skill,
    ])
      list.length = 0;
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

function removeFirst(list: number[], value: number): void {
  const at = list.indexOf(value);
  if (at >= 0) list.splice(at, 1);
}
