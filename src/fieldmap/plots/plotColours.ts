import { TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { getAreaIdByServiceID } from '../startAreas/startAreas';

/** Id of the setting with the colours, separated by commas: first the player's server, then the start areas 1 to 8. */
const COLOURS_SETTING = 801056;
const OWN_COLOUR = 0;

/** The colour in which the treasure map and the small map draw the plots of a server. */
export function plotColourOf(server: number): string {
  const colours = TemplateReader.getGameConfig(COLOURS_SETTING).split(',');
  const isOwn = server === CrossServerLogic.inst.getOwnServiceID();
  return colours[isOwn ? OWN_COLOUR : getAreaIdByServiceID(server)] || '#ffffff';
}
