import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Text, type TextId } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { elementRow } from '../elementRows';
import { cellCentre, type Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { HUNTED_TYPES, MarchKind } from '../rules';
import { RMapFieldInfo_Area } from './bodies';
import { type PartData, readDetails } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';
import { type RMapFieldInfoData, CellDetails } from './RMapFieldInfoData';
import { CellChange, CellWatch, marchOnCell } from './CellWatch';
import { bodyPageOf, partNode } from './cellBodies';
import { drawHead } from './cellHead';
import { sharePlace } from './sharePlace';

// A tap on a cell of a field map requests its details. The reply opens this window, in which the player sees what is on
// the cell and gives orders. Its upper part is the same for all cells. Its body depends on what is there: each kind of
// element has a class of its own (`partNode`).
//
// While the window is open, `updateCell` looks for changes several times a second. It redraws the window, or closes it
// when the described element is gone.

const { API } = Proto;
const EXPLORE = API.ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq;
/** Groups of the main interface. A tap on them closes this window. */
const HUD = [
  'gro_mission',
  'com_player_head',
  'gro_chat',
  'gro_rmap_up',
  'gro_rmap_right_up',
  'gro_rmap_left',
  'lst_Condition',
  'lst_mission',
];
const BOOKMARK_REPLIES = [
  API.ProtoQinHuangTreasure_TreasureCollectionReq,
  API.ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq,
];
const REFRESH_MS = 100;
const EXPLANATION_SHOWN = 'OK';
/** Ids of the help texts for a resource, a monster and an empty plot, in this order. */
const EXPLANATION_TEXTS = [9900026, 9900027, 9900034] as const;
const KING_WAR_EXPLANATION_TEXTS = [9900263, 9900264, 9900034] as const;
const GROUND_TEXT = 9900235;
/**
 * Explanations that open when the player sees the details of a resource or monster for the first time. `key`: entry in
 * the local storage. `title`: id of the title.
 */
const FIRST_EXPLANATIONS: Partial<Record<CellDetails, { key: string; title: TextId }>> = {
  [CellDetails.RESOURCE]: { key: ResouMapData.RMAP_ONE_RESOU, title: 800252 },
  [CellDetails.MONSTER]: { key: ResouMapData.RMAP_ONE_MONSTER, title: 800253 },
};

/** Whether a point is in a rectangle or on its edge. */
const isWithin = (pointX: number, pointY: number, { x, y, width, height }: Rect): boolean =>
  pointX >= x && pointY >= y && pointX <= x + width && pointY <= y + height;

/** Window with the details of a cell, and the orders that the player can give there. */
export class RMapFieldInfo extends QF_Window<'Resource/RMapFieldInfo_new'> {
  /** The bodies that have been created, by page. */
  private readonly SelectPartIns = new Map<number, RMapFieldInfoPartBase>();
  private readonly share: ComSelectItem;
  private readonly figure = new GameAniBase();
  private detailsType = CellDetails.RESOURCE;
  /** What is on the cell. `watch` keeps it up to date. */
  private shownCell!: PartData;
  private watch!: CellWatch;
  /** Page of the controller `c_Type`, which selects the body. Set by `UpData`. */
  private page = -1;

  constructor() {
    super('Resource/RMapFieldInfo_new', { maskAlpha: 0 });
    this.removeMask();
    const { view } = this;
    view.getChild('g_MonsterAin').node.addChild(this.figure);
    this.figure.scale.set(1.4);
    view.getChild('Btn_tip').onClick(this, this.ShowTip);
    view.getChild('btn_property').onClick(this, this.ClickShowProperty);
    view.getChild('Btn_Collection').onClick(this, this.Collection);
    this.share = ComSelectItem.setSelectItem(
      view.getChild('Btn_Fenxiang'),
      () => this.ShareWorld(),
      () => this.ShareLegion(),
      () => this.ShareRMap(),
    );
  }

  /** Shows the details that the server has sent for a cell. The boss has a window of his own. */
  override onDisplay(record: RMapFieldInfoData | null = null): boolean {
    super.onDisplay(record);
    const map = ResouMapData.TiledResInt;
    const { CurrSceneID } = ManageBasis.SceneManage;
    const isOnMap = CurrSceneID === SceneType.RMAP || CurrSceneID === SceneType.HEGEMONY;
    // The player may have left the map before the server has replied.
    if (!record || !map || !isOnMap) return false;
    const detailsData = readDetails(record, map.MapType);
    const cell: PartData = {
      detailsData,
      collectingMarch: marchOnCell(detailsData),
      hlTMData: elementRow(detailsData.resourceId, map.MapType),
      mayPress: () => this.mayPress(),
    };
    const isBossThere = cell.collectingMarch?.marchingType === MarchKind.BOSS;
    if (isBossThere) return false;
    this.detailsType = record.type;
    this.shownCell = cell;
    this.watch = new CellWatch(cell);
    timer.loop(REFRESH_MS, this, this.updateCell);
    // The view no longer follows a march, so that the cell stays in view.
    map.MarchingFollowTeam = null;
    map.ShowSeleteIlluminate(detailsData.pos.x, detailsData.pos.y);
    stage.on('click', this, this.mouseClick);
    for (const code of BOOKMARK_REPLIES) GameEventManager.onMsg(code, this, this.UpData);
    GameEventManager.onMsg(EXPLORE, this, this.showWeakerMonster);
    this.UpData();
    this.share.onDisplay();
    this.selectOwnTeam();
    return true;
  }

  /** Called several times a second: updates the window after a change on the cell, or closes it. */
  private updateCell(): void {
    // Before `watch.update`, which changes `shownCell`.
    const { collectingMarch: marchBefore } = this.shownCell;
    const change = this.watch.update();
    if (change === CellChange.OUTDATED) this.closeInterface();
    if (change !== CellChange.CHANGED) return;
    this.UpData();
    const isOtherMarch = this.shownCell.collectingMarch !== marchBefore;
    if (isOtherMarch) this.selectOwnTeam();
  }

  /**
   * Whether a press on a button counts. A press just after the buttons have changed or moved is ignored, because the
   * player could not read them.
   */
  private mayPress(): boolean {
    this.updateCell();
    return this.watch.areButtonsReadable;
  }

  /** Selects the march on the cell if it belongs to the player, so that his next order goes to it. */
  private selectOwnTeam(): void {
    const march = this.shownCell.collectingMarch;
    if (march?.IsMy()) ResouMapData.CurrTeamUid = march.groupUid || march.heroUIdsStr;
  }

  protected override belongingsChanged(): void {
    this.UpData();
  }

  /** When the player sees a resource or a monster for the first time, explains it. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const first = FIRST_EXPLANATIONS[this.detailsType];
    if (!first || SysGameConfig.GUIDE_ONGOING || GameLocalStorage.getItem(first.key)) return;
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { LgID: this.explanation, titleLgID: first.title });
    GameLocalStorage.setItem(first.key, EXPLANATION_SHOWN);
  }

  /** Shows the weaker monster that the player has to defeat first. */
  private showWeakerMonster({
    endCoordinateInfo,
  }: Reply<'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq'>): void {
    const cell = endCoordinateInfo?.destinationCoordinateInfo;
    if (!cell) return;
    const { x, y } = cellCentre(cell.X, cell.Y);
    ResouMapData.TiledResInt?.MapJumpToPixelPoint(x, y);
    ResouMapLogic.sendGetWildMonsterInfo(cell.X, cell.Y);
  }

  /** Draws the frame and the body of the window. Also called when a bookmark or the player's resources have changed. */
  UpData(): void {
    const { view } = this;
    const { pos, elementType, star } = this.shownCell.detailsData;
    view.getChild('Btn_Collection').selected = ResouMapData.getIsCollection(pos);
    view.getChild('Text_Pos').text = `X:${pos.x} Y:${pos.y}`;
    // Hunted monsters have stars. These are counted from 1, the pages from 0.
    const quality = HUNTED_TYPES.includes(elementType) ? star : 0;
    view.setPage('c_quality', Math.max(quality - 1, 0));
    this.page = bodyPageOf(this.detailsType, this.shownCell);
    view.setPage('c_Type', this.page);
    drawHead(view, this.figure, this.detailsType, this.shownCell);
    this.showBody();
  }

  /**
   * Shows the body of the current page and hides the others. A body is created when it is needed for the first time.
   */
  private showBody(): void {
    for (const [page, body] of this.SelectPartIns) {
      if (page === this.page || !body.visible) continue;
      body.visible = false;
      body.onHide();
    }
    let body = this.SelectPartIns.get(this.page);
    if (!body) {
      body = new (partNode[this.page] ?? RMapFieldInfo_Area)();
      this.SelectPartIns.set(this.page, body);
      this.view.addChild(body);
      // Keeps the list of the share button above the new body.
      this.view.addChild(this.view.getChild('Btn_Fenxiang'));
    }
    body.visible = true;
    body.showPart(this.shownCell);
  }

  /** The button that sends a team. The tutorial points at it. */
  getSendButton(): UiObject | null {
    return this.SelectPartIns.get(this.page)?.sendButton ?? null;
  }

  private ShowTip(): void {
    this.explain(this.explanation, 'Btn_tip');
  }

  private ClickShowProperty(): void {
    this.explain(GROUND_TEXT, 'btn_property');
  }

  /** Id of the help text about what is on the cell. */
  private get explanation() {
    const isKingWar = !!ResouMapData.TiledResInt?.MapType;
    return (isKingWar ? KING_WAR_EXPLANATION_TEXTS : EXPLANATION_TEXTS)[this.detailsType];
  }

  private explain(text: TextId, button: 'Btn_tip' | 'btn_property'): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, { LgID: text, button: this.view.getChild(button), SizeType: 2 });
  }

  /** Adds or removes a bookmark for the cell. */
  private Collection(): void {
    const { pos } = this.shownCell.detailsData;
    const isMarked = ResouMapData.getIsCollection(pos);
    // The tap has switched the button already. It switches again when the server has replied.
    this.view.getChild('Btn_Collection').selected = isMarked;
    if (isMarked) ResouMapLogic.sendDeleteCollectionInfo(pos);
    else if (ResouMapData.CollectionData.length >= SysGameConfig.RESOU_MAP_MAX_COLLECTION_NUM)
      prompt(Text.BOOKMARKS_FULL);
    else ResouMapLogic.sendCollection(pos);
  }

  private ShareWorld(): void {
    const { CHAT_TYPE_FW_CROWW, CHAT_TYPE_WORLD } = ChatTypeInterface;
    sharePlace(
      this.shownCell.detailsData.pos,
      CrossServerLogic.inst.isCrossService() ? CHAT_TYPE_FW_CROWW : CHAT_TYPE_WORLD,
    );
  }

  private ShareLegion(): void {
    sharePlace(this.shownCell.detailsData.pos, ChatTypeInterface.CHAT_TYPE_LEGION);
  }

  private ShareRMap(): void {
    sharePlace(this.shownCell.detailsData.pos, ChatTypeInterface.CHAT_TYPE_KFZC);
  }

  /**
   * Closes the window after a tap on the main interface. While the chat or the search is open, any tap outside this
   * window closes it.
   */
  private mouseClick({ stageX, stageY }: PointerInfo): void {
    const { width, height } = this.view;
    const { x, y } = this.view.stageToLocal(stageX, stageY);
    const isInside = isWithin(x, y, { x: 0, y: 0, width, height });
    if (isInside) return;
    const interfaceAreas = HUD.flatMap((group) => ManageBasis.classes.MainInterface.getRect(group) ?? []);
    const isOnInterface = interfaceAreas.some((area) => isWithin(stageX, stageY, area));
    const isChatOrSearchOpen = [PanelManageIdx.CHAT_WND, PanelManageIdx.RMAP_SHOW_EXPLORE].some((panel) =>
      ManageBasis.PanelManage.IsPanelShow(panel),
    );
    if (isOnInterface || isChatOrSearchOpen) this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, [false]);
    ResouMapData.TiledResInt?.ShowSeleteIlluminate(null);
    this.share.onHide();
    timer.clearAll(this);
    RMapFieldInfoPartBase.CurrSelectTeamUid = 0;
    this.SelectPartIns.get(this.page)?.onHide();
  }
}
