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
import { LegionNameForm } from './legionNames';
import { MOST_APPLICATIONS } from './rules';

/** Kinds of legions that the player can choose to see. */
enum Filter {
  ALL,
  /** Legions that need not approve an application. */
  OPEN_TO_ALL,
  /** The player can choose this only in a season, when legions of several servers are listed. */
  OWN_SERVER,
}
const FILTER_TEXTS: readonly TextId[] = [601193, 601194, 601716];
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
/** Values of `state` in `sendJoin`. */
const WITHDRAW = 0;
const APPLY = 1;
const GUARDIAN_HERO = 40001;
/** A uid that no legion has. */
const DONT_SCROLL = -1;
/** Page of the controller `c_rank` for the NPC legion, which has no rank. */
const NPC_RANK = 4;
/** Page of the controller `c_parity` for the NPC legion. */
const NPC_BACKGROUND = 2;

/** Pages of the controller `status`: the button or the text at the end of a legion's row. */
enum Status {
  APPLY,
  APPLIED,
  JOIN,
  OWN,
  /** Neither a button nor a text. */
  NONE,
  FULL,
  NPC,
}

type Row = UiOf<'Legion/legion_row'>;

/**
 * List of all legions, either to join one or only to look at them. `onDisplay` requests the legions and `showLegions`
 * lists them. A search or a filter selects some of them (`runSearch`). Rows keep their places while the window is open,
 * so that the player does not apply to the wrong legion; dissolved legions are grey.
 */
export class LegionList extends QF_Window<'Legion/LegionList_temp'> {
  static readonly MAX_APPLY_NUMBER = MOST_APPLICATIONS;

  /** Rows of the list. Dissolved legions keep theirs, so that the other rows do not move. */
  private rows: LegionListData[] = [];
  private dissolved = new Set<LegionListData>();
  /** The last received data of all legions, to find those that have been dissolved. */
  private publicData = LegionData.AllLegionSimpleInfo;
  /** The legions that the search has found. Empty without a search: then all legions are listed. */
  private searchResult: LegionListData[] = [];
  private filter = Filter.ALL;
  /** Uid of the legion to which the list scrolls when it arrives. */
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
      item.getChild('title').text = TemplateReader.getLanguageById(FILTER_TEXTS[index]);
    });
    // The filter list is a child of its button, so this click also closes it.
    filters.on('clickitem', this, () => {
      this.chooseFilter(filters.selectedIndex);
      this.onClickSearch();
    });
  }

  /** Opens an empty list and requests the legions, which `showLegions` shows. */
  override onDisplay(record: LegionListUIData | null = null): boolean {
    super.onDisplay(record);
    // The list scrolls to this legion once. Its button stays highlighted.
    this.scrollToId = this.highlightedId = Number(record?.LegionID) || 0;
    this.onlySee = !!record?.isOnlySee;
    this.rows = this.searchResult = [];
    this.publicData = LegionData.AllLegionSimpleInfo;
    this.view.getChild('btn_jion').setPage('c_ani', !!record?.autoJoinAni);
    this.resetFilters();
    LegionLogic.sendGetLegionList();
    // Draws the list, which is still empty.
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

  /** Called when the player has left his legion while the list is open: he can now join another one. */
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

  /** Shows the received legions. Legions that are in the list already keep their rows, even if they were dissolved. */
  private showLegions(received: LegionListData[]): void {
    const isFirstList = !this.rows.length;
    this.rows = keepRows(this.rows, received, ({ m_nUID }) => m_nUID);
    this.dissolved = new Set(this.rows.filter((row) => !received.includes(row)));
    const isReplyEmpty = !received.length;
    this.view.setPage('c_state', isReplyEmpty);

    const newRowOf = ({ m_nUID: uid }: LegionListData) => this.rows.find(({ m_nUID }) => m_nUID === uid)!;
    this.searchResult = this.searchResult.map(newRowOf);
    if (isFirstList) this.runSearch();
    else this.draw();
    this.scrollToLegion();
  }

  /** Scrolls to the requested legion, otherwise to the first one that the player can join. */
  private scrollToLegion(): void {
    const requestedUid = this.scrollToId;
    this.scrollToId = 0;
    if (!requestedUid && this.onlySee) return;
    const index = this.rows.findIndex((row) => (requestedUid ? row.m_nUID === requestedUid : hasRoom(row)));
    if (index >= 0) this.view.getChild('list_content').scrollToView(index + Number(this.showsNpc), false, true);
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

  /** Called after the player has applied to a legion or withdrawn an application. */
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

  /** Empties the search text and selects the filter that shows all legions. */
  private resetFilters(): void {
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
  private closeFilters(info: PointerInfo): void {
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

  /**
   * Lists the legions that match the filter and the search text, or all legions if none matches. Returns false only if
   * a search text finds nothing.
   */
  private runSearch(): boolean {
    const text = this.view.getChild('text_search').text;
    this.searchResult = this.findLegions(text);
    // `draw` lists all legions if the result is empty.
    this.draw();
    const hasFoundNothing = text !== '' && !this.searchResult.length;
    return !hasFoundNothing;
  }

  /** The legions that match the filter and the search text. Empty without both. */
  private findLegions(text: string): LegionListData[] {
    const isSearchByName = text !== '';
    if (!isSearchByName && this.filter === Filter.ALL) return [];
    const candidates = isSearchByName ? search(this.rows, text) : this.rows;
    return candidates.filter((row) => this.passesFilter(row, isSearchByName));
  }

  onClickSearch(): void {
    // The rows may move now, so those of dissolved legions can go.
    this.rows = this.rows.filter(this.isExisting);
    if (!this.runSearch()) prompt(Text.NO_LEGION_FOUND);
    this.view.getChild('list_content').scrollToView(0);
  }

  // Drawing the rows of the list

  /** Draws a legion, or the NPC legion in the first row (see `showsNpc`). Dissolved legions are grey. */
  private drawRow(index: number, item: Row): void {
    const legionIndex = index - Number(this.showsNpc);
    const isNpcLegion = legionIndex < 0;
    item.grayed = !isNpcLegion && !this.isExisting(this.listedRows[legionIndex]);
    if (isNpcLegion) this.drawNpc(item);
    else this.drawLegion(this.listedRows[legionIndex], legionIndex, item);
  }

  /** Draws the NPC legion. Its button only explains that players cannot join it. */
  private drawNpc(item: Row): void {
    const npc = SysGameConfig.NPC_LEGION_UID;
    item.getChild('lod_bg').url = ResConfig.LEGION_LIST_BG;
    item.getChild('lod_bg').visible = true;
    // Rows are reused: remove the marks of the legion that this row has shown before.
    for (const mark of ['c_type', 'c_screen', 'c_KX'] as const) item.setPage(mark, false);
    item.setPage('c_rank', NPC_RANK);
    item.setPage('c_parity', NPC_BACKGROUND);
    item.setPage('status', Status.NPC);
    item.getChild('text_level').text = TemplateReader.getLanguageById(NPC_LEVEL_TEXT);
    item.getChild('text_fame').text = TemplateReader.getLanguageById(NPC_FAME_TEXT);
    item.getChild('text_player_number').text = TemplateReader.getLanguageById(NPC_MEMBERS_TEXT);
    item.getChild('text_name').text = LegionLogic.formatLegionName(npc, LegionNameForm.TAG_AND_NAME);
    item.getChild('text_boss_name').text = LegionData.getLegionSimpleInfo(npc)!.leaderName;
    this.drawLimits(item, 0, 0);
    this.drawButton(item, JOIN_TEXT, () => this.explainNpcLegion());
  }

  /** Draws a player's legion with its requirements for new members. */
  private drawLegion(row: LegionListData, index: number, item: Row): void {
    // A player who looks for a legion sees which ones belong to other servers.
    const isOfOtherServer = !LegionData.isHaveLegion() && !isOfOwnServer(row);
    const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, row.m_fame);
    item.name = `legion_${row.m_nUID}`;
    item.getChild('lod_bg').visible = false;
    item.setPage('c_type', isOfOtherServer);
    item.setPage('c_rank', medalPage(index + 1));
    item.setPage('c_parity', index % 2);
    item.setPage('c_screen', row.m_bApplyApproval);
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_level').text = String(row.m_nLv);
    item.getChild('text_fame').text = fame?.fame ?? '–';
    item.getChild('text_name').text = ComFunConfig.getFormatName(row.m_strFlagName, row.m_strName);
    item.getChild('text_boss_name').text = row.m_strLeaderName;
    item.getChild('text_player_number').text = `${row.m_nPlayerNum}/${capacity(row)}`;
    this.drawLimits(item, row.m_nLimitLv, row.m_nLimitPower);

    const status = this.statusOf(row);
    const isHighlighted = this.highlightedId === row.m_nUID;
    item.setPage('status', status);
    this.drawButton(item, buttonTitle(status), () => this.onClickApply(row), isHighlighted);
    // Shows the badges of the leader's VIP membership on the publishing platform.
    ComFunConfig.updateBlueVipObj(item, row.nKXBlueStr);
  }

  /** What the player can do with a legion: join it at once, apply to it, or nothing. */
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

  private drawButton(item: Row, title: TextId, press: () => void, isHighlighted = false): void {
    const button = item.getChild('ckb_apply');
    button.title = TemplateReader.getLanguageById(title);
    button.setPage('c_ani', isHighlighted);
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

  /** Whether the player has already as many applications as are allowed. If so, shows a message. */
  private hasMaxApplications(): boolean {
    const applications = this.rows.filter((row) => this.isExisting(row) && row.isApply());
    const hasMax = applications.length >= LegionList.MAX_APPLY_NUMBER;
    if (hasMax) prompt(Text.TOO_MANY_APPLICATIONS);
    return hasMax;
  }

  /** Applies to a legion or joins it, if the player meets its requirements. A second tap withdraws the application. */
  onClickApply(row: LegionListData): void {
    // Ignore a double tap: it would apply and withdraw at once.
    if (isRepeatedTap()) return;
    if (row.isApply()) {
      LegionLogic.sendJoin({ legionUID: row.m_nUID, state: WITHDRAW });
      return;
    }
    if (this.hasMaxApplications()) return;
    if (meetsLimits(row, ownStrength())) LegionLogic.sendJoin({ legionUID: row.m_nUID, state: APPLY });
    else showLimits(row);
  }

  /** Joins the best legion of the player's server that accepts him at once. */
  onClickAutoJion(): void {
    if (this.hasMaxApplications()) return;
    const legionsOfServer = this.rows.filter((row) => this.isExisting(row) && isOfOwnServer(row));
    const powerOf = (uid: number) => LegionData.getLegionSimpleInfo(uid)?.legionPower ?? 0;
    const best = bestLegion(legionsOfServer, ownStrength(), hasRoom, powerOf);
    if (best) LegionLogic.sendJoin({ legionUID: best.m_nUID, state: APPLY });
    else prompt(NO_LEGION_NOW_TEXT);
  }

  /** Opens the window for founding a legion. If it opens, it replaces this one. */
  onClickCreate(): void {
    const closeThisList = Callback.of(this, (_panel: unknown, isOpen: boolean) => isOpen && this.closeInterface());
    openPanel(PanelManageIdx.LEGION_CREATE_WND, {}, closeThisList);
  }
}

const capacity = ({ m_nLv }: LegionListData) =>
  TemplateReader.getTemplateById(TemplateReader.FACTION_LV, m_nLv)?.max ?? 0;
const hasRoom = (row: LegionListData) => row.m_nPlayerNum < capacity(row);

function buttonTitle(status: Status): TextId {
  if (status === Status.APPLIED) return WITHDRAW_TEXT;
  return status === Status.JOIN ? JOIN_TEXT : APPLY_TEXT;
}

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
