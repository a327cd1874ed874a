import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { thenGuideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import type { BuildCell } from './city/BuildCell';
import { BuildingId } from './BuildingId';

const NO_ACTIVITY_TEXT = 703076;
const OPENS_WITH_HALL_TEXT = 701022;

/**
 * Opens the panel that belongs to a building or an empty plot. Returns false for all other buildings: they have a ring
 * of buttons instead.
 *
 * `chosenByTutorial` returns what the panel shows first, if a tutorial has chosen it. The tutorial may wait until the
 * panel is open (`thenGuideDone`).
 */
export function openPanelOf(land: BuildCell, chosenByTutorial: (name: string) => Record<string, unknown>): boolean {
  switch (land.id) {
    case BuildingId.WAR_CAMP:
      openPanel(P.INSTANCE_LIST, chosenByTutorial('defaultID'), thenGuideDone());
      return true;
    case BuildingId.TAVERN:
      openPanel(P.PUB_DLG, chosenByTutorial('tab'));
      return true;
    case BuildingId.ARENA:
      openPanel(P.SPORTS_INFO, {}, thenGuideDone());
      return true;
    case BuildingId.SMITHY:
      openPanel(P.SMITHY_DLG, {}, thenGuideDone());
      return true;
    case BuildingId.MARKET:
      openPanel(P.SHOP_DLG);
      return true;
    case BuildingId.FESTIVAL_GROUND:
      if (ActivityLogic.inst.getActionList(ActivityShowType.ACTIVITY).length) openPanel(P.ACTIVITY);
      else prompt(NO_ACTIVITY_TEXT);
      return true;
    case BuildingId.TEMPLE:
      openPanel(P.TEMPLE_TEMPLE, {}, thenGuideDone());
      return true;
    case BuildingId.FREE_PLOT:
      openPanel(P.BUILD_CREATE_LIST_WND, { data: land }, thenGuideDone());
      return true;
    case BuildingId.CLOSED_PLOT:
      prompt(OPENS_WITH_HALL_TEXT, land.nUnlockLevel);
      return true;
    default:
      return false;
  }
}
