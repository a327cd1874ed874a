import { ComPublicData } from '../../core/ComPublicData';
import type { TableRows } from '../../core/TableRows';
import type { UiComponent } from '../../engine/ui/UiComponent';

export class LegionBossParam extends ComPublicData {
  /** Whether the window requests the latest state before it opens. */
  isSend = true;
}

export enum BossRanking {
  PLAYERS = 1,
  LEGIONS,
}

export class LegionBossRankData extends ComPublicData {
  type = BossRanking.PLAYERS;
  BossTMArr: readonly TableRows['FACTION_BOSS'][] = [];
}

export class LegionBossRankTipsData extends ComPublicData {
  /** Index of the boss. */
  Idx = 0;
  /** The boss's cell in the list, beside which the window opens. */
  MonCom: UiComponent | null = null;
}
