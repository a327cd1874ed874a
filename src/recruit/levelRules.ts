import { GameDataConfig } from '../core/GameDataConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { POOL_KINDS } from './poolRules';
import { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';
import { fillUnit } from './wishSlots';

// Functions that the windows of the recruit level share

const OPTIONAL = 4;
const BEST = 6;
const BONUSES = [
  [702287, 'adda'],
  [702288, 'adds'],
  [702289, 'addss'],
  [702290, 'addsss'],
] as const;

export const levelRows = () => TemplateReader.getTemplateArray(TemplateReader.PUBFEEDBACK);
export type LevelRow = ReturnType<typeof levelRows>[number];

export const sssOpen = (): boolean => PubLogic.getHeroFromKaku(POOL_KINDS[PubTab.Senior], BEST).length > 0;

type BonusList = { itemRenderer: unknown; numItems: number };

export function showBonuses(list: BonusList, row: LevelRow | undefined): void {
  list.itemRenderer = (index: number, item: UiOf<'Pub/level_bonus'>) => {
    const [text, column] = BONUSES[index];
    item.getChild('title').text = TemplateReader.getLanguageById(text, [row?.[column] ?? 0]);
  };
  list.numItems = sssOpen() ? BONUSES.length : BONUSES.length - 1;
}

interface LevelHero {
  level: number;
  item: string;
}

/**
 * Heroes that join the senior pool at a recruit level, sorted by level. For a level at which the player chooses a hero,
 * all heroes that he has not chosen yet are listed.
 */
export function getLvAry(): LevelHero[] {
  return TemplateReader.getTemplateArray(TemplateReader.RateShow)
    .flatMap(({ lv, type, item, unlock }) => {
      const [kind, , count] = item.split(':');
      if (!lv || type !== POOL_KINDS[PubTab.Senior] || Number(kind) !== GameDataConfig.COST_TYPE_HERO) return [];
      const level = lv;
      if (unlock !== OPTIONAL) return [{ level, item }];
      return splitList(TemplateReader.getGameConfig(Setting.RECRUIT_CANDIDATES))
        .filter((id) => PubLogic.isOptionalLock(Number(id)))
        .map((id) => ({ level, item: `${kind}:${id}:${count}` }));
    })
    .sort((a, b) => a.level - b.level);
}

export function showHeroes(list: BonusList, heroes: readonly LevelHero[]): void {
  list.itemRenderer = (index: number, cell: UiOf<'Pub/level_hero'>) => {
    const { item } = heroes[index];
    fillUnit(cell.getChild('btn_hero'), item);
    cell.offAll(list);
    cell.onClick(list, () =>
      openPanel(PanelManageIdx.HERO_SHARE, { id: Number(item.split(':')[1]), shareType: 1, isMax: true }),
    );
  };
  list.numItems = heroes.length;
}
