import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CommonBulletScreen } from '../../ui/widgets/CommonBulletScreen';
import { ResouMapData } from '../ResouMapData';
import type { ScoreInfo } from '../ScoreInfo';
import { Family } from '../sides';
import { sideOf } from '../warFlags';
import { Phase, phaseAt } from './phase';
import { WarSmallMap } from './WarSmallMap';
import { type NamedRect, rectOf } from '../hud/rectOf';
import { slideAway } from '../hud/slideAway';

// The upper part of the interface during a king war. It shows the phase of the war with its remaining time
// (`TimeShow`), the points of each side (`UpScoreShow`), and a small map (`WarSmallMap`). A side is a legion or, in a
// war between servers, a server.

const SCORE_TEXT = 802011;
const CLOSES_IN_TEXT = 802010;
const REFRESH_MS = 400;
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
  readonly map = new WarSmallMap(this.SmallMap);

  constructor() {
    super('Resource/HMapUpUI', { autoCenter: false });
    HMapUpUI.inst ??= this;
    this.removeMask();
    this.CommonBullet = CommonBulletScreen.setData(LANES, this.view);
    const { view } = this;
    view.getChild('lod_rank').setRenderer(this, this.ShowScoreInfo);
    view.getChild('btn_bigmap').onClick(this, () => openPanel(PanelManageIdx.RMAP_SHOW_SMALLMAP));
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(0, 0, true);
    this.view?.setXY(0, 0);
  }

  /** Shows the phase of the war, the points of the sides and the small map, and keeps them up to date. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const isMapOpen = !!ResouMapData.TiledResInt;
    if (!isMapOpen) return false;
    this.UpScoreShow();
    // The small map moves its marches by itself.
    this.map.show();
    this.TimeShow();
    timer.loop(REFRESH_MS, this, this.TimeShow);
    GameEventManager.onMsg(Proto.API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.UpScoreShow);
    // Notices about battles fly across the screen.
    GameEventManager.on(GameEventType.RMAP_BULLET, this, (notice) =>
      this.CommonBullet.AddBulletCharShow(notice, NOTICE_KIND),
    );
    // The interface slides off the screen while the player moves the map.
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.map.hide();
    this.CommonBullet.clearBullet(NOTICE_KIND);
  }

  UIChange(variant: number, show: boolean, offset = 0): void {
    if (variant) slideAway(this.view, 'ani_hide1', show, offset);
  }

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

  getRect(): NamedRect[] {
    return [...rectOf('SmallMap', this.SmallMap), ...rectOf('lod_rank', this.view.getChild('lod_rank'))];
  }

  override onDestroy(): void {
    super.onDestroy();
    this.map.stop();
    if (HMapUpUI.inst === this) HMapUpUI.inst = null;
  }
}
