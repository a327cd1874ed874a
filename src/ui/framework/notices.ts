import type { ComPublicData } from '../../core/ComPublicData';
import { MessageBoxID } from '../../core/MessageBoxID';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';

type PanelRecord = ComPublicData | null;

const Idx = PanelManageIdx;

/** Notices: while one of them is open, other panels have to wait. */
export const NOTICES = [Idx.PLAYER_UPLEVEL, Idx.FUNCTION_OPEN, Idx.MAP_PEOPLERTRIBUTE];
/**
 * Panels that open at once, even while a notice is open. The player must see immediately that the connection is lost.
 */
const NEVER_HELD = new Set([
  Idx.SCENE_JUMP_ANIM,
  Idx.COMMON_ITEM_VIEWINFOPOPUP,
  Idx.MAIN_INTERFACE,
  Idx.COMMON_SOCKET_RECONNECT,
]);

export const isNotice = (id: number): boolean => NOTICES.includes(id);

/** Whether the panel is the message box that reports a lost connection. */
export function isConnectionError(id: number, record: PanelRecord): boolean {
  return (
    id === Idx.COMMON_MESSAGEBOX &&
    (record as { popupID?: number } | null)?.popupID === MessageBoxID.COM_GAMESOCKET_ERROR
  );
}

/** Whether the panel opens at once, even while a notice is open. */
export function opensAboveNotices(id: number, record: PanelRecord): boolean {
  const isTutorialDialog = id === Idx.GUIDE_DIALOG_TALK || id === Idx.GUIDE_DIALOG_MASK;
  return NEVER_HELD.has(id) || (isTutorialDialog && SysGameConfig.GUIDE_ONGOING) || isConnectionError(id, record);
}

/** Whether the panel is a notice for which the open windows close. */
export function closesWindows(id: number, record: PanelRecord): boolean {
  return isNotice(id) && !(id === Idx.FUNCTION_OPEN && record?.ignoreHidePanle);
}
