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
import { applicantOrder, type Direction, type MemberKey, memberOrder, sortPage } from './memberOrder';
import { ProfileFor } from '../social/PlayerInfosData';
import { Job, seatHolders, SeatKind, seatsOf } from './rules';
import { MessageBoxKind } from '../core/MessageBoxKind';

const TABS: readonly TextId[] = [601382, 601226, 601227];
const POSTS_TAB = 0;
const APPLICATIONS_TAB = 2;
const NEXT_WAGE_TEXT = 601332;
const MOST_POWER_SETTING = 1127023;
const LEADER_ONLY_TEXT = 601354;
const NEXT_CHANGE_TEXT = 601355;
const ASK_CHANGE_TEXT = 601356;
const SYSTEM_NAMES: readonly TextId[] = [601351, 601352];
const HELP_TEXT = 9900146;

const MEMBER_KEYS: readonly MemberKey[] = ['job', 'lv', 'pt', 'gx', 'online'];
const APPLICANT_KEYS = ['lv', 'pt'] as const;

/**
 * The lists that show the seats (places) of each post. Each entry has the list's name in the view, the post, the kind
 * of seat, and the value of `selectJobNum` for these seats.
 */
const SEATS = [
  ['list_gx_tu', Job.LEADER, SeatKind.CONTRIBUTION, 0],
  ['list_gx_fu', Job.DEPUTY, SeatKind.CONTRIBUTION, 1],
  ['list_zl_fu', Job.DEPUTY, SeatKind.POWER, 2],
  ['list_gx_jy', Job.CAPTAIN, SeatKind.CONTRIBUTION, 3],
  ['list_zl_jy', Job.CAPTAIN, SeatKind.POWER, 4],
] as const;

type Fame = TableRows['FACTION_FAME'];
/** Requirements for applicants: level, power, and whether an officer must approve. */
type Requirements = readonly [number, number, boolean];

/** Members of the legion, holders of its posts, and applicants. */
export class LegionMember extends Page<'Legion/LegionMember'> {
  private members: LegionMemberData[] = [];
  private memberKeys: Partial<Record<MemberKey, Direction>> = { online: -1 };
  private applicantKeys: Partial<Record<'lv' | 'pt', Direction>> = { lv: -1 };
  private readonly posts = this.view.getChild('com_guanzhi');
  private readonly applications = this.view.getChild('LegionApplyList');
  /** Index of the shown reputation level. */
  private fameIndex = 0;
  private applicants: LegionApplyData[] = [];
  private lastRequirements: Requirements = [0, 0, false];

  constructor() {
    super('Legion/LegionMember');
    const { view, posts, applications } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: UiOf<'Legion/LegionMember.lst_tab_item'>) => {
      item.name = `list_${index}`;
      item.getChild('title').text = TemplateReader.getLanguageById(TABS[index]);
      item.showRedPoint(
        (index === POSTS_TAB && LegionData.isMemberShowRedDot()) ||
          (index === APPLICATIONS_TAB && LegionData.isApplyListShowRedDot()),
      );
    });
    tabs.on('clickitem', this, this.sortApplicants);
    tabs.numItems = TABS.length;
    tabs.selectedIndex = POSTS_TAB;
    const members = view.getChild('list_content');
    members.setVirtual();
    members.setRenderer(this, this.drawMember);
    members.on('clickitem', this, (row: { data: number }) => openMember(row.data));
    this.wireSorting();
    view.getChild('btn_call').onClick(this, LegionLogic.sendResetRecruit);

    const waiting = applications.getChild('lst_content');
    waiting.setVirtual();
    waiting.setRenderer(this, this.drawApplicant);
    applications.getChild('text_limit_level_title').text = TemplateReader.getLanguageById(Text.LEVEL_FROM);
    applications.getChild('text_limit_power_title').text = TemplateReader.getLanguageById(Text.POWER_FROM);
    const [level, power] = this.limits;
    for (const [input, length] of [
      [level, 3],
      [power, 9],
    ] as const) {
      input.restrict = '0-9';
      input.maxLength = length;
      input.on('change', this, this.checkLimits);
    }
    applications.getChild('btn_approval').onClick(this, this.enableSave);
    applications.getChild('btn_limit').onClick(this, this.saveLimits);

    posts.getChild('btn_box').onClick(this, this.claimOrShowWage);
    posts.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, posts.getChild('btn_help')));
    posts.getChild('btn_infor').onClick(this, () => openPanel(P.LEGION_MEMBER_JOBUP, { tab: this.fameIndex + 1 }));
    const systems = posts.getChild('list_zhili');
    systems.setRenderer(this, (index: number, item: UiOf<'Legion/LegionMember.com_guanzhi.list_zhili_item'>) => {
      item.name = `system_${index + 1}`;
      item.getChild('title').text = TemplateReader.getLanguageById(SYSTEM_NAMES[index]);
    });
    systems.on('clickitem', this, () => this.chooseSystem(systems.selectedIndex + 1));
    const fames = view.getChild('lis_fame');
    fames.setRenderer(this, this.drawFame);
    fames.on('clickitem', this, (item: { data: number }) => this.viewFame(item.data));
  }

  private get limits() {
    const { applications } = this;
    return [
      applications.getChild('com_limit_level_input').getChild('title'),
      applications.getChild('com_limit_power_input').getChild('title'),
    ] as const;
  }

  private get fame(): Fame | undefined {
    return TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[this.fameIndex];
  }

  private get isCurrentFame(): boolean {
    return this.posts.getController('state').selectedIndex === 0;
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = LegionData;
    this.sortMembers('online', -1);
    this.sortApplicants();
    this.lastRequirements = this.requirements;
    this.showRequirements(this.lastRequirements);
    LegionLogic.sendGetMember();
    this.viewFame(CityData.getFameID() || 1);
    this.view.getChild('lis_fame').scrollToView(this.fameIndex);
    for (const event of [E.LEGION_MEMBER, E.LEGION_APPLY_LIST_UPDATE, E.LEGION_JOB_SALARY_UPDATE, E.LEGION_UPDATE])
      GameEventManager.on(event, this, this.updateSoon);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.LEGION_MY_JOB_MARK_CHANGE, this, LegionLogic.showJobChange);
    if (inst.factionJudge('allowjoin')) LegionLogic.sendGetApplyList();
    return true;
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    const { view, applications, posts } = this;
    const { inst } = LegionData;
    const tabs = view.getChild('lst_tab');
    const count = inst.factionJudge('allowjoin') ? 3 : 2;
    tabs.numItems = count;
    if (view.getController('c_tab').selectedIndex >= count) view.setPage('c_tab', POSTS_TAB);
    const total = `${inst.m_aryMember.length}/${inst.levelRow?.max ?? 0}`;
    view.getChild('text_num').text = applications.getChild('text_num').text = total;
    this.members = [...inst.m_aryMember].sort(memberOrder(this.memberKeys));
    view.getChild('list_content').numItems = this.members.length;
    for (const limit of [...this.limits, applications.getChild('btn_approval')]) limit.touchable = !inst.isLedByLord;
    this.updateApplicants();
    this.updateRequirements();
    posts.getChild('list_zhili').numItems = TemplateReader.getTemplateArray(TemplateReader.FACTION_TYPE).length;
    posts.getChild('list_zhili').selectedIndex = inst.m_nJobGetType - 1;
    posts.getChild('btn_box').setPage('boxType', 5 - (inst.isPostPaid ? Job.MEMBER : inst.ownJob));
    for (const [list, job, kind, num] of SEATS) this.drawSeats(posts.getChild(list), job, kind, num);
    view.getChild('lis_fame').numItems = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME).length;
    posts.getChild('text_limited').text = this.fame ? fameProgress(this.fame) : '';
    this.updateTime();
  }

  // List of the members

  private wireSorting(): void {
    const titles = this.view.getChild('com_list_title');
    for (const key of MEMBER_KEYS)
      titles.getChild(`btn_sort_${key}`).onSwitch(this, () => {
        this.sortMembers(key, this.memberKeys[key] === 1 ? -1 : 1);
        this.update();
      });
    for (const key of APPLICANT_KEYS)
      this.applications.getChild(`btn_sort_${key}`).onSwitch(this, () => {
        this.applicantKeys = { [key]: this.applicantKeys[key] === 1 ? -1 : 1 };
        for (const one of APPLICANT_KEYS)
          markSortKey(this.applications.getChild(`btn_sort_${one}`), this.applicantKeys[one]);
        this.sortApplicants();
      });
    for (const one of APPLICANT_KEYS)
      markSortKey(this.applications.getChild(`btn_sort_${one}`), this.applicantKeys[one]);
  }

  private sortMembers(key: MemberKey, direction: Direction): void {
    this.memberKeys = { [key]: direction };
    for (const one of MEMBER_KEYS)
      markSortKey(this.view.getChild('com_list_title').getChild(`btn_sort_${one}`), this.memberKeys[one]);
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

  private sortApplicants(): void {
    this.applicants = [];
    this.updateApplicants();
  }

  private updateApplicants(): void {
    const now = LegionData.inst.m_aryLegionApplyList.sort(applicantOrder(this.applicantKeys));
    this.applicants = keepRows(this.applicants, now, ({ m_nUID }) => m_nUID);
    this.applications.getChild('lst_content').numItems = this.applicants.length;
  }

  private drawApplicant(index: number, item: UiOf<'Legion/applicant_row'>): void {
    const applicant = this.applicants[index];
    const { m_nUID: playerUID, m_strHead, m_strName, m_nLv, m_nPower } = applicant;
    item.name = `applicant_${playerUID}`;
    item.setPage('row', index % 2);
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), m_strHead);
    item.getChild('text_name').text = m_strName;
    item.getChild('text_level').text = String(m_nLv);
    item.getChild('text_power').text = String(m_nPower);
    for (const [name, result] of [
      ['btn_ignore', 0],
      ['btn_ok', 1],
    ] as const) {
      const button = item.getChild(name);
      // Disabled when the applicant has already been answered, or has joined another legion.
      button.enabled = LegionData.inst.m_aryLegionApplyList.includes(applicant);
      button.offAll(this);
      button.onClick(this, () => LegionLogic.sendApplyResult({ result, playerUID }));
    }
  }

  private get requirements(): Requirements {
    const { m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval } = LegionData.inst;
    return [m_nLegionApplyLimitLevel, m_nLegionApplyLimitPower, m_bApplyApproval];
  }

  private get chosenRequirements(): Requirements {
    const [level, power] = this.limits;
    return [Number(level.text), Number(power.text), this.applications.getChild('btn_approval').selected];
  }

  private showRequirements([level, power, approval]: Requirements): void {
    this.limits.forEach((input, i) => {
      const limit = String([level, power][i]);
      if (input.text !== limit) input.replace(limit);
    });
    this.applications.getChild('btn_approval').selected = approval;
  }

  private updateRequirements(): void {
    const { lastRequirements: entryBefore, requirements: entryNow } = this;
    this.lastRequirements = entryNow;
    this.showRequirements(keepPlayerEdits(this.chosenRequirements, entryBefore, entryNow));
    this.enableSave();
  }

  private checkLimits(): void {
    const [level, power] = this.limits;
    const highestLimit = numberSetting(MOST_POWER_SETTING);
    level.text = String(Math.min(Math.floor(Number(level.text)) || 0, SysGameConfig.PLAYER_MAX_LV, highestLimit));
    power.text = String(Math.min(Math.floor(Number(power.text)) || 0, highestLimit));
    this.enableSave();
  }

  private enableSave(): void {
    this.applications.getChild('btn_limit').enabled =
      !LegionData.inst.isLedByLord && this.chosenRequirements.join() !== this.requirements.join();
  }

  private saveLimits(): void {
    const [level, power] = this.limits;
    if (!level.text || !power.text) return;
    const approval = this.applications.getChild('btn_approval').selected;
    LegionLogic.sendLimit({ limitLevel: level.text, limitPower: power.text, approval });
  }

  // Posts of the legion and their seats

  private drawSeats(list: UiList, job: Job, kind: SeatKind, selectJobNum: number): void {
    const { inst } = LegionData;
    const holders = inst.m_aryMember.map((member) => ({
      member,
      job: member.m_nJob,
      kind: member.m_nJobType,
      site: member.m_nJobSite,
    }));
    const seats = seatHolders(holders, job, kind, seatsOf(inst.levelRow?.jobnum ?? '', job));
    list.itemRenderer = (index, item: UiOf<'Legion/seat'>) => {
      const holder = seats[index]?.member;
      item.name = `seat_${index + 1}`;
      item.setPage('state', !this.isCurrentFame ? 3 : holder ? 1 : 2);
      if (holder && this.isCurrentFame)
        PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), holder.m_strHead);
      item.getChild('text_name').text = !this.isCurrentFame
        ? ''
        : !holder
          ? TemplateReader.getLanguageById(Text.NOBODY_YET)
          : holder.m_nUID === CharData.playerUid
            ? ComFunConfig.frameColor(holder.m_strName, GameDataConfig.RGB_C_Yellow)
            : holder.m_strName;
      ComFunConfig.updateBlueVipObj(item, this.isCurrentFame ? holder?.nKXBlueStr : '');
      item.offAll(this);
      const seat = { selectJobTitle: job, selectJobType: kind, selectJobSite: index + 1, selectJobNum };
      item.onClick(this, () => this.pressSeat(holder?.m_nUID ?? 0, seat));
    };
    list.numItems = seats.length;
  }

  private pressSeat(uid: number, seat: { selectJobTitle: number }): void {
    const fame = this.fameIndex + 1;
    if (!this.isCurrentFame) openPanel(P.LEGION_MEMBER_JOBINFO, { selectJobTitle: seat.selectJobTitle, fame });
    else if (!uid) openPanel(P.LEGION_MEMBER_JOBINFO, { ...seat, fame, isChangeJob: true });
    else if (seat.selectJobTitle === Job.LEADER) openMember(uid, { selectChange: ProfileFor.LEADER });
    else {
      const appoints = LegionData.inst.m_nJobGetType === LegionData.LEGION_ZHIDU_JUNZHU;
      openMember(uid, { ...seat, selectChange: appoints ? ProfileFor.APPOINTMENT : ProfileFor.CONTEST });
    }
  }

  private chooseSystem(system: number): void {
    const { inst } = LegionData;
    const pause = numberSetting(Setting.JOB_SYSTEM_PAUSE);
    const secondsToWait = Math.ceil(inst.m_nChangeJobGetTypeTime + pause - CharData.time);
    const keep = () => (this.posts.getChild('list_zhili').selectedIndex = inst.m_nJobGetType - 1);
    if (inst.ownJob !== Job.LEADER) prompt(LEADER_ONLY_TEXT);
    else if (secondsToWait > 0) prompt(NEXT_CHANGE_TEXT, ComFunConfig.frameTime(secondsToWait));
    else
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(
          ASK_CHANGE_TEXT,
          Math.floor(pause / DAY),
          TemplateReader.getLanguageById(SYSTEM_NAMES[system - 1]),
        ),
        okHandler: Callback.of(null, () => LegionLogic.sendChangeJobGetType(system)),
      });
    keep();
  }

  // Reputation levels and the daily wage

  private viewFame(id: number): void {
    const current = CityData.getFameID() || 1;
    this.fameIndex = Math.max(0, id - 1);
    this.posts.setPage('state', id === current ? 0 : id > current ? 1 : 2);
    this.update();
  }

  private drawFame(index: number, item: UiOf<'Legion/fame_row'>): void {
    const row = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[index];
    const current = CityData.getFameID();
    item.data = row.id;
    item.setPage('button', index === this.fameIndex);
    item.setPage('state', row.id === current + 1 ? 1 : row.id === current ? 2 : row.id > current ? 3 : 0);
    item.getChild('tltle').text = row.fame;
    if (row.id === current + 1) item.getChild('text_jin').text = fameProgress(row);
  }

  /** Seconds until the next wage. */
  private get secondsUntilWage(): number {
    return Math.max(0, LegionData.inst.m_nNextJobSalaryTime - CharData.time);
  }

  private get isWageDue(): boolean {
    return this.isCurrentFame && CityData.getFameID() > 0 && !this.secondsUntilWage;
  }

  private claimOrShowWage(): void {
    if (this.isWageDue) {
      LegionLogic.sendGetJobSalary();
      return;
    }
    const job = LegionData.inst.ownJob as 1 | 2 | 3 | 4;
    openPanel(P.COMMON_BOXREVIEW, {
      reward: this.fame?.[`wages${job}`],
      ArrowState: 0,
      BoxCom: this.posts.getChild('btn_box'),
    });
  }

  private updateTime(): void {
    const { inst } = LegionData;
    const now = CharData.time;
    this.view.setPage(
      'c1',
      inst.factionJudge('worldInvite') && inst.m_aryMember.length <= 2 && now > inst.legionRecruitTime,
    );
    const box = this.posts.getChild('btn_box');
    const hasWage = CityData.getFameID() > 0;
    box.setPage('c_fun', !this.isCurrentFame || !hasWage ? 2 : this.isWageDue ? 0 : 1);
    const { secondsUntilWage: wageWait } = this;
    box.title =
      hasWage && wageWait ? TemplateReader.getLanguageById2(NEXT_WAGE_TEXT, ComFunConfig.frameTime(wageWait)) : '';
  }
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
