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
 * One side of a battle. `setTotalData` sets all its waves before the battle begins, and `setData` takes over the values of
 * each wave when it begins. The simulation then counts living and dead units here.
 */
export class BattleDataOne {
  baseArr: CampaignBatBaseInfo[] = [];
  /** The heroes and soldiers of each wave. */
  infosByRound: CampaignHeroAndArmyInfo[][] = [];
  groupNum: number[] = [];
  lanArr: number[] = [];
  /** Index of the current wave. */
  baseIndex = 0;
  lanId = 0;

  // Values from the entry of `baseArr` for the current wave
  icon = 0;
  boomLv = 0;
  homeLv = 0;
  playerUid = '0';
  isPlayer = 0;
  /** Share of its full damage that the side deals to enemies, per 10000. */
  dmgRate = 10000;
  speProps = '';
  cardshow = 0;
  zhanguLv = 0;
  armyNum = 0;

  /** A computer side without the bonuses for job advantages and for more combat power. */
  limitif = false;
  /** Added to the side's damage factor if its player has the higher home level. */
  ld_repress = 0;
  /** Factor for all damage that the side deals: above 1 if it has more combat power than the enemy. */
  power_correct = 1;
  spePropsMap: Record<string, string[]> = {};
  maxhpreduce: string[] | undefined = undefined;

  mount: BattleMountData | undefined = undefined;
  weapon: BattleWeaponData | undefined = undefined;
  zhangu: BattleZhanguData | undefined = undefined;
  equip: BattleEquipData | undefined = undefined;
  /** Special units (mount, weapon, drum, equipment, king) of all waves up to now. */
  readonly specialUnitDataArr: BattleUnitData[] = [];
  /** All events that skills of this side react to. For other events no unit needs to be checked. */
  readonly skillKinds = new Set<string>();

  num = 0;
  heroNum = 0;
  armynum1 = 0;
  aliveNum = 0;
  aliveHeroNum = 0;
  aliveUnits: BattleUnitData[] = [];
  aliveHeroUnits: BattleUnitData[] = [];
  deathUnits: BattleUnitData[] = [];
  readonly initDeathUnit: BattleUnitData[] = [];
  hpTotal = 0;
  maxhpTotal = 0;
  atkTotal = 0;
  defTotal = 0;
  atkAvg = 0;
  defAvg = 0;
  hpAvg = 0;
  initNumMap: Record<string, number> = {};
  hurtSec = 0;

  /**
   * Sets all waves of the side at the start of a battle. For each wave, `groupNum` says how many of the `places` belong
   * to it, and `lanArr` holds the id of its conversation.
   */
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

  /** Adds waves. `places` contains the heroes and soldiers of all of them, `groupNum` their number for each wave. */
  addWaves(places: CampaignHeroAndArmyInfo[], groupNum: number[], lanArr: number[]): void {
    let waveStart = 0;
    for (const size of groupNum) {
      this.infosByRound.push(places.slice(waveStart, waveStart + size));
      waveStart += size;
    }
    this.groupNum.push(...groupNum);
    this.lanArr.push(...lanArr);
  }

  /** Takes over the values of a wave and creates its special units: mount, weapon, drum, equipment and king. */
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
    // Computer sides have the player uid 0.
    if (battle.limitif === 1 && Number(this.playerUid) === 0) this.limitif = true;

    const special = base?.baseMap ?? {};
    const add = <T extends BattleUnitData>(unit: T, init: (unit: T) => void): T => {
      unit.side = this;
      init(unit);
      this.specialUnitDataArr.push(unit);
      return unit;
    };
    const [mount, weapon, zhangu, equip, king] = [
      UNIT_TYPE_MOUNT,
      UNIT_TYPE_WEAPON,
      UNIT_TYPE_ZHANGU,
      UNIT_TYPE_EQUIP,
      UNIT_TYPE_KING,
    ].map((type) => special[type]);
    if (mount) this.mount = add(new BattleMountData(), (unit) => unit.initMount(battle, mount, isAtt, mountPoint));
    if (weapon) this.weapon = add(new BattleWeaponData(), (unit) => unit.initWeapon(battle, weapon, isAtt));
    if (zhangu) this.zhangu = add(new BattleZhanguData(), (unit) => unit.initZhangu(battle, zhangu, isAtt));
    if (equip) this.equip = add(new BattleEquipData(), (unit) => unit.initEquip(battle, equip, isAtt));
    if (king) add(new BattleKingData(), (unit) => unit.initEquip(battle, king, isAtt));

    // "name_value_value,…", for example "maxhpreduce_2000_0".
    if (this.speProps) {
      this.spePropsMap = Object.create(null);
      for (const parts of BattleUtils.paramStrToArr(this.speProps, ',', '_', true) as string[][])
        this.spePropsMap[parts[0]] = parts;
      this.maxhpreduce = this.spePropsMap.maxhpreduce;
    }
  }

  /** Counts a unit by its country, sex and job. */
  initNumMapDeal(unit: BattleUnitData): void {
    for (const property of ['country', 'sex', 'job'] as const) {
      const key = `${unit.type}_${property}_${unit[property]}`;
      this.initNumMap[key] = (this.initNumMap[key] ?? 0) + 1;
    }
  }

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
