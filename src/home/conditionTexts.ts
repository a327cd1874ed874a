import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { buildingName, itemName } from '../core/names';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { BuildData } from './BuildData';
import { type BuildingNeed, isMet, type ItemNeed, type Need } from './tech/techConditions';

// How the window of a technology shows the conditions for its next level: a picture and a text for each.

/** Shown for a technology that the tables do not name. */
const UNKNOWN_TECH = 'xx';
const SEVERAL_BUILDINGS_TEXT = 702014;
const REQUIRES_TEXT = 105019;

/** A condition as the player reads it, such as "Wood: 200/800" or "Requires Academy Lv. 3". */
export function describe(need: Need): string {
  if ('itemID' in need)
    return `${itemName(need.itemID)}: ${ComFunConfig.frameAbridgeColorCurrAndNeed(need.itemCurNum, need.itemNum)}`;
  const color = isMet(need) ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor;
  const sentence =
    'buildID' in need ? describeBuildings(need) : requires(techName(need.techID, need.techLevel), need.techLevel);
  return ComFunConfig.frameColor(sentence, color);
}

function describeBuildings({ buildID, buildLevel, buildNum }: Extract<Need, { buildID: number }>): string {
  const name = buildingName(buildID);
  return buildNum > 1
    ? TemplateReader.getLanguageById2(SEVERAL_BUILDINGS_TEXT, buildNum, buildLevel, name)
    : requires(name, buildLevel);
}

/** The text "Requires Academy Lv. 3". */
function requires(name: string, level: number): string {
  const text = TemplateReader.getLanguageById;
  return `${text(REQUIRES_TEXT)}${name}${text(Text.LEVEL_WORD)}${level}`;
}

/** Name of a technology without colour codes such as "[color=#ff0000]". */
function techName(id: number, level: number): string {
  const name =
    TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id)?.name ||
    TemplateReader.getTechProgress(id, level)?.name ||
    UNKNOWN_TECH;
  return name.replace(/\[.*?\]/g, '');
}

export function pictureOf(need: BuildingNeed | ItemNeed): string {
  return 'buildID' in need
    ? ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, need.buildID)
    : ResConfig.getUItemIconUrl(need.itemID);
}
