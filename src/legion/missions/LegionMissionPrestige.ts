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
  private key: MemberKey = 'online';
  private direction: Direction = -1;

  constructor() {
    super('Legion/com_member');
    const { view } = this;
    for (const key of COLUMNS)
      view
        .getChild(`btn_sort_${key}`)
        .onSwitch(this, () => this.sort(key, key === this.key && this.direction === 1 ? -1 : 1));
    const list = view.getChild('list_content');
    list.setVirtual();
    list.setRenderer(this, this.draw);
    list.on('clickitem', this, (row: { data: number }) => openMember(row.data));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.sort('online', -1);
    GameEventManager.on(GameEventType.LEGION_MEMBER, this, () => timer.callLater(this, this.update));
    return true;
  }

  private sort(key: MemberKey, direction: Direction): void {
    this.key = key;
    this.direction = direction;
    for (const one of COLUMNS) {
      const title: UiButton<'Common/sort_key'> = this.view.getChild(`btn_sort_${one}`);
      title.setPage('status', sortPage(one === key ? direction : 0));
    }
    this.update();
  }

  private update(): void {
    this.members = [...LegionData.inst.m_aryMember].sort(prestigeOrder(this.key, this.direction));
    this.view.getChild('list_content').numItems = this.members.length;
  }

  private draw(index: number, item: UiOf<'Legion/com_member.list_content_item'>): void {
    const member = this.members[index];
    drawMemberRow(item, index, member);
    item.getChild('text_lv').text = String(member.m_nLevel);
    item.getChild('text_pt').text = String(member.m_nLastWeekPrestige);
    item.getChild('text_gx').text = String(member.m_nCurPrestige);
  }
}
