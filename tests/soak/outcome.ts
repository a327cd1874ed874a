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
import { HomeMap } from '../../src/home/city/HomeMap';
import { windows } from './openWindows';
import { targetsIn } from './targetsIn';

// This module finds out where a tap on a link has led, and what is wrong with that place.

const PAYMENT_WINDOWS = new Set([
  P.RECHARGE_DLG,
  P.ACTIVITY_PAY_FIRST,
  P.TRIGGER_GIFT,
  P.ACTIVITY_CHOOSE_GIFT,
  P.ACTIVITY_PAY_CARD,
]);
const MENTIONS_PAYMENT = /recharge|card/i;
/** Texts of a row that explain why its link leads nowhere at the moment. */
const NAMES_REASON = /Opens at|No legion|No city yet|None yet|[Nn]ot cleared|Not open/;
const MENTIONS_HARVEST = /harvest|gather what/i;
export const TABS = /^lst_(tab|fun|btn|day|title|left|uptab)/;
const CLOSED_MESSAGE = /not open|closed/i;
const NEEDED_LEVEL = /(Reach|Opens at) level/;
const MAIN_PANELS: number[] = [P.MAIN_INTERFACE, P.MAIN_RESSHOW, P.HOME_MAP];

interface HeroWindow {
  onShowHeroData?: { id: number; name: string };
  showType: number;
  isPageOpen: boolean;
  tabNumData: number[];
  tabs: UiList;
}

export const sceneNow = () => ManageBasis.SceneManage.CurrSceneID;
const isSeen = (one: { effectivelyVisible: boolean; panelID: number }) =>
  one.effectivelyVisible && !MAIN_PANELS.includes(one.panelID);
export const topWindow = () => windows().findLast(isSeen);
export const homeMap = () => ManageBasis.PanelManage.getPanelById(P.HOME_MAP, false);

export function textsIn(object: UiObject): string[] {
  if (!object.effectivelyVisible) return [];
  if (object instanceof UiText) return [object.text.replace(/\[[^\]]*\]/g, '').trim()];
  return object instanceof UiComponent ? object.children.flatMap(textsIn) : [];
}

/** Messages that have appeared since the last tap. */
let messages: string[] = [];
/** The position to which the map of the home city has moved since the last tap. */
let mapPosition: { x: number; y: number } | null = null;

export function resetOutcome(): void {
  messages = [];
  mapPosition = null;
}

GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, null, ({ panelID, panelData }) => {
  if (panelID === P.COMMON_PROMPT_TEXT) messages.push((panelData as { des: string }).des);
});

const { lookAtPoint } = HomeMap.prototype;
HomeMap.prototype.lookAtPoint = function (x, y, ms) {
  mapPosition = { x, y };
  return lookAtPoint.call(this, x, y, ms);
};

const shownBuilding = () =>
  BuildData.instance.getLandList().find(({ x, y }) => x === mapPosition?.x && y === mapPosition.y);

/** The highlighted one of the round buttons that surround a building or a city after a tap on it. */
export function highlightedButton(): UiObject | null {
  const ring = homeMap()?.getBuildFunWindow();
  const top = topWindow();
  if (!top && ring?.visible) return ring.m_comLayer.findChild((ring as never as { m_strFlash: string }).m_strFlash);
  if (top?.panelID !== P.MAP_CITYOPERATIONG) return null;
  return (top.view as UiComponent).findChild(top.panelData?.flash ?? '');
}

/** The text of the selected tab, in brackets. */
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
  if (panelID === P.COMMON_ITEM_ACCESSPOPUP) return `sources (${(window.panelData as { memo: string }).memo})`;
  if (panelID === P.COMMON_MESSAGEBOX) return `box (${textsIn(window).join(' ')})`;
  const { cityId, panelData } = window as { cityId?: number; panelData?: { cityID?: number } };
  const city = row('CITY', cityId ?? panelData?.cityID ?? 0);
  return city ? `${name} of ${city.name}` : name + tabOf(window);
}

/** Describes the scene, the open windows and the messages. */
export function describeScreen(): string {
  const parts = [SceneType[sceneNow()]];
  const land = sceneNow() === SceneType.HOME && shownBuilding();
  if (land) parts.push(land.name);
  parts.push(...windows().filter(isSeen).map(describeWindow));
  const marked = highlightedButton();
  if (marked) parts.push(textsIn(marked).join(' '));
  return [...parts, ...messages.map((line) => `"${line}"`)].join(' > ');
}

const { HERO_LV, HERO_SKILL, HERO_TRAINGING, HERO_ASCEND_STAR } = FunctionManageIdx;
/** Whether the hero can be improved on this page of the hero window. */
function canUse(page: number, hero: HeroDataClass): boolean {
  if (page === HERO_LV) return HeroData.getIsUpLevel(hero);
  if (page === HERO_SKILL) return HeroData.isSkillLevelUp(hero);
  if (page === HERO_TRAINGING) return canTrain(hero);
  if (page === HERO_ASCEND_STAR) return HeroData.isStarUp(hero);
  return HeroData.HeroGetRed(page, hero);
}

function heroFault(): string | false {
  const { showType, isPageOpen, onShowHeroData, tabNumData, tabs } = topWindow() as never as HeroWindow;
  if (showType || !isPageOpen) return false;
  const shown = HeroData.getHeroById(onShowHeroData!.id);
  const page = tabNumData[tabs.selectedIndex];
  if (!shown) return 'a hero whom he does not own';
  if (canUse(page, shown)) return false;
  const other = Object.values(HeroData.getHero()).find((hero) => canUse(page, hero));
  return !!other && `a hero who cannot do it, though ${other.name} can`;
}

function buildingFaults(words: string): (string | false)[] {
  const map = homeMap()!.m_homeMap;
  const { x, y } = map.localToStage(mapPosition!.x, mapPosition!.y);
  const land = shownBuilding();
  const lands = BuildData.instance.getLandList();
  const canHarvest = lands.find((one) => one.isHarvest());
  const canRise = lands.find(({ landID }) => BuildData.isLevelup(landID));
  const isToRise = highlightedButton()?.name === 'btn_fun2';
  return [
    !stage.input.hitPath(x, y).includes(map.node) && 'the building lies under something',
    MENTIONS_HARVEST.test(words) && !!canHarvest && !land?.isHarvest() && `${canHarvest.name} could be harvested`,
    isToRise && !!canRise && !BuildData.isLevelup(land!.landID) && `${canRise.name} could be improved`,
  ];
}

const names = [...table('HERO').values(), ...table('CITY').values()].map(({ name }) => name);

/** Returns a fault if the link names a hero or a city but leads to another one. */
function wrongTarget(words: string, now: string): string | false {
  const wanted = names.find((name) => words.includes(name));
  const shown = names.find((name) => now.includes(name));
  return !!wanted && !!shown && !words.includes(shown) && `${shown} instead of ${wanted}`;
}

/** Whether the city of the link is still closed and the message says what opens it. */
const explainsClosedCity = (words: string, now: string): boolean =>
  names.some((name) => words.includes(name) && now.includes(`unlock ${name}.`));

/**
 * Finds the faults of a link after a tap on it. `words` is the text of the link, `before` describes the screen before
 * the tap, and `around` has the other texts of the link's window.
 */
export function linkFaults(words: string, before: string, around: string): string[] {
  const top = topWindow();
  const now = describeScreen();
  const isExplained = NAMES_REASON.test(words) || explainsClosedCity(words, now);
  const isCity = sceneNow() === SceneType.HOME && !top;
  return [
    isCity && !mapPosition && 'only shows the city',
    now === before && !isExplained && 'nothing happens',
    !!top && PAYMENT_WINDOWS.has(top.panelID) && !MENTIONS_PAYMENT.test(around) && 'asks for money',
    top?.panelID === P.HERO_CAMP_UI && heroFault(),
    wrongTarget(words, now),
    ...(isCity && mapPosition ? buildingFaults(words) : []),
    top?.panelID === P.MAP_CITYOPERATIONG && !highlightedButton() && 'no button of the ring is marked',
    !!highlightedButton()?.grayed && 'the marked button is grey',
    messages.some((line) => CLOSED_MESSAGE.test(line) && !/\d/.test(line)) && 'closed without a reason',
    top?.panelID === P.COMMON_ITEM_ACCESSPOPUP && NEEDED_LEVEL.test(now) && !isExplained && 'looks open and is not',
  ].filter((fault) => fault !== false);
}
