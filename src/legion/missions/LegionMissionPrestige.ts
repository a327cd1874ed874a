/*
 * Lists the legion's members in a virtual list that can be sorted by column. Column and direction
 * are kept as state, and `sort` is the way to change them: it updates the arrows and then calls
 * `update`, which rebuilds the sorted array that `draw` reads by index. A tap on a row opens that
 * member.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Page } from '../../ui/framework/Page';
import { LegionData } from '../LegionData';
import type { LegionMemberData } from '../LegionMemberData';
import { drawMemberRow } from '../memberRow';
import { openMember } from '../memberActions';
import { type Direction, type MemberKey, prestigeOrder, sortPage } from '../memberOrder';

const COLUMNS: readonly MemberKey[] = ['job', 'lv', 'pt', 'gx', 'online'];

/** Prestige that each member has earned for the legion. */
export class LegionMissionPrestige extends Page<'Legion/com_member'> {
  private members: LegionMemberData[] = [];
  private column: MemberKey = 'online';
  /**
   * 1 is ascending, -1 descending.
   */
  private direction: Direction = -1;

  constructor() {
    super('Legion/com_member');
    const { view } = this;
    for (const column of COLUMNS)
      view.getChild(`btn_sort_${column}`).onSwitch(this, () => {
        // Another tap on the same column sorts the other way round.
        const wasAscending = column === this.column && this.direction === 1;
        // A new column starts ascending. After opening with 'online' and -1, a first tap on that
        // column gives 1 and a second one -1 again.
        this.sort(column, wasAscending ? -1 : 1);
      });
    const list = view.getChild('list_content');
    list.setVirtual();
    list.setRenderer(this, this.draw);
    list.on('clickitem', this, (row: { data: number }) => openMember(row.data));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.sort('online', -1);
    // Puts the rebuild off instead of running it inside the event, and keeps the chosen column and
    // direction.
    GameEventManager.on(GameEventType.LEGION_MEMBER, this, () => timer.callLater(this, this.update));
    return true;
  }

  /** Sorts the members by a column, whose title then shows an arrow. */
  private sort(column: MemberKey, direction: Direction): void {
    this.column = column;
    this.direction = direction;
    for (const each of COLUMNS) {
      const title: UiButton<'Common/sort_key'> = this.view.getChild(`btn_sort_${each}`);
      // The other columns get 0, so that just one title shows a direction.
      title.setPage('status', sortPage(each === column ? direction : 0));
    }
    this.update();
  }

  private update(): void {
    // Sorts a copy, since `sort` works in place and would otherwise reorder the member array in
    // `LegionData`. The array must be set before `numItems`, which makes the list draw from it.
    this.members = [...LegionData.inst.m_aryMember].sort(prestigeOrder(this.column, this.direction));
    this.view.getChild('list_content').numItems = this.members.length;
  }

  /** Shows a member with the prestige that he earned last week and has earned this week. */
  private draw(index: number, item: UiOf<'Legion/com_member.list_content_item'>): void {
    const member = this.members[index];
    drawMemberRow(item, index, member);
    item.getChild('text_lv').text = String(member.m_nLevel);
    item.getChild('text_pt').text = String(member.m_nLastWeekPrestige);
    item.getChild('text_gx').text = String(member.m_nCurPrestige);
  }
}
