import { attackScripts, attributeScripts, damageScripts } from './attributeScripts';
import type { BattleBuffData } from './BattleBuffData';
import type { BattleBuffParams } from './BattleBuffParams';
import type { BattleData } from './BattleData';
import { BattleLog } from './BattleLog';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleUnitData } from './BattleUnitData';
import type { AtkScript, BuffScript, HpScript } from './buffScripts';
import type { BuffPlayData } from './BuffPlayData';
import { addbaoku, openBuffScripts, openHpScripts } from './openRules/scripts';
import { shieldScripts, specialScripts } from './shieldScripts';
import type { SkillPlayData } from './SkillPlayData';

function logScript(name: string, holder: BattleUnitData, ...changes: number[]): void {
  BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BuffActionScript, [name, holder.name, ...changes]);
}

/** The scripts with the effects of buffs, by their names in the buff table. */
export class BuffActionScript {
  static readonly scripts: ReadonlyMap<string, BuffScript> = new Map(
    Object.entries({ ...attributeScripts, ...specialScripts, ...openBuffScripts }),
  );
  static readonly atkScripts: ReadonlyMap<string, AtkScript> = new Map(Object.entries(attackScripts));
  static readonly hpScripts: ReadonlyMap<string, HpScript> = new Map(
    Object.entries({ ...damageScripts, ...shieldScripts, ...openHpScripts }),
  );

  /** Runs a script of a buff, for example when the buff is added. Names without a script have no effect. */
  static doScript(
    name: string,
    controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    buff: BattleBuffData,
    play: BuffPlayData[] = [],
  ): void {
    const script = BuffActionScript.scripts.get(name);
    if (!script) return;
    if (BattleLog.OPEN) BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BuffActionScript, [name, unit.name, buff.key]);
    script(controller, battle, unit, buff, play);
  }

  /** Runs the script of an attacker's buff. Returns a change of the damage that he deals. */
  static doScriptAtk(buff: BattleBuffData, context: BattleBuffParams): number {
    const script = BuffActionScript.atkScripts.get(buff.key);
    if (!script) return 0;
    if (!BattleLog.OPEN) return script(buff, context);
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BuffActionScript, [buff.key, context.unit.name, context.hurt]);
    const change = script(buff, context);
    BattleLog.log(BattleLog.LOG_INFO, BattleLog.TYPE_BuffActionScript, [buff.key, context.unit.name, change]);
    return change;
  }

  /**
   * Runs the script of a buff that reacts to damage or healing, such as a shield. `change` is the change of the unit's
   * hit points, which is negative for damage. The returned value is added to it, so a positive one reduces the damage.
   * `play` collects what the battle's display shows of the buff.
   */
  static doScriptHpChange(
    name: string,
    controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    buff: BattleBuffData,
    play: BuffPlayData[] | undefined,
    change: number,
    attacker: BattleUnitData | undefined,
    hit?: SkillPlayData,
  ): number {
    const script = BuffActionScript.hpScripts.get(name);
    if (!script) return 0;
    // The main unit of a group has the buffs of the whole group.
    const holder = unit.mainData;
    if (BattleLog.OPEN) logScript(name, holder, change);
    const addedChange = script(controller, battle, holder, buff, play ?? [], change, attacker?.mainData, hit);
    if (BattleLog.OPEN) logScript(name, holder, change, addedChange);
    return addedChange;
  }

  static doctor(
    controller: BattleProcessControler,
    battle: BattleData,
    unit: BattleUnitData,
    buff: BattleBuffData,
    play: BuffPlayData[],
  ): void {
    specialScripts.doctor(controller, battle, unit, buff, play);
  }

  static readonly addbaoku = addbaoku;
}
