import { SysGameConfig } from '../../core/SysGameConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';

const PLACE_CHAT_LINK = 2;

/** Makes a button with which players share a cell in a chat channel. `placeToShare` returns the cell. */
export function createShareButton(button: UiComponent, placeToShare: () => Point): ComSelectItem {
  const { CHAT_TYPE_FW_CROWW, CHAT_TYPE_WORLD, CHAT_TYPE_LEGION, CHAT_TYPE_KFZC } = ChatTypeInterface;
  const ShareWorld = () =>
    share(placeToShare(), CrossServerLogic.inst.isCrossService() ? CHAT_TYPE_FW_CROWW : CHAT_TYPE_WORLD);
  const ShareLegion = () => share(placeToShare(), CHAT_TYPE_LEGION);
  const ShareRMap = () => share(placeToShare(), CHAT_TYPE_KFZC);
  return ComSelectItem.setSelectItem(button, ShareWorld, ShareLegion, ShareRMap);
}

/** Sends a chat message with a link to the cell: "x,y", on a map of the king war "x,y,variant". */
function share({ x, y }: Point, strChannel: ChatTypeInterface): void {
  const element = ResouMapData.getMapResDataToXY(x, y)?.ResTM;
  const elementText = element ? `${element.name}(Lv.${element.lv})` : '';
  const variant = ResouMapData.TiledResInt?.MapType;
  ChatLogic.sendChatLinkInfo({
    chatLinkID: PLACE_CHAT_LINK,
    strChannel,
    linkType: SysGameConfig.CHAT_LINK_TYPE_RMAP_POS,
    linkValue: variant ? `${x},${y},${variant}` : `${x},${y}`,
    linkText: `[color=#27c45b][${x},${y}][/color]${elementText}`,
  });
}
