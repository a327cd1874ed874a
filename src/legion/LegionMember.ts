import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { keepPlayerEdits } from '../core/keepPlayerEdits';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { keepRows } from '../core/keepRows';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Page } from '../ui/framework/Page';
import { CityData } from '../worldmap/CityData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionMemberData } from './LegionMemberData';
import type { LegionApplyData } from './legionRecords';
import { drawMemberRow } from './memberRow';
import { openMember } from './memberActions';
import {
  applicantOrder,
  type Direction,
  type MemberKey,
  memberOrder,
  sortPage,
  DESCENDING,
  ASCENDING,
} from './memberOrder';
import { ProfileFor } from '../social/PlayerInfosData';
import { Job, seatHolders, SeatKind, seatsOf, JobSystem } from './postRules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { LeginJobInfoData } from './LeginJobInfoData';

/** Pages of the controller `c_tab`, by the position of their tabs. */
enum MemberTab {
  POSTS,
  MEMBERS,
  /** Visible only to members who may admit new ones. */
  APPLICATIONS,
}
const TAB_TEXTS: readonly TextId[] = [601382, 601226, 601227];
const NEXT_WAGE_TEXT = 601332;
const MOST_POWER_SETTING = 1127023;
const LEADER_ONLY_TEXT = 601354;
const NEXT_CHANGE_TEXT = 601355;
const ASK_CHANGE_TEXT = 601356;
/** Names of the ways to fill posts (`JobSystem`), which count from 1. */
const SYSTEM_TEXTS: readonly TextId[] = [601351, 601352];
const HELP_TEXT = 9900146;

/** Answers to an applicant. */
const REFUSE = 0;
const ADMIT = 1;

const MEMBER_KEYS: readonly MemberKey[] = ['job', 'lv', 'pt', 'gx', 'online'];
const APPLICANT_KEYS = ['lv', 'pt'] as const;
const LEVEL_DIGITS = 3;
const POWER_DIGITS = 9;

/** With at most this many members, the list offers to call for recruits. */
const FEW_MEMBERS = 2;

/** Seats (places) of a post that are for the members with the most power, or for those with the most contribution. */
interface SeatGroup {
  job: Job;
  kind: SeatKind;
  /** Number of these seats in `contestWait`. */
  contestKind: number;
}
/** The lists in the view that show the seats of each post. */
const SEAT_LISTS = {
  list_gx_tu: { job: Job.LEADER, kind: SeatKind.CONTRIBUTION, contestKind: 0 },
  list_gx_fu: { job: Job.DEPUTY, kind: SeatKind.CONTRIBUTION, contestKind: 1 },
  list_zl_fu: { job: Job.DEPUTY, kind: SeatKind.POWER, contestKind: 2 },
  list_gx_jy: { job: Job.CAPTAIN, kind: SeatKind.CONTRIBUTION, contestKind: 3 },
  list_zl_jy: { job: Job.CAPTAIN, kind: SeatKind.POWER, contestKind: 4 },
} satisfies Record<string, SeatGroup>;
const SEAT_LIST_NAMES = Object.keys(SEAT_LISTS) as (keyof typeof SEAT_LISTS)[];
/** Pages of the controller `state` of a seat. */
enum SeatPage {
  HELD = 1,
  VACANT,
  /** At another reputation level than the legion's own, seats have no holders. */
  OTHER_FAME,
}

/** Pages of the controller `state`: the shown reputation level, compared with the legion's own. */
enum ShownFame {
  OWN,
  HIGHER,
  LOWER,
}
/** Pages of the controller `state` in the list of reputation levels. */
enum FamePage {
  PASSED,
  NEXT,
  OWN,
  LATER,
}
/** Pages of the controller `c_fun` of the wage. */
enum WagePage {
  CLAIMABLE,
  LATER,
  NONE,
}

type Fame = TableRows['FACTION_FAME'];
/** Requirements for applicants: level, power, and whether an officer must approve. */
type Requirements = readonly [number, number, boolean];
/** A seat of a post, in the fields of the window that opens for it. */
type Seat = Pick<LeginJobInfoData, 'selectJobTitle' | 'selectJobType' | 'selectJobSite' | 'selectJobNum'>;

/**
 * Page with three tabs: the posts of the legion with their holders, its members, and the applicants. The posts depend on the
 * legion's reputation level; the player can also look at other levels (`viewFame`). `update` redraws all tabs.
 */
export class LegionMember extends Page<'Legion/LegionMember'> {
  private members: LegionMemberData[] = [];
  private memberKeys: Partial<Record<MemberKey, Direction>> = { online: DESCENDING };
  private applicantKeys: Partial<Record<'lv' | 'pt', Direction>> = { lv: DESCENDING };
  private readonly posts = this.view.getChild('com_guanzhi');
  private readonly applications = this.view.getChild('LegionApplyList');
  /** Index of the shown reputation level. */
  private fameIndex = 0;
  private applicants: LegionApplyData[] = [];
  /** The legion's requirements that this window has shown last, to find out what another officer has changed. */
  private lastRequirements: Requirements = [0, 0, false];

  constructor() {
    super('Legion/LegionMember');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, this.sortApplicants);
    tabs.numItems = TAB_TEXTS.length;
    tabs.selectedIndex = MemberTab.POSTS;
    const members = view.getChild('list_content');
    members.setVirtual();
    members.setRenderer(this, this.drawMember);
    members.on('clickitem', this, (row: { data: number }) => openMember(row.data));
    this.wireSorting();
    view.getChild('btn_call').onClick(this, LegionLogic.sendResetRecruit);
    this.wireApplications();
    this.wirePosts();
  }

  private drawTab(tab: MemberTab, item: UiOf<'Legion/LegionMember.lst_tab_item'>): void {
    const canClaimWage = tab === MemberTab.POSTS && LegionData.isMemberShowRedDot();
    const hasApplicants = tab === MemberTab.APPLICATIONS && LegionData.isApplyListShowRedDot();
    item.name = `list_${tab}`;
    item.getChild('title').text = TemplateReader.getLanguageById(TAB_TEXTS[tab]);
    item.showRedPoint(canClaimWage || hasApplicants);
  }

  /** Prepares the list of applicants and the inputs for the requirements that they must meet. */
  private wireApplications(): void {
    const { applications } = this;
    const [levelInput, powerInput] = this.limits;
    const applicants = applications.getChild('lst_content');
    applicants.setVirtual();
    applicants.setRenderer(this, this.drawApplicant);
    applications.getChild('text_limit_level_title').text = TemplateReader.getLanguageById(Text.LEVEL_FROM);
    applications.getChild('text_limit_power_title').text = TemplateReader.getLanguageById(Text.POWER_FROM);
    levelInput.maxLength = LEVEL_DIGITS;
    powerInput.maxLength = POWER_DIGITS;
    for (const input of [levelInput, powerInput]) {
      input.restrict = '0-9';
      input.on('change', this, this.checkLimits);
    }
    applications.getChild('btn_approval').onClick(this, this.enableSave);
    applications.getChild('btn_limit').onClick(this, this.saveLimits);
  }

  /** Prepares the buttons and lists of the page with the posts. */
  private wirePosts(): void {
    const { view, posts } = this;
    posts.getChild('btn_box').onClick(this, this.claimOrShowWage);
    posts.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, posts.getChild('btn_help')));
    posts.getChild('btn_infor').onClick(this, () => openPanel(P.LEGION_MEMBER_JOBUP, { tab: this.fameIndex + 1 }));
    const waysToFillPosts = posts.getChild('list_zhili');
    waysToFillPosts.setRenderer(this, drawSystem);
    waysToFillPosts.on('clickitem', this, () => this.chooseSystem(waysToFillPosts.selectedIndex + 1));
    const reputationLevels = view.getChild('lis_fame');
    reputationLevels.setRenderer(this, this.drawFame);
    reputationLevels.on('clickitem', this, (item: { data: number }) => this.viewFame(item.data));
  }

  /** Shows the posts at the legion's own reputation level, and lists first the members who are online. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.setMemberOrder('online', DESCENDING);
    this.sortApplicants();
    // `updateRequirements` compares with them to find out what another officer has changed.
    this.lastRequirements = this.requirements;
    this.showRequirements(this.lastRequirements);

    LegionLogic.sendGetMember();
    this.viewFame(CityData.getFameID() || 1);
    this.view.getChild('lis_fame').scrollToView(this.fameIndex);

    for (const event of [E.LEGION_MEMBER, E.LEGION_APPLY_LIST_UPDATE, E.LEGION_JOB_SALARY_UPDATE, E.LEGION_UPDATE])
      GameEventManager.on(event, this, this.updateSoon);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.LEGION_MY_JOB_MARK_CHANGE, this, LegionLogic.showJobChange);
    if (LegionData.inst.factionJudge('allowjoin')) LegionLogic.sendGetApplyList();
    return true;
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    this.updateTabs();
    this.updateMembers();
    this.updateApplicants();
    this.updateRequirements();
    this.updatePosts();
    this.updateTime();
  }

  /** Members who may not admit new ones do not see the applications. */
  private updateTabs(): void {
    const { view } = this;
    const tabCount = LegionData.inst.factionJudge('allowjoin') ? TAB_TEXTS.length : MemberTab.APPLICATIONS;
    view.getChild('lst_tab').numItems = tabCount;
    const isOpenTabGone = view.getController('c_tab').selectedIndex >= tabCount;
    if (isOpenTabGone) view.setPage('c_tab', MemberTab.POSTS);
  }

  // List of the members

  private updateMembers(): void {
    const { view, applications } = this;
    const { m_aryMember, levelRow } = LegionData.inst;
    const memberCount = `${m_aryMember.length}/${levelRow?.max ?? 0}`;
    view.getChild('text_num').text = applications.getChild('text_num').text = memberCount;
    this.members = [...m_aryMember].sort(memberOrder(this.memberKeys));
    view.getChild('list_content').numItems = this.members.length;
  }

  /** The column titles sort the lists. A second tap on the same title reverses the order. */
  private wireSorting(): void {
    const titles = this.view.getChild('com_list_title');
    for (const key of MEMBER_KEYS)
      titles.getChild(`btn_sort_${key}`).onSwitch(this, () => {
        this.setMemberOrder(key, reversed(this.memberKeys[key]));
        this.update();
      });
    for (const key of APPLICANT_KEYS)
      this.applications.getChild(`btn_sort_${key}`).onSwitch(this, () => {
        this.setApplicantOrder(key, reversed(this.applicantKeys[key]));
        this.sortApplicants();
      });
    this.setApplicantOrder('lv', DESCENDING);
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

  // List of the applicants

  private setApplicantOrder(key: 'lv' | 'pt', direction: Direction): void {
    this.applicantKeys = { [key]: direction };
    for (const title of APPLICANT_KEYS)
      markSortKey(this.applications.getChild(`btn_sort_${title}`), this.applicantKeys[title]);
  }

  /** Lists the applicants in order. Their rows may move now, because the player has just opened or sorted the list. */
  private sortApplicants(): void {
    this.applicants = [];
    this.updateApplicants();
  }

  /** Adds new applicants at the end. The others keep their rows, so that the player does not tap the wrong one. */
  private updateApplicants(): void {
    const sorted = LegionData.inst.m_aryLegionApplyList.sort(applicantOrder(this.applicantKeys));
    this.applicants = keepRows(this.applicants, sorted, ({ m_nUID }) => m_nUID);
    this.applications.getChild('lst_content').numItems = this.applicants.length;
  }

  /** Draws an applicant with the buttons to refuse and to admit him. */
  private drawApplicant(index: number, item: UiOf<'Legion/applicant_row'>): void {
    const applicant = this.applicants[index];
    const { m_nUID: playerUID, m_strHead, m_strName, m_nLv, m_nPower } = applicant;
    item.name = `applicant_${playerUID}`;
    item.setPage('row', index % 2);
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), m_strHead);
    item.getChild('text_name').text = m_strName;
    item.getChild('text_level').text = String(m_nLv);
    item.getChild('text_power').text = String(m_nPower);
    // The applicant may already have been answered, or have joined another legion.
    const isWaiting = LegionData.inst.m_aryLegionApplyList.includes(applicant);
    for (const [name, result] of [
      ['btn_ignore', REFUSE],
      ['btn_ok', ADMIT],
    ] as const) {
      const button = item.getChild(name);
      button.enabled = isWaiting;
      button.offAll(this);
      button.onClick(this, () => LegionLogic.sendApplyResult({ result, playerUID }));
    }
  }

  // Requirements for applicants

  /** The legion's current requirements. */
  private get requirements(): Requirements {
    const { m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval } = LegionData.inst;
    return [m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval];
  }

  /** The requirements that the player has entered. */
  private get chosenRequirements(): Requirements {
    const [levelInput, powerInput] = this.limits;
    return [Number(levelInput.text), Number(powerInput.text), this.applications.getChild('btn_approval').selected];
  }

  private showRequirements([level, power, approval]: Requirements): void {
    const [levelInput, powerInput] = this.limits;
    for (const [input, limit] of [
      [levelInput, level],
      [powerInput, power],
    ] as const)
      if (input.text !== String(limit)) input.replace(String(limit));
    this.applications.getChild('btn_approval').selected = approval;
  }

  /** Shows what another officer has changed, except for requirements that this player has already changed himself. */
  private updateRequirements(): void {
    const { lastRequirements: before, requirements: now } = this;
    const { isLedByLord } = LegionData.inst;
    for (const input of [...this.limits, this.applications.getChild('btn_approval')]) input.touchable = !isLedByLord;
    this.lastRequirements = now;
    this.showRequirements(keepPlayerEdits(this.chosenRequirements, before, now));
    this.enableSave();
  }

  /** Corrects the entered requirements: whole numbers up to the highest level and power. */
  private checkLimits(): void {
    const [levelInput, powerInput] = this.limits;
    const highestLimit = numberSetting(MOST_POWER_SETTING);
    const wholeNumber = (text: string) => Math.floor(Number(text)) || 0;
    levelInput.text = String(Math.min(wholeNumber(levelInput.text), SysGameConfig.PLAYER_MAX_LV, highestLimit));
    powerInput.text = String(Math.min(wholeNumber(powerInput.text), highestLimit));
    this.enableSave();
  }

  /** Enables the button that saves changed requirements. A computer player who leads the legion decides them himself. */
  private enableSave(): void {
    const hasChanges = this.chosenRequirements.join() !== this.requirements.join();
    this.applications.getChild('btn_limit').enabled = !LegionData.inst.isLedByLord && hasChanges;
  }

  private saveLimits(): void {
    const [levelInput, powerInput] = this.limits;
    if (!levelInput.text || !powerInput.text) return;
    const approval = this.applications.getChild('btn_approval').selected;
    LegionLogic.sendLimit({ limitLevel: levelInput.text, limitPower: powerInput.text, approval });
  }

  // Posts of the legion and their seats

  /** Shows the seats and the wage at the chosen reputation level, and how the legion fills its posts. */
  private updatePosts(): void {
    const { view, posts } = this;
    const { inst } = LegionData;
    const systems = posts.getChild('list_zhili');
    systems.numItems = TemplateReader.getTemplateArray(TemplateReader.FACTION_TYPE).length;
    // The ways to fill posts are numbered from 1.
    systems.selectedIndex = inst.m_nJobGetType - 1;

    posts.getChild('btn_box').setPage('boxType', sizeOfWageChest());
    for (const name of SEAT_LIST_NAMES) this.drawSeats(posts.getChild(name), SEAT_LISTS[name]);
    view.getChild('lis_fame').numItems = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME).length;
    posts.getChild('text_limited').text = this.fame ? fameProgress(this.fame) : '';
  }

  /** Lists the seats of a post with their holders. `kind` says what members need most for them: power or contribution. */
  private drawSeats(list: UiList, { job, kind, contestKind }: SeatGroup): void {
    const holders = holdersOf(job, kind);
    list.itemRenderer = (index, item: UiOf<'Legion/seat'>) => {
      const seat = { selectJobTitle: job, selectJobType: kind, selectJobSite: index + 1, selectJobNum: contestKind };
      this.drawSeat(item, seat, holders[index]);
    };
    list.numItems = holders.length;
  }

  /** Draws a seat with its holder. Seats at another reputation level than the legion's own are empty. */
  private drawSeat(item: UiOf<'Legion/seat'>, seat: Seat, holder: LegionMemberData | undefined): void {
    const shownHolder = this.isOwnFameShown ? holder : undefined;
    item.name = `seat_${seat.selectJobSite}`;
    item.setPage('state', this.pageOfSeat(holder));
    if (shownHolder) PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), shownHolder.m_strHead);
    item.getChild('text_name').text = this.titleOfSeat(holder);
    // Shows the badges of the holder's VIP membership on the publishing platform.
    ComFunConfig.updateBlueVipObj(item, shownHolder?.nKXBlueStr);
    item.offAll(this);
    item.onClick(this, () => this.pressSeat(holder?.m_nUID ?? 0, seat));
  }

  private pageOfSeat(holder: LegionMemberData | undefined): SeatPage {
    if (!this.isOwnFameShown) return SeatPage.OTHER_FAME;
    return holder ? SeatPage.HELD : SeatPage.VACANT;
  }

  private titleOfSeat(holder: LegionMemberData | undefined): string {
    if (!this.isOwnFameShown) return '';
    return holder ? holderName(holder) : TemplateReader.getLanguageById(Text.NOBODY_YET);
  }

  /** Opens the profile of a seat's holder. For a vacant seat, shows the benefits of the post and a button to fill it. */
  private pressSeat(holderUid: number, seat: Seat): void {
    const reputationLevel = this.fameIndex + 1;
    const isOtherLevel = !this.isOwnFameShown;
    if (isOtherLevel) {
      // At another reputation level than the legion's own, seats only show the benefits of their post.
      openPanel(P.LEGION_MEMBER_JOBINFO, { selectJobTitle: seat.selectJobTitle, fame: reputationLevel });
    } else if (holderUid) openHolder(holderUid, seat);
    else openPanel(P.LEGION_MEMBER_JOBINFO, { ...seat, fame: reputationLevel, isChangeJob: true });
  }

  /** Lets the leader change how the legion fills its posts, if the last change is long enough ago. */
  private chooseSystem(system: JobSystem): void {
    const { inst } = LegionData;
    const pauseSeconds = numberSetting(Setting.JOB_SYSTEM_PAUSE);
    const secondsToWait = Math.ceil(inst.m_nChangeJobGetTypeTime + pauseSeconds - CharData.time);
    if (inst.ownJob !== Job.LEADER) prompt(LEADER_ONLY_TEXT);
    else if (secondsToWait > 0) prompt(NEXT_CHANGE_TEXT, ComFunConfig.frameTime(secondsToWait));
    else
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(
          ASK_CHANGE_TEXT,
          Math.floor(pauseSeconds / DAY),
          TemplateReader.getLanguageById(SYSTEM_TEXTS[system - 1]),
        ),
        okHandler: Callback.of(null, () => LegionLogic.sendChangeJobGetType(system)),
      });
    // The tap has selected the new way. The list shows it only after the server has confirmed the change.
    this.posts.getChild('list_zhili').selectedIndex = inst.m_nJobGetType - 1;
  }

  // Reputation levels and the daily wage

  /** Shows the posts and wages at a reputation level. Levels count from 1. */
  private viewFame(level: number): void {
    this.fameIndex = Math.max(0, level - 1);
    this.posts.setPage('state', compareWithOwnFame(level));
    this.update();
  }

  private drawFame(index: number, item: UiOf<'Legion/fame_row'>): void {
    const fame = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[index];
    const page = famePage(fame.id);
    item.data = fame.id;
    item.setPage('button', index === this.fameIndex);
    item.setPage('state', page);
    item.getChild('tltle').text = fame.fame;
    if (page === FamePage.NEXT) item.getChild('text_jin').text = fameProgress(fame);
  }

  /** Seconds until the next wage. */
  private get secondsUntilWage(): number {
    return Math.max(0, LegionData.inst.m_nNextJobSalaryTime - CharData.time);
  }

  private get isWageDue(): boolean {
    return this.isOwnFameShown && paysWages() && !this.secondsUntilWage;
  }

  /** Claims today's wage. If it cannot be claimed, shows what the player's post earns at the shown reputation level. */
  private claimOrShowWage(): void {
    if (this.isWageDue) {
      LegionLogic.sendGetJobSalary();
      return;
    }
    const post = LegionData.inst.ownJob as 1 | 2 | 3 | 4;
    openPanel(P.COMMON_BOXREVIEW, {
      reward: this.fame?.[`wages${post}`],
      ArrowState: BubblePosition.BELOW,
      BoxCom: this.posts.getChild('btn_box'),
    });
  }

  /** Every second, shows the time until the next wage, and whether officers should call for recruits. */
  private updateTime(): void {
    const { inst } = LegionData;
    const mayRecruitNow = inst.factionJudge('worldInvite') && CharData.time > inst.legionRecruitTime;
    const shouldRecruit = mayRecruitNow && inst.m_aryMember.length <= FEW_MEMBERS;
    this.view.setPage('c1', shouldRecruit);

    const { secondsUntilWage } = this;
    const chest = this.posts.getChild('btn_box');
    chest.setPage('c_fun', this.pageOfWage);
    chest.title =
      paysWages() && secondsUntilWage
        ? TemplateReader.getLanguageById2(NEXT_WAGE_TEXT, ComFunConfig.frameTime(secondsUntilWage))
        : '';
  }

  private get pageOfWage(): WagePage {
    if (!this.isOwnFameShown || !paysWages()) return WagePage.NONE;
    return this.secondsUntilWage ? WagePage.LATER : WagePage.CLAIMABLE;
  }

  /** Input fields for the level and the power that applicants need. */
  private get limits() {
    const { applications } = this;
    return [
      applications.getChild('com_limit_level_input').getChild('title'),
      applications.getChild('com_limit_power_input').getChild('title'),
    ] as const;
  }

  /** The shown reputation level. */
  private get fame(): Fame | undefined {
    return TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[this.fameIndex];
  }

  /** Whether the legion's own reputation level is shown. */
  private get isOwnFameShown(): boolean {
    return this.posts.getController('state').selectedIndex === ShownFame.OWN;
  }
}

/** A legion without reputation pays no wages. */
const paysWages = (): boolean => CityData.getFameID() > 0;

/** The holders of a post's seats, by index. */
function holdersOf(job: Job, kind: SeatKind): (LegionMemberData | undefined)[] {
  const { m_aryMember, levelRow } = LegionData.inst;
  const members = m_aryMember.map((member) => ({
    member,
    job: member.m_nJob,
    kind: member.m_nJobType,
    site: member.m_nJobSite,
  }));
  const seatCount = seatsOf(levelRow?.jobnum ?? '', job);
  return seatHolders(members, job, kind, seatCount).map((holder) => holder?.member);
}

function compareWithOwnFame(level: number): ShownFame {
  const ownLevel = CityData.getFameID() || 1;
  if (level === ownLevel) return ShownFame.OWN;
  return level > ownLevel ? ShownFame.HIGHER : ShownFame.LOWER;
}

/** Size of the chest for today's wage: 4 for the leader, 1 for a member. */
function sizeOfWageChest(): number {
  const { isPostPaid, ownJob } = LegionData.inst;
  // If the previous holder of the post has got its wage today, the player gets only a member's wage.
  const paidPost = isPostPaid ? Job.MEMBER : ownJob;
  // The posts are numbered from 1, the leader's, to 4, a member's.
  return 1 + Job.MEMBER - paidPost;
}

function famePage(level: number): FamePage {
  const ownLevel = CityData.getFameID();
  if (level === ownLevel) return FamePage.OWN;
  if (level === ownLevel + 1) return FamePage.NEXT;
  return level > ownLevel ? FamePage.LATER : FamePage.PASSED;
}

/** The name of a seat's holder, in yellow if it is the player. */
const holderName = ({ m_nUID, m_strName }: LegionMemberData): string =>
  m_nUID === CharData.playerUid ? ComFunConfig.frameColor(m_strName, GameDataConfig.RGB_C_Yellow) : m_strName;

const reversed = (direction?: Direction): Direction => (direction === ASCENDING ? DESCENDING : ASCENDING);

/** Opens the profile of a seat's holder, from which the player can appoint another member or compete for the seat. */
function openHolder(uid: number, seat: Seat): void {
  if (seat.selectJobTitle === Job.LEADER) {
    openMember(uid, { selectChange: ProfileFor.LEADER });
    return;
  }
  const areAppointed = LegionData.inst.m_nJobGetType === JobSystem.APPOINTMENT;
  openMember(uid, { ...seat, selectChange: areAppointed ? ProfileFor.APPOINTMENT : ProfileFor.CONTEST });
}

/** Draws a way to fill the legion's posts. The ways are numbered from 1. */
function drawSystem(index: number, item: UiOf<'Legion/LegionMember.com_guanzhi.list_zhili_item'>): void {
  item.name = `system_${index + 1}`;
  item.getChild('title').text = TemplateReader.getLanguageById(SYSTEM_TEXTS[index]);
}

function markSortKey(button: UiButton<'Common/sort_key'>, direction: Direction = 0): void {
  button.setPage('status', sortPage(direction));
}

/** Text for the number of cities that the legion has and needs for a reputation level. */
function fameProgress({ desc1, limited }: Fame): string {
  const heldCities = CityData.getLegionCityNum();
  const neededCities = Number(splitPlaces(limited)[1]);
  const colour =
    heldCities < neededCities ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
  return ComFunConfig.formate2(desc1, [colour, heldCities, neededCities]);
}
