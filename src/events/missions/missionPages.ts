import type { Page } from '../../ui/framework/Page';
import { Mode } from './missionTabs';

/** Shown and hidden by the window, which hands over nothing else but the chapter. */
export type MissionPage = new (chapter?: number) => Page;

/** The page of each tab, from the first on. */
export const MISSION_PAGES: Record<Mode, MissionPage[]> = {
  [Mode.CHAPTERS]: [],
  [Mode.LATER_ROUNDS]: [],
  [Mode.SEASON_AHEAD]: [],
  [Mode.SEASON]: [],
};
