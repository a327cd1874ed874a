import { BattleConfig } from './BattleConfig';
import type { BattleDataOne } from './BattleDataOne';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import { BattleTemplate } from './BattleTemplate';
import type { Agent } from './rvo/Agent';
import type { HeroBattleInfo, Row } from './types';
import type { BattleUnitData } from './BattleUnitData';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, SKILL_PERCENT_D } = BattleConfig;
const { HERO, ARMY, HORSE, HERO_JOB } = BattleTemplate.TABLES;
/** The tables with the units of each type. Weapons, drums, equipment and kings have no rows there. */
const TABLES_BY_TYPE = new Map<number, typeof HERO | typeof ARMY | typeof HORSE>([
  [UNIT_TYPE_HERO, HERO],
  [UNIT_TYPE_SOLDIER, ARMY],
  [UNIT_TYPE_MOUNT, HORSE],
]);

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
 * What a unit is: its identity, the values of its table row, its attributes and its position in whole pixels. The
 * record of the unit in the setup has some of them, and its table row the others.
 */
export class UnitAttributes {
  /** Number of the unit in the battle; -1 for special units such as mounts. */
  uni_c = -1;
  /** Its number as a text. Followers have that of their main unit, special units a text such as "Atk500". */
  index = '';
  /** Place in the formation, from 0 and from 1. */
  place = 0;
  pos = 0;
  type = 0;
  isAtt = true;
  defId = 0;
  heroUid = '0';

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

  /** Moves the unit. */
  agent: Agent | undefined = undefined;
  side!: BattleDataOne;

  // Mostly from the table row
  name = '';
  radius = 30;
  /** Distance from which the unit attacks. A unit that is stuck gets a longer one for a time. */
  atkDis = 0;
  atkDisBase = 0;
  /** "win" if the unit casts skills with its victory animation. */
  skillAct: string | number = '';
  /** Length of its attack animation, in frames. */
  atkframe = 0;
  job = 0;
  profession = 0;
  country = 0;
  sex = 0;
  realJob = 0;
  /** Job against which the unit has an advantage. */
  restraintId = -1;
  /** Half the width, and the height of the figure, in pixels. */
  width_half = 0;
  height = 0;
  /** Whether the unit fights close to its target (`ATK_RANGE_SHORT`) or from a distance. */
  atkRange = 0;
  faceTo = 0;
  /** Points of the figure where its skills begin, for five directions. */
  skPtArr: number[][] = [
    [0, 0],
    [0, 0],
    [0, 0],
    [0, 0],
    [0, 0],
  ];
  /** Quality. The record from the setup can give another one (`qua`) than the table row. */
  potential = 1;
  lv = 0;
  star = 3;
  rank = 0;
  talent = 0;
  power = 0;
  /** 1 for a leader, who is shown larger. */
  isChief = 0;
  avgSkLv = 0;
  qua = 0;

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

  protected _x = 0;
  protected _y = 0;
  /** Position at the start of the wave. */
  x_init = 0;
  y_init = 0;
  tx = 0;
  ty = 0;
  dir = 0;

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

  protected readTableRow(): void {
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

  protected copyFields(fields: Row): void {
    for (const name of Object.keys(fields)) this.copyField(name, fields[name]);
  }

  /** The setup chooses the names of these fields: they may add fields to the unit, but must not replace its methods. */
  protected copyField(name: string, value: unknown): void {
    const self = this as Row;
    if (name !== '__proto__' && typeof self[name] !== 'function' && value !== undefined) self[name] = value;
  }

  protected refreshHprate(): void {
    this.hprate = this.maxhp > 0 ? Math.ceil((this.hp / this.maxhp) * SKILL_PERCENT_D) : 0;
  }
}
