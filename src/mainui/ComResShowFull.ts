import { CharData } from '../player/CharData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { stage } from '../engine/Stage';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ResShow } from '../ui/widgets/ResShow';
import { resourcesOf } from './sceneResources';
import { FoldingResources } from './FoldingResources';

const RESOURCE_WIDTH = 150;
/** Distance of the row from the right edge of the screen. */
const MARGIN = 8;
/** Width of the player's head at the left edge. */
const HEAD_WIDTH = 372;
/**
 * Width that stays free at the right edge, in addition to `QL_GAME_CLOSE_DIF`, if another app shows the client and
 * draws its own buttons there.
 */
const SMALL_GAME_ROOM = 170;

/**
 * The player's resources along the upper edge of the screen: a row that begins at the right edge. If the row has no
 * room for them, the building resources (silver, food, wood, stone and iron) are in a folding list left of the row, see
 * `FoldingResources`.
 *
 * `UpData` chooses and places the resources of the scene. Each `ResShow` keeps its own amount up to date.
 */
export class ComResShowFull extends FoldingResources {
  readonly m_mapResCom = new Map<number, ResShow>();
  /** Ids of the shown resources, from right to left. */
  aryResID: number[] = [];
  private readonly m_cCrossServer = this.m_comRes.getController('c_scope');

  constructor() {
    super();
    // The tip about stamina and the folding list must lie above panels that open later, such as the list of marches.
    this.sortingOrder = 1;
  }

  /** Shows the resources of the current scene. A new level can unlock more. */
  override onDisplay(): boolean {
    GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, this, this.UpData);
    GameEventManager.on(GameEventType.PLAYER_COLOR_GOLD_SWITCH, this, this.UpData);
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.refoldLater);
    // The folding list shows only the selected building resource until the player opens the list.
    this.isUnfolded = false;
    this.fillFoldingList();
    this.UpData();
    stage.on('up', this, this.onMouseUp);
    stage.on('resize', this, this.UpData);
    return true;
  }

  override onHide(): void {
    this.stopListening();
    for (const widget of this.m_mapResCom.values()) hideWidget(widget);
  }

  /** Shows the resources of the current scene that the player has unlocked, and the folding list left of them. */
  UpData(): void {
    for (const widget of this.m_mapResCom.values()) hideWidget(widget);
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.view.setPage('c_scene', scene);
    // A season is a contest of several servers.
    const isSeason = CrossServerLogic.inst.isCrossService();
    // The last resource comes first, because the row is filled from the right.
    this.aryResID = this.arrangeResources(scene, isSeason)
      .filter((id) => id > 0 && CharData.getResIsOpen(id))
      .reverse();
    const count = this.aryResID.length;
    if (!count) return;

    // All resources have the same size.
    const { width, height } = this.widgetOf(this.aryResID[0]);
    const rowWidth = Math.max(width, RESOURCE_WIDTH) * count;
    this.m_comRes.setSize(rowWidth, height);
    this.m_comRes.x = this.view.width - rowWidth - MARGIN;

    // If another app shows the client, its own buttons are at the right edge.
    const widthOfAppButtons = this.smallGame ? SysGameConfig.QL_GAME_CLOSE_DIF + SMALL_GAME_ROOM : 0;
    // Place 0 is the rightmost one.
    const xOfPlace = (place: number) => this.m_comRes.width - RESOURCE_WIDTH * (place + 1) - widthOfAppButtons;
    const hasSeasonLook = isSeason && scene !== SceneType.RMAP;
    this.aryResID.forEach((id, place) => {
      const widget = this.widgetOf(id);
      widget.visible = true;
      widget.setType(Number(hasSeasonLook));
      widget.x = xOfPlace(place);
      widget.onDisplay();
    });
    const placeLeftOfRow = count;
    this.foldingBox.x = xOfPlace(placeLeftOfRow);
  }

  /**
   * Ids of the resources in the row, from left to right. If the row has too little room, the resources for buildings
   * are in the folding list instead.
   */
  private arrangeResources(scene: SceneType | 0, isSeason: boolean): number[] {
    const resources = resourcesOf(scene, isSeason);
    // The player's head needs room in the row, too. Another app needs some for its buttons.
    const hasRoom = !this.smallGame && resources.length * RESOURCE_WIDTH <= this.view.width - HEAD_WIDTH;
    const fitsInRow = !resources.length || hasRoom;
    const usesFoldingList = scene === SceneType.RMAP || !fitsInRow;
    // Page 1 shows the folding list.
    this.m_cCrossServer.selectedIndex = usesFoldingList ? 1 : 0;
    const buildingResources = this.m_aryDefaultCrossServerResID;
    return usesFoldingList ? resources.filter((id) => !buildingResources.includes(id)) : resources;
  }

  private widgetOf(resource: number): ResShow {
    const known = this.m_mapResCom.get(resource);
    if (known) return known;
    const widget = this.m_comRes.addChild(new ResShow(resource));
    this.m_mapResCom.set(resource, widget);
    return widget;
  }

  getRes(id: number): UiComponent<'MainInterface/Com_ResShow'> | null {
    return this.m_mapResCom.get(id)?.m_comBase ?? null;
  }

  /** Position of a resource's icon on the stage, to which harvested goods fly. Some are in the folding list. */
  getResPos(id: number): { x: number; y: number } {
    const widget = this.getRes(id) ?? (this.foldingList.getChildAt(0) as UiComponent | null);
    return (widget?.findChild('icon') as UiObject | null)?.localToStage() ?? { x: 0, y: 0 };
  }
}

function hideWidget(widget: ResShow): void {
  widget.visible = false;
  widget.onHide();
}
