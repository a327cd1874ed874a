import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { Setting, type SettingId } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { CharData } from '../../player/CharData';
import { ActivityCrossPreheatLogic } from '../ActivityCrossPreheatLogic';
import { ServerMissionLogic } from '../ServerMissionLogic';

/** Phases of the server. The phase decides which tabs the window of the server missions has. */
export enum Mode {
  CHAPTERS,
  AFTER_CHAPTERS,
  SEASON_AHEAD,
  SEASON,
}

/** State of a tab, which is also the page of its controller "c_state". */
export enum Tab {
  OPEN,
  LOCKED,
  OPENS_SOON,
}

const PREVIEW_TEXT = 110065;
const LIBERATION_TEXT = 108462;
const SEASON_TABS_SETTING = 1022028;
/** Index of the throne's title among the titles of the tabs. */
const THRONE_TITLE = 3;
const PAGES_WITH_RED_DOT = [1, 2, 3, 4];

const OPEN_TAB = { state: Tab.OPEN, opensAt: 0 };
const LOCKED_TAB = { state: Tab.LOCKED, opensAt: 0 };

const isRunning = (type: ActivityDefineType) => !!ActivityLogic.inst.getDataByDefineType(type);

export function currentMode(): Mode {
  if (isRunning(ActivityDefineType.CROSSSERVICE_COMPETING)) return Mode.SEASON;
  if (isRunning(ActivityDefineType.CROSSSERVICE_PREHEAT)) return Mode.SEASON_AHEAD;
  return ServerMissionLogic.inst.isFirstRound() ? Mode.CHAPTERS : Mode.AFTER_CHAPTERS;
}

/** During the chapters there is a tab for each, later there are two. */
export function tabCount(mode: Mode): number {
  if (mode === Mode.SEASON_AHEAD) return 1;
  return (mode === Mode.CHAPTERS && ServerMissionLogic.inst.getChapterCount()) || 2;
}

/** Page for a requested page number. A number after the last tab opens the first page, except during the chapters. */
export const pageIn = (mode: Mode, page: number): number =>
  mode !== Mode.CHAPTERS && page > tabCount(mode) ? 1 : page;

/** The page that opens when none is requested: during the chapters the first one with a red dot, or the current one. */
export function firstPage(mode: Mode): number {
  if (mode !== Mode.CHAPTERS) return 1;
  return (
    PAGES_WITH_RED_DOT.find((page) => ServerMissionLogic.isShowRedDot(page)) ?? ServerMissionLogic.inst.getChapterID()
  );
}

/** Title of a tab. `page` is counted from 1. A season (contest of four servers) has tabs of its own. */
export function tabTitle(mode: Mode, page: number): string {
  const titlesOf = (setting: SettingId) => splitPlaces(TemplateReader.getGameConfig(setting));
  switch (mode) {
    case Mode.CHAPTERS:
      return ServerMissionLogic.inst.getChapterName(page);
    case Mode.SEASON_AHEAD:
      return TemplateReader.getLanguageById(PREVIEW_TEXT);
    case Mode.SEASON:
      return titlesOf(SEASON_TABS_SETTING)[page - 1] ?? '';
    case Mode.AFTER_CHAPTERS: {
      // The first tab is about freeing the cities, the second about the throne.
      const isCitiesPage = page === 1;
      if (isCitiesPage) return TemplateReader.getLanguageById(LIBERATION_TEXT);
      return titlesOf(Setting.MISSION_TABS)[THRONE_TITLE] ?? '';
    }
  }
}

export function hasTabNews(mode: Mode, page: number): boolean {
  if (mode === Mode.SEASON) return false;
  return mode === Mode.SEASON_AHEAD
    ? ActivityCrossPreheatLogic.getShopRedPoint()
    : ServerMissionLogic.isShowRedDot(page);
}

/**
 * State of a tab. The last tab is about the war for the throne, the others about the chapters. Only the next chapter
 * shows when it opens.
 */
export function tabState(mode: Mode, page: number): { state: Tab; opensAt: number } {
  if (mode === Mode.SEASON || mode === Mode.SEASON_AHEAD) return OPEN_TAB;
  if (page === tabCount(mode)) return throneTabState();
  const missions = ServerMissionLogic.inst;
  const chapter = missions.getChapterID();
  if (page <= chapter) return OPEN_TAB;
  const isNext = mode === Mode.CHAPTERS && page === chapter + 1;
  return isNext ? { state: Tab.OPENS_SOON, opensAt: missions.getChapterStarTime(page) } : LOCKED_TAB;
}

/**
 * The tab of the throne is locked until the event in which computer players attack the cities is over. Then it shows when
 * the next war for the throne begins.
 */
function throneTabState(): { state: Tab; opensAt: number } {
  if (!ServerMissionLogic.inst.isCounterattackOver()) return LOCKED_TAB;
  const { nNextStarTime: opensAt } = DynastyLogic.inst.m_data;
  const waitsForWar = !isRunning(ActivityDefineType.DYNASTY) && opensAt > CharData.time;
  return waitsForWar ? { state: Tab.OPENS_SOON, opensAt } : OPEN_TAB;
}
