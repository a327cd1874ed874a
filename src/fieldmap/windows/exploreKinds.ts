import { GameDataConfig as D } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import { MONSTER_ID_BASE } from '../rules';

const MONSTER = 2;
const RESOURCE = 1;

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
const SEASON: readonly ExploreKind[] = [
  { id: D.RESOURCE_ID_MI_YIN, name: 800284, description: 800286, picture: 1 },
  { id: D.RESOURCE_ID_SI_JIN, name: 800285, description: 800287, picture: 2 },
];

export const exploreKinds = (): readonly ExploreKind[] => [
  MONSTERS,
  ...(CrossServerLogic.inst.isCrossService() ? SEASON : []),
  FOOD,
  WOOD,
  STONE,
  IRON,
  SILVER,
];

const rows = (type: number) =>
  TemplateReader.getTemplateArray(TemplateReader.HLMAPELEMENT).filter((row) => row.type === type);

/** Highest level that exists for monsters, or for resources if `isMonster` is false. */
export const highestLevel = (isMonster: boolean): number =>
  Math.max(1, ...rows(isMonster ? MONSTER : RESOURCE).map(({ lv }) => lv));

/** Highest level that the player can search for. */
export function allowedLevel({ id }: ExploreKind): number {
  if (id !== MONSTER)
    return Math.max(
      0,
      ...rows(RESOURCE)
        .filter(({ data, tid }) => Number(data.split(':')[1]) === id && ResouMapData.IsTechUnlocked(tid))
        .map(({ lv }) => lv),
    );
  for (let level = CharData.huntWildLv + 1, steps = 200; level > 0 && steps > 0; level--, steps--) {
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, MONSTER_ID_BASE + level);
    if (row && ResouMapData.IsTechUnlocked(row.tid)) return level;
  }
  return 1;
}

/** Levels of monsters that drop an item, highest first. */
export function levelsThatDrop(itemId: string): number[] {
  const sources = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.drop ?? '';
  for (const { pl_param } of TemplateReader.getDropFromById(sources) ?? []) {
    const pairs = Object.fromEntries(pl_param.split(',').map((pair) => pair.split(':')));
    if (pairs.monsterLvS) return levelsOf(pairs.monsterLvS);
  }
  return [];
}

export const ANY_LEVEL = '-1';

/** Reads a list of levels and sorts it, highest first. */
export function levelsOf(text: string): number[] {
  const levels = text === ANY_LEVEL ? [...Array(highestLevel(true) + 1).keys()] : text.split('_').map(Number);
  return levels.sort((a, b) => b - a);
}
