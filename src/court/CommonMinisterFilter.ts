import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import type { LegionMemberData } from '../legion/LegionMemberData';
import { type Direction, type MemberKey, memberOrder } from '../legion/memberOrder';
import { Job } from '../legion/rules';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { OtherPlayerDataLogic } from '../social/OtherPlayerDataLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import type { CommonMinisterFilterParam } from './CommonMinisterFilterParam';

const COLUMNS = { com_job: 'job', com_level: 'lv', com_power: 'pt', com_contribute: 'gx' } as const;
const NAMES = Object.keys(COLUMNS) as (keyof typeof COLUMNS)[];

/** Who shall have a post of the legion. */
export class CommonMinisterFilter extends QF_Window<'Common/win_set_player'> {
  private post!: CommonMinisterFilterParam;
  private members: LegionMemberData[] = [];
  private order: Partial<Record<MemberKey, Direction>> = {};

  constructor() {
    super('Common/win_set_player');
    const list = this.view.getChild('lis_player');
    list.setVirtual();
    list.setRenderer(this, this.drawMember);
    for (const name of NAMES) this.view.getChild(name).onClick(this, this.sortBy, [name]);
  }

  override onDisplay(record: CommonMinisterFilterParam): boolean {
    super.onDisplay(record);
    this.post = record;
    this.order = {};
    for (const name of NAMES) this.view.getChild(name).setPage('status', 0);
    this.update();
    GameEventManager.on(GameEventType.LEGION_MEMBER, this, this.closeWithProfile);
    return true;
  }

  private update(): void {
    const byColumn = memberOrder(this.order);
    const isSorted = Object.keys(this.order).length > 0;
    const { changeUid } = this.post;
    this.members = [...LegionData.inst.m_aryMember].sort(
      (a, b) => (isSorted ? 0 : Number(b.m_nUID === changeUid) - Number(a.m_nUID === changeUid)) || byColumn(a, b),
    );
    this.view.getChild('lis_player').numItems = this.members.length;
  }

  /** The lowest first, then the highest. */
  private sortBy(chosen: keyof typeof COLUMNS): void {
    const rises = this.view.getChild(chosen).getController('status').selectedIndex !== 2;
    for (const name of NAMES) this.view.getChild(name).setPage('status', name !== chosen ? 0 : rises ? 2 : 1);
    this.order = { [COLUMNS[chosen]]: rises ? 1 : -1 };
    this.update();
  }

  private drawMember(index: number, item: UiOf<'Common/set_player_row'>): void {
    const member = this.members[index];
    const { m_nUID: uid } = member;
    item.name = `member_${uid}`;
    item.setPage('row', index % 2);
    item.setPage('my', uid === CharData.playerUid ? 2 : uid === this.post.changeUid ? 1 : 0);
    const head = item.getChild('com_userhead');
    PlayerHeadFrameLogic.updateHead(head, member.m_strHead);
    item.getChild('text_name').text = member.m_strName;
    item.getChild('text_job').text =
      TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, member.m_nJob)?.name ?? '';
    item.getChild('text_level').text = String(member.m_nLevel);
    item.getChild('text_power').text = ComFunConfig.frameValue2(member.m_nPower);
    item.getChild('text_contribute').text = String(member.m_nLegionMoney);
    for (const button of [head, item.getChild('btn_set'), item.getChild('btn_noset')]) button.offAll(this);
    head.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid }));
    const { changeJob, changeJobType, changeJobSite } = this.post;
    item.getChild('btn_set').onClick(this, () => this.change(member, changeJob, changeJobType, changeJobSite));
    item.getChild('btn_noset').onClick(this, () => {
      if (changeJob !== Job.MEMBER) this.change(member, Job.MEMBER);
    });
  }

  private change(member: LegionMemberData, regimentJob: Job, jobType = 0, jobSite = 0): void {
    const { inst } = LegionData;
    const { changeJob } = this.post;
    const mayGive =
      OtherPlayerDataLogic.inst.isShowChangeBtn() &&
      member.m_nJob > inst.ownJob &&
      (changeJob === Job.LEADER || changeJob > inst.ownJob);
    if (!mayGive) prompt(Text.NOT_YOURS_TO_GIVE);
    else if (inst.ownJob !== Job.LEADER && inst.m_nJobGetType === LegionData.LEGION_ZHIDU_YIHUI)
      prompt(Text.LEADER_GIVES_POSTS);
    else {
      if (inst.ownJob === Job.LEADER) inst.m_nLegionMark = '';
      LegionLogic.sendChangeJob({ uid: member.m_nUID, regimentJob, jobType, jobSite });
    }
  }

  private closeWithProfile(): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_PLAYER_INFORMATION);
    this.closeInterface();
  }
}
