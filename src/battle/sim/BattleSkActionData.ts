import { BattleTemplate } from './BattleTemplate';
import { BattleUtils } from './BattleUtils';
import type { TableRow } from './types';

/**
 * The timing of a skill: its attack movements, the delay of its hits, its projectile and its full-screen effect. Times
 * are in ms.
 */
export class BattleSkActionData {
  id = 0;
  /** An entry for each attack movement; field 0 is the delay until the effect at the caster's weapon is shown. */
  readonly atkCfgArr: (string | string[])[];
  /** Field 0 of the first entry is the delay from the cast to the hit. */
  readonly dmgCfgArr: (string | string[])[];
  effCfgArr: (string | string[])[] | undefined;
  /** First entry: delay until the projectile is fired, and its speed in pixels per 100 ms. */
  bulletCfgArr: (string | string[])[] | undefined;
  screenCfgObj: Record<string, string> | undefined;
  /** An entry for each time that the full-screen effect is shown: x offset, y offset and additional delay. */
  screenCfg2Arr: (string | string[])[] | undefined;
  hitParamObj: Record<string, string> | undefined;

  /** The values above as numbers: delay of hits without a projectile, delay and speed of the projectile. */
  readonly hitDelay: number;
  readonly bulletDelay: number;
  readonly bulletSpeed: number;

  private static readonly parsed = new WeakMap<TableRow<'SkAction'>, BattleSkActionData>();

  static of(row: TableRow<'SkAction'>): BattleSkActionData {
    let data = BattleSkActionData.parsed.get(row);
    if (!data) BattleSkActionData.parsed.set(row, (data = new BattleSkActionData(row)));
    return data;
  }

  constructor(row: TableRow<'SkAction'>) {
    Object.assign(this, row);
    this.atkCfgArr = BattleUtils.paramStrToArr(row.atk_cfg);
    this.dmgCfgArr = BattleUtils.paramStrToArr(row.dmg_cfg);
    if (!BattleTemplate.isNull(row.eff_cfg)) this.effCfgArr = BattleUtils.paramStrToArr(row.eff_cfg);
    if (!BattleTemplate.isNull(row.bullet_cfg)) this.bulletCfgArr = BattleUtils.paramStrToArr(row.bullet_cfg);
    if (!BattleTemplate.isNull(row.screen_cfg)) this.screenCfgObj = BattleUtils.paramStrToObj(row.screen_cfg);
    if (!BattleTemplate.isNull(row.screen_cfg2))
      this.screenCfg2Arr = BattleUtils.paramStrToArr(row.screen_cfg2, '|', ',');
    if (!BattleTemplate.isNull(row.hitParam)) this.hitParamObj = BattleUtils.paramStrToObj(row.hitParam);
    this.hitDelay = Number(this.dmgCfgArr[0]?.[0] ?? 0);
    this.bulletDelay = Number(this.bulletCfgArr?.[0]?.[0] ?? 0);
    this.bulletSpeed = Number(this.bulletCfgArr?.[0]?.[1] ?? 0);
  }
}
