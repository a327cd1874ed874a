import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleUtils } from './BattleUtils';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import type { TableRow, TriggerExt } from './types';

/** A buff that a unit has. */
export class BattleBuffData {
  /** Number of the buff among all buffs that its holder has received. */
  index = 0;
  /**
   * Key under which the holder's buffs are stored: `tempkey`, with a suffix after "-" if buffs of the same table row
   * are stored separately.
   */
  key = '';
  /** Key of the buff's row in the buff table. */
  tempkey = '';
  /** The unit that has cast the buff. */
  organizer!: BattleUnitData;
  /** The skill that has cast the buff. */
  skill: BattleSkillData | undefined = undefined;

  // Columns of the buff table: how the buff is stored, added and removed
  /** Name in log messages. */
  name = '';
  /** `BUFF_TYPE_COUNT` if `time` counts uses instead of seconds. */
  type = 0;
  /** Group of buffs that replace each other if their `func` is `BUFF_OVER`. */
  group: string | number = 0;
  /** `BUFF_OVER` if a unit can have only one buff of the group. */
  func: string | number = 0;
  /** Highest number of buffs with this key on a unit; 0 for any number. A further one replaces the oldest. */
  max = 0;
  /** `BUFF_EFFECT_GOOD` or `BUFF_EFFECT_BAD`: whether the buff helps or harms its holder. */
  isHarm = 0;
  /** "count:3" if three buffs with this key turn into the stronger buff `turnbuff`. */
  turnfunc = '';
  /** The stronger buff, as "key:time:parameters". */
  turnbuff = '';
  /** "0" if the buff cannot move to a unit that protects its target. */
  iscopy: string | number = '';
  /** 2 if skills cannot remove the buff. */
  isremove: string | number = 0;

  // Columns of the buff table: what the buff does
  /** Script (`BuffActionScript`) that runs when the buff has been added. */
  addfunc = '';
  /** Script that runs when the buff has been removed. */
  delfunc = '';
  /** Script that runs each second. */
  timefunc = '';
  /** Not empty if connect skills of other heroes can react to the buff. */
  onbuffobject: string | number = '';
  /** 1 if the holder cannot take part in team skills. */
  hjlimit = 0;
  /** 1 if the holder cannot cast connect skills. */
  fallbufflimit = 0;
  /** 1 if the buff interrupts the preparation of the holder's power skill. */
  interrupt = 0;

  // Columns of the buff table: what players see
  /** Effect on the holder. */
  eff: string | number = '';
  /** "-1" if the effect is always shown. The others take turns. */
  effshow: string | number = '';
  /** Id of a text beside the holder's name. It is shown only if `showtype` is "count". */
  battleshow: string | number = '';
  /** "count" if the text contains the number of buffs with this key. */
  showtype = '';

  // State of the buff
  /** Remaining seconds, or remaining uses for `BUFF_TYPE_COUNT`. */
  time = 0;
  /** Result that the scripts keep, such as the change of an attribute or the rest of a shield. */
  value1 = 0;
  /** A second value that some scripts keep, such as a number of units. */
  value2 = 0;
  /** Share (per 10000) by which `time` is raised when the buff is added. */
  timeAddRate = 0;
  /** Seconds or uses that are added to `time` when the buff is added. */
  timeAdd = 0;
  /** Share (per 10000) by which scripts raise `value1`. */
  valueAddRate = 0;
  /** Amount by which scripts raise `value1`. */
  valueAdd = 0;
  /** Parameters of the scripts. Each script has its own list. */
  params: (string | number)[] = [];
  /** `turnfunc` as an object. */
  turnfuncMap: Record<string, string> | undefined = undefined;
  /** `turnbuff` as a list. */
  turnbuffArr: (string | string[])[] | undefined = undefined;
  /** The holder cannot move. */
  nomove = false;
  /** The holder cannot make normal attacks, nor cast skills that start by themselves after some time. */
  nonatk = false;
  /** The holder cannot cast its power skill, which needs full morale. */
  nopatk = false;
  /** Data that only some scripts use: for `turnso` the enemy who takes the holder's damage. */
  ext: TriggerExt | BattleUnitData | string = undefined;
  /** Name of the attribute that the buff has changed, such as "atk". */
  prop1 = '';

  // Not used: nothing depends on these fields
  id = 0;
  handletime = '';
  nohurt = false;
  prop = '';

  /**
   * Fills a new buff from its row in the buff table. `args` are the buff's key, its time in seconds (or its number of
   * uses) and the parameters of its scripts. `key` can have a suffix, which the key in the table does not have.
   */
  initData(key: string, template: TableRow<'Buff'>, args: readonly (string | number)[], ext?: TriggerExt): void {
    // The columns of the table have the names of the fields.
    Object.assign(this, template);
    this.id = Number(template.id);
    this.key = key;
    this.tempkey = String(template.key);
    const timeOrUses = args[1];
    this.time = Number(timeOrUses) || 0;
    this.params = args.slice(2);
    this.ext = ext;
    if (this.turnfunc) this.turnfuncMap = BattleUtils.paramStrToObj(this.turnfunc);
    if (this.turnbuff) this.turnbuffArr = BattleUtils.paramStrToArr(this.turnbuff);
    this.setForbiddenActions(key);
    const effect = Number(template.isHarm);
    const dependsOnValue = effect === BattleBuffConfig.BUFF_EFFECT_DYNAMIC;
    this.isHarm = dependsOnValue ? effectByValue(template, args) : effect;
  }

  private setForbiddenActions(key: string): void {
    this.nomove = key in BattleBuffConfig.BUFF_NO_MOVE;
    this.nonatk = key in BattleBuffConfig.BUFF_NO_N_SKILL;
    this.nopatk = key in BattleBuffConfig.BUFF_NO_P_SKILL;
    this.nohurt = key in BattleBuffConfig.BUFF_NO_HURT;
  }
}

/**
 * Whether a buff is good or bad for its holder, if that depends on its value: more attack is good, less is bad.
 * `praJudgment` begins with the index of the value in `args`.
 */
function effectByValue(template: TableRow<'Buff'>, args: readonly (string | number)[]): number {
  const valueIndex = Number(String(template.praJudgment).split(',')[0]);
  const isGood = Number(args[valueIndex]) > 0;
  return isGood ? BattleBuffConfig.BUFF_EFFECT_GOOD : BattleBuffConfig.BUFF_EFFECT_BAD;
}
