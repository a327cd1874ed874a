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
const TROOP_STARS = 1;

function draw(tab: UnitTab, title: TextId, hasRedDot: boolean, line = ''): void {
  tab.getChild('title').text = TemplateReader.getLanguageById(title);
  tab.getChild('text_desc').text = line;
  tab.setPage('c_line', line ? 1 : 0);
  tab.showRedPoint(hasRedDot, 0, -4, 4);
}

export function drawHeroTab(tab: UnitTab, id: number, hero: HeroDataClass): void {
  const awakens = id === FunctionManageIdx.HERO_ASCEND_STAR && hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  tab.setPage('c_width', 0);
  draw(
    tab,
    awakens ? AWAKENING_TEXT : TITLES[id],
    HeroData.HeroGetRed(id, hero),
    id === FunctionManageIdx.HERO_TRAINGING ? trainingRank(hero) : '',
  );
}

function trainingRank(hero: HeroDataClass): string {
  const most = HeroData.getMaxRankByLv(hero) - 1;
  return hero.rank - 1 < most ? TemplateReader.getLanguageById(RANK_OF_TEXT, [hero.rank - 1, most]) : '';
}

export function drawTroopTab(tab: UnitTab, id: number, troop: ArmyClassData): void {
  const title = CampData.inst
    .btnCampLV(troop)
    .find((entry) => Number(entry.split(':')[1]) === id)
    ?.split(':')[0];
  const awakens = id === TROOP_STARS && troop.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  tab.setPage('c_width', 1);
  draw(tab, awakens ? AWAKENING_TEXT : (Number(title) as TextId), CampData.inst.getTapbool(id, troop));
}
