import { TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { getAreaIdByServiceID } from '../startAreas/startAreas';

// Pictures that mark the plots on the treasure map

/** Id of the setting with the pictures for `CellLooks`, separated by commas. */
const LOOKS_SETTING = 801052;

/** Pictures that mark cells. All but `temporary` are used while the player chooses plots to give up. */
export interface CellLooks {
  /** Plot that the player can give up. */
  canGiveUp: string;
  /** Plot of another player, or no plot of the player's server. */
  other: string;
  blocked: string;
  /** Plot that is lost too, because it would no longer be connected to the start area. */
  cutOff: string;
  chosen: string;
  /** Temporary plot of the player's server. */
  temporary: string;
}

export function cellLooks(): CellLooks {
  const [canGiveUp, other, blocked, cutOff, chosen, temporary] = TemplateReader.getGameConfig(LOOKS_SETTING).split(',');
  return { canGiveUp, other, blocked, cutOff, chosen, temporary };
}

/** The pictures for the permanent and the temporary plots of a server. */
export function plotLooks(server: number): { permanent: string; temporary: string } {
  const isOwn = server === CrossServerLogic.inst.getOwnServiceID();
  if (isOwn) return { permanent: 'img_green', temporary: cellLooks().temporary };
  // Number of the server's start area, which is also the number of its colour.
  const colour = getAreaIdByServiceID(server);
  return { permanent: `img_country${colour}`, temporary: `img_temporary${colour}` };
}
