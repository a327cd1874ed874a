import { ChatLink } from '../../social/chatLinks';
import { ChatLogic } from '../../social/ChatLogic';
import { ChatTypeInterface } from '../../social/ChatTypeInterface';
import { Side } from '../../worldmap/cityRules';

// Calls to a city war in the legion's chat. Each is a message with a link to the war.

/** Links in the legion's chat that call its members to a war. */
const CALLS_TO_WAR: readonly number[] = [ChatLink.CALL_TO_ATTACK, ChatLink.CALL_TO_DEFENCE];

/** Calls the members of the legion to this war by a message in the legion's chat. */
export function onClickAssembly(cityId: number, side: Side): void {
  ChatLogic.sendChatLinkInfo({
    chatLinkID: side === Side.ATTACK ? ChatLink.CALL_TO_ATTACK : ChatLink.CALL_TO_DEFENCE,
    strChannel: ChatTypeInterface.CHAT_TYPE_LEGION,
    linkValue: String(cityId),
  });
}

/**
 * Time of the last call to the war for a city in the legion's chat; 0 if there is none. `warStart`: earlier messages may
 * belong to the previous war for this city. All times are server times in seconds.
 */
export function lastCallTo(cityId: number, warStart: number): number {
  const messages = ChatLogic.data.getTypeData(ChatTypeInterface.CHAT_TYPE_LEGION);
  const calls = messages.filter(
    ({ nLinkID, strLinkValue, nChatTimestamp }) =>
      CALLS_TO_WAR.includes(nLinkID) && strLinkValue === String(cityId) && nChatTimestamp >= warStart,
  );
  return Math.max(0, ...calls.map(({ nChatTimestamp }) => nChatTimestamp));
}
