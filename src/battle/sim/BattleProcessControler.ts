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
import { copyAgentPosition, walkOrTurn } from './movement';
import { SkillProcData } from './SkillProcData';
import { BattleState, ReviveState } from './states';
import type { BattlePlayControl, TriggerExt } from './types';

const { UNIT_TYPE_HERO, UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON, UNIT_TYPE_KING, BEGIN_RUSH_TIME, FRAME_REFRESH_MID } =
  BattleConfig;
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
 *
 * `skillOnStart` begins a wave. After that, `frameLoop` runs once for each step: units act and move (`movement.ts`),
 * casts advance, and their hits land (`doSkillEff`). Most casts begin at once. Those for which the battle pauses wait
 * in `connectSkillProcsArr`, and `doCskill1` shows the first one. `battleEnd` brings in the next wave or ends the
 * battle.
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
    // The soldiers that are only shown need not move if the battle is not shown.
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
    // The side with more combat power deals more damage.
    BattleLogic.calPowerCorrect(battle);
    BattleLog.print(`战力修正系数 ${battle.atkBaseNow.power_correct} ${battle.defBaseNow.power_correct}`);
    // Some skills of heroes work only with certain soldiers, and the other way round.
    BattleSkillLogic.preActiveSkill(battle);
    let unitsMs = 0;
    for (const unit of [...battle.mainUnits]) {
      const skills = this.skillTrigger(unit, When.WHEN_ONSTART);
      const hasAttackMovement = skills.some((skill) => skill.skActionData?.atkCfgArr.length);
      if (hasAttackMovement) unitsMs = BattleConfig.SKILL_BEGIN_TIME;
    }
    const attackersDrumMs = this.skillOnStartOne(battle.atkBaseNow);
    const defendersDrumMs = this.skillOnStartOne(battle.defBaseNow);
    const longestMs = Math.max(unitsMs, attackersDrumMs, defendersDrumMs);
    return Math.ceil(longestMs / BattleConfig.PLAY_SPEED_NOW);
  }

  /**
   * Casts the skills with which a side's special units (mount, weapon, drum, equipment, king) begin a battle. Returns
   * the ms for which those of the war drum are shown, one after another.
   */
  private skillOnStartOne(side: BattleDataOne): number {
    let drumMs = 0;
    for (const unit of side.specialUnitDataArr) {
      const skills = unit.getSkillByWhen(When.WHEN_ONSTART) ?? [];
      for (const skill of skills) this.skillTriggerOne(unit, skill);
      const isDrum = unit.type === BattleConfig.UNIT_TYPE_ZHANGU;
      if (isDrum && skills.length > 0)
        drumMs = skills.length * BattleConfig.SKILL_BEGIN_TIME_INTERVAL + BattleConfig.SKILL_BEGIN_TIME;
    }
    return drumMs;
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
      // The value -1 keeps `rushEnd` from being called again in the next step.
      battle.rushtime = -1;
      this.view?.rushEnd();
    }

    const { mid: isTenthOfSecond, low: isFullSecond } = battle.frameLoop(battle.speedup);
    if (isFullSecond && BattleLog.OPEN) battle.addStatInfo();
    const { totalUnitsArr: units, speedup: steps } = battle;
    // Units that are summoned in this step begin to act in the next one.
    const present = units.length;
    for (let i = 0; i < present; i++) {
      const unit = units[i];
      if (unit.armyMain || !this.skipsFollowers) this.unitStep(unit, steps, isTenthOfSecond, isFullSecond);
    }
    if (isTenthOfSecond) {
      // Mounts, weapons and other special units of both sides cast their skills.
      const { atkBaseNow: attackers, defBaseNow: defenders } = battle;
      attackers.frameLoop(this);
      defenders.frameLoop(this);
    }

    battle.sim.doStep();
    if (!this.skipsFollowers) battle.simClient?.doStep();
    for (let i = 0; i < units.length; i++) copyAgentPosition(units[i]);
    this.view?.syncPoint();

    if (isTenthOfSecond) {
      this.playControl?.refreshSec(FRAME_REFRESH_MID);
      this.advanceCasts();
    }
    if (this.fallBuffArr.length > 0) this.dealFallBuffs();
    this.playNextPausingSkill();
  }

  /** Runs a unit's part of a step: it casts its skills and attacks, then walks towards its target or turns to it. */
  private unitStep(unit: BattleUnitData, steps: number, isTenthOfSecond: boolean, isFullSecond: boolean): void {
    const battle = this.battleData;
    unit.frameLoop(this, steps);
    if (!unit.alive) {
      this.view?.playDieByIndex(unit.index);
      return;
    }
    if (isFullSecond && unit.armyMain) this.playBuff(BattleBuffLogic.refreshBuff(this, battle, unit));
    const agent = unit.agent!;
    const target = battle.getAtkTarget(unit.uni_c) ?? BattleLogic.atkTargetRefresh(battle, unit);
    if (!target) unit.inplace = true;
    const standsStill = !target || !unit.canMove();
    if (standsStill) agent.maxSpeed = 0;
    else walkOrTurn(battle, unit, target, steps, isTenthOfSecond);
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
    const units = asList(trigger);
    let fired: BattleSkillData[] | undefined;
    const count = skills.length;
    for (let i = 0; i < count; i++)
      if (this.skillTriggerOne(unit, skills[i], units, ext)) (fired ??= []).push(skills[i]);
    return fired ?? NO_SKILLS;
  }

  /** Casts a skill if its conditions hold. Returns whether it was cast. */
  skillTriggerOne(unit: BattleUnitData, skill: BattleSkillData, trigger?: BattleUnitData[], ext?: TriggerExt): boolean {
    const battle = this.battleData;
    const isFollower = !unit.armyMain;
    // Attacks of followers are only shown: they must not use up random numbers of the battle.
    battle.onlyPeekRandom = isFollower;
    const canCast = BattleSkillLogic.useSkillJudge(battle, unit, trigger, skill, ext);
    battle.onlyPeekRandom = false;
    if (!canCast) return false;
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
    const units = asList(trigger);
    const fired = [...this.skillTriggerUnits(side.aliveUnits, when, excluded, units, ext)];
    for (const unit of side.specialUnitDataArr) fired.push(...this.skillTrigger(unit, when, units, ext));
    return fired;
  }

  /**
   * Triggers the event `when` for all living units in `among` except `excluded`. `trigger` are the units that have
   * caused the event. Returns the skills that were cast.
   */
  skillTriggerUnits(
    among: readonly BattleUnitData[],
    when: string,
    excluded?: BattleUnitData,
    trigger?: BattleUnitData | BattleUnitData[],
    ext?: TriggerExt,
  ): readonly BattleSkillData[] {
    const units = asList(trigger);
    // Most events cast no skill, and then need no new list.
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

  /**
   * Casts a skill without checking its conditions: chooses the targets and schedules the hits. If the skill reacts to
   * an event, `trigger` are the units that have caused it, and `ext` are further data of the event.
   */
  doSkill(unit: BattleUnitData, skill: BattleSkillData, trigger?: BattleUnitData[], ext?: TriggerExt): void {
    // Faulty tables could let skills trigger each other forever.
    const isEndless = this.castDepth >= MAX_CAST_DEPTH || this.castsInStep >= MAX_CASTS_PER_STEP;
    if (isEndless) {
      BattleLog.error(`skill ${skill.id} answers itself without end`);
      return;
    }

    this.castDepth += 1;
    this.castsInStep += 1;
    const battle = this.battleData;
    const isFollower = !unit.armyMain;
    // Attacks of followers are only shown: they must not use up random numbers of the battle.
    battle.onlyPeekRandom = isFollower;
    if (BattleLog.OPEN)
      BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_ProcCTRL_Script, [unit.index, unit.name, skill.id, skill.name]);

    const cast = SkillProcData.create(battle, unit, skill);
    cast.trigger = trigger;
    cast.ext = ext;
    // The bonuses that the caster's buffs give to the skill.
    if (unit.mainData.buffTotalList.size > 0)
      [cast.buffAddRate, cast.buffAddValue] = BattleBuffLogic.buffSkillAdd(unit, skill);

    BattleSkillLogic.doMainSkill(this, battle, unit, trigger, skill, cast);
    battle.onlyPeekRandom = false;
    this.queueOrBegin(cast);
    this.castDepth -= 1;
  }

  /**
   * Most casts begin at once. The battle pauses to show connect skills (reactions to a buff on an enemy) and the skills
   * of kings and weapons, so these wait in a queue. Skills of weapons without an effect on the screen begin at once.
   */
  private queueOrBegin(cast: SkillProcData): void {
    const { unit, skill } = cast;
    const isConnectSkill = skill.when === When.WHEN_FALLBUFF;
    if (isConnectSkill) {
      // All connect skills that react to the same buff on the same side are shown together.
      const buffEvent = cast.ext as { key: string; connetKey?: string } | undefined;
      // Connect skills of heroes with the highest quality have a greater effect.
      if (unit.potential === TOP_POTENTIAL && buffEvent) cast.fallbuffeof = topPotentialFactor(buffEvent.key);
      this.queueTogether(buffEvent?.connetKey ?? '', cast);
    } else if (unit.type === UNIT_TYPE_KING) this.queueTogether('king', cast);
    else if (unit.type === UNIT_TYPE_WEAPON && hasEffectOnScreen(skill)) this.queueAlone('weapon', cast);
    else this.beginCast(cast);
  }

  /** Queues a cast that is shown at the same time as the others with its key. */
  private queueTogether(key: string, cast: SkillProcData): void {
    const entry = this.connectSkillProcsArr.find((candidate) => candidate.key === key);
    if (entry) entry.casts.push(cast);
    else this.queueAlone(key, cast);
  }

  private queueAlone(key: string, cast: SkillProcData): void {
    this.connectSkillProcsArr.push({ units: cast.trigger, key, casts: [cast] });
  }

  /** Shows the cast and applies its hits without delay. The other hits land in later steps. */
  private beginCast(cast: SkillProcData): void {
    this.view?.playSkill(cast.unit, cast.skill, cast);
    this.doSkillEff(cast, true);
    const isFinished = cast.readyClean;
    if (!isFinished) this.skillProcArr.push(cast);
  }

  /**
   * Applies the hits of a cast that are due. `first` is true when the cast has just begun: only hits without delay are
   * due then.
   */
  doSkillEff(cast: SkillProcData, first = false): void {
    const elapsedSteps = first ? 0 : FRAME_REFRESH_MID;
    const dueHits = cast.frameLoop(elapsedSteps);
    if (dueHits.length > 0 && BattleLog.OPEN) {
      const entry = [cast.unit.name, cast.skill.name, dueHits.length];
      BattleLog.log(BattleLog.LOG_INFO, 'BattleProcess skillPlayArr', entry);
    }
    for (const hit of dueHits) {
      // A projectile comes twice: when it is fired, which is only shown, and when it arrives.
      const wasJustFired = hit.isbullet && hit.buttlestate === BULLET_FLYING;
      if (!wasJustFired) BattleSkillLogic.doSkillEff(this, cast, hit);
      this.view?.playSkillAfter(cast.unit, hit.skill, hit);
    }
    const isFinished = cast.readyClean;
    if (!isFinished) return;

    this.applyWaitingHits(cast);
    // Triggers the skills that react to the end of a power skill (a skill that needs full morale).
    const { unit, skill } = cast;
    if (!skill.isPower) return;
    if (unit.type === UNIT_TYPE_HERO) this.skillTrigger(unit, When.WHEN_AFTERPOWER);
    else if (unit.type === UNIT_TYPE_MOUNT)
      this.skillTriggerMore(unit.isAtt, When.WHEN_AFTERRIDERPOWER, undefined, unit);
  }

  /** Applies the last hits of a cast when all others have landed. They deal a share of the damage of the others. */
  private applyWaitingHits(cast: SkillProcData): void {
    const lastHits = cast.subActionArr;
    if (!lastHits) return;
    cast.subActionArr = undefined;
    for (const hit of lastHits) {
      // `mainhurt` is the damage of the other hits. Some actions deal a share of it to each target, others divide it
      // among all `hurtnum` targets.
      hit.mainhurt = cast.skill.mainhurt;
      hit.hurtnum = lastHits.length;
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
    for (const areAttackersHit of [true, false]) {
      const side = areAttackersHit ? 'L' : 'R';
      for (const [buff, units] of groupByBuff(receivedBuffs, areAttackersHit)) {
        // The reactions to one buff on one side are queued, and shown, under the same key.
        const queueKey = `${side}_${buff}`;
        this.doConnnetSkillPre(areAttackersHit, buff, units, queueKey);
      }
    }
    this.clearFallBuffs();
  }

  /** Lets the enemies of units that have received the buff `key` cast their connect skills. */
  doConnnetSkillPre(isAtt: boolean, key: string, units: BattleUnitData[], connetKey: string): void {
    const enemies = this.battleData.getBaseData(!isAtt);
    if (enemies.skillKinds.has(When.WHEN_FALLBUFF))
      this.skillTriggerUnits(enemies.aliveUnits, When.WHEN_FALLBUFF, undefined, units, { key, connetKey });
  }

  /** Plays the next of the skills for which the battle pauses. */
  private playNextPausingSkill(): void {
    if (this.connectSkillProcsArr.length > 0) this.doCskill1(this.connectSkillProcsArr[0]);
  }

  /**
   * Applies the skills of the first entry in the queue, and pauses the battle while they are shown. Then
   * `doCskillContinue` removes the entry.
   */
  doCskill1(entry: ConnectEntry): void {
    const isOtherEntryShown = this.teamSkillPause;
    if (isOtherEntryShown) return;
    const hpChange = this.doCskillPre(entry);
    const { key, units } = entry;

    // Adds up the damage of connect skills to the defenders, which the victory window shows.
    const battle = this.battleData;
    const isConnectSkill = key !== 'weapon' && key !== 'king';
    const hitsDefenders = units?.[0]?.isAtt === false;
    if (isConnectSkill && hitsDefenders && battle.fallskillhurt_cal) battle.fallskillhurt += Math.abs(hpChange);

    // "weapon", "king", or the buff to which connect skills react: "fire" for the key "L_fire".
    const kind = key.slice(key.indexOf('_') + 1);
    // Skills without damage or healing are not shown, except those of the king.
    const isShown = hpChange !== 0 || kind === 'king';
    if (this.view && isShown) {
      this.teamSkillPause = true;
      // Calls `doCskillContinue` afterwards.
      this.view.playTeamSkill(this, units, entry.casts, hpChange, kind);
      return;
    }
    for (const { actionArr: hits } of entry.casts) for (const hit of hits) this.playBuff(hit.buffChanges);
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

  /** Goes on with the next entry of the queue. The presentation calls this after it has shown the first one. */
  doCskillContinue(): void {
    this.teamSkillPause = false;
    this.connectSkillProcsArr.shift();
    this.playNextPausingSkill();
  }

  // Changes of hit points, morale and buffs, called by the rules

  /**
   * Damages, heals or revives a unit. `source` is the action or buff that causes it: some of them revive a dead unit
   * with `amount` hit points, at once or after a delay. With `atLeastOne`, a change of 0 becomes one hit point. Returns
   * the change that was applied, which is 0 for a revival.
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
    const isRevival = revivesLater || revivesAtOnce;
    if (!isRevival) return BattleLogic.hpchange(this, battle, unit, organizer, skill, amount, atLeastOne);
    // `revive` reads these values.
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
   * `fromResult` is true if the battle has got its final state from the server's result text.
   */
  battleEnd(fromResult = false): void {
    const battle = this.battleData;
    if (this.skipsFollowers) battle.gatherFollowers();
    if (fromResult) {
      battle.state = BattleState.ENDED;
      this.showEnd({ hasNewWave: false });
      return;
    }
    const hasNewWave = battle.nextRound();
    if (!hasNewWave) BattleLogic.battleEnd(battle);
    this.showEnd({ hasNewWave });
  }

  /** Shows the end of a wave or of the battle. Then the next wave starts, or the battle is finished. */
  private showEnd({ hasNewWave }: { hasNewWave: boolean }): void {
    const continueBattle = () => {
      // The presentation may call this function late, when the next wave or battle has already begun: it must then do
      // nothing.
      if (this.afterEnd !== continueBattle) return;
      this.afterEnd = undefined;
      this.battleEnd1(hasNewWave);
    };
    this.afterEnd = continueBattle;
    if (this.playControl) this.playControl.playBattleEnd(this.quickEnd, hasNewWave, continueBattle);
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
    const isSkillBeingShown = this.teamSkillPause;
    this.teamSkillPause = false;
    this.playControl?.jumpBattleToEnd();
    const hasServerResult = !!battle.quickResult;
    if (hasServerResult) {
      this.connectSkillProcsArr = [];
      BattleLogic.decodeResultStr(battle, battle.quickResult);
      this.battleEnd(true);
      return battle.quickResult;
    }

    this.quickEnd = true;
    this.skipsFollowers = true;
    // Only the queued skills are left to apply: the one on the screen has already had its effect.
    if (isSkillBeingShown) this.doCskillContinue();
    // Starts the first wave if the battle has not begun, or the next wave if the battle pauses between two waves.
    if (battle.state === BattleState.NEW) this.skillOnStart();
    if (battle.state === BattleState.BETWEEN_WAVES) this.afterEnd?.();
    for (let step = mostStepsOf(battle); step > 0 && battle.state !== BattleState.ENDED; step--) this.frameLoop();
    if (battle.state !== BattleState.ENDED) this.battleEnd();
    return BattleLogic.getResultValidStr(battle);
  }
}

/** Whether a skill is shown with an effect of its own. */
function hasEffectOnScreen({ eff, fulleff }: BattleSkillData): boolean {
  return !BattleTemplate.isNull(eff) || !BattleTemplate.isNull(fulleff);
}

/** Number of steps in which every battle of this length ends. */
function mostStepsOf({ loopmax, speedup, atkBaseNow, defBaseNow }: BattleData): number {
  // In the step that brings in the next wave, no battle time passes.
  const waveChanges = atkBaseNow.baseArr.length + defBaseNow.baseArr.length;
  // The first of the two additional steps ends the battle, the second is in reserve.
  return Math.ceil(loopmax / speedup) + waveChanges + 2;
}

/** The units that have caused an event, of which some callers pass only one. */
function asList(trigger: BattleUnitData | BattleUnitData[] | undefined): BattleUnitData[] | undefined {
  return trigger === undefined || Array.isArray(trigger) ? trigger : [trigger];
}

/** The units of one side that have received buffs, by the key of the buff. */
function groupByBuff(
  receivedBuffs: readonly [BattleUnitData, BattleBuffData][],
  areAttackers: boolean,
): Map<string, BattleUnitData[]> {
  const unitsByBuff = new Map<string, BattleUnitData[]>();
  for (const [unit, buff] of receivedBuffs) {
    if (unit.isAtt !== areAttackers) continue;
    const units = unitsByBuff.get(buff.key);
    if (units) units.push(unit);
    else unitsByBuff.set(buff.key, [unit]);
  }
  return unitsByBuff;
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
