import type { Callback } from '../../engine/Callback';
import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf } from '../../core/TemplateReader';
import type { TableNames } from '../../core/TableNames';

/** Hero uids by place, -1 for an empty one. */
export interface BattleTeam {
  heros: number[];
  power?: number;
}

/** The teams that a battle with several of them starts from. */
export class CommonBattleTeamparam extends ComPublicData {
  BatleType = 0;
  mapHero: Record<number, BattleTeam> | null = null;
  /** Run once when the player closes the window. */
  closeHandler: Callback | null = null;
  /** Of a city office: its city, its post and the seat. */
  CityTm: RowOf<typeof TableNames.CITY> | null = null;
  OfficerTm: RowOf<typeof TableNames.CITYOFFICER> | null = null;
  CityIndex = 0;
}
