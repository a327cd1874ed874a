import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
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
import { ListedLegions } from './ListedLegions';
import { type LegionRow, Status, drawLegion, drawNpcLegion, hasRoom } from './legionRow';

const PROMPT_TEXT = 601285;
const LIMITS_TEXT = 601033;
const LEVEL_LIMIT_TEXT = 601034;
const POWER_LIMIT_TEXT = 601035;
const NO_LEGION_NOW_TEXT = 601359;
/** Values of `state` in `sendJoin`. */
const WITHDRAW = 0;
const APPLY = 1;
/** Where the list scrolls when the server has sent the legions. */
enum Scroll {
  /** To the legion with which the window was opened (`requestedUid`). */
  TO_REQUESTED,
  TO_FIRST_WITH_ROOM,
  NOT_AT_ALL,
}

/**
 * List of all legions, either to join one or only to look at them. `onDisplay` requests the legions and `showLegions`
 * lists them. A search or a filter selects some of them (`runSearch`). `draw` only redraws the rows, which keep their
 * places (`ListedLegions`).
 */
export class LegionList extends QF_Window<'Legion/LegionList_temp'> {
  static readonly MAX_APPLY_NUMBER = MOST_APPLICATIONS;

  private legions = new ListedLegions();
  private readonly filter: LegionFilter;
  /** Uid of the legion with which the window was opened. Its button is highlighted. 0 for none. */
  private requestedUid = 0;
  private nextScroll = Scroll.TO_FIRST_WITH_ROOM;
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
    this.requestedUid = Number(record?.LegionID) || 0;
    this.nextScroll = this.requestedUid ? Scroll.TO_REQUESTED : Scroll.TO_FIRST_WITH_ROOM;
    this.onlySee = !!record?.isOnlySee;
    this.legions = new ListedLegions();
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
    this.nextScroll = Scroll.NOT_AT_ALL;
    LegionLogic.sendGetLegionList();
  }

  /** Shows the received legions. */
  private showLegions(received: LegionListData[]): void {
    const isFirstList = !this.legions.rows.length;
    this.legions.receive(received);
    const isReplyEmpty = !received.length;
    this.view.setPage('c_state', isReplyEmpty);
    if (isFirstList) this.runSearch();
    else this.draw();
    this.scrollToLegion();
  }

  /** Scrolls once to the requested legion. Later lists scroll to the first legion that the player can join. */
  private scrollToLegion(): void {
    const scroll = this.nextScroll;
    this.nextScroll = Scroll.TO_FIRST_WITH_ROOM;
    if (scroll === Scroll.NOT_AT_ALL || (scroll === Scroll.TO_FIRST_WITH_ROOM && this.onlySee)) return;
    const isGoal = (row: LegionListData) =>
      scroll === Scroll.TO_REQUESTED ? row.m_nUID === this.requestedUid : hasRoom(row);
    const index = this.legions.rows.findIndex(isGoal);
    if (index >= 0) this.view.getChild('list_content').scrollToView(this.rowsAbove + index, false, true);
  }

  /** Called when the server has sent new public data of all legions: some may have been dissolved. */
  private publicDataReceived(): void {
    this.legions.updateDissolved();
    this.draw();
  }

  /** Called after the player has applied to a legion or withdrawn an application. */
  private rowChanged(info: Messages['ProtoFaction.FactionListInfo']): void {
    this.legions.rows.find(({ m_nUID }) => m_nUID === info.factionUid)?.init(info);
    this.draw();
  }

  /** Redraws without a new search: a search would move the rows, and would use text that the player is still typing. */
  private draw(): void {
    this.view.setPage('c1', LegionData.isHaveLegion());
    this.view.getChild('list_content').numItems = this.rowsAbove + this.legions.listed.length;
  }

  /**
   * Number of rows above the first legion: 1 for the NPC legion, else 0. Only players who can join a legion see the NPC
   * legion, and not in the result of a search.
   */
  private get rowsAbove(): 0 | 1 {
    const { rows, found } = this.legions;
    const showsNpcLegion = !found.length && !this.onlySee && !LegionData.isHaveLegion() && rows.length > 0;
    return showsNpcLegion ? 1 : 0;
  }

  /**
   * Lists the legions that match the filter and the search text, or all legions if none matches. Returns false only if
   * a search text finds nothing.
   */
  private runSearch(): boolean {
    const text = this.view.getChild('text_search').text;
    this.legions.found = this.filter.findLegions(this.legions.rows, text);
    this.draw();
    const hasFoundNothing = text !== '' && !this.legions.found.length;
    return !hasFoundNothing;
  }

  onClickSearch(): void {
    this.legions.removeDissolved();
    if (!this.runSearch()) prompt(Text.NO_LEGION_FOUND);
    this.view.getChild('list_content').scrollToView(0);
  }

  // Drawing the rows of the list

  /** Draws a legion, or the NPC legion in the first row (see `rowsAbove`). Dissolved legions are grey. */
  private drawRow(index: number, item: LegionRow): void {
    const legionIndex = index - this.rowsAbove;
    const isNpcLegion = legionIndex < 0;
    if (isNpcLegion) {
      item.grayed = false;
      drawNpcLegion(item);
      return;
    }
    const row = this.legions.listed[legionIndex];
    item.grayed = this.legions.isDissolved(row);
    drawLegion(row, legionIndex, item, {
      status: this.statusOf(row),
      isHighlighted: this.requestedUid === row.m_nUID,
      press: () => this.onClickApply(row),
    });
  }

  /** What the player can do with a legion: join it at once, apply to it, or nothing. */
  private statusOf(row: LegionListData): Status {
    if (LegionData.isHaveLegion()) return row.m_nUID === LegionData.inst.legionID ? Status.OWN : Status.NONE;
    if (this.onlySee || this.legions.isDissolved(row)) return Status.NONE;
    if (row.isApply()) return Status.APPLIED;
    if (!hasRoom(row)) return Status.FULL;
    return row.m_bApplyApproval ? Status.APPLY : Status.JOIN;
  }

  // Applying to a legion

  /** Whether the player has already as many applications as are allowed. If so, shows a message. */
  private hasMaxApplications(): boolean {
    const applications = this.legions.existing.filter((row) => row.isApply());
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
    const legionsOfServer = this.legions.existing.filter(isOfOwnServer);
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
