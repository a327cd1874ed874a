import type { Page } from '../ui/framework/Page';

/** The pages of the legion's window, by their place in its list. Each feature adds its own. */
export enum LegionTab {
  AFFAIRS,
  MAP,
  MEMBERS,
  TASKS,
  SKILLS,
  BARRACKS,
}

export const legionPages = new Map<LegionTab, () => Page>();
