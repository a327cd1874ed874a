import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { CharData } from '../../player/CharData';
import { ActivityCrossPreheatLogic } from '../ActivityCrossPreheatLogic';
import { ServerMissionLogic } from '../ServerMissionLogic';

/** Phases of the server. The phase decides which tabs the window of the server missions has. */
export enum Mode {
  CHAPTERS,
  LATER_ROUNDS,
  SEASON_AHEAD,
  SEASON,
}

export enum Tab {
  OPEN,
  LOCKED,
  OPENS_SOON,
}

const PREVIEW_TEXT = 110065;
const LIBERATION_TEXT = 108462;
const SEASON_TABS_SETTING = 1022028;
const THRONE_TITLE = 3;
const PAGES_WITH_RED_DOT = [1, 2, 3, 4];

const isRunning = (type: ActivityDefineType) => !!ActivityLogic.inst.getDataByDefineType(type);

export function currentMode(): Mode {
  if (isRunning(ActivityDefineType.CROSSSERVICE_COMPETING)) return Mode.SEASON;
  if (isRunning(ActivityDefineType.CROSSSERVICE_PREHEAT)) return Mode.SEASON_AHEAD;
  return ServerMissionLogic.inst.isFirstRound() ? Mode.CHAPTERS : Mode.LATER_ROUNDS;
}

export function tabCount(mode: Mode): number {
  if (mode === Mode.SEASON_AHEAD) return 1;
  return (mode === Mode.CHAPTERS && ServerMissionLogic.inst.getChapterCount()) || 2;
}

/** Page for a requested page number. A number after the last tab opens the first page, except during the chapters. */
export const pageIn = (mode: Mode, page: number): number =>
  mode !== Mode.CHAPTERS && page > tabCount(mode) ? 1 : page;

/** The page that opens when none is requested. */
export function firstPage(mode: Mode): number {
  if (mode !== Mode.CHAPTERS) return 1;
  return (
    PAGES_WITH_RED_DOT.find((page) => ServerMissionLogic.isShowRedDot(page)) ?? ServerMissionLogic.inst.getChapterID()
  );
}

export function tabTitle(mode: Mode, page: number): string {
  switch (mode) {
    case Mode.CHAPTERS:
      return ServerMissionLogic.inst.getChapterName(page);
    case Mode.SEASON_AHEAD:
      return TemplateReader.getLanguageById(PREVIEW_TEXT);
    case Mode.SEASON:
      return splitPlaces(TemplateReader.getGameConfig(SEASON_TABS_SETTING))[page - 1] ?? '';
    case Mode.LATER_ROUNDS:
      return page === 1
        ? TemplateReader.getLanguageById(LIBERATION_TEXT)
        : (splitPlaces(TemplateReader.getGameConfig(Setting.MISSION_TABS))[THRONE_TITLE] ?? '');
  }
}

export function hasTabNews(mode: Mode, page: number): boolean {
  if (mode === Mode.SEASON) return false;
  return mode === Mode.SEASON_AHEAD
    ? ActivityCrossPreheatLogic.getShopRedPoint()
    : ServerMissionLogic.isShowRedDot(page);
}

/**
 * State of a tab. The last tab is about the war for the throne. It is locked until the event in which computer players
 * attack the cities is over, and then shows when the next war for the throne begins.
 */
export function tabState(mode: Mode, page: number): { state: Tab; opensAt: number } {
  const missions = ServerMissionLogic.inst;
  const open = { state: Tab.OPEN, opensAt: 0 };
  if (mode === Mode.SEASON || mode === Mode.SEASON_AHEAD) return open;
  if (page === tabCount(mode)) {
    if (!missions.isCounterattackOver()) return { state: Tab.LOCKED, opensAt: 0 };
    const { nNextStarTime: opensAt } = DynastyLogic.inst.m_data;
    const waits = !isRunning(ActivityDefineType.DYNASTY) && opensAt > CharData.time;
    return waits ? { state: Tab.OPENS_SOON, opensAt } : open;
  }
  const chapter = missions.getChapterID();
  if (page <= chapter) return open;
  return mode === Mode.CHAPTERS && page === chapter + 1
    ? { state: Tab.OPENS_SOON, opensAt: missions.getChapterStarTime(page) }
    : { state: Tab.LOCKED, opensAt: 0 };
}
