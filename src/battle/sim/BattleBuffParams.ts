import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

/** The hit that an attacker's buffs look at. */
export class BattleBuffParams {
  constructor(
    readonly proc: BattleProcessControler,
    readonly unit: BattleUnitData,
    /** The damage so far, below 0. */
    public hurt: number,
    readonly def: BattleUnitData | undefined,
    readonly skillPlay: SkillPlayData,
    readonly skillProc: SkillProcData,
    readonly data: BattleData,
  ) {}
}
