import type { BattleBuffData } from './BattleBuffData';
import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import type { BattleDataOne } from './BattleDataOne';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import { BattleLogic } from './BattleLogic';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleSkillLogic } from './BattleSkillLogic';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import type { BuffPlayData } from './BuffPlayData';
import { BULLET_FLYING, type SkillPlayData } from './SkillPlayData';
import { SkillProcData } from './SkillProcData';
import { BattleState, ReviveState } from './states';
import type { BattlePlayControl, TriggerExt } from './types';

const {
  UNIT_TYPE_HERO,
  UNIT_TYPE_SOLDIER,
  UNIT_TYPE_MOUNT,
  UNIT_TYPE_WEAPON,
  UNIT_TYPE_KING,
  ATK_RANGE_SHORT,
  BEGIN_RUSH_TIME,
  FRAME_REFRESH_MID,
} = BattleConfig;
const When = BattleSkillConfig;

/**
 * Deepest nesting of skills that trigger each other. Only faulty tables, whose skills trigger each other forever, reach
 * it.
 */
const MAX_CAST_DEPTH = 200;
/**
 * Most casts in one step (20 ms of battle time). This limit stops skills that trigger each other endlessly; the largest
 * normal battles reach about a hundred casts.
 */
const MAX_CASTS_PER_STEP = 2000;
/** The highest quality of heroes. */
const TOP_POTENTIAL = 6;
/**
 * A close-combat unit stops when its squared distance from the target, divided by the squared sum of their radii, falls
 * below this value. At 1, both touch each other.
 */
const CLOSE_COMBAT_STOP = 1.2;
/** Other units stop when their squared distance, divided by their squared range, falls below this value. */
const RANGED_STOP = 0.6;
/** Squared distance in pixels at which a walking unit has as good as arrived. */
const ARRIVAL_DISTANCE_SQ = 5;
const NO_SKILLS: readonly BattleSkillData[] = [];

/**
 * Casts that are shown together: connect skills (reactions to a buff on an enemy), or skills of a weapon or a king. The
 * entries wait in a queue and are shown one after another.
 */
interface ConnectEntry {
  units: BattleUnitData[] | undefined;
  key: string;
  casts: SkillProcData[];
}

/**
 * Runs one battle in steps of battle time. The rules start skills and change hit points through this class. A play
 * control shows what happens; the outcome is the same without one.
 */
export class BattleProcessControler {
  battleData!: BattleData;
  playControl: BattlePlayControl | undefined;
  /** Whether the battle runs without presentation. */
  quickEnd = false;
  endCallBack: (() => void) | undefined;
  /** Whether a connect skill is being shown. No steps run meanwhile. */
  teamSkillPause = false;
  skillProcArr: SkillProcData[] = [];
  connectSkillProcsArr: ConnectEntry[] = [];
  fallBuffArr: [unit: BattleUnitData, buff: BattleBuffData][] = [];
  private readonly fallBuffByKey = new Set<string>();
  /**
   * Callback that starts the next wave or finishes the battle. Set while the end of a wave or of the battle is being
   * shown.
   */
  private afterEnd: (() => void) | undefined;
  private castDepth = 0;
  /** Number of casts in the current step of the battle. */
  private castsInStep = 0;
  /**
   * Whether followers (soldiers that are only shown) are not updated, because the rest of the battle runs without
   * presentation.
   */
  private skipsFollowers = false;

  static createProcessCtrl(_battleData?: BattleData, _endCallBack?: () => void): BattleProcessControler {
    return new BattleProcessControler();
  }

  /** Prepares the controller for a new battle. `skillOnStart` then starts it. */
  init(battleData: BattleData, endCallBack?: () => void, quickEnd = false): void {
    this.skillProcArr = [];
    this.connectSkillProcsArr = [];
    this.clearFallBuffs();
    this.teamSkillPause = false;
    this.afterEnd = undefined;
    this.castDepth = 0;
    this.castsInStep = 0;
    // Without presentation, the soldiers that are only shown need not move.
    this.skipsFollowers = quickEnd;
    this.battleData = battleData;
    this.endCallBack = endCallBack;
    this.quickEnd = quickEnd;
  }

  /** The player has left the battle: callbacks from its presentation must have no effect any more. */
  clean(): void {
    this.afterEnd = undefined;
    this.endCallBack = undefined;
  }

  /** The play control, or undefined if the battle runs without presentation. */
  private get view(): BattlePlayControl | undefined {
    return this.quickEnd ? undefined : this.playControl;
  }

  // Start of a battle or wave

  /** Starts the battle or a wave. Returns the ms to wait before the first step is shown. */
  skillOnStart(): number {
    const battle = this.battleData;
    battle.state = BattleState.RUNNING;
    this.setAtkTarget();
    BattleLogic.calPowerCorrect(battle);
    BattleLog.print(`战力修正系数 ${battle.atkBaseNow.power_correct} ${battle.defBaseNow.power_correct}`);
    BattleSkillLogic.preActiveSkill(battle);
    let delay = 0;
    for (const unit of [...battle.mainUnits]) {
      for (const skill of this.skillTrigger(unit, When.WHEN_ONSTART)) {
        const isShown = skill.skActionData?.atkCfgArr.length;
        if (isShown) delay = BattleConfig.SKILL_BEGIN_TIME;
      }
    }
    delay = Math.max(delay, this.skillOnStartOne(battle.atkBaseNow), this.skillOnStartOne(battle.defBaseNow));
    return Math.ceil(delay / BattleConfig.PLAY_SPEED_NOW);
  }

  /**
   * Casts the skills with which a side's special units (mount, weapon, drum, equipment, king) begin a battle. Returns
   * the ms that the war drum needs to show its skills one after another. The others are not waited for.
   */
  private skillOnStartOne(side: BattleDataOne): number {
    let delay = 0;
    for (const unit of side.specialUnitDataArr) {
      const skills = unit.getSkillByWhen(When.WHEN_ONSTART) ?? [];
      for (const skill of skills) this.skillTriggerOne(unit, skill);
      if (unit.type === BattleConfig.UNIT_TYPE_ZHANGU && skills.length > 0) {
        delay = skills.length * BattleConfig.SKILL_BEGIN_TIME_INTERVAL + BattleConfig.SKILL_BEGIN_TIME;
      }
    }
    return delay;
  }

  setAtkTarget(): void {
    BattleLogic.setAtkTargetNew(this.battleData);
  }

  // The steps of the battle

  /**
   * Runs one step of the battle: units act and move, then hits land, and skills react to new buffs. The order decides
   * the outcome.
   */
  frameLoop(): void {
    const battle = this.battleData;
    if (this.teamSkillPause || battle.state === BattleState.ENDED || battle.state === BattleState.BETWEEN_WAVES) return;
    this.castsInStep = 0;
    if (BattleLogic.isBattleEnd(battle)) {
      this.battleEnd();
      return;
    }
    // At the beginning of a wave, the units run towards each other faster than later.
    if (battle.rushtime === BEGIN_RUSH_TIME) this.view?.rush();
    else if (battle.rushtime === 0) {
      // With -1, `rushEnd` is not called again in the next step.
      battle.rushtime = -1;
      this.view?.rushEnd();
    }
    const steps = battle.speedup;
    const { mid, low } = battle.frameLoop(steps);
    if (low && BattleLog.OPEN) battle.addStatInfo();

    // Units that are summoned in this step begin to act in the next one.
    const units = battle.totalUnitsArr;
    const present = units.length;
    for (let i = 0; i < present; i++) {
      const unit = units[i];
      if (unit.armyMain || !this.skipsFollowers) this.unitStep(unit, steps, mid, low);
    }
    if (mid) {
      battle.atkBaseNow.frameLoop(this);
      battle.defBaseNow.frameLoop(this);
    }

    battle.sim.doStep();
    if (!this.skipsFollowers) battle.simClient?.doStep();
    for (let i = 0; i < units.length; i++) copyAgentPosition(units[i]);
    this.view?.syncPoint();
    if (mid) {
      this.playControl?.refreshSec(FRAME_REFRESH_MID);
      this.advanceCasts();
    }
    if (this.fallBuffArr.length > 0) this.dealFallBuffs();
    // Applies the next of the skills for which the battle pauses.
    if (this.connectSkillProcsArr.length > 0) this.doCskill1(this.connectSkillProcsArr[0]);
  }

  /**
   * One unit's part of a step: it casts its skills and attacks, then walks towards its target or turns to it. `mid` is
   * true every 100 ms and `low` every second of battle time.
   */
  private unitStep(unit: BattleUnitData, steps: number, mid: boolean, low: boolean): void {
    const battle = this.battleData;
    unit.frameLoop(this, steps);
    if (!unit.alive) {
      this.view?.playDieByIndex(unit.index);
      return;
    }
    if (low && unit.armyMain) this.playBuff(BattleBuffLogic.refreshBuff(this, battle, unit));
    const agent = unit.agent!;
    const target = battle.getAtkTarget(unit.uni_c) ?? BattleLogic.atkTargetRefresh(battle, unit);
    // With a `maxSpeed` of 0 the unit stands still.
    if (!target) {
      agent.maxSpeed = 0;
      unit.inplace = true;
      return;
    }
    if (!unit.canMove()) {
      agent.maxSpeed = 0;
      return;
    }

    this.updateInPlace(unit, target, steps);
    if (!unit.inplace) {
      this.walk(unit, target, steps);
      if (mid) unit.dir = unit.dirframe;
    } else {
      unit.dir =
        unit.atkRange === ATK_RANGE_SHORT
          ? BattleFormula.calcAtkDir(unit.x, unit.y, target.x, target.y)
          : BattleFormula.calcDir(unit.x, unit.y, target.x, target.y);
    }
  }

  /**
   * Updates whether the target is within range (`inatkRange`) and whether the unit stops here to attack (`inplace`). A
   * unit within range still walks closer, unless others block its way.
   */
  private updateInPlace(unit: BattleUnitData, target: BattleUnitData, steps: number): void {
    const battle = this.battleData;
    const agent = unit.agent!;
    const distanceSq = BattleFormula.calDisSquare(unit.x, unit.y, target.x, target.y);
    const blocked = unit.bolckCheck(steps);
    unit.inatkRange = BattleFormula.isInAtkDisByPos(distanceSq, unit.atkDis, target.radius);
    if (!unit.inatkRange) {
      agent.radius = unit.radius;
      // A unit that is stuck may attack from a little farther away.
      if (blocked) {
        unit.atkDis = unit.atkDisBase + BattleConfig.BLOCK_DIS_ADD;
        // From here on, `bolckCheck` measures anew whether the unit is stuck.
        unit.blockPathBeginTime = 0;
        unit.blockTime = 0;
        unit.blockCheckCount = 0;
        unit.blockMode = false;
      }
      unit.inplace = false;
      unit.inplaceTime = 0;
      return;
    }
    // Close-combat units stop when they almost touch the target, others at about three quarters of their range.
    const touching = unit.radius + target.radius;
    const reach = unit.atkDis + target.radius;
    const isCloseEnough =
      unit.atkRange === ATK_RANGE_SHORT
        ? distanceSq / (touching * touching) < CLOSE_COMBAT_STOP
        : distanceSq / (reach * reach) < RANGED_STOP;
    const stops =
      isCloseEnough ||
      (battle.displayBlock && BattleLogic.findObstacleAhead(unit, target, battle.totalUnitsArr).length > 0);
    if (!stops && !blocked) {
      unit.inplaceTime += steps;
      return;
    }
    // Delays a soldier's first attack by his index, so that the soldiers of a group do not attack all at once.
    const isBeforeFirstAttack = unit.atkNum === 0 && !unit.inplace;
    if (unit.type === UNIT_TYPE_SOLDIER && isBeforeFirstAttack) {
      unit.atkTimeCountdown = Math.floor((unit.atkInterval * (unit.armyIndex + 1)) / 10);
    }
    agent.maxSpeed = 0;
    unit.inplaceTime = 0;
    unit.inplace = true;
  }

  /**
   * Sets the velocity that the unit wants: towards the target, or towards the next point of a way around obstacles. The
   * simulator then moves the unit's agent and avoids collisions.
   */
  private walk(unit: BattleUnitData, target: BattleUnitData, steps: number): void {
    const agent = unit.agent!;
    const speed = unit.spdframe * steps * (this.battleData.rushtime > 0 ? BattleConfig.RUSH_SPD_ADD : 1);
    const wayPoint = unit.blockPath.length > 0 ? unit.blockPath[0] : undefined;
    const dx = (wayPoint ? wayPoint[0] : target.x) - unit.x;
    const dy = (wayPoint ? wayPoint[1] : target.y) - unit.y;
    const length = Math.sqrt(dx * dx + dy * dy);
    // Near the target, the offset (`dx`, `dy`) itself is the velocity. An offset of length 0 has no direction, and
    // dividing by its length would give NaN.
    const hasArrived =
      length === 0 || BattleFormula.calDisSquare(unit.x, unit.y, target.x, target.y) <= ARRIVAL_DISTANCE_SQ;
    const scale = hasArrived ? 1 : speed / length;
    agent.maxSpeed = speed;
    agent.setPrefVelocity(dx * scale, dy * scale);
  }

  /** Applies the hits that are due, then removes the casts that are finished. Casts that start meanwhile wait. */
  private advanceCasts(): void {
    const casts = this.skillProcArr;
    const present = casts.length;
    if (present === 0) return;
    for (let i = 0; i < present; i++) this.doSkillEff(casts[i]);
    // Moves the unfinished casts to the front of the same list, which saves memory.
    let kept = 0;
    for (let i = 0; i < casts.length; i++) if (!casts[i].readyClean) casts[kept++] = casts[i];
    casts.length = kept;
  }

  // Starting skills

  /**
   * Called at each event of the battle (`when`), such as a critical hit or a death: casts the unit's skills that react
   * to it, if their conditions hold. `trigger` are the units that have caused the event. Returns the skills that were
   * cast.
   */
  skillTrigger(
    unit: BattleUnitData | undefined,
    when: string,
    trigger?: BattleUnitData | BattleUnitData[],
    ext?: TriggerExt,
  ): readonly BattleSkillData[] {
    // Followers (soldiers that are only shown) only make normal attacks.
    if (!unit || (!unit.armyMain && when !== When.WHEN_NORMAL)) return NO_SKILLS;
    const skills = unit.skillListByWhen.get(when);
    if (!skills) return NO_SKILLS;
    const units = trigger === undefined || Array.isArray(trigger) ? trigger : [trigger];
    let fired: BattleSkillData[] | undefined;
    const count = skills.length;
    for (let i = 0; i < count; i++)
      if (this.skillTriggerOne(unit, skills[i], units, ext)) (fired ??= []).push(skills[i]);
    return fired ?? NO_SKILLS;
  }

  /** Casts a skill if its conditions hold. Returns whether it was cast. */
  skillTriggerOne(unit: BattleUnitData, skill: BattleSkillData, trigger?: BattleUnitData[], ext?: TriggerExt): boolean {
    const battle = this.battleData;
    // A follower's attacks are only shown: they must not use up random numbers of the battle.
    battle.onlyPeekRandom = !unit.armyMain;
    const allowed = BattleSkillLogic.useSkillJudge(battle, unit, trigger, skill, ext);
    battle.onlyPeekRandom = false;
    if (!allowed) return false;
    const target = battle.getAtkTarget(unit.uni_c);
    if (target) unit.dir = BattleFormula.calcDir(unit.x, unit.y, target.x, target.y);
    // A power skill (which needs full morale) is prepared first, and cast a moment later. Mounts cast it at once.
    if (skill.isPower && unit.type !== UNIT_TYPE_MOUNT) this.powerSkillPre(unit, skill);
    else this.doSkill(unit, skill, trigger, ext);
    return true;
  }

  /**
   * Triggers an event for the living units of a side, then for its special units (mount, weapon, drum, equipment,
   * king).
   */
  skillTriggerMore(
    isAtt: boolean,
    when: string,
    excluded?: BattleUnitData,
    trigger?: BattleUnitData | BattleUnitData[],
    ext?: TriggerExt,
  ): readonly BattleSkillData[] {
    const side = this.battleData.getBaseData(isAtt);
    if (!side.skillKinds.has(when)) return NO_SKILLS;
    const units = trigger === undefined || Array.isArray(trigger) ? trigger : [trigger];
    const fired = [...this.skillTriggerUnits(side.aliveUnits, when, excluded, units, ext)];
    for (const unit of side.specialUnitDataArr) fired.push(...this.skillTrigger(unit, when, units, ext));
    return fired;
  }

  /** Triggers the event `when` for all living units in `among` except `excluded`. Returns the skills that were cast. */
  skillTriggerUnits(
    among: readonly BattleUnitData[],
    when: string,
    excluded?: BattleUnitData,
    trigger?: BattleUnitData | BattleUnitData[],
    ext?: TriggerExt,
  ): readonly BattleSkillData[] {
    const units = trigger === undefined || Array.isArray(trigger) ? trigger : [trigger];
    let fired: BattleSkillData[] | undefined;
    for (const unit of among) {
      if (!unit.alive || unit.index === excluded?.index) continue;
      const skills = this.skillTrigger(unit, when, units, ext);
      if (skills.length > 0) (fired ??= []).push(...skills);
    }
    return fired ?? NO_SKILLS;
  }

  /** Starts the preparation of a power skill. `BattleUnitData.frameLoop` casts it when `timeSkillPre` has run out. */
  powerSkillPre(unit: BattleUnitData, skill: BattleSkillData): void {
    unit.timeSkillPre = BattleConfig.POWER_SKILL_READY;
    this.view?.playPowerSkillPre(unit, skill);
  }

  /** Casts a skill without checking its conditions: chooses the targets and schedules the hits. */
  doSkill(unit: BattleUnitData, skill: BattleSkillData, trigger?: BattleUnitData[], ext?: TriggerExt): void {
    // Skills can trigger each other. With faulty tables they would do so forever.
    if (this.castDepth >= MAX_CAST_DEPTH || ++this.castsInStep > MAX_CASTS_PER_STEP) {
      BattleLog.error(`skill ${skill.id} answers itself without end`);
      return;
    }
    this.castDepth += 1;
    const battle = this.battleData;
    // A follower's attacks are only shown: they must not use up random numbers of the battle.
    battle.onlyPeekRandom = !unit.armyMain;
    if (BattleLog.OPEN)
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_ProcCTRL_Script, [unit.index, unit.name, skill.id, skill.name]);
    const cast = SkillProcData.create(battle, unit, skill);
    cast.trigger = trigger;
    cast.ext = ext;
    if (unit.mainData.buffTotalList.size > 0)
      [cast.buffAddRate, cast.buffAddValue] = BattleBuffLogic.buffSkillAdd(unit, skill);
    BattleSkillLogic.doMainSkill(this, battle, unit, trigger, skill, cast);
    battle.onlyPeekRandom = false;
    this.queueOrBegin(cast, ext);
    this.castDepth -= 1;
  }

  /**
   * Most casts begin at once. The battle pauses to show connect skills (reactions to a buff on an enemy) and the skills
   * of kings and weapons, so these wait in a queue. Skills of weapons without an effect on the screen begin at once.
   */
  private queueOrBegin(cast: SkillProcData, ext: TriggerExt): void {
    const { unit, skill, trigger } = cast;
    const isShownWeaponSkill =
      unit.type === UNIT_TYPE_WEAPON && (!BattleTemplate.isNull(skill.eff) || !BattleTemplate.isNull(skill.fulleff));
    if (skill.when === When.WHEN_FALLBUFF) {
      const buffEvent = ext as { key: string; connetKey?: string } | undefined;
      // Connect skills of heroes with the highest quality have a greater effect.
      if (unit.potential === TOP_POTENTIAL && buffEvent) cast.fallbuffeof = topPotentialFactor(buffEvent.key);
      this.joinConnectEntry(buffEvent?.connetKey ?? '', trigger, cast);
    } else if (isShownWeaponSkill) this.connectSkillProcsArr.push({ units: trigger, key: 'weapon', casts: [cast] });
    else if (unit.type === UNIT_TYPE_KING) this.joinConnectEntry('king', trigger, cast);
    else {
      this.view?.playSkill(unit, skill, cast);
      this.doSkillEff(cast, true);
      if (!cast.readyClean) this.skillProcArr.push(cast);
    }
  }

  private joinConnectEntry(key: string, units: BattleUnitData[] | undefined, cast: SkillProcData): void {
    const entry = this.connectSkillProcsArr.find((candidate) => candidate.key === key);
    if (entry) entry.casts.push(cast);
    else this.connectSkillProcsArr.push({ units, key, casts: [cast] });
  }

  /**
   * Applies the hits of a cast that are due. `first` is true when the cast has just begun: only hits without delay are
   * due then. After the last hit of a power skill, triggers the skills that react to it.
   */
  doSkillEff(cast: SkillProcData, first = false): void {
    const released = cast.frameLoop(first ? 0 : FRAME_REFRESH_MID);
    if (released.length > 0 && BattleLog.OPEN) {
      BattleLog.log(BattleLog.LOG_INFO, 'BattleProcess skillPlayArr', [
        cast.unit.name,
        cast.skill.name,
        released.length,
      ]);
    }
    for (const hit of released) {
      // A projectile comes twice: when it is fired, which is only shown, and when it arrives.
      const wasJustFired = hit.isbullet && hit.buttlestate === BULLET_FLYING;
      if (!wasJustFired) BattleSkillLogic.doSkillEff(this, cast, hit);
      this.view?.playSkillAfter(cast.unit, hit.skill, hit);
    }
    if (!cast.readyClean) return;
    this.applyWaitingHits(cast);
    if (!cast.skill.isPower) return;
    if (cast.unit.type === UNIT_TYPE_HERO) this.skillTrigger(cast.unit, When.WHEN_AFTERPOWER);
    else if (cast.unit.type === UNIT_TYPE_MOUNT)
      this.skillTriggerMore(cast.unit.isAtt, When.WHEN_AFTERRIDERPOWER, undefined, cast.unit);
  }

  /**
   * Applies the hits that had to wait for the cast's other hits: they deal a share of the damage of those (`mainhurt`),
   * which the targets of these late hits may have to share (`hurtnum`).
   */
  private applyWaitingHits(cast: SkillProcData): void {
    const waiting = cast.subActionArr;
    if (!waiting) return;
    cast.subActionArr = undefined;
    for (const hit of waiting) {
      hit.mainhurt = cast.skill.mainhurt;
      hit.hurtnum = waiting.length;
      BattleSkillLogic.doSkillEff(this, cast, hit);
      if (hit.dodge) this.skillTrigger(cast.unit, When.WHEN_ONMISS);
      this.view?.playSkillAfter(cast.unit, hit.skill, hit);
    }
  }

  // Connect skills: units cast them when an enemy receives certain buffs (`WHEN_FALLBUFF`).

  /** Remembers that a unit has received such a buff. Several equal buffs in one step count as one. */
  addFallBuff(unit: BattleUnitData, buff: BattleBuffData): void {
    const unitAndKey = `${unit.index}|${buff.key}`;
    if (this.fallBuffByKey.has(unitAndKey)) return;
    this.fallBuffByKey.add(unitAndKey);
    this.fallBuffArr.push([unit, buff]);
  }

  private clearFallBuffs(): void {
    this.fallBuffArr = [];
    this.fallBuffByKey.clear();
  }

  /**
   * Casts the connect skills that react to the buffs of this step. Units of one side that have received the same buff
   * are hit together: three burning enemies cause one attack on all three.
   */
  private dealFallBuffs(): void {
    const receivedBuffs = this.fallBuffArr;
    for (const isAtt of [true, false]) {
      const unitsByBuff = new Map<string, BattleUnitData[]>();
      for (const [unit, buff] of receivedBuffs) {
        if (unit.isAtt !== isAtt) continue;
        const units = unitsByBuff.get(buff.key);
        if (units) units.push(unit);
        else unitsByBuff.set(buff.key, [unit]);
      }
      // The attackers stand on the left ("L"), the defenders on the right ("R").
      for (const [key, units] of unitsByBuff) this.doConnnetSkillPre(isAtt, key, units, `${isAtt ? 'L' : 'R'}_${key}`);
    }
    this.clearFallBuffs();
  }

  /** Lets the enemies of units that have received the buff `key` cast their connect skills. */
  doConnnetSkillPre(isAtt: boolean, key: string, units: BattleUnitData[], connetKey: string): void {
    const enemies = this.battleData.getBaseData(!isAtt);
    if (enemies.skillKinds.has(When.WHEN_FALLBUFF))
      this.skillTriggerUnits(enemies.aliveUnits, When.WHEN_FALLBUFF, undefined, units, { key, connetKey });
  }

  /**
   * Applies the next skills of the queue and pauses the battle while they are shown. `key` of the entry is "weapon",
   * "king", or the side and the buff of a connect skill, such as "L_fire".
   */
  doCskill1(entry: ConnectEntry): void {
    if (this.teamSkillPause) return;
    const isConnectSkill = entry.key !== 'weapon' && entry.key !== 'king';
    const kind = isConnectSkill ? entry.key.slice(entry.key.indexOf('_') + 1) : entry.key;
    const hpChange = this.doCskillPre(entry);
    // The victory window shows how much damage the connect skills have dealt to the defenders.
    const firstTarget = entry.units?.[0];
    const hitsDefenders = firstTarget && !firstTarget.isAtt;
    if (isConnectSkill && hitsDefenders && this.battleData.fallskillhurt_cal)
      this.battleData.fallskillhurt += Math.abs(hpChange);
    if (this.view && (kind === 'king' || hpChange !== 0)) {
      this.teamSkillPause = true;
      this.view.playTeamSkill(this, entry.units, entry.casts, hpChange, kind);
      return;
    }
    // Connect skills without damage or healing are not shown, but the buffs that they add are.
    for (const { actionArr } of entry.casts) for (const hit of actionArr) this.playBuff(hit.buffChanges);
    this.doCskillContinue();
  }

  /** Applies all hits of the entry at once. Returns the sum of their hit point changes. */
  private doCskillPre(entry: ConnectEntry): number {
    let total = 0;
    for (const cast of entry.casts) {
      for (const hit of cast.actionArr) BattleSkillLogic.doSkillEff(this, cast, hit);
      total += cast.hpchange_before_hitbuff;
    }
    return Math.ceil(total) + 0;
  }

  /** The presentation calls this after it has shown a connect skill. */
  doCskillContinue(): void {
    this.teamSkillPause = false;
    this.connectSkillProcsArr.shift();
    if (this.connectSkillProcsArr.length > 0) this.doCskill1(this.connectSkillProcsArr[0]);
  }

  // Changes of hit points, morale and buffs, called by the rules

  /**
   * Damages, heals or revives a unit. `source` is the action or buff that causes it: some of them revive a dead unit
   * with `amount` hit points, at once or after a delay. Returns the change that was applied.
   */
  hpchange(
    battle: BattleData,
    unit: BattleUnitData,
    organizer: BattleUnitData,
    skill: BattleSkillData | undefined,
    amount: number,
    source = '',
    atLeastOne = false,
  ): number {
    const revivesLater = source === BattleBuffConfig.BUFF_DELAYREBIRTH || source === When.ACTION_REBIRTH;
    const revivesAtOnce = source === When.ACTION_CALLTEAMDEAD;
    if (!revivesLater && !revivesAtOnce)
      return BattleLogic.hpchange(this, battle, unit, organizer, skill, amount, atLeastOne);
    unit.reviveHp = amount;
    unit.reviveOrganizer = organizer;
    unit.reveiSkill = skill;
    if (revivesLater) {
      unit.reviveNoHurtTime = BattleConfig.REVIVE_TIME1;
      unit.reviveState = ReviveState.WAITING;
    } else this.revive(unit);
    return 0;
  }

  hpchangePure(
    unit: BattleUnitData,
    organizer: BattleUnitData,
    skill: BattleSkillData | undefined,
    amount: number,
  ): number {
    return BattleLogic.hpchangePure(this.battleData, unit, organizer, amount, skill);
  }

  mpchange(amount: number, unit: BattleUnitData): number {
    return unit.ptchange(BattleLogic.mpchange(this, this.battleData, unit, amount));
  }

  /** Removes a buff; `kind` is the reason. See `BattleBuffLogic.deleteBuff`. */
  deleteBuff(
    battle: BattleData,
    unit: BattleUnitData,
    buff: BattleBuffData,
    play: BuffPlayData[],
    kind = BattleBuffConfig.REMOVE_TYPE_TIME as number,
    remover?: BattleUnitData,
  ): void {
    BattleBuffLogic.deleteBuff(this, battle, unit, buff, play, kind, remover);
  }

  revive(unit: BattleUnitData): void {
    if (BattleLog.OPEN) BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_UNIT_DATA, ['复活', unit.name, unit.reviveHp]);
    this.hpchange(this.battleData, unit, unit.reviveOrganizer ?? unit, unit.reveiSkill, unit.reviveHp, '', true);
    this.changeAtkTarget(unit);
    this.view?.playRevive(unit);
  }

  changeAtkTarget(unit: BattleUnitData): void {
    const target = BattleLogic.findAtkTarget(this.battleData, unit);
    if (target) this.battleData.setAtkTarget(unit.uni_c, target.uni_c);
  }

  playBuff(changes: readonly BuffPlayData[]): void {
    const { view } = this;
    if (view) for (const change of changes) view.playBuff(change);
  }

  skillEffectPlay(_battle: BattleData, unit: BattleUnitData, skill: BattleSkillData, hit: SkillPlayData): void {
    this.view?.playSkillAfter(unit, skill, hit);
  }

  // End of a wave or of the battle

  /**
   * Called when a side has no living units or the time is over: brings in the next wave, or ends the battle.
   * `fromResult`: the battle has got its state from a result text, so nothing needs to be computed.
   */
  battleEnd(fromResult = false): void {
    const battle = this.battleData;
    if (this.skipsFollowers) battle.gatherFollowers();
    let newWave = false;
    if (fromResult && battle.quickResult) battle.state = BattleState.ENDED;
    else {
      newWave = battle.nextRound();
      if (!newWave) BattleLogic.battleEnd(battle);
    }
    const continueBattle = () => {
      // The presentation may call this function late, when the next wave or battle has already begun: it must then do
      // nothing.
      if (this.afterEnd !== continueBattle) return;
      this.afterEnd = undefined;
      this.battleEnd1(newWave);
    };
    this.afterEnd = continueBattle;
    if (this.playControl) this.playControl.playBattleEnd(this.quickEnd, newWave, continueBattle);
    else continueBattle();
  }

  battleEnd1(newWave: boolean): void {
    this.skillProcArr = [];
    if (newWave) this.newTeamAdd();
    else this.battleEndTotal();
  }

  battleEndTotal(): void {
    const { endCallBack } = this;
    this.endCallBack = undefined;
    endCallBack?.();
  }

  newTeamAdd(): void {
    this.skillProcArr = [];
    this.skillOnStart();
  }

  /**
   * Runs the rest of the battle at once and returns its result text. Called when the player skips the battle, and for
   * battles without a screen.
   */
  jumpBattleToEnd(): string {
    const battle = this.battleData;
    const wasPaused = this.teamSkillPause;
    this.teamSkillPause = false;
    this.playControl?.jumpBattleToEnd();
    // The server has already sent the result.
    if (battle.quickResult) {
      this.connectSkillProcsArr = [];
      BattleLogic.decodeResultStr(battle, battle.quickResult);
      this.battleEnd(true);
      return battle.quickResult;
    }

    this.quickEnd = true;
    this.skipsFollowers = true;
    // The connect skill on the screen has already had its effect: removes it from the queue and casts the queued ones,
    // which belong to the same step.
    if (wasPaused) this.doCskillContinue();
    if (battle.state === BattleState.NEW) this.skillOnStart();
    if (battle.state === BattleState.BETWEEN_WAVES) this.afterEnd?.();
    // Adds a step for each wave: the change to the next wave takes a step in which no battle time passes. The 2 is for
    // the step that ends the battle, and one in reserve.
    const waves = battle.atkBaseNow.baseArr.length + battle.defBaseNow.baseArr.length;
    const mostSteps = Math.ceil(battle.loopmax / battle.speedup) + 2 + waves;
    for (let step = 0; step < mostSteps && battle.state !== BattleState.ENDED; step++) this.frameLoop();
    if (battle.state !== BattleState.ENDED) this.battleEnd();
    return BattleLogic.getResultValidStr(battle);
  }
}

/** Moves the unit to where the simulator has moved its agent. Removes a way point that the unit has reached. */
function copyAgentPosition(unit: BattleUnitData): void {
  const agent = unit.agent!;
  unit.pos_set(agent.x, agent.y);
  const path = unit.blockPath;
  if (path.length > 0 && Math.abs(path[0][0] - unit.x) < 10 && Math.abs(path[0][1] - unit.y) < 10) path.shift();
}

/** Damage factor for connect skills of units with the highest quality. `key` is the buff to which the skill reacts. */
function topPotentialFactor(key: string): number {
  switch (key) {
    case BattleBuffConfig.BUFF_FIRE:
      return BattleConfig.SSS_FIRE_HURT;
    case BattleBuffConfig.BUFF_ICE:
      return BattleConfig.SSS_ICE_HURT;
    case BattleBuffConfig.BUFF_YUN:
      return BattleConfig.SSS_YUN_HURT;
    default:
      return 1;
  }
}
