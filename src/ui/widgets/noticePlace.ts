import { ManageBasis } from '../../core/ManageBasis';
import { stage } from '../../engine/Stage';
import type { UiObject } from '../../engine/ui/UiObject';
import type { QF_Window } from '../framework/QF_Window';

// The place of notices: in the middle of the screen's upper edge, or beside it if they would cover a close button
// there.

/** Distance between a notice and the close button beside it, in pixels of the design. */
const CLOSE_BUTTON_GAP = 6;

/**
 * Distance by which notices move sideways, so that they do not cover the close button of the window below them. 0 if
 * they would not touch it. `width` and `height` are those of all notices together.
 */
export function sideOffset(width: number, height: number, scale: number): number {
  const close = closeButtonOfFrontWindow();
  if (!close?.effectivelyVisible) return 0;
  const { x: left, y: top } = close.localToStage(0, 0);
  const { x: right } = close.localToStage(close.width, 0);
  const neededWidth = (width + 2 * CLOSE_BUTTON_GAP) * scale;
  const middle = stage.width / 2;
  const notices = { left: middle - neededWidth / 2, right: middle + neededWidth / 2, bottom: height * scale };
  const isCovered = left < notices.right && right > notices.left && top < notices.bottom;
  if (!isCovered) return 0;
  const hasRoomOnLeft = left >= neededWidth;
  const newMiddle = hasRoomOnLeft ? left - neededWidth / 2 : right + neededWidth / 2;
  return newMiddle - middle;
}

function closeButtonOfFrontWindow(): UiObject | null | undefined {
  const { PanelManage } = ManageBasis;
  const window = PanelManage.getPanelById(PanelManage.frontWindow ?? 0, false) as QF_Window | null;
  return window?.m_comWindow?.findChild('btn_close') ?? window?.m_comBase?.findChild('btn_close');
}
