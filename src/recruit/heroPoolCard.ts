import { getActivityGodRecruitHeroID } from '../activity/featured';
import { getWishHeroNumber, getOpenWishNextOpenRecruitNumber, isWishOpen } from './wishes';
import { getHeroFromKaku } from './poolContents';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { guaranteeTexts } from './guarantees';
import { POOL_KINDS, POOL_TITLES, UnitGrade } from './poolRules';
import { PubLogic } from './PubLogic';
import { PubTab } from './PubTab';
import { refreshFeedBackCom } from './recruitLevel';
import { showUnit, drawWishes } from './wishSlots';

export type PoolCard = UiOf<'Pub/Pub.list_recruit_item'>;

/** Pages of the controller `c_heroes`: what the heroes on a pool's card are. */
enum HeroList {
  WISHES,
  BEST_HEROES,
}

/** Hero shown if the pool contains no hero of `GRADES`. */
const DEFAULT_HERO = 1023;

/** Grade icon shown for a missing table row. */
const LOWEST_GRADE = 2;

/** Maximum number of heroes listed for a pool without wishes. */
const HEROES_SHOWN = 4;

/** Grades of the heroes on a pool's card, the best first. */
const GRADES = [UnitGrade.SSS, UnitGrade.SS, UnitGrade.S, UnitGrade.A];

/** Text fields on a pool's card about guaranteed heroes. */
const GUARANTEE_FIELDS = ['text_des', 'text_des1', 'text_des2'] as const;

/**
 * Draws the card of a pool: when good heroes are guaranteed, the player's wishes, and a hero. `page` owns the listeners
 * for taps on the card.
 */
export function drawPoolCard(card: PoolCard, tab: PubTab, hero: number, page: object): void {
  card.getChild('text_title').text = TemplateReader.getLanguageById(POOL_TITLES[tab]);
  for (const [i, text] of guaranteeTexts(tab).entries()) card.getChild(GUARANTEE_FIELDS[i]).text = text;
  refreshFeedBackCom(card);
  drawHeroes(card, tab);
  const previewButton = card.getChild('btn_preview');
  previewButton.offAll(page);
  previewButton.onClick(page, () => openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, { tab }));
  drawHero(card, hero, page);
  drawSkills(card, featuredHeroOf(tab), page);
}

/** Shows the wishes of a pool or, in a pool without wishes, its best heroes. */
function drawHeroes(card: PoolCard, tab: PubTab): void {
  const wishCount = getWishHeroNumber(tab);
  if (wishCount) drawWishes(card.getChild('list_heroshow'), tab, wishCount);
  else drawBestHeroes(card, tab);
  card.getChild('gp_wish').setPage('c_heroes', wishCount ? HeroList.WISHES : HeroList.BEST_HEROES);
  const areWishesClosed = wishCount > 0 && !isWishOpen(tab);
  const drawsToOpen = areWishesClosed ? getOpenWishNextOpenRecruitNumber() : 0;
  card.getChild('text_wish').text = drawsToOpen
    ? TemplateReader.getLanguageById(Text.WISHES_OPEN_IN, [drawsToOpen])
    : '';
}

/** Lists the best heroes of a pool. A tap on one opens his details. */
function drawBestHeroes(card: PoolCard, tab: PubTab): void {
  const heroes = bestHeroes(tab).slice(0, HEROES_SHOWN);
  const list = card.getChild('list_heroshow');
  list.itemRenderer = (index: number, place: UiOf<'Pub/Pub.list_recruit_item.list_heroshow_item'>) => {
    showUnit(place.getChild('btn_hero'), tab, heroes[index]);
    place.offAll(list);
    place.onClick(list, () => onClickSHowHero(heroes[index]));
  };
  list.numItems = heroes.length;
}

/** Shows the name and grade of a hero. The page of the pool adds his animated figure. */
function drawHero(card: PoolCard, id: number, page: object): void {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  const namePlate = card.getChild('gp_herorecruit');
  namePlate.visible = !!row;
  ComFunConfig.getzZICON(namePlate.getChild('lod_quality'), row?.potential ?? LOWEST_GRADE);
  namePlate.getChild('text_name').text = row?.name ?? '';
  card.getChild('com_hero').getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row?.potential ?? LOWEST_GRADE);
  const touchArea = card.getChild('click');
  touchArea.offAll(page);
  touchArea.onClick(page, () => onClickSHowHero(id));
}

/** Lists the skills of the featured hero; none if `hero` is 0. A tap shows the description of a skill. */
function drawSkills(card: PoolCard, hero: number, page: object): void {
  const skills = hero ? HeroData.getHeroFightingSkill(hero) : [];
  const list = card.getChild('list_skill');
  list.itemRenderer = (index: number, item: UiOf<'Pub/Pub.list_recruit_item.list_skill_item'>) => {
    const slot = item.getChild('comSlot');
    ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skills[index] });
    slot.getChild('text_num').visible = false;
    // "type:skill:level:0:index:hero"
    const description = [ComSlot.SKILL, skills[index], HeroData.HeroSkillLv, 0, index, hero].join(':');
    item.offAll(page);
    item.onClick(page, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: description }));
  };
  list.numItems = skills.length;
}

const onClickSHowHero = (id: number) => openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true, isPub: true });
const heroesOfGrade = (tab: PubTab, grade: UnitGrade) => getHeroFromKaku(POOL_KINDS[tab], grade);

export const bestHeroes = (tab: PubTab) => GRADES.flatMap((grade) => heroesOfGrade(tab, grade));

/** Hero on the card of a pool: the one that an event features, or an example of the pool's best heroes. */
export const heroOnCard = (tab: PubTab): number => featuredHeroOf(tab) || exampleOf(tab);

/** Hero that the event of the limited hero features; 0 in other pools. */
const featuredHeroOf = (tab: PubTab) => (tab === PubTab.HERORECUIT ? getActivityGodRecruitHeroID() : 0);

/** A hero of the pool's best grade. The senior pool has a random one, who stays until the tavern is closed. */
function exampleOf(tab: PubTab): number {
  const { inst } = PubLogic;
  if (tab !== PubTab.Senior) return bestHeroes(tab)[0] ?? DEFAULT_HERO;
  if (!inst.m_randomHero) {
    const heroesByGrade = GRADES.map((grade) => heroesOfGrade(tab, grade));
    const heroes = heroesByGrade.find((ids) => ids.length) ?? [DEFAULT_HERO];
    inst.m_randomHero = heroes[Math.floor(Math.random() * heroes.length)];
  }
  return inst.m_randomHero;
}
