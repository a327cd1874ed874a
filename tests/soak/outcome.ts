import { row, table } from '../../server/core/tables';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameEventManager } from '../../src/core/GameEventManager';
import { GameEventType } from '../../src/core/GameEventType';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { stage } from '../../src/engine/Stage';
import { UiComponent } from '../../src/engine/ui/UiComponent';
import { UiList } from '../../src/engine/ui/UiList';
import type { UiObject } from '../../src/engine/ui/UiObject';
import { UiText } from '../../src/engine/ui/UiText';
import { HeroData } from '../../src/hero/heroes/HeroData';
import type { HeroDataClass } from '../../src/hero/heroes/HeroDataClass';
import { canTrain } from '../../src/hero/troops/trainingRanks';
import { BuildData } from '../../src/home/BuildData';
import { HomeMap } from '../../src/home/HomeMap';
import { windows } from './openWindows';
import { targetsIn } from './targetsIn';

// What came of a press on a link, and what is wrong with it.

const PAYS = new Set([
  P.RECHARGE_DLG,
  P.ACTIVITY_PAY_FIRST,
  P.TRIGGER_GIFT,
  P.ACTIVITY_CHOOSE_GIFT,
  P.ACTIVITY_PAY_CARD,
]);
const OFFERS = /recharge|card/i;
/** The row itself tells that it leads nowhere now. */
const TELLS_WHY = /Opens at|No legion|No city yet|None yet|[Nn]ot cleared|Not open/;
const HARVESTS = /harvest|gather what/i;
export const TABS = /^lst_(tab|fun|btn|day|title|left|uptab)/;
const CLOSED = /not open|closed/i;
const LEVEL = /(Reach|Opens at) level/;
const MAIN: number[] = [P.MAIN_INTERFACE, P.MAIN_RESSHOW, P.HOME_MAP];

interface HeroWindow {
  onShowHeroData?: { id: number; name: string };
  showType: number;
  isPageOpen: boolean;
  tabNumData: number[];
  tabs: UiList;
}

export const sceneNow = () => ManageBasis.SceneManage.CurrSceneID;
const isSeen = (one: { effectivelyVisible: boolean; panelID: number }) =>
  one.effectivelyVisible && !MAIN.includes(one.panelID);
export const topWindow = () => windows().findLast(isSeen);
export const homeMap = () => ManageBasis.PanelManage.getPanelById(P.HOME_MAP, false);

export function textsIn(object: UiObject): string[] {
  if (!object.effectivelyVisible) return [];
  if (object instanceof UiText) return [object.text.replace(/\[[^\]]*\]/g, '').trim()];
  return object instanceof UiComponent ? object.children.flatMap(textsIn) : [];
}

/** Lines that have floated since the last press. */
let said: string[] = [];
/** Where the map of the city was led since then. */
let place: { x: number; y: number } | null = null;

export function forget(): void {
  said = [];
  place = null;
}

GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, ({ panelID, panelData }) => {
  if (panelID === P.COMMON_PROMPT_TEXT) said.push((panelData as unknown as { des: string }).des);
});

const { lookAtPoint } = HomeMap.prototype;
HomeMap.prototype.lookAtPoint = function (x, y, ms) {
  place = { x, y };
  return lookAtPoint.call(this, x, y, ms);
};

const landThere = () => BuildData.instance.getLandList().find(({ x, y }) => x === place?.x && y === place.y);

/** The button that blinks in the ring around a building or over a city. */
export function markedButton(): UiObject | null {
  const ring = homeMap()?.getBuildFunWindow();
  const top = topWindow();
  if (!top && ring?.visible) return ring.m_comLayer.findChild((ring as never as { m_strFlash: string }).m_strFlash);
  if (top?.panelID !== P.MAP_CITYOPERATIONG) return null;
  return (top.view as UiComponent).findChild(top.panelData?.flash ?? '');
}

/** The chosen tab. */
function tabOf(window: UiObject): string {
  let tab = '';
  targetsIn(window, '', (object) => {
    if (tab || !(object instanceof UiList) || !TABS.test(object.name) || object.selectedIndex < 0) return;
    const row = object.rowAt(object.selectedIndex);
    tab = row ? ` (${textsIn(row)[0]})` : '';
  });
  return tab;
}

function describeWindow(window: ReturnType<typeof windows>[number]): string {
  const { panelID, name } = window;
  if (panelID === P.HERO_CAMP_UI) {
    const { onShowHeroData: unit, showType } = window as never as HeroWindow;
    return `${showType ? 'troops' : unit?.name}${tabOf(window)}`;
  }
  if (panelID === P.COMMON_ITEM_ACCESSPOPUP) return `sources (${(window.panelData as never as { memo: string }).memo})`;
  if (panelID === P.COMMON_MESSAGEBOX) return `box (${textsIn(window).join(' ')})`;
  const { cityId, panelData } = window as never as { cityId?: number; panelData?: { cityID?: number } };
  const city = row('CITY', cityId ?? panelData?.cityID ?? 0);
  return city ? `${name} of ${city.name}` : name + tabOf(window);
}

/** What is open, and what was said. */
export function describe(): string {
  const parts = [SceneType[sceneNow()]];
  const land = sceneNow() === SceneType.HOME && landThere();
  if (land) parts.push(land.name);
  parts.push(...windows().filter(isSeen).map(describeWindow));
  const marked = markedButton();
  if (marked) parts.push(textsIn(marked).join(' '));
  return [...parts, ...said.map((line) => `"${line}"`)].join(' > ');
}

const { HERO_LV, HERO_SKILL, HERO_TRAINGING, HERO_ASCEND_STAR } = FunctionManageIdx;
/** Whether a hero can do now what a page is for. */
function canUse(page: number, hero: HeroDataClass): boolean {
  if (page === HERO_LV) return HeroData.getIsUpLevel(hero);
  if (page === HERO_SKILL) return HeroData.isSkillLevelUp(hero);
  if (page === HERO_TRAINGING) return canTrain(hero, 'some');
  if (page === HERO_ASCEND_STAR) return HeroData.isStarUp(hero);
  return HeroData.HeroGetRed(page, hero);
}

function faultOfHero(): string | false {
  const { showType, isPageOpen, onShowHeroData, tabNumData, tabs } = topWindow() as never as HeroWindow;
  if (showType || !isPageOpen) return false;
  const shown = HeroData.getHeroById(onShowHeroData!.id);
  const page = tabNumData[tabs.selectedIndex];
  if (!shown) return 'a hero whom he does not own';
  if (canUse(page, shown)) return false;
  const other = Object.values(HeroData.getHero()).find((hero) => canUse(page, hero));
  return !!other && `a hero who cannot do it, though ${other.name} can`;
}

function faultsOfBuilding(words: string): (string | false)[] {
  const map = homeMap()!.m_homeMap;
  const { x, y } = map.localToStage(place!.x, place!.y);
  const land = landThere();
  const lands = BuildData.instance.getLandList();
  const canHarvest = lands.find((one) => one.isHarvest());
  const canRise = lands.find(({ landID }) => BuildData.isLevelup(landID));
  const isToRise = markedButton()?.name === 'btn_fun2';
  return [
    !stage.input.hitPath(x, y).includes(map.node) && 'the building lies under something',
    HARVESTS.test(words) && !!canHarvest && !land?.isHarvest() && `${canHarvest.name} could be harvested`,
    isToRise && !!canRise && !BuildData.isLevelup(land!.landID) && `${canRise.name} could be improved`,
  ];
}

const names = [...table('HERO').values(), ...table('CITY').values()].map(({ name }) => name);

/** A link that names a hero or a city leads to another one. */
function misled(words: string, now: string): string | false {
  const wanted = names.find((name) => words.includes(name));
  const shown = names.find((name) => now.includes(name));
  return !!wanted && !!shown && !words.includes(shown) && `${shown} instead of ${wanted}`;
}

/** The city itself is still closed, and he reads what opens it. */
const tellsOfCity = (words: string, now: string): boolean =>
  names.some((name) => words.includes(name) && now.includes(`unlock ${name}.`));

/** `words` are those of the link, `before` is what was open, and `around` what was written there. */
export function faultsOf(words: string, before: string, around: string): string[] {
  const top = topWindow();
  const now = describe();
  const isTold = TELLS_WHY.test(words) || tellsOfCity(words, now);
  const isCity = sceneNow() === SceneType.HOME && !top;
  return [
    isCity && !place && 'only shows the city',
    now === before && !isTold && 'nothing happens',
    !!top && PAYS.has(top.panelID) && !OFFERS.test(around) && 'asks for money',
    top?.panelID === P.HERO_CAMP_UI && faultOfHero(),
    misled(words, now),
    ...(isCity && place ? faultsOfBuilding(words) : []),
    top?.panelID === P.MAP_CITYOPERATIONG && !markedButton() && 'no button of the ring is marked',
    !!markedButton()?.grayed && 'the marked button is grey',
    said.some((line) => CLOSED.test(line) && !/\d/.test(line)) && 'closed without a reason',
    top?.panelID === P.COMMON_ITEM_ACCESSPOPUP && LEVEL.test(now) && !isTold && 'looks open and is not',
  ].filter((fault) => fault !== false);
}
