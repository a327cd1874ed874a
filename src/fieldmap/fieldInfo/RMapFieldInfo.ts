import { BattleConfig } from '../../battle/sim/BattleConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { MOVED_ROW_LOCK_MS } from '../../core/keepRows';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { elementRow } from '../elementRows';
import { cellCentre, type Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { ElementType, HUNTED_TYPES, MarchKind } from '../rules';
import { RMapFieldInfo_Area, RMapFieldInfo_Box, RMapFieldInfo_Collect, RMapFieldInfo_Monster } from './bodies';
import { RMapFieldInfo_Diamond, RMapFieldInfo_GodHero } from './rareBodies';
import { RMapFieldInfo_MonsterHunter } from './huntedMonsterBody';
import {
  RMapFieldInfo_KingwarArea,
  RMapFieldInfo_KingwarBox,
  RMapFieldInfo_KingwarGrail,
  RMapFieldInfo_KingwarMonster,
  RMapFieldInfo_KingwarScore,
} from './warBodies';
import type { MarchingClass } from '../MarchingClass';
import { type Details, elementAt, liveDetailsAt, type PartData, readDetails } from './details';
import { RMapFieldInfoPartBase } from './RMapFieldInfoPartBase';
import type { RMapFieldInfoData } from './RMapFieldInfoData';

// A tap on a cell of a field map requests its details. The reply opens this window, in which the player sees what is on
// the cell and gives orders. Its upper part is the same for all cells. Its body depends on what is there: each kind of
// element has a class of its own (`partNode`).
//
// While the window is open, `updateCell` looks for changes several times a second. It redraws the window, or closes it
// when the described element is gone.

const { API } = Proto;
const EXPLORE = API.ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq;
// Values of `RMapFieldInfoData.type`.
const RESOURCE_DETAILS = 0;
const MONSTER_DETAILS = 1;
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
const PLACE_CHAT_LINK = 2;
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
const FIRST_EXPLANATIONS = [
  { key: ResouMapData.RMAP_ONE_RESOU, title: 800252 },
  { key: ResouMapData.RMAP_ONE_MONSTER, title: 800253 },
] as const;

/**
 * Pages of the controller `c_Type`. Each page shows one body: the part of the window that depends on what is on the
 * cell.
 */
enum BodyPage {
  RESOURCE,
  MONSTER,
  PLOT,
  HUNTED_MONSTER,
  WAR_SCORE,
  WAR_GRAIL,
  WAR_CHEST,
  WAR_MONSTER,
  WAR_PLOT,
  KINGS_TREASURE,
  LEGENDARY_HERO,
  RUIN,
}
/** Classes that draw the bodies of the window, by `BodyPage`. */
const partNode: readonly (new () => RMapFieldInfoPartBase)[] = [
  RMapFieldInfo_Collect,
  RMapFieldInfo_Monster,
  RMapFieldInfo_Area,
  RMapFieldInfo_MonsterHunter,
  RMapFieldInfo_KingwarScore,
  RMapFieldInfo_KingwarGrail,
  RMapFieldInfo_KingwarBox,
  RMapFieldInfo_KingwarMonster,
  RMapFieldInfo_KingwarArea,
  RMapFieldInfo_Diamond,
  RMapFieldInfo_GodHero,
  RMapFieldInfo_Box,
];
/** Page of the window by `ElementType`. */
const PAGES: Record<number, BodyPage | undefined> = {
  [ElementType.RESOURCE]: BodyPage.RESOURCE,
  [ElementType.MONSTER]: BodyPage.MONSTER,
  [ElementType.HUNTED_MONSTER]: BodyPage.HUNTED_MONSTER,
  [ElementType.HUNTED_BOSS]: BodyPage.HUNTED_MONSTER,
  [ElementType.WAR_CHEST]: BodyPage.WAR_CHEST,
  [ElementType.WAR_GRAIL]: BodyPage.WAR_GRAIL,
  [ElementType.WAR_SCORE]: BodyPage.WAR_SCORE,
  [ElementType.LEGENDARY_HERO]: BodyPage.LEGENDARY_HERO,
  [ElementType.RUIN]: BodyPage.RUIN,
  [ElementType.KINGS_TREASURE]: BodyPage.KINGS_TREASURE,
};
/** In the king war, these pages replace the pages of the treasure map. */
const WAR_PAGES: Record<number, BodyPage | undefined> = {
  [BodyPage.MONSTER]: BodyPage.WAR_MONSTER,
  [BodyPage.PLOT]: BodyPage.WAR_PLOT,
};

function marchOnCell({ pos }: Details): MarchingClass | null {
  return SysGameConfig.GUIDE_ONGOING ? null : ResouMapData.getMarchingStation2(pos.x, pos.y);
}

/**
 * State of the cell on which the buttons depend, as a text that can be compared: the march, its protection, and the
 * owner of the plot.
 */
function buttonStateOf({ detailsData: { pos }, collectingMarch: march }: PartData): string {
  const { x, y } = pos;
  const plot = [
    ResouMapData.getOccupiedServiceIDByXY(x, y),
    ResouMapData.IsCanOccupiedByXY(x, y),
    ResouMapData.mayGiveUp(x, y),
  ];
  return [march?.heroUIdsStr, march?.IsProtectiveTime(), ...plot].join(';');
}

interface Head {
  title: string;
  level: number;
  icon: string;
}

/** What the head of the window shows for a monster, a resource, or the ground of an empty plot. */
function headOf(detailsType: number, cell: PartData): Head {
  const { name, npcLv } = cell.detailsData;
  // Monsters have an animated figure instead of an icon.
  if (detailsType === MONSTER_DETAILS) return { title: name, level: npcLv, icon: '' };
  return detailsType === RESOURCE_DETAILS ? headOfResource(cell) : headOfGround(cell);
}

function headOfResource({ detailsData, hlTMData: element }: PartData): Head {
  const hasSearched = detailsData.receivePlayerUids.includes(CharData.playerUid);
  // A ruin that the player has searched has another picture.
  const suffix = element?.type === ElementType.RUIN && hasSearched ? '_1' : '';
  const icon = ResConfig.getResouResTe(`${element?.pic}${suffix}`);
  return { title: element?.name ?? detailsData.name, level: element?.lv ?? 0, icon };
}

function headOfGround({ detailsData: { pos }, hlTMData: element }: PartData): Head {
  const tile = ResouMapData.TiledResInt?.getXYZtoImgID(pos.x, pos.y, 0).id ?? 0;
  const ground = ResouMapData.TextureMap.get(tile);
  const title = TemplateReader.getHlMapDefineName(ground?.fileName ?? '');
  return { title, level: element?.lv ?? 0, icon: ground?.url ?? '' };
}

/** Whether a point is in a rectangle or on its edge. */
const isWithin = (pointX: number, pointY: number, { x, y, width, height }: Rect): boolean =>
  pointX >= x && pointY >= y && pointX <= x + width && pointY <= y + height;

/** Window with the details of a cell, and the orders that the player can give there. */
export class RMapFieldInfo extends QF_Window<'Resource/RMapFieldInfo_new'> {
  private readonly SelectPartIns = new Map<number, RMapFieldInfoPartBase>();
  private readonly share: ComSelectItem;
  private readonly figure = new GameAniBase();
  private detailsType = RESOURCE_DETAILS;
  private shownCell!: PartData;
  /** Last result of `buttonStateOf`. */
  private buttonState = '';
  /** When the buttons have last changed. `mayPress` ignores presses just after that. */
  private changedAt = -Infinity;
  /** Id of the element on the cell, as far as the map knows it; 0 for none. */
  private knownElement = 0;
  /** What the map knew about the cell when `takeChangedDetails` ran last. */
  private lastMapDetails: Partial<Details> = {};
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
    if (!record || !map || !isOnMap) return false;
    const cell = this.readCell(record, map.MapType);
    const isBossThere = cell.collectingMarch?.marchingType === MarchKind.BOSS;
    if (isBossThere) return false;
    this.detailsType = record.type;
    this.shownCell = cell;
    this.watchCell();
    // The view no longer follows a march, so that the cell stays in view.
    map.MarchingFollowTeam = null;
    map.ShowSeleteIlluminate(cell.detailsData.pos.x, cell.detailsData.pos.y);
    this.listenForEvents();
    this.UpData();
    this.share.onDisplay();
    this.selectOwnTeam();
    return true;
  }

  private readCell(record: RMapFieldInfoData, mapType: number): PartData {
    const detailsData = readDetails(record, mapType);
    return {
      detailsData,
      collectingMarch: marchOnCell(detailsData),
      hlTMData: elementRow(detailsData.resourceId, mapType),
      mayPress: () => this.mayPress(),
    };
  }

  private listenForEvents(): void {
    stage.on('click', this, this.mouseClick);
    for (const code of BOOKMARK_REPLIES) GameEventManager.onMsg(code, this, this.UpData);
    GameEventManager.onMsg(EXPLORE, this, this.showWeakerMonster);
  }

  /** Remembers the present state of the cell, and looks for changes several times a second. */
  private watchCell(): void {
    const { pos } = this.shownCell.detailsData;
    this.buttonState = buttonStateOf(this.shownCell);
    this.changedAt = -Infinity;
    this.knownElement = elementAt(pos);
    this.lastMapDetails = liveDetailsAt(pos);
    timer.loop(REFRESH_MS, this, this.updateCell);
  }

  /** Called several times a second: updates the window after a change on the cell, or closes it. */
  private updateCell(): void {
    const { detailsData } = this.shownCell;
    // Until the cell is loaded, the map does not know what is on it.
    if (!ResouMapLogic.isCellLoaded(detailsData.pos)) return;
    const elementNow = elementAt(detailsData.pos);
    const marchNow = marchOnCell(detailsData);
    const hasElementArrived = this.noteArrival(elementNow);
    if (this.isOutOfDate(elementNow, marchNow)) this.closeOutdated();
    else this.redrawChanges(marchNow, { keepsDetails: hasElementArrived });
  }

  /** The window can open before the map has received the described element. Returns whether the element arrives now. */
  private noteArrival(elementNow: number): boolean {
    const hasArrived = !this.knownElement && elementNow === this.shownCell.detailsData.resourceId;
    if (hasArrived) this.knownElement = elementNow;
    return hasArrived;
  }

  /** Closes the window. The player may just be pressing a button: `mayPress` ignores that press. */
  private closeOutdated(): void {
    this.changedAt = timer.now;
    this.closeInterface();
  }

  /** Whether the element or march that the window describes is gone, or the boss has come to the cell. */
  private isOutOfDate(elementNow: number, marchNow: MarchingClass | null): boolean {
    const isElementGone = elementNow !== this.knownElement;
    const isMarchGone = !!this.shownCell.collectingMarch && !marchNow;
    return isElementGone || isMarchGone || marchNow?.marchingType === MarchKind.BOSS;
  }

  /**
   * Redraws the window if its details, its buttons or the march on the cell have changed. With `keepsDetails`, the window
   * keeps its details, because the map may have fewer details of an element that has just arrived.
   */
  private redrawChanges(marchNow: MarchingClass | null, { keepsDetails }: { keepsDetails: boolean }): void {
    const isOtherMarch = marchNow !== this.shownCell.collectingMarch;
    this.shownCell.collectingMarch = marchNow;
    const changedDetails = this.takeChangedDetails();
    if (!keepsDetails) Object.assign(this.shownCell.detailsData, changedDetails);
    const haveDetailsChanged = Object.keys(changedDetails).length > 0;
    const haveButtonsChanged = this.updateButtonState();
    if (!isOtherMarch && !haveDetailsChanged && !haveButtonsChanged) return;
    this.UpData();
    if (isOtherMarch) this.selectOwnTeam();
  }

  /** Returns whether the cell has changed so that the window needs other buttons. */
  private updateButtonState(): boolean {
    const state = buttonStateOf(this.shownCell);
    if (state === this.buttonState) return false;
    this.buttonState = state;
    this.changedAt = timer.now;
    return true;
  }

  /** The details, for example a monster's health, that have changed on the map since the last call. */
  private takeChangedDetails(): Partial<Details> {
    const { lastMapDetails } = this;
    const mapDetails = liveDetailsAt(this.shownCell.detailsData.pos);
    this.lastMapDetails = mapDetails;
    const hasChanged = ([name, value]: [string, unknown]) =>
      String(value) !== String(lastMapDetails[name as keyof Details]);
    return Object.fromEntries(Object.entries(mapDetails).filter(hasChanged));
  }

  /**
   * Whether a press on a button counts. A press just after the buttons have changed or moved is ignored, because the
   * player could not read them.
   */
  private mayPress(): boolean {
    this.updateCell();
    return timer.now - this.changedAt >= MOVED_ROW_LOCK_MS;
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
    const quality = HUNTED_TYPES.includes(elementType) ? star : 0;
    view.setPage('c_quality', Math.max(quality - 1, 0));
    this.page = this.bodyPage();
    view.setPage('c_Type', this.page);
    this.showHead();
    this.showBody();
  }

  /** The body that describes what is on the cell. */
  private bodyPage(): BodyPage {
    const { detailsData, hlTMData: element } = this.shownCell;
    const isMonster = this.detailsType === MONSTER_DETAILS;
    const reportedType = isMonster ? detailsData.elementType : 0;
    const type = reportedType || element?.type || (isMonster ? ElementType.MONSTER : 0);
    const page = PAGES[type] ?? BodyPage.PLOT;
    const isKingWar = !!ResouMapData.TiledResInt?.MapType;
    return (isKingWar && WAR_PAGES[page]) || page;
  }

  /** Shows the name, level and picture of what is on the cell, and a monster's health. */
  private showHead(): void {
    const { view } = this;
    const { leader, health, elementType } = this.shownCell.detailsData;
    const { title, level, icon } = headOf(this.detailsType, this.shownCell);
    view.getChild('Text_Title').text = title;
    view.getChild('text_lv').text = level ? `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${level}` : '';
    view.getChild('lod_Icon').url = icon;
    const isMonster = this.detailsType === MONSTER_DETAILS;
    this.figure.visible = isMonster;
    if (!isMonster) return;
    this.figure.setData(leader, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
    view.getChild('Bar_MonHp').value = health;
    // The health of a living monster is shown as at least 1 %. For legendary heroes the exact value is shown.
    const isLegend = elementType === ElementType.LEGENDARY_HERO;
    view.getChild('text_MonHp').text = `${isLegend ? health : Math.max(1, Math.floor(health))}%`;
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
    this.shareTo(CrossServerLogic.inst.isCrossService() ? CHAT_TYPE_FW_CROWW : CHAT_TYPE_WORLD);
  }

  private ShareLegion(): void {
    this.shareTo(ChatTypeInterface.CHAT_TYPE_LEGION);
  }

  private ShareRMap(): void {
    this.shareTo(ChatTypeInterface.CHAT_TYPE_KFZC);
  }

  /** Sends a chat message with a link to the cell: "x,y", on a map of the king war "x,y,variant". */
  private shareTo(strChannel: ChatTypeInterface): void {
    const { x, y } = this.shownCell.detailsData.pos;
    const element = ResouMapData.getMapResDataToXY(x, y)?.ResTM;
    const elementText = element ? `${element.name}(Lv.${element.lv})` : '';
    const variant = ResouMapData.TiledResInt?.MapType;
    ChatLogic.sendChatLinkInfo({
      chatLinkID: PLACE_CHAT_LINK,
      strChannel,
      linkType: SysGameConfig.CHAT_LINK_TYPE_RMAP_POS,
      linkValue: variant ? `${x},${y},${variant}` : `${x},${y}`,
      linkText: `[color=#27c45b][${x},${y}][/color]${elementText}`,
    });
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
