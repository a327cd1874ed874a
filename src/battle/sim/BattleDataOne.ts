import { BattleConfig } from './BattleConfig';
import { createSpecialUnits } from './createSpecialUnits';
import type { BattleData } from './BattleData';
import type { BattleEquipData } from './BattleEquipData';
import type { BattleMountData } from './BattleMountData';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import type { BattleUnitData } from './BattleUnitData';
import { BattleUtils } from './BattleUtils';
import type { BattleWeaponData } from './BattleWeaponData';
import type { BattleZhanguData } from './BattleZhanguData';
import type { CampaignBatBaseInfo, CampaignHeroAndArmyInfo } from './types';
import { SideUnits } from './SideUnits';

/**
 * One side of a battle: the attacker or the defender. A side fights in one or more waves, one after the other.
 *
 * `setTotalData` sets all waves before the battle begins. When a wave begins, `setData` takes over its values and
 * creates its special units (mount, weapon, drum, equipment, king). Then `BattleData` places the heroes and soldiers,
 * which `SideUnits` counts, and `setAverages` gives their average attributes to the special units.
 */
export class BattleDataOne extends SideUnits {
  // All waves: one entry for each
  baseArr: CampaignBatBaseInfo[] = [];
  /** The heroes and soldiers of each wave. */
  infosByRound: CampaignHeroAndArmyInfo[][] = [];
  /** Number of places in the formation that each wave fills. */
  groupNum: number[] = [];
  /** Id of the conversation before each wave. */
  lanArr: number[] = [];

  // The current wave, from its entry in `baseArr`
  /** Number of the wave, from 0. */
  baseIndex = 0;
  /** Id of the conversation before the wave. */
  lanId = 0;
  /** Template id of the hero whose portrait is shown for the side. */
  icon = 0;
  /** Levels of the player's prosperity and of his territory. */
  boomLv = 0;
  homeLv = 0;
  /** "0" for a computer side. */
  playerUid = '0';
  /** 1 for the side of a player. */
  isPlayer = 0;
  /** Share of its full damage that the side deals to enemies, per 10000. Earlier battles tire a side. */
  dmgRate = 10000;
  /** Special properties, such as "maxhpreduce_2000_0". */
  speProps = '';
  /** The parts of each special property by its name: {maxhpreduce: ["maxhpreduce", "2000", "0"]}. */
  spePropsMap: Record<string, string[]> = {};
  /** 1 if the card of the defender's hero is shown before the fight. */
  cardshow = 0;
  zhanguLv = 0;
  armyNum = 0;

  // Rules for the damage of the side
  /**
   * A side without the bonuses for job advantages and for more combat power. In some battles, a computer side loses
   * them with its first wave, and does not get them back.
   */
  limitif = false;
  /** Added to the damage factor if the side's player has the higher home level. */
  ld_repress = 0;
  /** Factor for all damage that the side deals: above 1 if it has more combat power than the enemy. */
  power_correct = 1;

  // Special units: they belong to the side but do not stand on the field. Created by `createSpecialUnits`.
  mount: BattleMountData | undefined = undefined;
  weapon: BattleWeaponData | undefined = undefined;
  zhangu: BattleZhanguData | undefined = undefined;
  equip: BattleEquipData | undefined = undefined;
  /** The units above and the king, of all waves up to now. */
  readonly specialUnitDataArr: BattleUnitData[] = [];

  /**
   * The average attributes of the units, when the wave begins. The special units get them: they have none of their own.
   */
  atkAvg = 0;
  defAvg = 0;
  hpAvg = 0;

  /** All events that skills of this side react to. For other events no unit needs to be checked. */
  readonly skillKinds = new Set<string>();
  /** Damage that the side has dealt in the current second, for the developers' log. */
  hurtSec = 0;

  /**
   * Sets all waves. `places` has the heroes and soldiers of all waves, of which each takes as many as `groupNum` says.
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

  /** Adds waves behind the others. They have no entries in `baseArr`. */
  addWaves(places: CampaignHeroAndArmyInfo[], groupNum: number[], lanArr: number[]): void {
    let waveStart = 0;
    for (const size of groupNum) {
      this.infosByRound.push(places.slice(waveStart, waveStart + size));
      waveStart += size;
    }
    this.groupNum.push(...groupNum);
    this.lanArr.push(...lanArr);
  }

  /** Reduces healing and shields that depend on the maximum of hit points. */
  get maxhpreduce(): string[] | undefined {
    return this.spePropsMap.maxhpreduce;
  }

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

    // A wave without special properties keeps those of the wave before.
    if (this.speProps) {
      this.spePropsMap = Object.create(null);
      for (const parts of BattleUtils.paramStrToArr(this.speProps, ',', '_', true) as string[][])
        this.spePropsMap[parts[0]] = parts;
    }
    if (base?.baseMap) createSpecialUnits(this, battle, base.baseMap, isAtt, mountPoint);
  }

  /** Computes the average attributes of the units and gives them to the special units. */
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
