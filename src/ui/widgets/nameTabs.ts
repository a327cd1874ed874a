import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { measureText } from '../../engine/ui/UiText';

const PADDING = 24;
const MIN_TAB_WIDTH = 64;

type Tab = UiOf<'HeroTeam/tab_small'>;

/** Fills the tabs of a filter: `allName` first, then `count` others. Each tab is as wide as its name. */
export function nameTabs(tabs: UiList, allName: string, count: number, nameOf: (number: number) => string): void {
  const names = [allName, ...Array.from({ length: count }, (_, i) => nameOf(i + 1))];
  // If the names are too long for the list, all tabs shrink by the same factor.
  let shrinkFactor = 1;
  tabs.itemRenderer = (index: number, tab: Tab) => {
    const isFirst = index === 0;
    // The names can be measured only now, because the first tab knows their font.
    if (isFirst) shrinkFactor = shrinkFactorFor(names, tabs, tab);
    tab.getChild('title').text = names[index];
    tab.width = naturalWidth(names[index], tab) * shrinkFactor;
  };
  tabs.numItems = names.length;
}

function shrinkFactorFor(names: readonly string[], tabs: UiList, tab: Tab): number {
  const widthForTabs = tabs.width - tabs.columnGap * (names.length - 1);
  const neededWidth = names.reduce((sum, name) => sum + naturalWidth(name, tab), 0);
  return Math.min(1, widthForTabs / neededWidth);
}

/** Width of a tab with this name, in the font of `tab`. */
function naturalWidth(name: string, tab: Tab): number {
  const { fontSize, font } = tab.getChild('title');
  return Math.max(MIN_TAB_WIDTH, Math.ceil(measureText(name, fontSize, font)) + PADDING);
}
