import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleEquipData } from './BattleEquipData';
import { BattleKingData } from './BattleKingData';
import { BattleMountData } from './BattleMountData';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { BattleUtils } from './BattleUtils';
import { BattleWeaponData } from './BattleWeaponData';
import { BattleZhanguData } from './BattleZhanguData';
import type { CampaignBatBaseInfo, CampaignHeroAndArmyInfo } from './types';

const {
  UNIT_TYPE_MOUNT,
  UNIT_TYPE_WEAPON,
  UNIT_TYPE_ZHANGU,
  UNIT_TYPE_EQUIP,
  UNIT_TYPE_KING,
  UNIT_TYPE_HERO,
  UNIT_TYPE_SOLDIER,
} = BattleConfig;

/**
 * One side of a battle: the attacker or the defender. A side fights in one or more waves, one after the other.
 *
 * `setTotalData` sets all waves before the battle begins. When a wave begins, `setData` takes over its values,
 * `startCounting` and `countUnit` count its units, and `setAverages` ends the counting. During the fight, `BattleData`
 * keeps the lists of living and dead units up to date.
 */
export class BattleDataOne {
  // All waves: one entry for each
  baseArr: CampaignBatBaseInfo[] = [];
  /** The heroes and soldiers of each wave. */
  infosByRound: CampaignHeroAndArmyInfo[][] = [];
  /** Number of places in the formation that each wave fills. */
  groupNum: number[] = [];
  /** Id of the conversation before each wave. */
  lanArr: number[] = [];

  // The current wave, from its entry in `baseArr`
  baseIndex = 0;
  lanId = 0;
  /** Template id of the hero whose portrait is shown for the side. */
  icon = 0;
  boomLv = 0;
  homeLv = 0;
  /** "0" for a computer side. */
  playerUid = '0';
  /** 1 for the side of a player. */
  isPlayer = 0;
  /** Share of its full damage that the side deals to enemies, per 10000. Earlier battles tire a side. */
  dmgRate = 10000;
  /** Special properties, such as "maxhpreduce_2000_0". `spePropsMap` has the parts of each by its name. */
  speProps = '';
  spePropsMap: Record<string, string[]> = {};
  maxhpreduce: string[] | undefined = undefined;
  /** 1 if the card of the defender's hero is shown before the fight. */
  cardshow = 0;
  zhanguLv = 0;
  armyNum = 0;

  // Rules for the damage of the side
  /** A computer side without the bonuses for job advantages and for more combat power. */
  limitif = false;
  /** Added to the damage factor if the side's player has the higher home level. */
  ld_repress = 0;
  /** Factor for all damage that the side deals: above 1 if it has more combat power than the enemy. */
  power_correct = 1;

  // Special units: they belong to the side but do not stand on the field
  mount: BattleMountData | undefined = undefined;
  weapon: BattleWeaponData | undefined = undefined;
  zhangu: BattleZhanguData | undefined = undefined;
  equip: BattleEquipData | undefined = undefined;
  /** The units above and the king, of all waves up to now. */
  readonly specialUnitDataArr: BattleUnitData[] = [];

  // Units of the current wave, counted when it begins
  /** Number of all units, of heroes, and of soldier units. */
  num = 0;
  heroNum = 0;
  armynum1 = 0;
  hpTotal = 0;
  maxhpTotal = 0;
  atkTotal = 0;
  defTotal = 0;
  atkAvg = 0;
  defAvg = 0;
  hpAvg = 0;
  /** Number of units by type, property and value, such as "1_country_2". Written by `initNumMapDeal`. */
  initNumMap: Record<string, number> = {};

  // Units during the fight, renewed by `BattleData.refreshAliveUnits`
  aliveNum = 0;
  aliveHeroNum = 0;
  aliveUnits: BattleUnitData[] = [];
  aliveHeroUnits: BattleUnitData[] = [];
  deathUnits: BattleUnitData[] = [];
  /** Units that had no hit points left when their wave began. They are only kept for the result text. */
  readonly initDeathUnit: BattleUnitData[] = [];

  /** All events that skills of this side react to. For other events no unit needs to be checked. */
  readonly skillKinds = new Set<string>();
  /** Damage that the side has dealt in the current second, for the developers' log. */
  hurtSec = 0;

  /** Sets all waves. `places` has the heroes and soldiers of all waves, of which each takes as many as `groupNum` says. */
  setTotalData(
    bases: CampaignBatBaseInfo[],
    places: CampaignHeroAndArmyInfo[],
    groupNum: number[],
    lanArr: number[],
  ): void {
    this.baseArr = bases;
    this.infosByRound = [];
    this.groupNum = [];
    this.lanArr = [];
    this.addWaves(places, groupNum, lanArr);
  }

  addWaves(places: CampaignHeroAndArmyInfo[], groupNum: number[], lanArr: number[]): void {
    let waveStart = 0;
    for (const size of groupNum) {
      this.infosByRound.push(places.slice(waveStart, waveStart + size));
      waveStart += size;
    }
    this.groupNum.push(...groupNum);
    this.lanArr.push(...lanArr);
  }

  // Start of a wave

  /** Takes over the values of a wave and creates its special units. */
  setData(
    battle: BattleData,
    base: CampaignBatBaseInfo | undefined,
    isAtt: boolean,
    mountPoint: [number, number],
  ): void {
    this.icon = base?.icon ?? 0;
    this.boomLv = base?.boomLv ?? 0;
    this.homeLv = base?.homeLv ?? 0;
    this.playerUid = base?.playerUid ?? '0';
    this.isPlayer = base?.isPlayer ?? 0;
    this.dmgRate = base?.dmgRate ?? 10000;
    this.speProps = base?.speProps ?? '';
    this.cardshow = base?.cardshow ?? 0;
    this.zhanguLv = base?.zhanguLv ?? 0;
    this.armyNum = base?.armyNum ?? 0;
    const isComputerSide = Number(this.playerUid) === 0;
    if (battle.limitif === 1 && isComputerSide) this.limitif = true;

    const special = base?.baseMap ?? {};
    const mount = special[UNIT_TYPE_MOUNT];
    if (mount)
      this.mount = this.addSpecial(new BattleMountData(), (unit) => unit.initMount(battle, mount, isAtt, mountPoint));
    const weapon = special[UNIT_TYPE_WEAPON];
    if (weapon) this.weapon = this.addSpecial(new BattleWeaponData(), (unit) => unit.initWeapon(battle, weapon, isAtt));
    const drum = special[UNIT_TYPE_ZHANGU];
    if (drum) this.zhangu = this.addSpecial(new BattleZhanguData(), (unit) => unit.initZhangu(battle, drum, isAtt));
    const equipment = special[UNIT_TYPE_EQUIP];
    if (equipment)
      this.equip = this.addSpecial(new BattleEquipData(), (unit) => unit.initEquip(battle, equipment, isAtt));
    const king = special[UNIT_TYPE_KING];
    if (king) this.addSpecial(new BattleKingData(), (unit) => unit.initEquip(battle, king, isAtt));

    if (!this.speProps) return;
    this.spePropsMap = Object.create(null);
    for (const parts of BattleUtils.paramStrToArr(this.speProps, ',', '_', true) as string[][])
      this.spePropsMap[parts[0]] = parts;
    this.maxhpreduce = this.spePropsMap.maxhpreduce;
  }

  private addSpecial<T extends BattleUnitData>(unit: T, init: (unit: T) => void): T {
    // The unit's skills need its side.
    unit.side = this;
    init(unit);
    this.specialUnitDataArr.push(unit);
    return unit;
  }

  startCounting(): void {
    this.num = this.armynum1 = this.heroNum = this.aliveNum = 0;
    this.hpTotal = this.atkTotal = this.defTotal = this.maxhpTotal = 0;
    this.initNumMap = {};
  }

  countUnit(unit: BattleUnitData): void {
    this.hpTotal += unit.hp;
    this.maxhpTotal += unit.maxhp;
    this.atkTotal += unit.atk;
    this.defTotal += unit.def;
    this.num += 1;
    if (unit.alive) this.aliveNum += 1;
    else this.initDeathUnit.push(unit);
  }

  /** Computes the average attributes of the units. The special units get them, because they have none of their own. */
  setAverages(): void {
    if (this.num > 0) {
      this.atkAvg = Math.floor(this.atkTotal / this.num);
      this.defAvg = Math.floor(this.defTotal / this.num);
      this.hpAvg = Math.floor(this.hpTotal / this.num);
    }
    for (const unit of this.specialUnitDataArr) {
      unit.atk = this.atkAvg;
      unit.def = this.defAvg;
      unit.hp = this.hpAvg;
    }
  }

  /** Counts a unit by its country, sex and job, for skills that depend on them. */
  initNumMapDeal(unit: BattleUnitData): void {
    for (const property of ['country', 'sex', 'job'] as const) {
      const key = `${unit.type}_${property}_${unit[property]}`;
      this.initNumMap[key] = (this.initNumMap[key] ?? 0) + 1;
    }
  }

  /** Number of heroes, soldier units ("army") or both with this value, such as "country" 2. */
  initNumMapGet(kind: 'all' | 'hero' | 'army', property: string, value: string | number): number {
    const heroes = this.initNumMap[`${UNIT_TYPE_HERO}_${property}_${value}`] ?? 0;
    const soldiers = this.initNumMap[`${UNIT_TYPE_SOLDIER}_${property}_${value}`] ?? 0;
    return kind === 'all' ? heroes + soldiers : kind === 'hero' ? heroes : soldiers;
  }

  /**
   * A tick of the special units. Their `WHEN_TIME` skills are triggered twice: by `unit.frameLoop` and again here. Do
   * not correct this: battle results depend on it.
   */
  frameLoop(controller: BattleProcessControler): void {
    for (const unit of this.specialUnitDataArr) {
      unit.frameLoop(controller, BattleConfig.FRAME_REFRESH_MID);
      controller.skillTrigger(unit, BattleSkillConfig.WHEN_TIME);
    }
  }
}
