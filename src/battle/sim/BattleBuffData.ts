import { BattleBuffConfig } from './BattleBuffConfig';
import { BattleUtils } from './BattleUtils';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import type { TableRow, TriggerExt } from './types';

/** A buff that a unit has. */
export class BattleBuffData {
  /** Number of the buff among all buffs that its holder has received. */
  index = 0;
  id = 0;
  /**
   * Key under which the holder's buffs are stored: `tempkey`, with a suffix after "-" if buffs of the same table row
   * are stored separately.
   */
  key = '';
  /** Key of the buff's row in the buff table. */
  tempkey = '';
  name = '';
  type = 0;
  group: string | number = 0;
  func: string | number = 0;
  max = 0;
  isHarm = 0;
  handletime = '';
  addfunc = '';
  delfunc = '';
  timefunc = '';
  turnfunc = '';
  turnbuff = '';
  onbuffobject: string | number = '';
  iscopy: string | number = '';
  isremove: string | number = 0;
  hjlimit = 0;
  fallbufflimit = 0;
  interrupt = 0;
  eff: string | number = '';
  effshow: string | number = '';
  battleshow: string | number = '';
  showtype = '';
  /** Remaining ticks, or remaining uses for `BUFF_TYPE_COUNT`. */
  time = 0;
  value1 = 0;
  value2 = 0;
  timeAddRate = 0;
  timeAdd = 0;
  valueAddRate = 0;
  valueAdd = 0;
  params: (string | number)[] = [];
  turnfuncMap: Record<string, string> | undefined = undefined;
  turnbuffArr: (string | string[])[] | undefined = undefined;
  /** The holder cannot move. */
  nomove = false;
  /** The holder cannot make normal attacks, nor cast skills that start by themselves after some time. */
  nonatk = false;
  /** The holder cannot cast its power skill, which needs full morale. */
  nopatk = false;
  nohurt = false;
  ext: TriggerExt | BattleUnitData | string = undefined;
  organizer!: BattleUnitData;
  skill: BattleSkillData | undefined = undefined;
  /** Name of the attribute that the buff has changed, such as "atk". */
  prop1 = '';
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
