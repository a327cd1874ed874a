import { Text } from '../../core/texts';
import { field } from '../shownMap';
import { AREA } from '../elements/elementTypes';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MarchingClass } from './MarchingClass';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { getMapResDataToXY } from '../elements/elementStore';
import { openPanel } from '../../core/openPanel';

/** Key under which the device stores that the help was shown. */
export const RMAP_ONE_OPERATING = 'RMAP_ONE_OPERATING';
const HELP_SHOWN = 'OK';
const HELP_TITLE_TEXT = 800254;

/** Shows the help about marching once, when the player's first team departs. */
export function showMarchingHelp(march: MarchingClass): void {
  const isMoving = march.getMarchIsOperational();
  if (!field.map || !isMoving) return;
  const { x, y } = march.aimsData.point;
  const isReturning = getMapResDataToXY(x, y)?.type === AREA;
  const wasShown = !!GameLocalStorage.getItem(RMAP_ONE_OPERATING);
  if (isReturning || wasShown || isPlayerBusy(field.map, march)) return;
  openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
    LgID: Text.MARCHING_HELP,
    titleLgID: HELP_TITLE_TEXT,
  });
  GameLocalStorage.setItem(RMAP_ONE_OPERATING, HELP_SHOWN);
}

/**
 * Whether the player follows the march, looks at a cell or is in the tutorial. The help about marching then waits for a
 * later departure.
 */
function isPlayerBusy(map: NonNullable<typeof field.map>, march: MarchingClass): boolean {
  const isFollowed = map.MarchingFollowTeam?.HeroUIdsStr === march.heroUIdsStr;
  const isCellWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.RMAP_FIELD_INFO);
  return isFollowed || isCellWindowOpen || SysGameConfig.GUIDE_ONGOING;
}
