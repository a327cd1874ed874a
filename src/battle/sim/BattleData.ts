import { BattleConfig } from './BattleConfig';
import { BattleDataOne } from './BattleDataOne';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import { BattleTemplate } from './BattleTemplate';
import { BattleUnitData, type UnitInfo } from './BattleUnitData';
import { getInitMountPoint, getInitPoint } from './placement';
import type { Agent } from './rvo/Agent';
import { Simulator } from './rvo/Simulator';
import { BattleState, PlayType, ReviveState } from './states';
import type {
  BattleOptions,
  BattleSetup,
  CampaignBatBaseInfo,
  CampaignGroupInfo,
  CampaignHeroAndArmyInfo,
  HeroBattleInfo,
  TableRow,
} from './types';

const {
  UNIT_TYPE_HERO,
  UNIT_TYPE_SOLDIER,
  BATTLE_LOOP_TIME,
  BEGIN_RUSH_TIME,
  FRAME_REFRESH_HIGH,
  FRAME_REFRESH_MID,
  FRAME_REFRESH_LOW,
} = BattleConfig;
const { FORMATION, BATTLEMAP } = BattleTemplate.TABLES;

/** Types of city battles. Their soldier units have no followers (additional soldiers that are only shown). */
const TYPES_WITHOUT_FOLLOWERS = [301, 302];
/** Id of the `FORMATION` row with the rules for test battles and the tutorial, which have no battle type. */
const SANDBOX_FORMATION = 999;
// How the units avoid each other: only those within this distance in pixels, only the nearest ones, and only if they
// would collide within so many steps.
const HERO_NEIGHBOR_DISTANCE = 80;
const SOLDIER_NEIGHBOR_DISTANCE = 40;
const MOST_NEIGHBORS = 6;
const TIME_HORIZON = 5;
/** A battle uses only this many of its random numbers, then starts again with the first one. */
const RANDOM_NUMBERS_IN_USE = 50;

const points = (text: unknown): number[][] =>
  String(text ?? '')
    .split('|')
    .map((point) => point.split(',').map(Number));
const numbers = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .map(Number);

/** Reads the factor for all healing (`hpAddCoef`) from the row of a battle type. */
function healingFactorOf({ limitprop }: TableRow<'Formation'>): number {
  const isLimited = limitprop !== undefined && limitprop !== '';
  return isLimited ? Number(String(limitprop).split(',')[0]) : 1;
}

/** Lets a hero and his soldiers find each other: some of their skills help the other one. */
function connect(hero: BattleUnitData, soldiers: BattleUnitData): void {
  hero.bindArmy = soldiers;
  soldiers.bingHero = hero;
}

/**
 * The whole state of one battle. The order of units and of random numbers decides the outcome. Settings, earlier
 * battles and later changes of the setup object must not affect a battle that has begun.
 */
export class BattleData {
  is_server = false;
  playType = PlayType.FIGHT;

  // Values from the setup
  type = 0;
  instId = 0;
  mapId = 0;
  limitif = 0;
  oriPlayer = '0';
  mask = '';
  rands: readonly number[] = [];
  atkInfos: CampaignHeroAndArmyInfo[] = [];
  defInfos: CampaignHeroAndArmyInfo[] = [];
  atkBaseArr: CampaignBatBaseInfo[] = [];
  defBaseArr: CampaignBatBaseInfo[] = [];
  groupInfo: CampaignGroupInfo = { atkGroupNum: [], defGroupNum: [] };
  battleStr = '';

  quickResult = '';
  resultServer: unknown = undefined;
  rewardGet = false;
  state = BattleState.NEW;
  loopcount = -1;
  loopmax = 0;
  time = 0;
  totaltime = 0;
  rushtime = BEGIN_RUSH_TIME;
  speedup = 1;
  freq_high = FRAME_REFRESH_HIGH;
  freq_mid = FRAME_REFRESH_MID;
  freq_low = FRAME_REFRESH_LOW;
  randkey = 0;
  /**
   * While true, `getRamdon` returns the next random number without using it up. Set for attacks that are only shown and
   * must not change the battle.
   */
  onlyPeekRandom = false;
  star = 0;
  fallskillhurt = 0;
  fallskillhurt_cal = false;
  mul_battle = false;
  addIsAtk = true;

  // Rules of the battle type, from its row in the table `FORMATION`
  skipA = '0';
  skipB = '0';
  skipD = '0';
  skipF = '0';
  skipG = '0';
  title: string | number = '';
  /** The battle always ends with 3 stars if this is 1. */
  diswin = 0;
  /** Factor for all healing. Some types of battles have less: with 0.8, a unit gets 80 percent of each heal. */
  hpAddCoef = 1;
  /** Whether the next battle is offered after a victory: 0 is no, 2 means that it begins by itself. */
  next = 0;
  /** The tabs of troops and beasts in the statistics must first be unlocked if this is 0. */
  lvcontrol = 0;
  /** Seconds until the player may leave the battle. */
  escape = 0;
  nextJudge = false;
  nextParams: unknown = undefined;

  // Values of the map, from its row in the table `BATTLEMAP`
  mapWidth = 0;
  mapHeight = 0;
  heroPos: number[][] = [];
  soldierTeamPos: number[] = [0, 0];
  soldierPos: number[][] = [];
  priorityTarget: number[][] = [];
  armyPriorityTarget: number[] = [];
  mountPos: string[] = [];
  mountOffset: number[] = [0, 0];
  zhanguPos: number[][] = [];
  audio: string | number = '';

  // Device settings at the time when the battle was created
  figures = 1;
  displayHd = true;
  displayBlock = false;

  atkBaseNow = new BattleDataOne();
  defBaseNow = new BattleDataOne();
  _attArr: BattleUnitData[] = [];
  _defArr: BattleUnitData[] = [];
  totalUnitsArr: BattleUnitData[] = [];
  /** `totalUnitsArr` without the followers (additional soldiers that are only shown). */
  mainUnits: BattleUnitData[] = [];
  readonly totalUnitsMap = new Map<number, BattleUnitData>();
  readonly unitsDataObj = new Map<number, BattleUnitData>();
  _atkTargetList: number[] = [];
  sim!: Simulator;
  simClient: Simulator | undefined = undefined;
  statInfoPerSec: number[][] = [];
  /** Number (`uni_c`) of the next unit. */
  unitcount = 0;
  readonly ticks = { high: false, mid: false, low: false };

  /** `options` are device settings. A battle copies them when its setup is assigned. */
  constructor(public options: BattleOptions = {}) {}

  set data(setup: BattleSetup) {
    this.clean();
    this.is_server = this.options.isServer ?? this.is_server;
    this.figures = this.is_server ? 1 : (this.options.figures ?? BattleConfig.ARMY_NUM_GROUP);
    this.displayHd = this.options.displayHd ?? true;
    this.displayBlock = this.options.displayBlock ?? false;
    this.rvoInit();

    const { atkInfos = [], defInfos = [], atkBaseArr = [], defBaseArr = [] } = setup;
    this.type = setup.type || 0;
    this.instId = setup.instId ?? 0;
    this.limitif = setup.limitif ?? 0;
    this.oriPlayer = setup.oriPlayer ?? '0';
    this.mask = setup.mask ?? '';
    this.battleStr = setup.battleStr ?? '';
    this.quickResult = this.battleStr;
    this.mapId = setup.mapId ?? 0;
    this.rands = [...setup.rands];
    if (this.rands.length === 0) BattleLog.error('The battle has no random numbers');
    this.readFormation();
    this.readMap();

    this.atkInfos = atkInfos;
    this.defInfos = defInfos;
    this.atkBaseArr = atkBaseArr;
    this.defBaseArr = defBaseArr;
    this.groupInfo = setup.groupInfo ?? { atkGroupNum: [atkInfos.length], defGroupNum: [defInfos.length] };
    const { atkGroupNum, defGroupNum, atkLanArr = [], defLanArr = [] } = this.groupInfo;
    this.atkBaseNow.setTotalData(atkBaseArr, atkInfos, atkGroupNum, atkLanArr);
    this.defBaseNow.setTotalData(defBaseArr, defInfos, defGroupNum, defLanArr);
    this.mul_battle = atkBaseArr.length > 1 || defBaseArr.length > 1;

    this.setBaseInfo(this.atkBaseNow, true);
    this.setBaseInfo(this.defBaseNow, false);
    this.setUnitsInfo(this.atkBaseNow, true);
    this.setUnitsInfo(this.defBaseNow, false);
    this.refreshAliveUnits();
    this.ld_repress_cal();
  }

  /** Reads the rules of the battle type from its table row, such as its duration and its speed. */
  private readFormation(): void {
    const row = BattleTemplate.getTemplateById(FORMATION, this.type || SANDBOX_FORMATION);
    if (!row) return;
    const { map, win: alwaysThreeStars, next: offersNextBattle, escape: secondsUntilEscape } = row;
    this.readSkipRules(String(row.skip));
    this.title = row.title;
    this.speedup = Number(row.speedup) || 1;
    this.diswin = Number(alwaysThreeStars);
    this.hpAddCoef = healingFactorOf(row);
    const hasOwnMap = Number(map) !== -1;
    if (hasOwnMap) this.mapId = Number(map);
    this.next = Number(offersNextBattle);
    this.lvcontrol = Number(row.lvcontrol);
    this.escape = Number(secondsUntilEscape);
    this.totaltime = Number(row.totaltime);
    this.time = 1000 * this.totaltime;
    this.loopmax = Math.round(this.time / BATTLE_LOOP_TIME);
  }

  /** Reads when the player may skip the battle, from a text with one digit for each rule, such as "10100031". */
  private readSkipRules(digits: string): void {
    const [, atOnce = '0', after30Seconds = '0', , alsoAtOnce = '0', , vipLevel = '0', withPrivilege = '0'] = digits;
    this.skipA = atOnce;
    this.skipB = after30Seconds;
    this.skipD = alsoAtOnce;
    this.skipF = vipLevel;
    this.skipG = withPrivilege;
  }

  /** Reads the size of the map, the start positions on it, and which enemies the units at each place attack first. */
  private readMap(): void {
    const row = BattleTemplate.getTemplateById(BATTLEMAP, this.mapId);
    if (!row) return;
    const scale = this.displayHd ? 1 : 0.5;
    [this.mapWidth, this.mapHeight] = numbers(row.size).map((extent) => extent * scale);
    this.heroPos = points(row.heropos);
    this.soldierPos = points(row.armypos);
    this.priorityTarget = points(row.priority);
    this.armyPriorityTarget = numbers(row.armypriority);
    this.soldierTeamPos = numbers(row.amyteampos);
    this.mountPos = String(row.horsepos).split('|');
    this.mountOffset = numbers(row.horseOffset);
    this.zhanguPos = points(row.zhangupos);
    this.audio = row.audio;
  }

  /** Resets all fields. Otherwise, if a table row is missing, values of the previous battle would remain. */
  clean(): void {
    // `is_server` does not belong to a battle: without the option `isServer`, its value stays.
    const { is_server } = this;
    Object.assign(this, new BattleData(this.options), { is_server });
  }

  rvoInit(): void {
    this.sim = new Simulator(1, 80, 7, 10, 10, 20, 0.5, [0, 0]);
    this.simClient = this.is_server || this.figures <= 1 ? undefined : new Simulator(1, 80, 7, 10, 10, 20, 0.5, [0, 0]);
  }

  /** Adds a unit to the simulator that moves the units and keeps them from walking through each other. */
  addAgent(unit: BattleUnitData): void {
    // Followers (soldiers that are only shown) have their own simulator: they must not push the units that fight.
    const sim = unit.armyMain ? this.sim : this.simClient!;
    const [type, neighborDistance] =
      unit.type === UNIT_TYPE_HERO ? ['hero', HERO_NEIGHBOR_DISTANCE] : ['army', SOLDIER_NEIGHBOR_DISTANCE];
    const defaultVelocity = undefined;
    const id = sim.addAgent(
      [unit.x, unit.y],
      neighborDistance,
      MOST_NEIGHBORS,
      TIME_HORIZON,
      TIME_HORIZON,
      unit.radius,
      unit.spdframe,
      defaultVelocity,
      type,
    );
    unit.agent = sim.agents[id];
    // Units that died in an earlier wave must not block others.
    if (!unit.alive) unit.agent.disable();
    const target = this.getAtkTarget(unit.uni_c);
    if (target) walkTowards(target, unit, unit.agent);
  }

  // Building a wave

  /** Gives a side the values and special units (mount, weapon, drum, equipment, king) of its current wave. */
  setBaseInfo(side: BattleDataOne, isAtt: boolean): void {
    // The map's height is passed as its width too. Do not correct this: it decides where the defender's mount starts,
    // and battle results depend on that.
    const mountPoint = getInitMountPoint(this.mapHeight, this.mapHeight, isAtt);
    side.setData(this, side.baseArr[side.baseIndex], isAtt, mountPoint);
    if (side.lanArr.length > 0) side.lanId = side.lanArr[side.baseIndex] ?? 0;
    if (isAtt) this.fallskillhurt_cal = Number(this.oriPlayer) !== 0 && this.oriPlayer === side.playerUid;
  }

  /** Places the heroes and soldiers of a side's current wave on the field. */
  setUnitsInfo(side: BattleDataOne, isAtt: boolean): void {
    side.startCounting();
    let soldiersToCount: BattleUnitData | undefined;
    for (const { heroInfo, armyInfo, pos } of side.infosByRound[side.baseIndex] ?? []) {
      const place = pos - 1;
      const hero = this.addUnitNew(heroInfo, UNIT_TYPE_HERO, isAtt, place);
      side.heroNum += 1;
      if (armyInfo) {
        const soldiers = this.addUnitNew(armyInfo, UNIT_TYPE_SOLDIER, isAtt, place);
        side.armynum1 += 1;
        if (hero.alive) connect(hero, soldiers);
        soldiersToCount = soldiers;
      }
      // `initNumMapDeal` counts the units by country, sex and job. After a hero without soldiers, those of an earlier
      // hero are counted again. Do not correct this: battle results depend on it.
      side.initNumMapDeal(hero);
      if (soldiersToCount) side.initNumMapDeal(soldiersToCount);
    }
    side.setAverages();
    // A side without a picture of its own is shown with that of its first hero.
    if (side.icon === 0) side.icon = (isAtt ? this._attArr : this._defArr)[0]?.defId ?? 0;
  }

  /**
   * Creates a hero or a soldier unit and puts it on the field. Summoned units are created with `noPlacement`: they keep
   * the position in their record and do not count in the totals of their side.
   */
  addUnitNew(
    record: HeroBattleInfo & { x?: number; y?: number },
    type: number,
    isAtt: boolean,
    place: number,
    noPlacement = false,
  ): BattleUnitData {
    const side = this.getBaseData(isAtt);
    const index = `${isAtt ? 'Atk' : 'Def'}_${100 * type + place}`;
    const info: UnitInfo = {
      ...record,
      type,
      place,
      pos: place + 1,
      isAtt,
      index,
      x: record.x ?? 0,
      y: record.y ?? 0,
      dir: 0,
    };
    if (!noPlacement) {
      [info.x, info.y] = getInitPoint(
        this.heroPos,
        this.soldierTeamPos,
        this.mapWidth,
        this.mapHeight,
        isAtt,
        type,
        place,
        this.displayHd,
      );
      info.dir = isAtt ? BattleConfig.DIR_UP_RIGHT : BattleConfig.DIR_BOTTOM_LEFT;
    }
    const unit = this.makeUnit(info, side, true);
    unit.index = String(unit.uni_c);
    unit.alive = unit.hp > 0;

    if (!noPlacement) this.addToSide(unit, side);
    if (unit.hp > 0) {
      this.register(unit);
      this.mainUnits.push(unit);
      this.unitsDataObj.set(unit.uni_c, unit);
      if (type === UNIT_TYPE_SOLDIER && this.figures > 1 && !TYPES_WITHOUT_FOLLOWERS.includes(this.type))
        this.addFollowers(unit, info, side);
    }
    return unit;
  }

  /**
   * Adds a new unit to its side. A unit that has no hit points left after earlier battles does not fight: it is only
   * kept for the result text.
   */
  private addToSide(unit: BattleUnitData, side: BattleDataOne): void {
    // The unit attacks more strongly if its enemies are tired from earlier battles.
    const enemySide = this.getBaseData(!unit.isAtt);
    unit.atk *= 1 + attackBonusAgainst(enemySide);
    side.countUnit(unit);
    if (unit.alive) (unit.isAtt ? this._attArr : this._defArr).push(unit);
  }

  private makeUnit(info: UnitInfo, side: BattleDataOne, armyMain: boolean): BattleUnitData {
    const unit = BattleUnitData.create();
    unit.side = side;
    unit.initDataNew(info, this.type, armyMain);
    unit.uni_c = this.unitcount++;
    return unit;
  }

  private register(unit: BattleUnitData): void {
    this.totalUnitsArr.push(unit);
    this.totalUnitsMap.set(unit.uni_c, unit);
    this.addAgent(unit);
  }

  /**
   * Adds the followers of a soldier unit: soldiers around the main one that are only shown. They look like a whole
   * group but have no effect on the battle.
   */
  private addFollowers(main: BattleUnitData, info: UnitInfo, side: BattleDataOne): void {
    main.groupArr = [main];
    for (let armyIndex = 1; armyIndex < this.figures; armyIndex++) {
      const follower = this.makeUnit(info, side, false);
      follower.index = main.index;
      follower.armyIndex = armyIndex;
      follower.armyMainData = main;
      follower.alive = true;
      // The map gives the offsets for attackers. Those of defenders are mirrored.
      const [dx, dy] = this.soldierPos[armyIndex] ?? [0, 0];
      follower.pos_set(main.x + (main.isAtt ? dx : -dx), main.y + (main.isAtt ? dy : -dy));
      follower.x_init = follower.x;
      follower.y_init = follower.y;
      this.register(follower);
      main.groupArr.push(follower);
    }
  }

  /** Puts the followers back beside their main units: they did not move while the battle ran without presentation. */
  gatherFollowers(): void {
    for (const unit of this.totalUnitsArr) {
      const main = unit.armyMainData;
      if (main) unit.pos_set(main.x + unit.x_init - main.x_init, main.y + unit.y_init - main.y_init);
    }
  }

  /**
   * Lists again which units of each side are alive. Called when a wave begins and after each death. Creates new lists
   * instead of emptying the old ones, because a loop over an old list may still be running.
   */
  refreshAliveUnits(): void {
    for (const side of [this.atkBaseNow, this.defBaseNow]) {
      side.aliveUnits = [];
      side.aliveHeroUnits = [];
      side.deathUnits = [];
    }
    for (const unit of this.totalUnitsArr) {
      const side = unit.side;
      const isAliveOrReturns = unit.alive || unit.reviveState === ReviveState.WAITING;
      // A side is beaten when it has no such units any more. Summoned units and followers (soldiers that are only shown)
      // do not count.
      const keepsSideInBattle = isAliveOrReturns && !unit.isSummon && unit.armyMain;
      if (keepsSideInBattle) {
        side.aliveUnits.push(unit);
        if (unit.type === UNIT_TYPE_HERO) side.aliveHeroUnits.push(unit);
      } else side.deathUnits.push(unit);
    }
    for (const side of [this.atkBaseNow, this.defBaseNow]) {
      side.aliveNum = side.aliveUnits.length;
      side.aliveHeroNum = side.aliveHeroUnits.length;
    }
  }

  /** Between two players, the one with the higher home level deals more damage. */
  ld_repress_cal(): void {
    const { atkBaseNow, defBaseNow } = this;
    atkBaseNow.ld_repress = 0;
    defBaseNow.ld_repress = 0;
    if (atkBaseNow.isPlayer !== 1 || defBaseNow.isPlayer !== 1 || atkBaseNow.homeLv === defBaseNow.homeLv) return;
    const higherSide = atkBaseNow.homeLv > defBaseNow.homeLv ? atkBaseNow : defBaseNow;
    higherSide.ld_repress = BattleConfig.LD_REPRESS;
  }

  /** Adds further waves to a side. */
  setGroupsInfo(places: CampaignHeroAndArmyInfo[], groupNum: number[], lanArr: number[], side: BattleDataOne): void {
    side.addWaves(places, groupNum, lanArr);
  }

  // Waves

  /**
   * Brings in the next wave of a side whose units are all dead. Returns false if the battle is over: its time has run
   * out, or the side has no further wave.
   */
  nextRound(): boolean {
    const { atkBaseNow, defBaseNow } = this;
    const isTimeOver = this.loopcount >= this.loopmax;
    const isAttackerBeaten = atkBaseNow.aliveNum === 0;
    const isDefenderBeaten = defBaseNow.aliveNum === 0;
    const isNobodyBeaten = !isAttackerBeaten && !isDefenderBeaten;
    if (isTimeOver || isNobodyBeaten) return false;
    // If both sides died in the same step, the attacker gets his next wave and the defender his current one again.
    const advancing = isAttackerBeaten ? atkBaseNow : defBaseNow;
    advancing.baseIndex += 1;
    const nextWave = advancing.baseArr[advancing.baseIndex];
    if (!nextWave) return false;
    this.replaceBeatenWaves(isAttackerBeaten, isDefenderBeaten);
    this.state = BattleState.BETWEEN_WAVES;
    return true;
  }

  /** Places the current wave of each beaten side on the field, and prepares the survivors for the next fight. */
  private replaceBeatenWaves(isAttackerBeaten: boolean, isDefenderBeaten: boolean): void {
    this.rvoInit();
    this.rushtime = BEGIN_RUSH_TIME;
    this.nextRoundClean();
    if (isAttackerBeaten) this.placeWave(this.atkBaseNow, true);
    if (isDefenderBeaten) this.placeWave(this.defBaseNow, false);
    // The survivors need agents of the new simulators.
    for (const unit of this.totalUnitsArr) if (!unit.agent) this.addAgent(unit);
    // The new wave can have another home level.
    this.ld_repress_cal();
    this.refreshAliveUnits();
  }

  private placeWave(side: BattleDataOne, isAtt: boolean): void {
    this.setBaseInfo(side, isAtt);
    this.setUnitsInfo(side, isAtt);
    // `BattleStage` lets the units of this side run onto the field.
    this.addIsAtk = isAtt;
  }

  /** Removes the units of a beaten side and all summoned units. The survivors return to their start positions. */
  nextRoundClean(): void {
    this._atkTargetList = [];
    if (this.atkBaseNow.aliveNum === 0) this._attArr = [];
    if (this.defBaseNow.aliveNum === 0) this._defArr = [];
    const staying = this.totalUnitsArr.filter((unit) => {
      unit.roundEndClean();
      return staysForNextWave(unit);
    });
    this.replaceUnits(staying);
  }

  /** Makes these the only units of the battle, in all lists of both sides together. */
  private replaceUnits(units: BattleUnitData[]): void {
    this.totalUnitsArr = units;
    this.mainUnits = units.filter((unit) => unit.armyMain);
    this.totalUnitsMap.clear();
    this.unitsDataObj.clear();
    for (const unit of units) this.totalUnitsMap.set(unit.uni_c, unit);
    for (const unit of this.mainUnits) this.unitsDataObj.set(unit.uni_c, unit);
  }

  // Time and random numbers

  /**
   * Advances the battle's clock. Returns which updates are due: `high` in every step, `mid` every 100 ms and `low`
   * every second of battle time.
   */
  frameLoop(steps: number): { readonly high: boolean; readonly mid: boolean; readonly low: boolean } {
    const { ticks } = this;
    // `freq_high`, `freq_mid` and `freq_low` are the steps that are left until the next update of each kind.
    ticks.high = this.freq_high <= steps;
    ticks.mid = this.freq_mid <= steps;
    ticks.low = this.freq_low <= steps;
    this.freq_high = ticks.high ? FRAME_REFRESH_HIGH : this.freq_high - steps;
    this.freq_mid = ticks.mid ? FRAME_REFRESH_MID : this.freq_mid - steps;
    this.freq_low = ticks.low ? FRAME_REFRESH_LOW : this.freq_low - steps;
    const elapsed = BATTLE_LOOP_TIME * steps;
    this.time = Math.max(0, this.time - elapsed);
    if (this.rushtime > 0) this.rushtime = Math.max(0, this.rushtime - elapsed);
    this.loopcount += steps;
    return ticks;
  }

  /**
   * Returns the next of the random numbers (0 to 9999) that the setup contains, so that every run gets the same ones.
   */
  getRamdon(): number {
    if (this.randkey >= RANDOM_NUMBERS_IN_USE) this.randkey %= RANDOM_NUMBERS_IN_USE;
    const random = this.rands.length > 0 ? this.rands[this.randkey % this.rands.length] : 0;
    if (!this.onlyPeekRandom) this.randkey += 1;
    return random;
  }

  timePass(): number {
    return this.totaltime - Math.ceil(this.time / 1000);
  }

  secTime(): number {
    return Math.floor(this.time / 1000);
  }

  addStatInfo(): void {
    const { atkBaseNow, defBaseNow } = this;
    this.statInfoPerSec.push([atkBaseNow.hurtSec, atkBaseNow.hpTotal, defBaseNow.hurtSec, defBaseNow.hpTotal]);
    atkBaseNow.hurtSec = 0;
    defBaseNow.hurtSec = 0;
  }

  // Units and their attack targets

  get attArr(): BattleUnitData[] {
    return this._attArr;
  }

  get defArr(): BattleUnitData[] {
    return this._defArr;
  }

  getBaseData(isAtt: boolean): BattleDataOne {
    return isAtt ? this.atkBaseNow : this.defBaseNow;
  }

  getUnitByUnic(uniC: number): BattleUnitData | undefined {
    const unit = this.totalUnitsMap.get(uniC);
    if (!unit) BattleLog.error('获取单元为空');
    return unit;
  }

  getUnitData(uniC: number | string, armyIndex = -1): BattleUnitData | undefined {
    const unit = this.unitsDataObj.get(Number(uniC));
    return armyIndex === -1 ? unit : (unit?.groupArr[armyIndex] ?? unit);
  }

  getUnitByPlace(isAtt: boolean, place: number, type: number): BattleUnitData | undefined {
    return (isAtt ? this._attArr : this._defArr).find((unit) => unit.place === place && unit.type === type);
  }

  getAtkTarget(uniC: number): BattleUnitData | undefined {
    const at = uniC < 0 ? -1 : (this._atkTargetList[uniC] ?? -1);
    if (at < 0) return undefined;
    const target = this.totalUnitsMap.get(at);
    return target?.alive ? target : undefined;
  }

  /** Makes a unit attack another one: it turns to this target and begins to walk towards it. */
  setAtkTarget(uniC: number, targetUniC: number): void {
    const unit = this.totalUnitsMap.get(uniC);
    let target = this.totalUnitsMap.get(targetUniC);
    if (!unit || !target) {
      BattleLog.error('BattleData setAtkTarget null');
      return;
    }
    // Followers (soldiers that are only shown) cannot be hurt: a unit that fights attacks the main soldier instead.
    if (unit.armyMain) target = target.mainData;
    if (this._atkTargetList[uniC] === target.uni_c) return;
    forgetObstacles(unit);
    while (this._atkTargetList.length <= uniC) this._atkTargetList.push(-1);
    this._atkTargetList[uniC] = target.uni_c;
    unit.dir = BattleFormula.calcDir(unit.x, unit.y, target.x, target.y);
    unit.inplace = false;
  }

  getAtker(uniC: number): BattleUnitData | undefined {
    if (uniC < 0) return undefined;
    return this.mainUnits.find((unit) => this._atkTargetList[unit.uni_c] === uniC);
  }

  getAtksNoSummon(): BattleUnitData[] {
    return this._attArr.filter((unit) => !unit.isSummon);
  }

  getDefsNoSummon(): BattleUnitData[] {
    return this._defArr.filter((unit) => !unit.isSummon);
  }

  getUnits(alive: boolean, noSummons: number): BattleUnitData[] {
    return this.mainUnits.filter((unit) => unit.alive === alive && (noSummons !== 1 || !unit.isSummon));
  }

  /** Units of one type on a side. Of special types, such as the mount, a side has at most one at a time. */
  getUnitsByType(isAtt: boolean, type: number, withSummons = false): BattleUnitData[] {
    if (type === UNIT_TYPE_HERO || type === UNIT_TYPE_SOLDIER) {
      return this.mainUnits.filter(
        (unit) => unit.isAtt === isAtt && unit.type === type && (withSummons || !unit.isSummon),
      );
    }
    return this.getBaseData(isAtt)
      .specialUnitDataArr.filter((unit) => unit.type === type)
      .slice(0, 1);
  }
}

/** Forgets what a unit has done because it was stuck on its way to the previous target. */
function forgetObstacles(unit: BattleUnitData): void {
  unit.atkDis = unit.atkDisBase;
  unit.blockCheckCount = 0;
  unit.blockTime = 0;
  if (unit.blockPath.length > 0) unit.blockPath = [];
}

/** Whether a unit fights on in the next wave: its side has survived, and neither it nor its leader was summoned. */
function staysForNextWave({ side, isSummon, armyMainData }: BattleUnitData): boolean {
  return side.aliveNum > 0 && !isSummon && !armyMainData?.isSummon;
}

function walkTowards(target: BattleUnitData, unit: BattleUnitData, agent: Agent): void {
  const distance = BattleFormula.calcDistance(unit.x, unit.y, target.x, target.y);
  if (!(distance > 0)) return;
  const [dx, dy] = [target.x - unit.x, target.y - unit.y];
  agent.setPrefVelocity((dx / distance) * unit.spdframe, (dy / distance) * unit.spdframe);
}

/**
 * Returns the bonus on attacks against a side that is tired from earlier battles. Fatigue lowers its `dmgRate` from
 * 10000. The bonus grows in whole steps: with the usual settings, attacks are doubled when the rate is down to 5000.
 */
function attackBonusAgainst({ dmgRate }: BattleDataOne): number {
  const fatigue = (10000 - dmgRate) / 10000;
  return Math.floor(fatigue * BattleConfig.FATIGUE_ADD_DAMAGE);
}
