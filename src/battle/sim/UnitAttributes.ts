import { BattleConfig } from './BattleConfig';
import type { BattleDataOne } from './BattleDataOne';
import { BattleFormula } from './BattleFormula';
import type { Agent } from './rvo/Agent';
import type { HeroBattleInfo } from './types';
import type { BattleUnitData } from './BattleUnitData';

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
 * What a unit is: its identity, its looks, its attributes and its position. `unitValues` fills them in when the unit is
 * created. During the battle, buffs and skills change the attributes.
 */
export class UnitAttributes {
  /** Number of the unit in the battle; -1 for special units such as mounts. */
  uni_c = -1;
  /** Its number as a text. Followers have that of their main unit, special units a text such as "Atk500". */
  index = '';
  type = 0;
  isAtt = true;
  side!: BattleDataOne;
  /** Id of the unit's table row. */
  defId = 0;
  heroUid = '0';
  /** Number of its place in the formation, from 0; -1 for summoned units. */
  place = 0;
  /** The same number from 1. */
  pos = 0;

  // The group of a soldier unit
  /** False for followers. */
  armyMain = true;
  armyMainData: BattleUnitData | undefined = undefined;
  /** Number of the soldier in his group, from 0 for the main unit. */
  armyIndex = 0;
  groupArr: BattleUnitData[] = [];
  /** The soldiers of a hero, and the hero of soldiers. */
  bindArmy: BattleUnitData | undefined = undefined;
  bingHero: BattleUnitData | undefined = undefined;
  isSummon = false;
  summonerIndex = '';

  /** The record from the setup, with the levels of the skills by their ids and the attributes by their names. */
  initdata!: UnitInfo;
  skill: Record<string, number> | undefined = undefined;
  props: Record<string, number> | undefined = undefined;

  // Only from the record
  lv = 0;
  star = 3;
  rank = 0;
  talent = 0;
  /** Combat power. */
  power = 0;
  /** 1 for a leader, who is shown larger. */
  isChief = 0;
  /** Average level of the skills. */
  avgSkLv = 0;
  /** Another quality than that of the table row; 0 for none. */
  qua = 0;

  // From the table row, if the record has no other value
  name = '';
  /** Quality. */
  potential = 1;
  radius = 30;
  /** Distance from which the unit attacks. A unit that is stuck gets a longer one for a time. */
  atkDis = 0;
  atkDisBase = 0;
  /** Whether the unit fights close to its target (`ATK_RANGE_SHORT`) or from a distance. */
  atkRange = 0;
  /** Length of its attack animation, in frames. */
  atkframe = 0;
  /** "win" if the unit casts skills with its victory animation. */
  skillAct: string | number = '';
  country = 0;
  sex = 0;
  profession = 0;
  job = 0;
  /** The job that players see. */
  realJob = 0;
  /** Job against which the unit has an advantage. */
  restraintId = -1;
  /** Half the width, and the height of the figure, in pixels. */
  width_half = 0;
  height = 0;
  /** Direction in which the figure is drawn. */
  faceTo = 0;
  /** Points of the figure where its skills begin, for five directions. */
  skPtArr: number[][] = [
    [0, 0],
    [0, 0],
    [0, 0],
    [0, 0],
    [0, 0],
  ];

  // Attributes in the fight
  atk = 0;
  def = 0;
  hp = 0;
  maxhp = 0;
  /** Hit points per 10000 of `maxhp`, rounded up. */
  hprate = 0;
  /** Sum of the values of all shields. A removed shield takes its value out of the sum. */
  shieldhp = 0;
  /** Morale, its maximum, and what the unit gains in each second. */
  mp = 0;
  maxmp = 0;
  pt = 0;
  // Chances of a critical hit and of a hit at all. The enemy's `decrit` and `dodge` lower them.
  crit = 0;
  decrit = 0;
  hit = 0;
  dodge = 0;
  // Additional damage of critical hits. The enemy's `decritdmg` lowers it.
  critdmg = 0;
  critdmgup = 0;
  decritdmg = 0;
  // Additional damage: as a number, and twice as a rate. The enemy's values that begin with "de" lower it.
  dmg = 0;
  dedmg = 0;
  bdmg = 0;
  debdmg = 0;
  bdmgb = 0;
  debdmgb = 0;
  spd = 5;
  /** Pixels in each step, without and with the factor from buffs: see `spdframe`. */
  _spdframe = 1;
  spd_buff = 1;
  private _atkspd = 1000;
  /** Ms from one normal attack to the next. */
  atkInterval = 0;

  // Position on the map, in whole pixels
  protected _x = 0;
  protected _y = 0;
  dir = 0;
  /** Position at the start of the wave. */
  x_init = 0;
  y_init = 0;
  /** Position when the unit was created. */
  tx = 0;
  ty = 0;
  /** Moves the unit. */
  agent: Agent | undefined = undefined;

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

  /** Called when `hp` has changed. */
  refreshHprate(): void {
    this.hprate = this.maxhp > 0 ? Math.ceil((this.hp / this.maxhp) * BattleConfig.SKILL_PERCENT_D) : 0;
  }
}
