import { SysGameConfig } from '../../core/SysGameConfig';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';

const PLACE_CHAT_LINK = 2;

/** Sends a chat message with a link to the cell: "x,y", on a map of the king war "x,y,variant". */
export function sharePlace({ x, y }: Point, strChannel: ChatTypeInterface): void {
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
