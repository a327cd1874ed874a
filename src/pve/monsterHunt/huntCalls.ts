/*
 * Posts a monster's field map position as a link in the legion chat; without a legion, the player
 * gets a prompt and nothing is sent.
 */
import { SysGameConfig } from '../../core/SysGameConfig';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { LegionData } from '../../legion/LegionData';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import type { Monster } from './InstanceGWLRLogic';

const MONSTER_FOUND_MESSAGE = 11;

/** Posts the position of a monster in the legion chat. */
export function callLegion({ destinationCoordinateInfo: cell }: Monster, linkText: string): void {
  if (!LegionData.inst.legionID) {
    prompt(Text.NO_LEGION);
    return;
  }
  // A cell with X 12 and Y 34 gives the link value `12,34`.
  ChatLogic.sendChatLinkInfo({
    chatLinkID: MONSTER_FOUND_MESSAGE,
    strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
    linkType: SysGameConfig.CHAT_LINK_TYPE_RMAP_POS,
    linkValue: `${cell?.X},${cell?.Y}`,
    linkText,
  });
}
