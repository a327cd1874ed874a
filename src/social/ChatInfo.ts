/** One line of the chat. */
export interface ChatInfo {
  nChatType: number;
  nChatID: number;
  nChatTimestamp: number;
  strChatText: string;
  strPlayerName: string;
}
