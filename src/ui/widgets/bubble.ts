import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { hitsAny, cancelOutsideClick } from '../../engine/ui/onlyCloses';
import type { QF_Window } from '../framework/QF_Window';

/**
 * Closes the panel when the window from which it was opened closes, or when the scene changes. Call it after the panel
 * is shown.
 */
export function closeWithOpener(panel: QF_Window): void {
  const { PanelManage } = ManageBasis;
  const isNotice = ({ panelID }: { panelID: number }) =>
    PanelManage.getPanelData(panelID)!.parentID >= PanelManageLayer.NOTICELAYER;
  const opener = PanelManage.getShowPanelArr()
    .filter((shown) => shown !== panel && !isNotice(shown))
    .at(-1);
  GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, panel, (closed) => {
    if (closed === opener) panel.closeInterface();
  });
  GameEventManager.on(GameEventType.SCENE_CHANGE_BEGIN, panel, panel.closeInterface);
}

/** For a panel without a mask (the dark layer behind a window): closes the panel when the player taps beside it. */
export function closeOnTapBeside(
  panel: QF_Window,
  isInside = (info: PointerInfo) => hitsAny(info, panel.view.node),
): void {
  closeWithOpener(panel);
  const openingSlot = stage.input.clicked;
  stage.on('down', panel, (info: PointerInfo) => {
    if (isInside(info) || hitsPanelAbove(info, panel)) return;
    // The tap only closes the panel, unless it hits another slot: the player can look at one item after the other.
    cancelOutsideClick(info, openingSlot);
    panel.closeInterface();
  });
}

function hitsPanelAbove(info: PointerInfo, panel: QF_Window): boolean {
  const shownPanels = ManageBasis.PanelManage.getShowPanelArr();
  const panelsAbove = shownPanels.slice(shownPanels.indexOf(panel) + 1);
  return hitsAny(info, ...panelsAbove.map(({ node }) => node));
}
