import { ComPublicData } from '../../core/ComPublicData';
import type { MethodRow, TacticalInfo, Unit } from './TacticalData';

/** Opens one tactic: its row, where it stands in the list of its kind. */
export class TacticalDetailParam extends ComPublicData {
  tempInfo: MethodRow | null = null;
  idx = 0;
  /** 1 heroes, 2 troops. */
  type = 1;
}

/** One site. */
export class TacticalCardComParam extends ComPublicData {
  id = 0;
}

export class TacticalUpgradeParam extends ComPublicData {
  _tData: TacticalInfo | null = null;
}

export class TacticalSkillPreviewParam extends ComPublicData {
  _tData: TacticalInfo | null = null;
}

/** Two units that would swap their sites. */
export class TacticalCardChangeTipsParam extends ComPublicData {
  targetHero: Unit | null = null;
  curHeroData: Unit | null = null;
  curId = 0;
}
