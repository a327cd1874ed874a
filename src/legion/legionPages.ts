import type { Page } from '../ui/framework/Page';

/**
 * Pages of the legion's main window, by their position in its list. Each feature registers its own pages in
 * `legionPages`.
 */
export enum LegionTab {
  AFFAIRS,
  MAP,
  MEMBERS,
  TASKS,
  SKILLS,
  BARRACKS,
}

export const legionPages = new Map<LegionTab, () => Page>();
