import type { Callback } from '../../engine/Callback';
import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf } from '../../core/TemplateReader';
import type { TableNames } from '../../core/TableNames';

/** Hero uids by position, -1 for an empty position. */
export interface BattleTeam {
  heros: number[];
  power?: number;
}

/** The player's teams for a battle in which he fights with several teams. */
export class CommonBattleTeamparam extends ComPublicData {
  BatleType = 0;
  mapHero: Record<number, BattleTeam> | null = null;
  /** Runs once when the player closes the window. */
  closeHandler: Callback | null = null;
  /**
   * Only for a fight for a city office (a player's official post in a city): the table rows of the city and the office,
   * and the number of the post in the city.
   */
  CityTm: RowOf<typeof TableNames.CITY> | null = null;
  OfficerTm: RowOf<typeof TableNames.CITYOFFICER> | null = null;
  CityIndex = 0;
}
