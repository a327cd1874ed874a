import { GameDataConfig as D } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import type { ElementRow } from '../elements/elementRows';
import { MONSTER_ID_BASE } from '../rules';

const MONSTER = 2;
const RESOURCE = 1;
/** Limits the search for a monster level that the player's technology allows. */
const MAX_LEVELS_TRIED = 200;

export interface ExploreKind {
  /** Value that the search request expects: 2 for monsters, otherwise the id of the resource. */
  id: number;
  name: TextId;
  description: TextId;
  /** Page of the controller `type` that shows the picture of this kind. */
  picture: number;
}

const MONSTERS: ExploreKind = { id: MONSTER, name: 800195, description: 800189, picture: 0 };
const FOOD: ExploreKind = { id: D.RESOURCE_ID_FOOD, name: 800177, description: 800191, picture: 3 };
const WOOD: ExploreKind = { id: D.RESOURCE_ID_MU, name: 800178, description: 800192, picture: 4 };
const STONE: ExploreKind = { id: D.RESOURCE_ID_SHI, name: 800179, description: 800193, picture: 5 };
const IRON: ExploreKind = { id: D.RESOURCE_ID_TIE, name: 800180, description: 800194, picture: 6 };
const SILVER: ExploreKind = { id: D.RESOURCE_ID_SILVER, name: 800176, description: 800190, picture: 7 };
const SEASON_RESOURCES: readonly ExploreKind[] = [
  { id: D.RESOURCE_ID_MI_YIN, name: 800284, description: 800286, picture: 1 },
  { id: D.RESOURCE_ID_SI_JIN, name: 800285, description: 800287, picture: 2 },
];

/** Kinds that the player can search for, in the order of their rows. Seasons have two more resources. */
export const exploreKinds = (): readonly ExploreKind[] => [
  MONSTERS,
  ...(CrossServerLogic.inst.isCrossService() ? SEASON_RESOURCES : []),
  FOOD,
  WOOD,
  STONE,
  IRON,
  SILVER,
];

/** Table rows of all monsters, or of all resources. */
const elementsOf = (type: typeof MONSTER | typeof RESOURCE) =>
  TemplateReader.getTemplateArray(TemplateReader.HLMAPELEMENT).filter((row) => row.type === type);

/** Highest level that exists for monsters, or for resources if `isMonster` is false. */
export const highestLevel = (isMonster: boolean): number =>
  Math.max(1, ...elementsOf(isMonster ? MONSTER : RESOURCE).map(({ lv }) => lv));

/** Highest level of a kind that the player can search for. */
export const allowedLevel = ({ id }: ExploreKind): number =>
  id === MONSTER ? allowedMonsterLevel() : allowedResourceLevel(id);

/** Highest level of a resource that the player's technology allows him to gather; 0 for none. */
function allowedResourceLevel(resource: number): number {
  // The column `data` of a resource is "type:id:amount".
  const isAllowed = ({ data, tid }: ElementRow) =>
    Number(data.split(':')[1]) === resource && ResouMapData.IsTechUnlocked(tid);
  const allowed = elementsOf(RESOURCE).filter(isAllowed);
  return Math.max(0, ...allowed.map(({ lv }) => lv));
}

/** The level above the strongest monster that the player has defeated, or a lower one if his technology forbids it. */
function allowedMonsterLevel(): number {
  const nextLevel = CharData.huntWildLv + 1;
  for (let level = nextLevel; level > 0 && level > nextLevel - MAX_LEVELS_TRIED; level--) {
    const monster = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, MONSTER_ID_BASE + level);
    if (monster && ResouMapData.IsTechUnlocked(monster.tid)) return level;
  }
  return 1;
}

/** Levels of the monsters that drop an item, highest first. */
export function levelsThatDrop(itemId: string): number[] {
  const sources = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.drop ?? '';
  for (const { dropData } of TemplateReader.getDropFromById(sources) ?? [])
    if (dropData.monsterLvS) return levelsOf(dropData.monsterLvS);
  return [];
}

/** Stands for all levels in a list of levels. */
export const ANY_LEVEL = '-1';

/** Reads a list of levels, written as "10_20_30" or `ANY_LEVEL`. Returns them highest first. */
export function levelsOf(list: string): number[] {
  const levels = list === ANY_LEVEL ? [...Array(highestLevel(true) + 1).keys()] : list.split('_').map(Number);
  return levels.sort((a, b) => b - a);
}
