import type { BattleData } from './BattleData';
import type { BattleUnitData } from './BattleUnitData';

/** A log of the battle rules for developers. `OPEN` turns it on; it has no effect on the battle. */
export class BattleLog {
  static OPEN = false;
  static readonly LOG_INFO = 1;
  static readonly LOG_ERROR = 2;
  static log_level = BattleLog.LOG_INFO;

  static readonly TYPE_BATTLE_SKILL = 'skill';
  static readonly TYPE_BUFF_LOGIC = 'buff';
  static readonly TYPE_BuffActionScript = 'buff script';
  static readonly TYPE_ProcCTRL_Script = 'process';
  static readonly TYPE_SKILL_ACTION = 'action';
  static readonly TYPE_UNIT_DATA = 'unit';
  static readonly LOG_OPEN: Record<string, boolean> = {
    skill: true,
    buff: true,
    'buff script': true,
    process: true,
    action: true,
    unit: true,
    BattleProcess: true,
    'BattleProcess skillPlayArr': true,
    BattleUnitData: true,
  };

  /** Prints one line. The client sets this to its console. */
  static output: (line: string, isError: boolean) => void = () => {};
  /** Returns the time that each line begins with. The client sets this to the server's time. */
  static clock: () => number = () => 0;

  static print(line: string): void {
    if (BattleLog.OPEN) BattleLog.output(line, false);
  }

  static error(line: string): void {
    BattleLog.output(line, true);
  }

  private static wants(level: number, type: string): boolean {
    return Boolean(BattleLog.LOG_OPEN[type]) && level >= BattleLog.log_level;
  }

  static log(level: number, type: string, parts: unknown[]): void {
    if (BattleLog.OPEN && BattleLog.wants(level, type)) BattleLog.print([BattleLog.clock(), type, ...parts].join(' '));
  }

  static getUnitsName(units: BattleUnitData[] | undefined): string {
    return (units ?? []).map((unit) => `${unit.name} `).join('');
  }

  static logUnits(level: number, type: string, units: (BattleUnitData | undefined)[]): void {
    if (units.length === 0 || !BattleLog.wants(level, type)) return;
    BattleLog.print(
      units
        .filter((unit) => unit !== undefined)
        .map((unit) => `${[unit.index, unit.isAtt, unit.name, unit.x, unit.y].join(':')}  `)
        .join(''),
    );
  }

  static logHurtPersec(rows: readonly (readonly number[])[]): void {
    if (!BattleLog.OPEN) return;
    ['我方伤害:', '我方血量:', '敌方伤害:', '敌方血量:'].forEach((label, column) => {
      BattleLog.print(label + rows.map((row) => `${row[column]},`).join(''));
    });
  }

  /** Logs how much damage and healing each skill of a side contributed. */
  static logSKillHurt(battle: BattleData): void {
    if (!BattleLog.OPEN) return;
    BattleLog.print(`${'！'.repeat(28)}技能伤害加血统计${'！'.repeat(24)}`);
    // "Left side" and "right side": the attackers and the defenders.
    for (const [title, units] of [
      ['左边阵营', battle.attArr],
      ['右边阵营', battle.defArr],
    ] as const) {
      BattleLog.print(title);
      const skills = units.flatMap((unit) => unit.skillList);
      let damage = 0;
      let healing = 0;
      let connectDamage = 0;
      for (const skill of skills) {
        damage += skill.totaldmg;
        healing += skill.totalAddHpNum;
        // Connect skills: reactions to a buff on an enemy.
        if (skill.when === 'fallbuff') connectDamage += skill.totaldmg;
      }
      for (const skill of skills) {
        if (skill.totaldmg !== 0) {
          BattleLog.print(
            `${skill.name}伤害:${skill.totaldmg}伤害百分比:${Math.ceil((skill.totaldmg / damage) * 100)}触发：${skill.when}`,
          );
        }
        if (skill.totalAddHpNum !== 0) {
          BattleLog.print(
            `${skill.name}加血:${skill.totalAddHpNum}加血百分比:${Math.ceil((skill.totalAddHpNum / healing) * 100)}触发：${skill.when}`,
          );
        }
      }
      BattleLog.print(`总伤害:${damage}连携伤害：${connectDamage}`);
    }
  }
}
