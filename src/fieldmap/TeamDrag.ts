/*
 * Turns a press on a march into a drag that can send it elsewhere. A press only installs stage
 * listeners; once the finger has moved far enough, the march is either refused with a message or
 * becomes the current team in ResouMapData. From then on the preview is updated on each frame, and
 * letting go sends the order. Each way out runs through the same cleanup, which removes the
 * listeners and the frame loop.
 */
import { Text } from '../core/texts';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import type { MarchingClass } from './MarchingClass';
import { ResouMapData } from './ResouMapData';

/** Pixels that a finger moves before it drags. */
const STARTS = 24;
const ESCORT = -1;
const FIRST_AREA = 3001;
const GRAIL_BEARER_STAYS = 802013;
const IS_BEATEN = Text.TEAM_BEATEN;
const CART_GOES_TO = 1128020;

/** Draws one of the player's marches onto a cell or another march, to send it there. */
export class TeamDrag {
  isUnderWay = false;

  constructor(private readonly team: { readonly MarchDartData: MarchingClass }) {}

  press(info: PointerInfo): void {
    const march = this.team.MarchDartData;
    if (!march.IsMy() || march.getMarchIsAtk()) return;
    if (info.touches.length > 1) return this.end();
    const { x, y } = march.CurrPos;
    if (march.MapType && ResouMapData.getCloudDispelByPosXY(x, y)) return;
    info.stop();
    const [fromX, fromY] = [info.stageX, info.stageY];
    stage.on('move', this, (moved: PointerInfo) => {
      // The distance is measured in a straight line from the press: 15 pixels across and 20 down
      // make 25, which exceeds 24 and starts the drag, while exactly 24 does not.
      if (!this.isUnderWay && Math.hypot(moved.stageX - fromX, moved.stageY - fromY) > STARTS) this.start(march);
    });
    stage.on('up', this, this.release);
  }

  private start(march: MarchingClass): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO);
    const refusal = refusalOf(march);
    // Ending here removes the listeners, so further movement of the same finger does not repeat
    // the message.
    if (refusal) {
      refusal();
      this.end();
      return;
    }
    this.isUnderWay = true;
    // Set before the first preview, because the route events carry no team. A march without a
    // group is identified by its heroes instead.
    ResouMapData.CurrTeamUid = march.groupUid || march.heroUIdsStr;
    timer.frameLoop(1, this, this.point);
    this.point();
    openPanel(PanelManageIdx.RMAP_DRAG_HINT);
  }

  private point(): void {
    // A second finger cancels the drag without giving an order.
    if (stage.touches.length > 1) return this.end();
    const { x, y } = stage.input.last;
    const place = ResouMapData.TiledResInt?.globalToMapLocal(x, y);
    if (place) GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, [true, place, true]);
  }

  private release(): void {
    // A press that never became a drag gives no order.
    if (this.isUnderWay) GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_ATK);
    this.end();
  }

  end(): void {
    stage.offAllCaller(this);
    timer.clear(this, this.point);
    // Before the drag has started there is no preview or hint to remove, only the listeners.
    if (!this.isUnderWay) return;
    GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, [false]);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_DRAG_HINT);
    // The tap that ends the drag still finds it under way.
    timer.frameOnce(1, this, () => (this.isUnderWay = false));
  }
}

/** Why a march cannot be sent. */
function refusalOf(march: MarchingClass): (() => void) | null {
  if (march.holyGrailId === SysGameConfig.HEGEMONY_GRAIL) return () => prompt(GRAIL_BEARER_STAYS);
  if (march.HpPer <= 0)
    return () => prompt(IS_BEATEN, PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.strName ?? march.playerName);
  // An escort is always refused, and the message names the city of its cart, or that of area 3001
  // if the cart has none.
  if (march.marchingType !== ESCORT) return null;
  const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, march.escortQuality);
  const city = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, cart?.city ?? FIRST_AREA);
  return () => prompt(CART_GOES_TO, city?.name ?? '');
}
