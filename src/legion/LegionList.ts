import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { keepRows } from '../core/keepRows';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import { hitsAny, cancelOutsideClick } from '../engine/ui/onlyCloses';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { medalPage } from '../ui/widgets/medals';
import { openOwnLegion } from './Legion';
import { bestLegion, meetsLimits, search } from './legionChoice';
import { LegionData } from './LegionData';
import type { LegionListData } from './LegionListData';
import type { LegionListUIData } from './LegionListUIData';
import { LegionLogic } from './LegionLogic';
import { MOST_APPLICATIONS } from './rules';

const FILTERS: readonly TextId[] = [601193, 601194, 601716];
const PROMPT_TEXT = 601285;
const LIMITS_TEXT = 601033;
const LEVEL_LIMIT_TEXT = 601034;
const POWER_LIMIT_TEXT = 601035;
const NO_LEGION_NOW_TEXT = 601359;
const APPLY_TEXT = 105201;
const WITHDRAW_TEXT = 105531;
const JOIN_TEXT = 105532;
const NPC_TALK_TEXT = 105639;
const NPC_LEVEL_TEXT = 601536;
const NPC_MEMBERS_TEXT = 601537;
const NPC_FAME_TEXT = 601701;
const GUARDIAN_HERO = 40001;
const DONT_SCROLL = -1;

enum Status {
  APPLY,
  APPLIED,
  JOIN,
  OWN,
  NONE,
  FULL,
  NPC,
}

type Row = UiOf<'Legion/legion_row'>;

/** List of all legions, either to join one or only to look at them. */
export class LegionList extends QF_Window<'Legion/LegionList_temp'> {
  static readonly MAX_APPLY_NUMBER = MOST_APPLICATIONS;

  /** Rows of the list. Dissolved legions keep theirs, so that the other rows do not move. */
  private rows: LegionListData[] = [];
  private dissolved = new Set<LegionListData>();
  /** The last received data of all legions, to find those that have been dissolved. */
  private publicData = LegionData.AllLegionSimpleInfo;
  private searchResult: LegionListData[] = [];
  private filter = 0;
  private scrollToId = 0;
  private highlightedId = 0;
  private onlySee = false;

  constructor() {
    super('Legion/LegionList_temp');
    const { view } = this;
    const list = view.getChild('list_content');
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
    const text = view.getChild('text_search');
    text.prompt = TemplateReader.getLanguageById(PROMPT_TEXT);
    text.maxLength = LegionData.LEGION_NAME_LENGTH_MAX;
    view.getChild('btn_search').onClick(this, this.onClickSearch);
    text.on('enter', this, this.onClickSearch);
    view.getChild('btn_jion').onClick(this, this.onClickAutoJion);
    view.getChild('btn_create').onClick(this, this.onClickCreate);
    const filters = view.getChild('com_screen').getChild('list_content');
    filters.setRenderer(this, (index: number, item: UiOf<'Legion/list_filter.list_content_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(FILTERS[index]);
    });
    // The filter list is a child of its button, so this click also closes it.
    filters.on('clickitem', this, () => {
      this.chooseFilter(filters.selectedIndex);
      this.onClickSearch();
    });
  }

  override onDisplay(record: LegionListUIData | null = null): boolean {
    super.onDisplay(record);
    this.scrollToId = this.highlightedId = Number(record?.LegionID) || 0;
    this.onlySee = !!record?.isOnlySee;
    this.rows = this.searchResult = [];
    this.publicData = LegionData.AllLegionSimpleInfo;
    const { view } = this;
    const season = CrossServerLogic.inst.isCrossService();
    view.getChild('text_search').text = '';
    view.setPage('scope', season);
    view.getChild('com_screen').getChild('list_content').numItems = season ? 3 : 2;
    view.getChild('btn_jion').setPage('c_ani', record?.autoJoinAni ? 1 : 0);
    view.getChild('com_screen').selected = false;
    this.chooseFilter(0);
    LegionLogic.sendGetLegionList();
    this.runSearch();
    stage.on('down', this, this.closeFilters);
    GameEventManager.on(GameEventType.LEGION_LIST, this, this.showLegions);
    GameEventManager.on(GameEventType.LEGION_LIST_UPDATE, this, this.rowChanged);
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetFactionSimpleInfoReq, this, this.publicDataReceived);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.requestFailed);
    // A member keeps the list open when his own legion changes. For a player without a legion, his legion opens as soon
    // as he has one.
    if (LegionData.isHaveLegion()) GameEventManager.on(GameEventType.LEGION_EXIT, this, this.legionLeft);
    else GameEventManager.on(GameEventType.LEGION_GET_INFO, this, openOwnLegion);
    return true;
  }

  private legionLeft(): void {
    GameEventManager.on(GameEventType.LEGION_GET_INFO, this, openOwnLegion);
    this.onlySee = false;
    this.draw();
  }

  /** The legion may be full by now or have higher requirements. Reload the list without scrolling. */
  private requestFailed(code: number): void {
    if (code !== Proto.API.ProtoFaction_FactionJoinReq) return;
    this.scrollToId = DONT_SCROLL;
    LegionLogic.sendGetLegionList();
  }

  private showLegions(rows: LegionListData[]): void {
    const isFirst = !this.rows.length;
    this.rows = keepRows(this.rows, rows, ({ m_nUID }) => m_nUID);
    this.dissolved = new Set(this.rows.filter((row) => !rows.includes(row)));
    this.view.setPage('c_state', rows.length ? 0 : 1);
    this.searchResult = this.searchResult.map((one) => this.rows.find(({ m_nUID }) => m_nUID === one.m_nUID)!);
    if (isFirst) this.runSearch();
    else this.draw();
    const at = this.scrollToId
      ? this.rows.findIndex(({ m_nUID }) => m_nUID === this.scrollToId)
      : this.onlySee
        ? -1
        : this.rows.findIndex(hasRoom);
    this.scrollToId = 0;
    if (at >= 0) this.view.getChild('list_content').scrollToView(at + Number(this.showsNpc), false, true);
  }

  /**
   * A legion that was in the previous data but is missing now has been dissolved. A new legion may not be in the data
   * yet.
   */
  private publicDataReceived(): void {
    const before = this.publicData;
    this.publicData = LegionData.AllLegionSimpleInfo;
    for (const row of this.rows) if (before[row.m_nUID] && !this.publicData[row.m_nUID]) this.dissolved.add(row);
    this.draw();
  }

  private readonly isExisting = (row: LegionListData): boolean => !this.dissolved.has(row);

  private rowChanged(info: Messages['ProtoFaction.FactionListInfo']): void {
    this.rows.find(({ m_nUID }) => m_nUID === info.factionUid)?.init(info);
    this.draw();
  }

  /** Redraws without a new search: a search would move the rows, and would use text that the player is still typing. */
  private draw(): void {
    this.view.setPage('c1', LegionData.isHaveLegion());
    this.view.getChild('list_content').numItems = this.listedRows.length + Number(this.showsNpc);
  }

  private get listedRows(): LegionListData[] {
    return this.searchResult.length ? this.searchResult : this.rows;
  }

  /**
   * Whether the row of the NPC legion is shown above the legions of players. Only players who can join a legion see it.
   */
  private get showsNpc(): boolean {
    return !this.searchResult.length && !this.onlySee && !LegionData.isHaveLegion() && this.rows.length > 0;
  }

  // Search text and filter

  private chooseFilter(index: number): void {
    this.filter = index;
    const screen = this.view.getChild('com_screen');
    screen.getChild('list_content').selectedIndex = index;
    screen.getChild('title').text = TemplateReader.getLanguageById(FILTERS[index]);
  }

  /** Closes the open filter list when the player taps outside it. */
  private closeFilters(info: PointerInfo): void {
    const screen = this.view.getChild('com_screen');
    if (!screen.selected || hitsAny(info, screen.node)) return;
    cancelOutsideClick(info);
    screen.selected = false;
  }

  private passesFilter(row: LegionListData, typed: boolean): boolean {
    if (this.filter === 1) return !row.m_bApplyApproval && (typed || isOfOwnServer(row));
    return this.filter === 0 || isOfOwnServer(row);
  }

  /** Applies filter and search text. Returns false only if a search text finds nothing. */
  private runSearch(): boolean {
    const text = this.view.getChild('text_search').text;
    const typed = text !== '';
    const rows = typed ? search(this.rows, text) : this.filter ? this.rows : [];
    this.searchResult = rows.filter((row) => this.passesFilter(row, typed));
    this.draw();
    return !typed || this.searchResult.length > 0;
  }

  onClickSearch(): void {
    this.rows = this.rows.filter(this.isExisting);
    if (!this.runSearch()) prompt(Text.NO_LEGION_FOUND);
    this.view.getChild('list_content').scrollToView(0);
  }

  // Drawing the rows of the list

  private drawRow(index: number, item: Row): void {
    const at = index - Number(this.showsNpc);
    item.setPage('c_type', 0);
    item.grayed = at >= 0 && !this.isExisting(this.listedRows[at]);
    if (at < 0) this.drawNpc(item);
    else this.drawLegion(this.listedRows[at], at, item);
  }

  private drawNpc(item: Row): void {
    const npc = SysGameConfig.NPC_LEGION_UID;
    item.getChild('lod_bg').url = ResConfig.LEGION_LIST_BG;
    item.getChild('lod_bg').visible = true;
    for (const [controller, page] of Object.entries({ c_rank: 4, c_parity: 2, c_screen: 0, c_KX: 0 }))
      item.setPage(controller as 'c_rank', page);
    item.setPage('status', Status.NPC);
    item.getChild('text_level').text = TemplateReader.getLanguageById(NPC_LEVEL_TEXT);
    item.getChild('text_fame').text = TemplateReader.getLanguageById(NPC_FAME_TEXT);
    item.getChild('text_player_number').text = TemplateReader.getLanguageById(NPC_MEMBERS_TEXT);
    item.getChild('text_name').text = LegionLogic.formatLegionName(npc, 2);
    item.getChild('text_boss_name').text = LegionData.getLegionSimpleInfo(npc)!.leaderName;
    this.drawLimits(item, 0, 0);
    this.drawButton(item, JOIN_TEXT, () => this.explainNpcLegion());
  }

  private drawLegion(row: LegionListData, index: number, item: Row): void {
    item.getChild('lod_bg').visible = false;
    item.name = `legion_${row.m_nUID}`;
    item.setPage('c_type', !LegionData.isHaveLegion() && !isOfOwnServer(row));
    item.setPage('c_rank', medalPage(index + 1));
    item.setPage('c_parity', index % 2);
    item.setPage('c_screen', row.m_bApplyApproval);
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_level').text = String(row.m_nLv);
    item.getChild('text_fame').text =
      TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, row.m_fame)?.fame ?? '–';
    item.getChild('text_name').text = ComFunConfig.getFormatName(row.m_strFlagName, row.m_strName);
    item.getChild('text_boss_name').text = row.m_strLeaderName;
    item.getChild('text_player_number').text = `${row.m_nPlayerNum}/${capacity(row)}`;
    this.drawLimits(item, row.m_nLimitLv, row.m_nLimitPower);
    const status = this.statusOf(row);
    item.setPage('status', status);
    const title = status === Status.APPLIED ? WITHDRAW_TEXT : status === Status.JOIN ? JOIN_TEXT : APPLY_TEXT;
    this.drawButton(item, title, () => this.onClickApply(row), this.highlightedId === row.m_nUID);
    ComFunConfig.updateBlueVipObj(item, row.nKXBlueStr);
  }

  private statusOf(row: LegionListData): Status {
    if (LegionData.isHaveLegion()) return row.m_nUID === LegionData.inst.legionID ? Status.OWN : Status.NONE;
    if (this.onlySee || !this.isExisting(row)) return Status.NONE;
    if (row.isApply()) return Status.APPLIED;
    if (!hasRoom(row)) return Status.FULL;
    return row.m_bApplyApproval ? Status.APPLY : Status.JOIN;
  }

  private drawLimits(item: Row, level: number, power: number): void {
    item.getChild('text_limit_level').text = TemplateReader.getLanguageById(Text.LEVEL_FROM) + level;
    item.getChild('text_limit_power').text =
      TemplateReader.getLanguageById(Text.POWER_FROM) + ComFunConfig.frameValue(power);
  }

  private drawButton(item: Row, title: TextId, press: () => void, marked = false): void {
    const button = item.getChild('ckb_apply');
    button.title = TemplateReader.getLanguageById(title);
    button.setPage('c_ani', marked);
    button.offAll(this);
    button.onClick(this, press);
  }

  // Applying to a legion

  private explainNpcLegion(): void {
    openPanel(PanelManageIdx.GUIDE_DIALOG_TALK, {
      heroid: GUARDIAN_HERO,
      talk: TemplateReader.getLanguageById(NPC_TALK_TEXT),
      isNeedClosk: true,
    });
  }

  private hasMaxApplications(): boolean {
    const isOver =
      this.rows.filter((row) => this.isExisting(row) && row.isApply()).length >= LegionList.MAX_APPLY_NUMBER;
    if (isOver) prompt(Text.TOO_MANY_APPLICATIONS);
    return isOver;
  }

  onClickApply(row: LegionListData): void {
    // Ignore a double tap: it would apply and withdraw at once.
    if (isRepeatedTap()) return;
    if (row.isApply()) {
      LegionLogic.sendJoin({ legionUID: row.m_nUID, state: 0 });
      return;
    }
    if (this.hasMaxApplications()) return;
    if (meetsLimits(row, ownStrength())) LegionLogic.sendJoin({ legionUID: row.m_nUID, state: 1 });
    else showLimits(row);
  }

  onClickAutoJion(): void {
    if (this.hasMaxApplications()) return;
    const powerOf = (uid: number) => LegionData.getLegionSimpleInfo(uid)?.legionPower ?? 0;
    const best = bestLegion(
      this.rows.filter((row) => this.isExisting(row) && isOfOwnServer(row)),
      ownStrength(),
      hasRoom,
      powerOf,
    );
    if (best) LegionLogic.sendJoin({ legionUID: best.m_nUID, state: 1 });
    else prompt(NO_LEGION_NOW_TEXT);
  }

  onClickCreate(): void {
    const opened = Callback.of(this, (_panel: unknown, isOpen: boolean) => isOpen && this.closeInterface());
    openPanel(PanelManageIdx.LEGION_CREATE_WND, {}, opened);
  }
}

const capacity = ({ m_nLv }: LegionListData) =>
  TemplateReader.getTemplateById(TemplateReader.FACTION_LV, m_nLv)?.max ?? 0;
const hasRoom = (row: LegionListData) => row.m_nPlayerNum < capacity(row);
/** Shows which requirements of the legion the player does not meet. */
function showLimits({ m_strName, m_nLimitLv, m_nLimitPower }: LegionListData): void {
  const power = ComFunConfig.frameValue(m_nLimitPower);
  if (!m_nLimitPower) prompt(LEVEL_LIMIT_TEXT, m_strName, m_nLimitLv);
  else if (CharData.lv >= m_nLimitLv) prompt(POWER_LIMIT_TEXT, m_strName, power);
  else prompt(LIMITS_TEXT, m_strName, m_nLimitLv, power);
}

const ownStrength = () => ({ lv: CharData.lv, power: CharData.getTotalPower() });

function isOfOwnServer({ m_nUID }: LegionListData): boolean {
  const { inst } = CrossServerLogic;
  return !inst.isCrossService() || inst.getServiceIDByLegionID(m_nUID) === inst.getOwnServiceID();
}
