import { TemplateReader } from '../core/TemplateReader';
import { type TextId } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import { hitsAny, cancelOutsideClick } from '../engine/ui/onlyCloses';
import type { UiOf } from '../engine/ui/UiComponent';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { search } from './legionChoice';
import type { LegionListData } from './LegionListData';

/** Kinds of legions that the player can choose to see. */
enum Filter {
  ALL,
  /** Legions that need not approve an application. */
  OPEN_TO_ALL,
  /** The player can choose this only in a season, when legions of several servers are listed. */
  OWN_SERVER,
}

const FILTER_TEXTS: readonly TextId[] = [601193, 601194, 601716];

/**
 * The filter and the search text of the list of legions. A menu offers the filters; the list calls `findLegions` to
 * apply both.
 */
export class LegionFilter {
  private filter = Filter.ALL;

  constructor(
    private readonly view: UiOf<'Legion/LegionList_temp'>,
    /** Called when the player has chosen a filter. */
    changed: () => void,
  ) {
    const filters = view.getChild('com_screen').getChild('list_content');
    filters.setRenderer(this, (index: number, item: UiOf<'Legion/list_filter.list_content_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(FILTER_TEXTS[index]);
    });
    // The filter list is a child of its button, so this click also closes it.
    filters.on('clickitem', this, () => {
      this.chooseFilter(filters.selectedIndex);
      changed();
    });
  }

  /** Empties the search text and selects the filter that shows all legions. */
  reset(): void {
    const { view } = this;
    const filterMenu = view.getChild('com_screen');
    const isSeason = CrossServerLogic.inst.isCrossService();
    view.getChild('text_search').text = '';
    view.setPage('scope', isSeason);
    // The last filter, `OWN_SERVER`, is offered only in a season.
    filterMenu.getChild('list_content').numItems = FILTER_TEXTS.length - (isSeason ? 0 : 1);
    filterMenu.selected = false;
    this.chooseFilter(Filter.ALL);
  }

  private chooseFilter(filter: Filter): void {
    this.filter = filter;
    const filterMenu = this.view.getChild('com_screen');
    filterMenu.getChild('list_content').selectedIndex = filter;
    filterMenu.getChild('title').text = TemplateReader.getLanguageById(FILTER_TEXTS[filter]);
  }

  /** Closes the open filter list when the player taps outside it. */
  closeMenu(info: PointerInfo): void {
    const filterMenu = this.view.getChild('com_screen');
    const isOpen = filterMenu.selected;
    if (!isOpen || hitsAny(info, filterMenu.node)) return;
    cancelOutsideClick(info);
    filterMenu.selected = false;
  }

  /** A search by name also finds legions of other servers, except with the filter `OWN_SERVER`. */
  private passesFilter(row: LegionListData, isSearchByName: boolean): boolean {
    if (this.filter === Filter.ALL) return true;
    if (this.filter === Filter.OWN_SERVER) return isOfOwnServer(row);
    return !row.m_bApplyApproval && (isSearchByName || isOfOwnServer(row));
  }

  /** The legions that match the filter and the search text. Empty without both. */
  findLegions(rows: readonly LegionListData[], text: string): LegionListData[] {
    const isSearchByName = text !== '';
    if (!isSearchByName && this.filter === Filter.ALL) return [];
    const candidates = isSearchByName ? search(rows, text) : rows;
    return candidates.filter((row) => this.passesFilter(row, isSearchByName));
  }
}

export function isOfOwnServer({ m_nUID }: LegionListData): boolean {
  const { inst } = CrossServerLogic;
  return !inst.isCrossService() || inst.getServiceIDByLegionID(m_nUID) === inst.getOwnServiceID();
}
