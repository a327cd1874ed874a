import { openPanel } from '../core/openPanel';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { ResShow } from '../ui/widgets/ResShow';
import { Page } from '../ui/framework/Page';

const CITY_RESOURCES_SETTING = 105021;
const MAP_RESOURCES_SETTING = 105022;
const RESOURCE_WIDTH = 150;
const MARGIN = 8;
const HEAD_WIDTH = 372;
const SMALL_GAME_ROOM = 170;

/** The player's resources along the upper edge of the screen. */
export class ComResShowFull extends Page<'MainInterface/Com_Res'> {
  readonly m_mapResCom = new Map<number, ResShow>();
  /** Ids of the shown resources, from right to left. */
  aryResID: number[] = [];
  readonly m_aryDefaultCrossServerResID = [
    D.RESOURCE_ID_SILVER,
    D.RESOURCE_ID_FOOD,
    D.RESOURCE_ID_MU,
    D.RESOURCE_ID_SHI,
    D.RESOURCE_ID_TIE,
  ];
  private readonly m_comRes = this.view.getChild('com_res');
  private readonly m_cCrossServer = this.m_comRes.getController('c_scope');
  private readonly folding = this.m_comRes.getChild('btn_resshow');
  private readonly foldingList = this.folding.getChild('list_res');

  constructor() {
    super('MainInterface/Com_Res');
    this.m_nSelectCrossServerResID = D.RESOURCE_ID_SILVER;
    this.foldingList.setRenderer(this, this.onRenderCrossServerResItem);
    this.foldingList.onRowSwitch(this, this.onClickCrossServerResItem);
    this.folding.getChild('btn_show').onSwitch(this, this.onClickShow);
  }

  override onDisplay(): boolean {
    GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, this, this.UpData);
    GameEventManager.on(GameEventType.PLAYER_COLOR_GOLD_SWITCH, this, this.UpData);
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.refoldLater);
    this.isUnfolded = false;
    this.onClickCrossServer();
    this.UpData();
    stage.on('up', this, this.onMouseUp);
    stage.on('resize', this, this.UpData);
    return true;
  }

  override onHide(): void {
    this.stopListening();
    for (const widget of this.m_mapResCom.values()) hideWidget(widget);
  }

  UpData(): void {
    for (const widget of this.m_mapResCom.values()) hideWidget(widget);
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.view.setPage('c_scene', scene);
    const isSeason = CrossServerLogic.inst.isCrossService();
    this.aryResID = this.resourcesOf(scene, isSeason)
      .filter((id) => id > 0 && CharData.getResIsOpen(id))
      .reverse();
    const shift = this.smallGame ? SysGameConfig.QL_GAME_CLOSE_DIF + SMALL_GAME_ROOM : 0;
    this.aryResID.forEach((id, i) => {
      let widget = this.m_mapResCom.get(id);
      if (!widget) {
        widget = this.m_comRes.addChild(new ResShow(id));
        this.m_mapResCom.set(id, widget);
      }
      if (i === 0) this.setRowWidth(Math.max(widget.width, RESOURCE_WIDTH) * this.aryResID.length, widget.height);
      widget.visible = true;
      widget.setType(isSeason && scene !== SceneType.RMAP ? 1 : 0);
      widget.x = this.m_comRes.width - RESOURCE_WIDTH * (i + 1) - shift;
      widget.onDisplay();
    });
    if (this.aryResID.length)
      this.folding.x = this.m_comRes.width - RESOURCE_WIDTH * (this.aryResID.length + 1) - shift;
  }

  getRes(id: number): UiComponent | null {
    return this.m_mapResCom.get(id)?.m_comBase ?? null;
  }

  getResPos(id: number): { x: number; y: number } {
    const holder = this.getRes(id) ?? (this.foldingList.getChildAt(0) as UiComponent | null);
    return (holder?.findChild('icon') as UiObject | null)?.localToStage() ?? { x: 0, y: 0 };
  }

  // Folding list of the building resources

  override onRenderCrossServerResItem(index: number, row: UiComponent): void {
    const item = row;
    const id = this.m_aryCrossServerResID[index];
    const max = ManageBasis.PropertySLogic.getTotalAttr(D.PROPENTY_S_TYPE_S + D.changeItemIDToObject(id));
    const value = CharData.getResValue(id);
    item.data = id;
    item.setPage('c_show', 1);
    item.getChild('icon').icon = ResConfig.getMainInterfaceRes(id);
    Object.assign(item.getChild('bar_value'), { max, value, visible: true });
    item.getChild('text_value').text = ComFunConfig.frameValue(value);
    item.setPage('c_colour', max > 0 && value >= max);
  }

  override onClickCrossServerResItem(item: UiComponent): void {
    const id = item.data as number;
    if (this.foldingList.numItems === 1) openPanel(PanelManageIdx.WAREHOUSE_DLG, { resID: id });
    this.m_nSelectCrossServerResID = id;
    this.onClickShow();
  }

  override onClickCrossServer(): void {
    const first = this.m_nSelectCrossServerResID;
    this.m_aryCrossServerResID = [first];
    if (this.isUnfolded)
      this.m_aryCrossServerResID.push(...this.m_aryDefaultCrossServerResID.filter((id) => id !== first));
    this.redrawFolding();
    GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
  }

  /**
   * Opens or closes the list of resources. While the list is open, the icons below are folded, because the list covers
   * them.
   */
  private onClickShow(): void {
    this.isUnfolded = !this.isUnfolded;
    const { MAIN_INTERFACE_CLOSE_ACTIVITY_ICON, MAIN_INTERFACE_OPEN_ACTIVITY_ICON } = GameEventType;
    GameEventManager.event(this.isUnfolded ? MAIN_INTERFACE_CLOSE_ACTIVITY_ICON : MAIN_INTERFACE_OPEN_ACTIVITY_ICON);
    this.onClickCrossServer();
  }

  private refoldLater(): void {
    timer.callLater(this, this.redrawFolding);
  }

  private redrawFolding(): void {
    this.foldingList.numItems = this.m_aryCrossServerResID.length;
  }

  /** Closes the list a moment later, because releasing the finger may also select an entry of the list. */
  private onMouseUp(): void {
    if (this.isUnfolded) timer.callLater(this, this.fold);
  }

  private fold(): void {
    if (this.isUnfolded) this.onClickShow();
  }

  private get isUnfolded(): boolean {
    return this.folding.getController('selectChange').selectedIndex === 1;
  }

  private set isUnfolded(value: boolean) {
    this.folding.getController('selectChange').selectedIndex = value ? 1 : 0;
  }

  // The row of resources

  private setRowWidth(width: number, height: number): void {
    this.m_comRes.setSize(width, height);
    this.m_comRes.x = this.view.width - width - MARGIN;
  }

  private resourcesOf(scene: SceneType | 0, season: boolean): number[] {
    const treasure = [D.RESOURCE_ID_MI_YIN, D.RESOURCE_ID_SI_JIN];
    this.m_cCrossServer.selectedIndex = scene === SceneType.RMAP ? 1 : 0;
    if (scene === SceneType.RMAP)
      return [D.RESOURCE_ID_GOLD, D.RESOURCE_ID_TI_LI, ...(season ? treasure : [D.RESOURCE_ID_ARRAY_FLAG])];
    if (scene !== SceneType.HOME && scene !== SceneType.WMAP) return [];
    const ids = TemplateReader.getGameConfig(scene === SceneType.HOME ? CITY_RESOURCES_SETTING : MAP_RESOURCES_SETTING)
      .split(',')
      .map(Number);
    if (GameConfig.iosVerify || CharData.isColorGoldSwitch(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT))
      ids.unshift(D.RESOURCE_ID_COLOR_GOLD);
    if (season) ids.push(...treasure);
    // If the resources would cover the player's name, the building resources go into a folding list.
    if (!this.smallGame && ids.length * RESOURCE_WIDTH <= this.view.width - HEAD_WIDTH) return ids;
    this.m_cCrossServer.selectedIndex = 1;
    return ids.filter((id) => !this.m_aryDefaultCrossServerResID.includes(id));
  }
}

function hideWidget(widget: ResShow): void {
  widget.visible = false;
  widget.onHide();
}
