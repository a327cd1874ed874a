import { ComFunConfig } from '../../core/ComFunConfig';
import { DAY } from '../../core/day';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { jobName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Page } from '../../ui/framework/Page';
import { LegionData } from '../LegionData';
import type { LegionMemberData } from '../LegionMemberData';
import { openMember } from '../memberActions';
import { type Direction, type MemberKey, prestigeOrder } from '../memberOrder';

const KEYS: readonly MemberKey[] = ['job', 'lv', 'pt', 'gx', 'online'];
const LONGEST_ABSENCE = 7 * DAY;

/** What each member does for the name of the legion. */
export class LegionMissionPrestige extends Page<'Legion/com_member'> {
  private members: LegionMemberData[] = [];
  private key: MemberKey = 'online';
  private direction: Direction = -1;

  constructor() {
    super('Legion/com_member');
    const { view } = this;
    for (const key of KEYS)
      view
        .getChild(`btn_sort_${key}`)
        .onClick(this, () => this.sort(key, key === this.key && this.direction === 1 ? -1 : 1));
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
    Object.assign(this, { key, direction });
    for (const one of KEYS) {
      const title: UiButton<'Common/sort_key'> = this.view.getChild(`btn_sort_${one}`);
      title.setPage('status', one !== key ? 0 : direction === -1 ? 1 : 2);
    }
    this.update();
  }

  private update(): void {
    this.members = [...LegionData.inst.m_aryMember].sort(prestigeOrder(this.key, this.direction));
    this.view.getChild('list_content').numItems = this.members.length;
  }

  private draw(index: number, item: UiOf<'Legion/com_member.list_content_item'>): void {
    const member = this.members[index];
    const { playerUid, time } = ManageBasis.CharData;
    item.data = member.m_nUID;
    item.name = `member_${member.m_nUID}`;
    item.setPage('online', member.m_nUID === playerUid ? 2 : member.m_nState);
    item.setPage('row', index % 2);
    PlayerHeadFrameLogic.updateHead(item.getChild('com_userhead'), member.m_strHead);
    item.getChild('text_name').text = member.m_strName;
    item.getChild('text_job').text = jobName(member.m_nJob);
    item.getChild('text_lv').text = String(member.m_nLevel);
    item.getChild('text_pt').text = String(member.m_nLastWeekPrestige);
    item.getChild('text_gx').text = String(member.m_nCurPrestige);
    item.getChild('text_state').text = member.m_nState
      ? TemplateReader.getLanguageById(Text.ONLINE)
      : ComFunConfig.frameTimeOffline(Math.min(LONGEST_ABSENCE, time - member.m_nLastLoginTime));
  }
}
