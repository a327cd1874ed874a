import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';

export type RankRow = RowOf<'Rank'>;

const GROUP_COUNT = 6;
/** Heights in pixels of a group's title and of one of its rankings. */
const TITLE_HEIGHT = 56;
const RANKING_HEIGHT = 64;

/**
 * List at the left of the ranking window: groups, such as "Lords", each with its rankings. One group is open at a time.
 * A tap on a group or a ranking calls `select`.
 *
 * The id of a ranking is that of its group and its position there: 203 is ranking 3 of group 2.
 */
export class RankingList {
  private openGroup = 0;
  private selected: RankRow | null = null;

  constructor(
    private readonly list: UiList<UiOf<'Rank/rank_group'>>,
    /** Called with the ranking that the player has selected. */
    private readonly onSelect: (ranking: RankRow) => void,
  ) {
    list.setRenderer(this, this.drawGroup);
  }

  /**
   * Opens the group at `place` in the list, from 1, with its ranking number `wanted`. Without them, opens the first.
   */
  openAt(place = 1, wanted = 0): void {
    const exists = place > 0 && place <= GROUP_COUNT;
    this.open(groupAt(exists ? place : 1), wanted);
  }

  private open(group: number, wanted = 0): void {
    this.openGroup = group;
    const rankings = openRankings(group);
    const ranking = rankings.find(({ id }) => id === 100 * group + wanted) ?? rankings[0];
    if (ranking) this.select(ranking);
    else this.draw();
  }

  /** Marks a ranking as selected, and lets the window show it. */
  select(ranking: RankRow): void {
    this.selected = ranking;
    this.draw();
    this.onSelect(ranking);
  }

  private draw(): void {
    this.list.numItems = GROUP_COUNT;
  }

  /** Draws a group and, if it is open, its rankings. Hides it, with height 0, while none of them is available. */
  private drawGroup(index: number, item: UiOf<'Rank/rank_group'>): void {
    const place = index + 1;
    const group = groupAt(place);
    const rankings = openRankings(group);
    const isOpen = group === this.openGroup;
    const shownHeight = isOpen ? TITLE_HEIGHT + RANKING_HEIGHT * rankings.length : TITLE_HEIGHT;
    item.visible = rankings.length > 0;
    item.height = rankings.length ? shownHeight : 0;
    // During a season (a contest between several servers), a globe marks the groups of lords and of legions.
    item.setPage('c_cross', place <= 2 && CrossServerLogic.inst.isCrossService());
    item.setPage('c_open', isOpen);
    item.getChild('title').text = groupRow(place)?.title ?? '';
    item.getChild('btn_select').offAll(this);
    item.getChild('btn_select').onClick(this, () => this.open(group));

    const list = item.getChild('list');
    list.height = RANKING_HEIGHT * rankings.length;
    list.itemRenderer = (position, button) => ((button as UiButton).title = rankings[position].title);
    list.numItems = isOpen ? rankings.length : 0;
    list.selectedIndex = rankings.findIndex(({ id }) => id === this.selected?.id);
    list.offAll(this);
    list.on('clickitem', this, () => this.select(rankings[list.selectedIndex]));
  }
}

/** Table row of the group at `place` in the list, from 1. */
const groupRow = (place: number) => TemplateReader.getTemplateById(TemplateReader.RANK, place);
/** Number of the group at `place`. The ids of its rankings are this number times 100 plus their position. */
const groupAt = (place: number) => Number(groupRow(place)?.ranktype);

/** Rankings of a group that the player's level has opened. */
function openRankings(group: number): RankRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.RANK).filter(
    ({ id, functionLv }) => Math.floor(id / 100) === group && functionLv <= CharData.lv,
  );
}
