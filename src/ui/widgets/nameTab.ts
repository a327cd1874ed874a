import type { UiOf } from '../../engine/ui/UiComponent';

const PADDING = 24;

/** Names the tab of a filter; it becomes as wide as its name. */
export function nameTab(tab: UiOf<'HeroTeam/tab_small'>, name: string): void {
  const title = tab.getChild('title');
  title.text = name;
  tab.width = Math.max(64, title.textWidth + PADDING);
}
