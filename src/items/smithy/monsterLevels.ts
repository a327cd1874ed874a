import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { MONSTER_ID_BASE } from '../../fieldmap/rules';
import { CharData } from '../../player/CharData';
import { itemRow } from '../itemRow';

// The monsters that leave a material behind, in the window to forge a piece of equipment.

/** Limit for the search in `getCurrMonMaxIdx`, which would not end if the table had no fitting monster. */
const MOST_LEVELS_TRIED = 200;

/** Pages of the controller `c_monster`. */
enum Sources {
  MONSTERS,
  NONE,
}

/**
 * Lists the levels of the monsters that leave a material behind. A tap on a level leads to such a monster on the field
 * map, if the player may attack it.
 */
export function showMonsterLevels(view: UiOf<'Smithy/Forge'>, material: number): void {
  const sources = TemplateReader.getDropFromById(itemRow(material)?.drop ?? 0) ?? [];
  const monsters = sources.find(({ dropData }) => dropData.monsterLvS);
  const highestAttackable = getCurrMonMaxIdx();
  const levels = sortDropLevels(splitList(monsters?.dropData.monsterLvS, '_').map(Number), highestAttackable);
  view.setPage('c_monster', levels.length ? Sources.MONSTERS : Sources.NONE);
  const list = view.getChild('lst_droplv');
  list.itemRenderer = (index: number, item: UiOf<'Smithy/Forge.lst_droplv_item'>) => {
    const level = levels[index];
    const canAttack = level <= highestAttackable;
    // -1 means monsters of every level.
    const levelText = level < 0 ? Text.ALL : Text.LEVEL_IN_FULL;
    item.getChild('title').text = TemplateReader.getLanguageById(levelText, [level]);
    item.setPage('c_lv', !canAttack);
    // A tap searches the field map for a monster of this level.
    item.touchable = canAttack;
    item
      .offAll(view)
      .onClick(view, () =>
        ManageBasis.PanelManage.Jump(
          `${SceneType.RMAP}:${PanelManageIdx.RMAP_SHOW_EXPLORE}`,
          `itemId:${material},monsterLvS:${level},close:1,reopen:0`,
        ),
      );
  };
  list.numItems = levels.length;
}

/**
 * Highest monster level that the player may attack: one above the highest that he has defeated, if he has researched
 * the technology for it.
 */
function getCurrMonMaxIdx(): number {
  let level = CharData.huntWildLv + 1;
  for (let i = 0; i < MOST_LEVELS_TRIED; i++) {
    const monster = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, MONSTER_ID_BASE + level);
    if (monster && ResouMapData.IsTechUnlocked(monster.tid)) break;
    level--;
  }
  return level;
}

/**
 * Sorts monster levels: first those that the player can attack, the highest first; then all others, the lowest first.
 */
export function sortDropLevels(levels: readonly number[], highestAttackable: number): number[] {
  const canAttack = (level: number) => level <= highestAttackable;
  return [...levels].sort((a, b) => {
    if (canAttack(a) !== canAttack(b)) return canAttack(a) ? -1 : 1;
    return canAttack(a) ? b - a : a - b;
  });
}
