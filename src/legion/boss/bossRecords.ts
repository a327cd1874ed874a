import { ComPublicData } from '../../core/ComPublicData';
import type { TableRows } from '../../core/TableRows';
import type { UiComponent } from '../../engine/ui/UiComponent';

export class LegionBossParam extends ComPublicData {
  /** What the legion has done meanwhile is asked for first. */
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
  /** Which boss, from 0 on. */
  Idx = 0;
  /** His picture, beside which the box stands. */
  MonCom: UiComponent | null = null;
}
