import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { measureText } from '../../engine/ui/UiText';

const PADDING = 24;
const MIN_TAB_WIDTH = 64;

/**
 * Fills the tabs of a filter: `allName` first, then `count` others. Each tab is as wide as its name. If the names are
 * too long for the list, all tabs shrink by the same factor.
 */
export function nameTabs(tabs: UiList, allName: string, count: number, nameOf: (number: number) => string): void {
  const names = [allName, ...Array.from({ length: count }, (_, i) => nameOf(i + 1))];
  let shrinkFactor = 1;
  const naturalWidth = (tab: UiOf<'HeroTeam/tab_small'>, name: string) => {
    const { fontSize, font } = tab.getChild('title');
    return Math.max(MIN_TAB_WIDTH, Math.ceil(measureText(name, fontSize, font)) + PADDING);
  };
  tabs.itemRenderer = (index: number, tab: UiOf<'HeroTeam/tab_small'>) => {
    // The font is known only from a tab, so the first one to be drawn calculates the factor for all.
    if (!index) {
      const widthForTabs = tabs.width - tabs.columnGap * (names.length - 1);
      shrinkFactor = Math.min(1, widthForTabs / names.reduce((sum, name) => sum + naturalWidth(tab, name), 0));
    }
    tab.getChild('title').text = names[index];
    tab.width = naturalWidth(tab, names[index]) * shrinkFactor;
  };
  tabs.numItems = names.length;
}
