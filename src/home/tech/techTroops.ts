import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TechLogic } from './TechLogic';

/** Value of `type` with which the panel `HERO_CAMP_UI` shows troops instead of heroes. */
export const TROOPS_TYPE = 1;

/**
 * The type of troops that a technology improves; 0 if it improves none. The column `techParam` then has the form
 * "kind:arms_bonus_troop". A technology that is not researched yet has it only from level 1 on.
 */
export function troopOf(techID: number): number {
  const level = TechLogic.data.getTechLevel(techID);
  const param =
    TemplateReader.getTechProgress(techID, level)?.techParam ||
    TemplateReader.getTechProgress(techID, level + 1)?.techParam ||
    '';
  const [key, , troop] = param.slice(param.indexOf(':') + 1).split('_');
  return key === GameDataConfig.PROPENTY_S_TYPE_ARMS ? Number(troop) : 0;
}
