/*
 * Reads the troop type from a technology's `techParam`, at the player's level or else the next
 * one.
 */
import { GameDataConfig } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TechLogic } from './TechLogic';

/** The type of troops that a technology improves, or 0. */
export function troopOf(techID: number): number {
  const level = TechLogic.data.getTechLevel(techID);
  const param =
    TemplateReader.getTechProgress(techID, level)?.techParam ||
    TemplateReader.getTechProgress(techID, level + 1)?.techParam ||
    '';
  // Without a colon, `indexOf` gives -1, so the whole text is split.
  const [key, , troop] = param.slice(param.indexOf(':') + 1).split('_');
  return key === GameDataConfig.PROPENTY_S_TYPE_ARMS ? Number(troop) : 0;
}
