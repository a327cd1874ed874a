import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

export type UnitTab = UiOf<'Hero3/unit_tab'>;

const TITLES: Record<number, TextId> = {
  [FunctionManageIdx.HERO_LV]: Text.UPGRADE,
  [FunctionManageIdx.HERO_SKILL]: 105052,
  [FunctionManageIdx.HERO_QUALITYID]: 106080,
  [FunctionManageIdx.HERO_TRAINGING]: 105310,
  [FunctionManageIdx.HERO_ASCEND_STAR]: Text.STARS,
  [FunctionManageIdx.HERO_ENTANGLEMENT]: 203000,
  [FunctionManageIdx.HERO_TALENT]: 105303,
  [FunctionManageIdx.HERO_TRANSFER]: 212037,
  [FunctionManageIdx.HERO_UNION]: 208017,
  [FunctionManageIdx.HERO_PHANTOM]: Text.PHANTOMS,
};
/** Title of the star page when the next stars no longer unlock skills but awaken them. */
const AWAKENING_TEXT = 202020;
const RANK_OF_TEXT = Text.FILLED_OF;
/** Id of the star page of a troop type. */
const TROOP_STARS = 1;

/** Pages of the controller "c_width". */
enum TabWidth {
  HERO,
  TROOP,
}

/** `secondLine` is a smaller text below the title. */
function draw(tab: UnitTab, title: TextId, hasRedDot: boolean, secondLine = ''): void {
  tab.getChild('title').text = TemplateReader.getLanguageById(title);
  tab.getChild('text_desc').text = secondLine;
  tab.setPage('c_line', secondLine !== '');
  tab.showRedPoint(hasRedDot, 0, -4, 4);
}

/** Draws the tab of a hero's page. `id` is the id of the game feature that unlocks the page. */
export function drawHeroTab(tab: UnitTab, id: number, hero: HeroDataClass): void {
  const isStarPage = id === FunctionManageIdx.HERO_ASCEND_STAR;
  const isTrainingPage = id === FunctionManageIdx.HERO_TRAINGING;
  const title = isStarPage && canAwaken(hero) ? AWAKENING_TEXT : TITLES[id];
  tab.setPage('c_width', TabWidth.HERO);
  draw(tab, title, HeroData.HeroGetRed(id, hero), isTrainingPage ? trainingRank(hero) : '');
}

/** Text such as "3/5": the hero's training rank and the highest rank at his level; empty if he has reached it. */
function trainingRank(hero: HeroDataClass): string {
  // The player sees ranks counted from 0.
  const rank = hero.rank - 1;
  const highestRank = HeroData.getMaxRankByLv(hero) - 1;
  return rank < highestRank ? TemplateReader.getLanguageById(RANK_OF_TEXT, [rank, highestRank]) : '';
}

/** Draws the tab of a troop type's page. `btnCampLV` lists the pages as "title:id". */
export function drawTroopTab(tab: UnitTab, id: number, troop: ArmyClassData): void {
  const pages = CampData.inst.btnCampLV(troop).map((entry) => entry.split(':').map(Number));
  const usualTitle = pages.find(([, pageId]) => pageId === id)?.[0] as TextId;
  const title = id === TROOP_STARS && canAwaken(troop) ? AWAKENING_TEXT : usualTitle;
  tab.setPage('c_width', TabWidth.TROOP);
  draw(tab, title, CampData.inst.getTapbool(id, troop));
}

const canAwaken = ({ star }: { star: number }): boolean => star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
