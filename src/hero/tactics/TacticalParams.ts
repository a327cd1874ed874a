import { ComPublicData } from '../../core/ComPublicData';
import type { TacticalInfo } from './TacticalData';
import type { MethodRow } from './tacticRows';
import type { Unit } from './siteUnits';

/** Opens the window of one tactic. `idx` is its index in the list of its type. */
export class TacticalDetailParam extends ComPublicData {
  tempInfo: MethodRow | null = null;
  idx = 0;
  /** 1 for heroes, 2 for troops. */
  type = 1;
}

/** Names the site (position for one unit) of a tactic that the card shows: `id` is the id of the site. */
export class TacticalCardComParam extends ComPublicData {
  id = 0;
}

export class TacticalUpgradeParam extends ComPublicData {
  _tData: TacticalInfo | null = null;
}

export class TacticalSkillPreviewParam extends ComPublicData {
  _tData: TacticalInfo | null = null;
}

/** Two units that would change places: `curHeroData` is on site `curId`, `targetHero` on another one. */
export class TacticalCardChangeTipsParam extends ComPublicData {
  targetHero: Unit | null = null;
  curHeroData: Unit | null = null;
  curId = 0;
}
