import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { Rect } from '../grid';
import { rectOf } from '../hud/rectOf';

// Where parts of the interface are on the screen, for the arrow that points to the player's start area
// (`RMap_QuickReturn`). The arrow must not cover them.

/** Groups of the main interface that the arrow to the start area must not cover. */
const HUD = [
  'com_player_head',
  'gro_chat',
  'gro_rmap_up',
  'gro_menu_down',
  'gro_rmap_right_up',
  'gro_mission',
  'gro_rmap_left',
  'lst_mission',
  'lst_Condition',
];
/**
 * Panels at the edges of the maps that the arrow to the start area must not cover. If a row names parts of its panel,
 * only these parts count.
 */
const PANELS: [panel: PanelManageIdx, ...parts: string[]][] = [
  [PanelManageIdx.RMAP_MARCHING_PANEL, 'lod_bg', 'list'],
  [PanelManageIdx.MAIN_RESSHOW, 'com_res'],
  [PanelManageIdx.HMAP_MISSION],
  [PanelManageIdx.HMAP_UPUI],
  [PanelManageIdx.RMAP_SHOW_EXPLORE, 'img_window'],
];
/**
 * Parts of panels in the middle of the map. They belong to an element that the player has found, or to a march that he
 * follows. The arrow to the start area is hidden where it would cover them.
 */
const TARGET_PARTS: typeof PANELS = [
  [PanelManageIdx.RMAP_SHOW_EXPLORE, 'btn_ShowRes'],
  [PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO, 'btn_target', 'text_status', 'gp_buttons'],
];

/** Stage rectangles of the main interface and of the panels that the arrow must not cover. */
export function rectsOfInterface(): Rect[] {
  const hasMainInterface = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAIN_INTERFACE);
  const rectOfGroup = (group: string) => ManageBasis.classes.MainInterface.getRect(group) ?? [];
  return [...(hasMainInterface ? HUD.flatMap(rectOfGroup) : []), ...PANELS.flatMap(rectsOfPanel)];
}

/** Stage rectangles of the windows in the middle of the map. */
export const rectsOfTargetWindows = (): Rect[] => TARGET_PARTS.flatMap(rectsOfPanel);

/** Stage rectangles of a panel or of its named parts; none while the panel is closed. */
function rectsOfPanel([id, ...parts]: (typeof PANELS)[number]): Rect[] {
  const { PanelManage } = ManageBasis;
  if (!PanelManage.IsPanelShow(id)) return [];
  if (id === PanelManageIdx.HMAP_UPUI) return PanelManage.getPanelById(id)!.getRect();
  const { view } = PanelManage.getPanelById(id)!;
  return parts.length ? parts.flatMap((part) => rectOf(part, view.getChild(part))) : rectOf('', view);
}
