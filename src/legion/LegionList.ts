import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { keepRows } from '../core/keepRows';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { openOwnLegion } from './Legion';
import { bestLegion, meetsLimits } from './legionChoice';
import { LegionData } from './LegionData';
import type { LegionListData } from './LegionListData';
import type { LegionListUIData } from './LegionListUIData';
import { LegionLogic } from './LegionLogic';
import { MOST_APPLICATIONS } from './rules';
import { LegionFilter, isOfOwnServer } from './LegionFilter';
import { type LegionRow, Status, drawLegion, drawNpcLegion, hasRoom } from './legionRow';

const PROMPT_TEXT = 601285;
const LIMITS_TEXT = 601033;
const LEVEL_LIMIT_TEXT = 601034;
const POWER_LIMIT_TEXT = 601035;
const NO_LEGION_NOW_TEXT = 601359;
/** Values of `state` in `sendJoin`. */
const WITHDRAW = 0;
const APPLY = 1;
/** A uid that no legion has. */
const DONT_SCROLL = -1;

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
  private readonly filter: LegionFilter;
  /**
   * Uid of the legion to which the list scrolls when it arrives; 0 for the first legion that the player can join.
   * `scrollToLegion` resets it to 0.
   */
  private scrollToId = 0;
  /** Uid of the legion whose button is highlighted; 0 for none. */
  private highlightedId = 0;
  /** Whether the player only looks at the legions: then no row has a button to join. Cleared by `legionLeft`. */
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
    this.filter = new LegionFilter(view, () => this.onClickSearch());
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
    this.filter.reset();
    LegionLogic.sendGetLegionList();
    // Draws the list, which is still empty.
    this.runSearch();

    stage.on('down', this, this.tapped);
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

  /** Called when the player taps anywhere. */
  private tapped(info: PointerInfo): void {
    this.filter.closeMenu(info);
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

  /**
   * Lists the legions that match the filter and the search text, or all legions if none matches. Returns false only if
   * a search text finds nothing.
   */
  private runSearch(): boolean {
    const text = this.view.getChild('text_search').text;
    this.searchResult = this.filter.findLegions(this.rows, text);
    // `draw` lists all legions if the result is empty.
    this.draw();
    const hasFoundNothing = text !== '' && !this.searchResult.length;
    return !hasFoundNothing;
  }

  onClickSearch(): void {
    // The rows may move now, so those of dissolved legions can go.
    this.rows = this.rows.filter(this.isExisting);
    if (!this.runSearch()) prompt(Text.NO_LEGION_FOUND);
    this.view.getChild('list_content').scrollToView(0);
  }

  // Drawing the rows of the list

  /** Draws a legion, or the NPC legion in the first row (see `showsNpc`). Dissolved legions are grey. */
  private drawRow(index: number, item: LegionRow): void {
    const legionIndex = index - Number(this.showsNpc);
    const isNpcLegion = legionIndex < 0;
    item.grayed = !isNpcLegion && !this.isExisting(this.listedRows[legionIndex]);
    if (isNpcLegion) {
      drawNpcLegion(item);
      return;
    }
    const row = this.listedRows[legionIndex];
    drawLegion(row, legionIndex, item, {
      status: this.statusOf(row),
      isHighlighted: this.highlightedId === row.m_nUID,
      press: () => this.onClickApply(row),
    });
  }

  /** What the player can do with a legion: join it at once, apply to it, or nothing. */
  private statusOf(row: LegionListData): Status {
    if (LegionData.isHaveLegion()) return row.m_nUID === LegionData.inst.legionID ? Status.OWN : Status.NONE;
    if (this.onlySee || !this.isExisting(row)) return Status.NONE;
    if (row.isApply()) return Status.APPLIED;
    if (!hasRoom(row)) return Status.FULL;
    return row.m_bApplyApproval ? Status.APPLY : Status.JOIN;
  }

  // Applying to a legion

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

/** Shows which requirements of the legion the player does not meet. */
function showLimits({ m_strName, m_nLimitLv, m_nLimitPower }: LegionListData): void {
  const power = ComFunConfig.frameValue(m_nLimitPower);
  if (!m_nLimitPower) prompt(LEVEL_LIMIT_TEXT, m_strName, m_nLimitLv);
  else if (CharData.lv >= m_nLimitLv) prompt(POWER_LIMIT_TEXT, m_strName, power);
  else prompt(LIMITS_TEXT, m_strName, m_nLimitLv, power);
}

const ownStrength = () => ({ lv: CharData.lv, power: CharData.getTotalPower() });
