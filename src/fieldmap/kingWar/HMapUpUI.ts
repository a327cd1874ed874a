import { Graphics } from 'pixi.js';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CommonBulletScreen } from '../../ui/widgets/CommonBulletScreen';
import { drawFog } from '../fogPicture';
import type { Point } from '../grid';
import { MarchStatus, MarchingClass } from '../MarchingClass';
import { RMap_TeamRouteLayer } from '../RMap_TeamRouteLayer';
import { ResouMapData } from '../ResouMapData';
import { type NamedRect, rectOf } from '../hud/RMap_LeftUI';
import type { ScoreInfo } from '../ScoreInfo';
import { Family } from '../sides';
import { flagOfArea, sideOf } from '../warFlags';
import { Phase, phaseAt } from './phase';
import { slideAway } from '../hud/MapSlide';

// The upper part of the interface during a king war. It shows the phase of the war with its remaining time, and the
// points of each side. A side is a legion or, in a war between servers, a server.
//
// The small map shows the whole map of the war: start areas, marches, the fog over unexplored parts, and a frame around
// the part that is on the screen. `MarchingPosUPData` draws it in each frame. While the player's finger is on the small
// map, the large map follows it (`press`, `jump`, `endPress`).

const SCORE_TEXT = 802011;
const CLOSES_IN_TEXT = 802010;
const CIRCLE_SETTING = 802027;
const OWN_COLOUR = '#F8DA48';
const ALLY_STAR_COLOUR = '#6fb4f2';
const ENEMY_STAR_COLOUR = '#e2583e';
const REFRESH_MS = 400;
const MIN_FRAME_SIZE = 16;
const LANES = 2;
/** Kind by which `CommonBullet` distinguishes battle notices, which fly over the map, from chat messages. */
const NOTICE_KIND = 1;

/** Top part of the interface of the king war: phase, ranking and small map. */
export class HMapUpUI extends QF_Window<'Resource/HMapUpUI'> {
  static inst: HMapUpUI | null = null;

  ScoreInfoArr: ScoreInfo[] = [];
  readonly SmallMap = this.view.getChild('com_SmallMap');
  readonly m_Time = this.view.getController('c_time');
  readonly CommonBullet: CommonBulletScreen;
  private readonly marches = new Graphics();
  private readonly clouds = new Graphics();
  private isFogOutdated = true;

  constructor() {
    super('Resource/HMapUpUI', { autoCenter: false });
    HMapUpUI.inst ??= this;
    this.removeMask();
    this.CommonBullet = CommonBulletScreen.setData(LANES, this.view);
    const { view, SmallMap, marches, clouds } = this;
    SmallMap.getChild('com_map').getChild('icon_Cloud').node.addChild(clouds);
    SmallMap.getChild('icon_myMarching').node.addChild(marches);
    view.getChild('lod_rank').setRenderer(this, this.ShowScoreInfo);
    view.getChild('btn_bigmap').onClick(this, () => openPanel(PanelManageIdx.RMAP_SHOW_SMALLMAP));
    SmallMap.on('down', this, this.press);
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(0, 0, true);
    this.view?.setXY(0, 0);
  }

  /** Shows the current war and keeps it up to date: phase and points several times a second, marches every frame. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    if (!ResouMapData.TiledResInt) return false;
    this.isFogOutdated = true;
    this.UpScoreShow();
    this.SetSMapLocation();
    this.TimeShow();
    timer.loop(REFRESH_MS, this, this.TimeShow);
    timer.frameLoop(1, this, this.MarchingPosUPData);
    GameEventManager.onMsg(Proto.API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.UpScoreShow);
    GameEventManager.on(GameEventType.RMAP_BULLET, this, (notice) =>
      this.CommonBullet.AddBulletCharShow(notice, NOTICE_KIND),
    );
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    return true;
  }

  override onHide(): void {
    super.onHide();
    stage.offAllCaller(this);
    this.marches.clear();
    this.CommonBullet.clearBullet(NOTICE_KIND);
  }

  UIChange(variant: number, show: boolean, offset = 0): void {
    if (variant) slideAway(this.view, 'ani_hide1', show, offset);
  }

  // Phase and scores

  /** Shows the current phase of the war and its remaining time. */
  TimeShow(): void {
    const { phase, left: secondsLeft } = phaseAt(CharData.time);
    if (!ResouMapData.HegemonyShowTime || !secondsLeft) return;
    this.m_Time.selectedIndex = phase;
    const text = TimeUtil.numberToTime1(secondsLeft);
    this.view.getChild('txt_gametime').text =
      phase === Phase.CLOSES ? TemplateReader.getLanguageById2(CLOSES_IN_TEXT, text) : text;
  }

  UpScoreShow(): void {
    this.ScoreInfoArr = ResouMapData.getFactionScoreInfoArr();
    this.view.getChild('lod_rank').numItems = this.ScoreInfoArr.length;
  }

  /** Draws a side of the war, a legion or a server, with its points. A tap lists the points of its players. */
  private ShowScoreInfo(index: number, row: UiOf<'Resource/HMapUpUI.lod_rank_item'>): void {
    const { factionUid, ownScore } = this.ScoreInfoArr[index];
    // Pages 0 to 2 show the numbers of the first three places, page 3 shows none.
    row.setPage('c_rankicon', Math.min(index, 3));
    const name = row.getChild('txt_name');
    const isOfLegions = ResouMapData.inst.getMapType() <= Family.KING_WAR;
    if (isOfLegions) {
      const legion = LegionData.getLegionSimpleInfo(factionUid);
      name.text = legion ? ComFunConfig.getFormatName(legion.strIconName, legion.strName) : '';
    } else name.text = CrossServerLogic.inst.getServiceName(factionUid);
    name.color = sideOf(factionUid)?.color || '#ffffff';
    row.getChild('txt_score').text = TemplateReader.getLanguageById2(SCORE_TEXT, ownScore);
    row.offAll(this);
    row.onClick(this, () => openPanel(PanelManageIdx.HMAP_SHOW_SCOREDETAIL, { showType: 0 }));
  }

  // The small map

  /** Map pixels per pixel of the small map. */
  private get TileScaleX(): number {
    return (ResouMapData.MapSizewidth * ResouMapData.Tilewidth) / this.SmallMap.width;
  }

  private get TileScaleY(): number {
    return (ResouMapData.MapSizeheight * ResouMapData.Tileheight) / 2 / this.SmallMap.height;
  }

  /** Shows the flags of the sides at their start areas. */
  SetSMapLocation(): void {
    for (const place of [1, 2, 3, 4] as const) {
      const flag = this.SmallMap.getChild(`icon_legion${place}`);
      const url = flagOfArea(place);
      flag.visible = !!url;
      flag.url = url;
    }
  }

  /**
   * Draws the small map every frame: the fog if it has changed, the marches, and the route that the player is choosing.
   */
  MarchingPosUPData(): void {
    if (this.isFogOutdated) this.ShowDispelGraphics();
    this.UpData();
    // Radius of the point that shows a march. The setting is a list, of which only the first number is used.
    const CircleSize = Number(TemplateReader.getGameConfig(CIRCLE_SETTING).split(',')[0]) || 2;
    this.marches.clear();
    for (const march of ResouMapData.getMarchingData().values())
      if (isVisible(march)) this.drawMarch(march, CircleSize);
    const previewedRoute = RMap_TeamRouteLayer.inst?.SimulaTionRoute;
    if (previewedRoute) this.drawWay(previewedRoute[0], previewedRoute[1], '#f4f1e6');
  }

  /**
   * Draws a march as a circle, or as a star if it has defeated many marches. Own marches have a line to their target.
   */
  private drawMarch(march: MarchingClass, radius: number): void {
    const isOwn = march.IsMy();
    const color = isOwn ? OWN_COLOUR : sideOf(march.factionUid)?.color || '#ffffff';
    const [x, y] = this.placeOf(march.CurrPos);
    if (isOwn && march.getMarchIsOperational()) this.drawWay(march.CurrPos, march.EndPos, color, 0.8);
    const hasDefeatedMany = march.killMarchNum >= ResouMapData.killMarchStandard;
    if (hasDefeatedMany) this.marches.star(x, y, 5, radius + 4).fill(starColourOf(march));
    else this.marches.circle(x, y, radius + 0.5).fill(color);
  }

  private drawWay(from: Point, to: Point, color: string, alpha = 1): void {
    this.marches
      .moveTo(...this.placeOf(from))
      .lineTo(...this.placeOf(to))
      .stroke({ color, width: 1.5, alpha });
  }

  /** Converts map pixels to a position on the small map. */
  private placeOf({ x, y }: Point): [x: number, y: number] {
    return [x / this.TileScaleX, y / this.TileScaleY];
  }

  /** Moves the frame around the part of the map that is on the screen. */
  private UpData(): void {
    const map = ResouMapData.TiledResInt;
    if (!map) return;
    const { TileScaleX, TileScaleY } = this;
    const upperLeft = map.globalToMapLocal(0, 0);
    const lowerRight = map.globalToMapLocal(stage.width, stage.height);
    const frame = this.SmallMap.getChild('icon_XY');
    frame.setXY(upperLeft.x / TileScaleX, upperLeft.y / TileScaleY);
    frame.setSize(
      Math.max(MIN_FRAME_SIZE, (lowerRight.x - upperLeft.x) / TileScaleX),
      Math.max(MIN_FRAME_SIZE, (lowerRight.y - upperLeft.y) / TileScaleY),
    );
  }

  private press(info: PointerInfo): void {
    this.jump(info);
    stage.on('move', this, this.jump);
    stage.on('up', this, this.endPress);
  }

  /** Moves the map to the point under the finger, until the finger leaves the small map. */
  private jump({ stageX, stageY }: PointerInfo): void {
    const { SmallMap, TileScaleX, TileScaleY } = this;
    const { x, y } = SmallMap.stageToLocal(stageX, stageY);
    const isOutside = x < 0 || y < 0 || x > SmallMap.width || y > SmallMap.height;
    if (isOutside) this.endPress();
    else ResouMapData.TiledResInt?.MapJumpToPixelPoint(x * TileScaleX, y * TileScaleY, false);
  }

  private endPress(): void {
    stage.off('move', this, this.jump);
    stage.off('up', this, this.endPress);
  }

  // Fog on the small map: `fog.ts` stores the explored cells and calls these methods. The fog is drawn at most once a
  // frame.

  CloudMaskUpData(): void {
    this.isFogOutdated = true;
  }

  DispelUpData1(_column: number, _row: number, _redraw = true): void {
    this.isFogOutdated = true;
  }

  DispelUpData2(_first: number, _last: number, _row: number, _redraw = true): void {
    this.isFogOutdated = true;
  }

  ShowDispelGraphics(): void {
    this.isFogOutdated = false;
    drawFog(this.clouds, this.SmallMap.width, this.SmallMap.height);
  }

  getRect(): NamedRect[] {
    return [...rectOf('SmallMap', this.SmallMap), ...rectOf('lod_rank', this.view.getChild('lod_rank'))];
  }

  override onDestroy(): void {
    super.onDestroy();
    if (HMapUpUI.inst === this) HMapUpUI.inst = null;
  }
}

/** Whether a march is on the small map. Fog hides marches, and an ambush hides a march from the other sides. */
function isVisible(march: MarchingClass): boolean {
  const isHidden = march.status === MarchStatus.AMBUSHES && !march.IsSameLegionOrMy();
  if (march.status === MarchStatus.ENDED || isHidden) return false;
  return !ResouMapData.getCloudDispelByPosXY(march.CurrPos.x, march.CurrPos.y);
}

function starColourOf(march: MarchingClass): string {
  if (march.IsMy()) return OWN_COLOUR;
  return march.IsSameLegionOrMy() ? ALLY_STAR_COLOUR : ENEMY_STAR_COLOUR;
}
