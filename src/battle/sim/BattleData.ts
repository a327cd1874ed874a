import { BattleConfig } from './BattleConfig';
import type { BattleDataOne } from './BattleDataOne';
import { BattleLog } from './BattleLog';
import { BattleUnitData } from './BattleUnitData';
import { getInitMountPoint, getInitPoint } from './placement';
import { BattleState, PlayType } from './states';
import type {
  BattleOptions,
  BattleSetup,
  CampaignBatBaseInfo,
  CampaignGroupInfo,
  CampaignHeroAndArmyInfo,
  HeroBattleInfo,
} from './types';
import { BattleUnits } from './BattleUnits';
import type { UnitInfo } from './UnitAttributes';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, BEGIN_RUSH_TIME } = BattleConfig;

/** Types of city battles. Their soldier units have no followers (additional soldiers that are only shown). */
const TYPES_WITHOUT_FOLLOWERS = [301, 302];

/** Lets a hero and his soldiers find each other: some of their skills help the other one. */
function connect(hero: BattleUnitData, soldiers: BattleUnitData): void {
  hero.bindArmy = soldiers;
  soldiers.bingHero = hero;
}

/**
 * The whole state of one battle. Assigning a setup to `data` builds the battle with the first wave of both sides, and
 * `nextRound` brings in further waves. `BattleUnits` and `BattleRules` have the units, the clock and the rules.
 *
 * The order of units and of random numbers decides the outcome. Settings, earlier battles and later changes of the
 * setup object must not affect a battle that has begun.
 */
export class BattleData extends BattleUnits {
  playType = PlayType.FIGHT;

  // Values from the setup
  instId = 0;
  limitif = 0;
  oriPlayer = '0';
  mask = '';
  atkInfos: CampaignHeroAndArmyInfo[] = [];
  defInfos: CampaignHeroAndArmyInfo[] = [];
  atkBaseArr: CampaignBatBaseInfo[] = [];
  defBaseArr: CampaignBatBaseInfo[] = [];
  groupInfo: CampaignGroupInfo = { atkGroupNum: [], defGroupNum: [] };
  battleStr = '';

  state = BattleState.NEW;
  /** Whether a side has more than one wave. */
  mul_battle = false;
  /** Whether the latest wave is one of the attacker. Its units run onto the field. */
  addIsAtk = true;

  // Result
  /** 0 for a defeat of the attacker, otherwise 1 to 3. */
  star = 0;
  /** Result text with which the battle must end: the server's, or that of a skipped battle. */
  quickResult = '';
  /** The server's reply with the rewards, and whether it has come. */
  resultServer: unknown = undefined;
  rewardGet = false;
  /** Damage of the attacker's connect skills, and whether it is counted. */
  fallskillhurt = 0;
  fallskillhurt_cal = false;
  /** Set by the victory window: whether the player is offered the next battle, and its parameters. */
  nextJudge = false;
  nextParams: unknown = undefined;
  /** For the developers' log: damage and hit points of both sides in each second. */
  statInfoPerSec: number[][] = [];

  /** Device setting at the time when the battle was created. */
  displayBlock = false;

  /** `options` are device settings. A battle copies them when its setup is assigned. */
  constructor(public options: BattleOptions = {}) {
    super();
  }

  set data(setup: BattleSetup) {
    this.clean();
    this.is_server = this.options.isServer ?? this.is_server;
    this.soldiersPerUnit = this.is_server ? 1 : (this.options.figures ?? BattleConfig.ARMY_NUM_GROUP);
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

  /** Resets all fields. Otherwise, if a table row is missing, values of the previous battle would remain. */
  clean(): void {
    // `is_server` does not belong to a battle: without the option `isServer`, its value stays.
    const { is_server } = this;
    Object.assign(this, new BattleData(this.options), { is_server });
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
        // Some skills of the hero depend on his soldiers, and the other way round.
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
      if (type === UNIT_TYPE_SOLDIER && this.soldiersPerUnit > 1 && !TYPES_WITHOUT_FOLLOWERS.includes(this.type))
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
    for (let armyIndex = 1; armyIndex < this.soldiersPerUnit; armyIndex++) {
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
    // New simulators move the units.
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

  addStatInfo(): void {
    const { atkBaseNow, defBaseNow } = this;
    this.statInfoPerSec.push([atkBaseNow.hurtSec, atkBaseNow.hpTotal, defBaseNow.hurtSec, defBaseNow.hpTotal]);
    atkBaseNow.hurtSec = 0;
    defBaseNow.hurtSec = 0;
  }
}

/** Whether a unit fights on in the next wave: its side has survived, and neither it nor its leader was summoned. */
function staysForNextWave({ side, isSummon, armyMainData }: BattleUnitData): boolean {
  return side.aliveNum > 0 && !isSummon && !armyMainData?.isSummon;
}

/**
 * Returns the bonus on attacks against a side that is tired from earlier battles. Fatigue lowers its `dmgRate` from
 * 10000. The bonus grows in whole steps: with the usual settings, attacks are doubled when the rate is down to 5000.
 */
function attackBonusAgainst({ dmgRate }: BattleDataOne): number {
  const fatigue = (10000 - dmgRate) / 10000;
  return Math.floor(fatigue * BattleConfig.FATIGUE_ADD_DAMAGE);
}
