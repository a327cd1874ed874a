import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { type TextId } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Page } from '../ui/framework/Page';
import { LegionApplicants } from './LegionApplicants';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionPosts } from './LegionPosts';
import type { LegionMemberData } from './LegionMemberData';
import { drawMemberRow } from './memberRow';
import { openMember } from './memberActions';
import { type Direction, type MemberKey, memberOrder, reversed, markSortKey, DESCENDING } from './memberOrder';

/** Pages of the controller `c_tab`, by the position of their tabs. */
enum MemberTab {
  POSTS,
  MEMBERS,
  /** Visible only to members who may admit new ones. */
  APPLICATIONS,
}

const TAB_TEXTS: readonly TextId[] = [601382, 601226, 601227];
const MEMBER_KEYS: readonly MemberKey[] = ['job', 'lv', 'pt', 'gx', 'online'];
/** With at most this many members, the list offers to call for recruits. */
const FEW_MEMBERS = 2;

/**
 * Page with three tabs: the posts of the legion with their holders (`LegionPosts`), its members, and the players who
 * have applied to the legion (`LegionApplicants`). `update` redraws all of them after each event that can change them.
 */
export class LegionMember extends Page<'Legion/LegionMember'> {
  private members: LegionMemberData[] = [];
  /** The column by which the members are sorted, with its direction. `setMemberOrder` replaces it. */
  private memberKeys: Partial<Record<MemberKey, Direction>> = { online: DESCENDING };
  private readonly posts = new LegionPosts(this.view, () => this.update());
  private readonly applicants = new LegionApplicants(this.view.getChild('LegionApplyList'));

  constructor() {
    super('Legion/LegionMember');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this.applicants, this.applicants.sortApplicants);
    tabs.numItems = TAB_TEXTS.length;
    tabs.selectedIndex = MemberTab.POSTS;
    const members = view.getChild('list_content');
    members.setVirtual();
    members.setRenderer(this, this.drawMember);
    members.on('clickitem', this, (row: { data: number }) => openMember(row.data));
    this.wireSorting();
    view.getChild('btn_call').onClick(this, LegionLogic.sendResetRecruit);
  }

  private drawTab(tab: MemberTab, item: UiOf<'Legion/LegionMember.lst_tab_item'>): void {
    const canClaimWage = tab === MemberTab.POSTS && LegionData.isMemberShowRedDot();
    const hasApplicants = tab === MemberTab.APPLICATIONS && LegionData.isApplyListShowRedDot();
    item.name = `list_${tab}`;
    item.getChild('title').text = TemplateReader.getLanguageById(TAB_TEXTS[tab]);
    item.showRedPoint(canClaimWage || hasApplicants);
  }

  /** Prepares all three tabs. The members who are online are listed first. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.setMemberOrder('online', DESCENDING);
    this.applicants.open();

    LegionLogic.sendGetMember();
    // Shows the posts at the legion's own reputation level.
    this.posts.open();

    for (const event of [E.LEGION_MEMBER, E.LEGION_APPLY_LIST_UPDATE, E.LEGION_JOB_SALARY_UPDATE, E.LEGION_UPDATE])
      GameEventManager.on(event, this, this.updateSoon);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.LEGION_MY_JOB_MARK_CHANGE, this, LegionLogic.showJobChange);
    const mayAdmitMembers = LegionData.inst.factionJudge('allowjoin');
    if (mayAdmitMembers) LegionLogic.sendGetApplyList();
    return true;
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  /** Redraws the tabs, the members, the applicants and the posts. */
  update(): void {
    const { view } = this;
    const { m_aryMember, levelRow } = LegionData.inst;
    const mayAdmitMembers = LegionData.inst.factionJudge('allowjoin');
    // The tab for applications is the last one.
    const tabCount = mayAdmitMembers ? TAB_TEXTS.length : MemberTab.APPLICATIONS;
    view.getChild('lst_tab').numItems = tabCount;
    const isOpenTabGone = view.getController('c_tab').selectedIndex >= tabCount;
    if (isOpenTabGone) view.setPage('c_tab', MemberTab.POSTS);

    const memberCount = `${m_aryMember.length}/${levelRow?.max ?? 0}`;
    view.getChild('text_num').text = view.getChild('LegionApplyList').getChild('text_num').text = memberCount;
    this.members = [...m_aryMember].sort(memberOrder(this.memberKeys));
    view.getChild('list_content').numItems = this.members.length;

    this.applicants.update();
    this.posts.update();
    this.updateTime();
  }

  /** The column titles sort the lists. A second tap on the same title reverses the order. */
  private wireSorting(): void {
    const titles = this.view.getChild('com_list_title');
    for (const key of MEMBER_KEYS)
      titles.getChild(`btn_sort_${key}`).onSwitch(this, () => {
        this.setMemberOrder(key, reversed(this.memberKeys[key]));
        this.update();
      });
  }

  private setMemberOrder(key: MemberKey, direction: Direction): void {
    this.memberKeys = { [key]: direction };
    const titles = this.view.getChild('com_list_title');
    for (const title of MEMBER_KEYS) markSortKey(titles.getChild(`btn_sort_${title}`), this.memberKeys[title]);
  }

  private drawMember(index: number, item: UiOf<'Legion/member_row'>): void {
    const member = this.members[index];
    drawMemberRow(item, index, member);
    item.getChild('text_level').text = String(member.m_nLevel);
    item.getChild('text_power').text = ComFunConfig.frameValue2(member.m_nPower);
    item.getChild('text_contribute').text = String(member.m_nLegionMoney);
    ComFunConfig.updateBlueVipObj(item, member.nKXBlueStr);
  }

  /** Every second, shows the time until the next wage, and whether officers should call for recruits. */
  private updateTime(): void {
    const { inst } = LegionData;
    const mayRecruitNow = inst.factionJudge('worldInvite') && CharData.time > inst.legionRecruitTime;
    const shouldRecruit = mayRecruitNow && inst.m_aryMember.length <= FEW_MEMBERS;
    this.view.setPage('c1', shouldRecruit);
    this.posts.updateWage();
  }
}
