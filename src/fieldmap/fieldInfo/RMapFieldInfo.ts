import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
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
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { elementRow } from '../elements/elementRows';
import { cellCentre, type Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { HUNTED_TYPES, MarchKind } from '../rules';
import { type PartData, readDetails } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';
import type { RMapFieldInfoData } from './RMapFieldInfoData';
import { CellChange, CellWatch, marchOnCell } from './CellWatch';
import { BodyPage, bodyPageOf, partNode } from './cellBodies';
import { drawHead, explainFirst, helpTextFor } from './cellHead';
import { ExplanationForm } from '../../ui/widgets/DescriptionWindowData';
import { createShareButton } from './sharePlace';

// A tap on a cell of a field map requests its details. The reply opens this window, in which the player sees what is on
// the cell and gives orders. The upper part of the window is the same for all cells. The lower part, its body, depends on
// what is there: `partNode` has a class for each kind of body.
//
// While the window is open, `updateCell` looks for changes several times a second. It redraws the window (`UpData`), or closes
// it when the described element is gone.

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
/** Explains how the ground of a cell changes the attributes of teams. */
const GROUND_TEXT = 9900235;

/** Height of the window. An empty plot has less to show. */
const HEIGHT = 398;
const PLOT_HEIGHT = 302;

const isEmptyPlot = (page: BodyPage): boolean => page === BodyPage.PLOT || page === BodyPage.WAR_PLOT;

/** Whether a point is in a rectangle or on its edge. */
const isWithin = (pointX: number, pointY: number, { x, y, width, height }: Rect): boolean =>
  pointX >= x && pointY >= y && pointX <= x + width && pointY <= y + height;

/** Window with the details of a cell, and the orders that the player can give there. */
export class RMapFieldInfo extends QF_Window<'Resource/RMapFieldInfo_new'> {
  /** What is on the cell. */
  private watch!: CellWatch;
  /** The visible body. */
  private body: RMapFieldInfoPartBase | null = null;
  /** All bodies that have been created, by `BodyPage`. */
  private readonly SelectPartIns = new Map<number, RMapFieldInfoPartBase>();
  /** Figure of a monster. */
  private readonly figure = new GameAniBase();
  private readonly shareButton: ComSelectItem;

  constructor() {
    super('Resource/RMapFieldInfo_new', { maskAlpha: 0 });
    this.removeMask();
    const { view } = this;
    view.getChild('g_MonsterAin').node.addChild(this.figure);
    this.figure.scale.set(1.8);
    view.getChild('Btn_tip').onClick(this, this.ShowTip);
    view.getChild('btn_property').onClick(this, this.ClickShowProperty);
    view.getChild('Btn_Collection').onClick(this, this.Collection);
    this.shareButton = createShareButton(view.getChild('Btn_Fenxiang'), () => this.shownCell.detailsData.pos);
  }

  private get shownCell(): PartData {
    return this.watch.cell;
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
      detailsType: record.type,
      detailsData,
      collectingMarch: marchOnCell(detailsData),
      hlTMData: elementRow(detailsData.resourceId, map.MapType),
      mayPress: () => this.mayPress(),
    };
    const isBossThere = cell.collectingMarch?.marchingType === MarchKind.BOSS;
    if (isBossThere) return false;
    this.watch = new CellWatch(cell);
    timer.loop(REFRESH_MS, this, this.updateCell);
    // The view no longer follows a march, so that the cell stays in view.
    map.MarchingFollowTeam = null;
    map.ShowSeleteIlluminate(detailsData.pos.x, detailsData.pos.y);
    stage.on('click', this, this.mouseClick);
    for (const code of BOOKMARK_REPLIES) GameEventManager.onMsg(code, this, this.UpData);
    GameEventManager.onMsg(EXPLORE, this, this.showWeakerMonster);
    this.UpData();
    this.shareButton.onDisplay();
    this.selectOwnTeam();
    return true;
  }

  /** Called several times a second: updates the window after a change on the cell, or closes it. */
  private updateCell(): void {
    switch (this.watch.update()) {
      case CellChange.DETAILS:
        this.UpData();
        break;
      case CellChange.MARCH:
        this.UpData();
        this.selectOwnTeam();
        break;
      case CellChange.OUTDATED:
        this.closeInterface();
        break;
      default:
    }
  }

  /**
   * Whether a press on a button counts. A press just after the buttons have changed or moved is ignored, because the
   * player could not read them.
   */
  private mayPress(): boolean {
    // The cell may have changed since the last look.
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

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    explainFirst(this.shownCell.detailsType);
  }

  /**
   * Called when the player has ordered a team to hunt a monster that is too strong, and the server has found a weaker one:
   * shows that monster instead.
   */
  private showWeakerMonster({
    endCoordinateInfo,
  }: Reply<'ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq'>): void {
    const cell = endCoordinateInfo?.destinationCoordinateInfo;
    if (!cell) return;
    const { x, y } = cellCentre(cell.X, cell.Y);
    ResouMapData.TiledResInt?.MapJumpToPixelPoint(x, y);
    // The reply opens this window for the weaker monster.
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
    const page = bodyPageOf(this.shownCell);
    view.setPage('c_Type', page);
    view.height = isEmptyPlot(page) ? PLOT_HEIGHT : HEIGHT;
    drawHead(view, this.figure, this.shownCell);

    // A body is created when it is needed for the first time.
    const body = this.SelectPartIns.get(page) ?? this.createBody(page);
    for (const otherBody of this.SelectPartIns.values()) {
      if (otherBody === body || !otherBody.visible) continue;
      otherBody.visible = false;
      otherBody.onHide();
    }
    this.body = body;
    body.visible = true;
    body.showPart(this.shownCell);
  }

  private createBody(page: BodyPage): RMapFieldInfoPartBase {
    const body = new partNode[page]();
    this.SelectPartIns.set(page, body);
    this.view.addChild(body);
    // Keeps the list of the share button above the new body.
    this.view.addChild(this.view.getChild('Btn_Fenxiang'));
    return body;
  }

  /** The button that sends a team. The tutorial points at it. */
  getSendButton(): UiObject | null {
    return this.body?.sendButton ?? null;
  }

  private ShowTip(): void {
    this.explain(helpTextFor(this.shownCell.detailsType), 'Btn_tip');
  }

  private ClickShowProperty(): void {
    this.explain(GROUND_TEXT, 'btn_property');
  }

  private explain(text: TextId, button: 'Btn_tip' | 'btn_property'): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      LgID: text,
      button: this.view.getChild(button),
      SizeType: ExplanationForm.TIP,
    });
  }

  /** Called for a tap on the bookmark: adds a bookmark for the cell, or removes it. */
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
    this.shareButton.onHide();
    timer.clearAll(this);
    RMapFieldInfoPartBase.CurrSelectTeamUid = 0;
    this.body?.onHide();
  }
}
