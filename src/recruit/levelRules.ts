import { getHeroFromKaku } from './poolContents';
import { isOptionalLock } from './optionalHeroes';
import { GameDataConfig } from '../core/GameDataConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { POOL_KINDS, UnitGrade } from './poolRules';
import { Unlock } from './poolEntries';
import { PubTab } from './PubTab';
import { fillUnit } from './wishSlots';

// Functions that the windows of the recruit level share

/** Text ids of the bonuses, and the columns with their values. The SSS bonus must be the last one. */
const BONUSES = [
  [702287, 'adda'],
  [702288, 'adds'],
  [702289, 'addss'],
  [702290, 'addsss'],
] as const;

/** Table rows of the recruit levels. The first one is that of level 1. */
export const levelRows = () => TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK);
export type LevelRow = ReturnType<typeof levelRows>[number];

/** Whether the senior pool contains SSS heroes. Until then, the bonus for them is hidden. */
export const sssOpen = (): boolean => getHeroFromKaku(POOL_KINDS[PubTab.Senior], UnitGrade.SSS).length > 0;

type BonusList = { itemRenderer: unknown; numItems: number };

/** Lists by how much a recruit level raises the chance of each grade. */
export function showBonuses(list: BonusList, level: LevelRow | undefined): void {
  list.itemRenderer = (index: number, item: UiOf<'Pub/level_bonus'>) => {
    const [text, column] = BONUSES[index];
    item.getChild('title').text = TemplateReader.getLanguageById(text, [level?.[column] ?? 0]);
  };
  list.numItems = sssOpen() ? BONUSES.length : BONUSES.length - 1;
}

interface LevelHero {
  level: number;
  /** The hero as a reward "type:id:count". */
  item: string;
}

/**
 * Heroes that join the senior pool at a recruit level, sorted by level. At some levels the player chooses the hero: all
 * heroes that are left to choose are listed there.
 */
export function getLvAry(): LevelHero[] {
  return TemplateReader.getTemplateArray(TemplateReader.RateShow)
    .flatMap(({ lv: level, type: poolKind, item, unlock }) => {
      const [type, , count] = item.split(':');
      const isSeniorHero = poolKind === POOL_KINDS[PubTab.Senior] && Number(type) === GameDataConfig.COST_TYPE_HERO;
      if (!level || !isSeniorHero) return [];
      if (unlock !== Unlock.PLAYERS_CHOICE) return [{ level, item }];
      return heroesLeftToChoose().map((hero) => ({ level, item: `${type}:${hero}:${count}` }));
    })
    .sort((a, b) => a.level - b.level);
}

/** Ids of the heroes whom the player can choose for the senior pool and has not chosen yet. */
function heroesLeftToChoose(): string[] {
  const candidates = splitList(TemplateReader.getGameConfig(Setting.RECRUIT_CANDIDATES));
  return candidates.filter((id) => isOptionalLock(Number(id)));
}

/** Lists heroes. A tap on one opens his details with all levels at their maximum. */
export function showHeroes(list: BonusList, heroes: readonly LevelHero[]): void {
  list.itemRenderer = (index: number, cell: UiOf<'Pub/level_hero'>) => {
    const { item } = heroes[index];
    const [, id] = item.split(':').map(Number);
    fillUnit(cell.getChild('btn_hero'), item);
    cell.offAll(list);
    cell.onClick(list, () => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true }));
  };
  list.numItems = heroes.length;
}
