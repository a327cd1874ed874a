import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { Page } from '../../ui/framework/Page';
import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';

const PLOTS_TEXT = 802139;
const MAX_PLOTS_SETTING = 930041;
/** Pages of the controller `c_scene`. */
enum Layout {
  TREASURE_MAP,
  KING_WAR,
  LOWER_ON_TREASURE_MAP,
}
/** Names of the king war maps, by `Family`. */
const MAP_NAME_TEXTS = { 1: 802005, 2: 802090, 3: 802140 } as const;

/** Name of a king war map or, on the treasure map, of the area in which a cell is. */
function placeName({ x, y }: Point): string | undefined {
  const family = ResouMapData.inst.getMapType() as keyof typeof MAP_NAME_TEXTS | 0;
  if (family) return TemplateReader.getLanguageById(MAP_NAME_TEXTS[family]);
  return ResouMapData.JudgePosIsArea(x, y)?.name;
}

/**
 * Top part of the interface of the field maps. Shows the cell in the centre of the view, and the number of plots of the
 * player's server.
 */
export class RMap_UpUI extends Page<'MainInterface/MainInterface_RMapUp'> {
  static inst: RMap_UpUI | null = null;

  NowPos: Point = { x: 0, y: 0 };
  private readonly place = this.view.getChild('com_place');

  constructor() {
    super('MainInterface/MainInterface_RMapUp');
    RMap_UpUI.inst ??= this;
    this.place
      .getChild('lod_PosBack')
      .onClick(this, () => openPanel(PanelManageIdx.RMAP_SHOW_POSJUMP, { pos: this.NowPos }));
    this.place.getChild('Btn_Showcan').onClick(this, () => openPanel(PanelManageIdx.RMAP_SHOW_COLLECTIONINFO));
  }

  /** Shows the cell in the centre of the view, and on the treasure map also the number of plots. */
  override onDisplay(): boolean {
    super.onDisplay();
    const isTreasureMap = ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
    // In a season (a contest of four servers), and when another app hosts the game as a mini-game (`isSmallGame`), the
    // top of the screen has more content, so the coordinates of the cell are shown further down.
    const isLower = CrossServerLogic.inst.isCrossService() || CharData.isSmallGame();
    const treasureMapPage = isLower ? Layout.LOWER_ON_TREASURE_MAP : Layout.TREASURE_MAP;
    this.view.setPage('c_scene', isTreasureMap ? treasureMapPage : Layout.KING_WAR);
    if (isTreasureMap) {
      this.ShowOccupiedNum();
      GameEventManager.on(GameEventType.RMAP_OCCUPIED_UPDATA, this, this.ShowOccupiedNum);
    }
    const onlyOnChange = false;
    this.setShowPos(onlyOnChange);
    return true;
  }

  /** Updates the displayed cell and the name of its area after the view has moved. */
  setShowPos(onlyOnChange = true): void {
    const map = ResouMapData.TiledResInt;
    if (!map) return;
    const { x, y } = map.globalToMapLocal(stage.width / 2, stage.height / 2);
    const cell = ResouMapData.RMapPixelToPoint2(x, y);
    const isSameCell = cell.x === this.NowPos.x && cell.y === this.NowPos.y;
    if (onlyOnChange && isSameCell) return;
    this.NowPos = cell;
    const name = placeName(cell);
    // Cells between two areas have no name: keep the name of the previous area.
    if (name) this.place.getChild('text_area').text = name;
    this.place.getChild('text_X').text = `X:${cell.x}`;
    this.place.getChild('text_Y').text = `Y:${cell.y}`;
  }

  ShowOccupiedNum(): void {
    const ownPlots = ResouMapData.getServiceOccupiedNum(CrossServerLogic.inst.getOwnServiceID());
    this.view.getChild('text_occupied').text = TemplateReader.getLanguageById2(
      PLOTS_TEXT,
      ComFunConfig.frameColorCurrAndMax(ownPlots, numberSetting(MAX_PLOTS_SETTING)),
    );
  }

  override onDestroy(): void {
    super.onDestroy();
    if (RMap_UpUI.inst === this) RMap_UpUI.inst = null;
  }
}
