import { Text } from '../../core/texts';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { FIRST_START_AREA, MarchKind } from '../rules';
import { TargetDrag } from './TargetDrag';

/** Pixels that a finger must move before a drag begins. */
const DRAG_START_DISTANCE = 24;
const TEAM_BEATEN_TEXT = Text.TEAM_BEATEN;
const CART_GOES_TO_TEXT = 1128020;

/** Drags one of the player's marches to a cell or another march, to send it there. */
export class TeamDrag extends TargetDrag {
  constructor(private readonly team: { readonly MarchDartData: MarchingClass }) {
    super();
  }

  /**
   * Called when a finger goes down on a march. The player can drag his own marches while they don't fight. The drag
   * begins when the finger has moved away from this point.
   */
  mouseDown(info: PointerInfo): void {
    const march = this.team.MarchDartData;
    const canBeDragged = march.IsMy() && !march.getMarchIsAtk();
    if (!canBeDragged) return;
    const isZooming = info.touches.length > 1;
    if (isZooming) return this.deleteTeamDrag();
    if (isInFog(march)) return;
    // Otherwise the finger would also drag the map.
    info.stop();
    this.followFinger(info, () => this.mousOut(march));
  }

  /** Calls `beginDrag` when the finger has moved away from `start`. Its release sends the team (`mousUp`). */
  private followFinger(start: PointerInfo, beginDrag: () => void): void {
    stage.on('move', this, ({ stageX, stageY }: PointerInfo) => {
      const distance = Math.hypot(stageX - start.stageX, stageY - start.stageY);
      if (!this.isDragging && distance > DRAG_START_DISTANCE) beginDrag();
    });
    stage.on('up', this, this.mousUp);
  }

  /** Called when the finger has moved away from the march: starts the drag, unless the march cannot be sent. */
  private mousOut(march: MarchingClass): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO);
    const showRefusal = refusalOf(march);
    if (showRefusal) {
      showRefusal();
      this.deleteTeamDrag();
      return;
    }
    ResouMapData.CurrTeamUid = march.groupUid || march.heroUIdsStr;
    this.start();
  }
}

/** Whether a march is in the fog of a king war map. The treasure map has no fog. */
export function isInFog({ MapType, CurrPos: { x, y } }: MarchingClass): boolean {
  const isKingWar = MapType > 0;
  return isKingWar && ResouMapData.getCloudDispelByPosXY(x, y);
}

/** Returns a function that shows the player why the march cannot be sent; null if it can be sent. */
function refusalOf(march: MarchingClass): (() => void) | null {
  if (march.holyGrailId === SysGameConfig.HEGEMONY_GRAIL) return () => prompt(Text.GRAIL_BEARER_STAYS);
  if (march.HpPer <= 0)
    return () =>
      prompt(TEAM_BEATEN_TEXT, PlayerGroupsData.inst.getGroupsByUID(march.groupUid)?.strName ?? march.playerName);
  const isCart = march.marchingType === MarchKind.ESCORT;
  return isCart ? () => prompt(CART_GOES_TO_TEXT, destinationOf(march)) : null;
}

/** Name of the city to which a cart always goes. */
function destinationOf({ escortQuality }: MarchingClass): string {
  const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, escortQuality);
  const city = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, cart?.city ?? FIRST_START_AREA);
  return city?.name ?? '';
}
