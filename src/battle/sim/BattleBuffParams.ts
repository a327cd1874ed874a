import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

/** The hit for which the scripts of the attacker's buffs run. */
export class BattleBuffParams {
  constructor(
    readonly proc: BattleProcessControler,
    readonly unit: BattleUnitData,
    /** Damage from which the scripts compute their changes, as a negative number. */
    public hurt: number,
    readonly def: BattleUnitData | undefined,
    readonly skillPlay: SkillPlayData,
    readonly skillProc: SkillProcData,
    readonly data: BattleData,
  ) {}
}
