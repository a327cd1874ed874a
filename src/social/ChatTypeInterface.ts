/** Chat channels. Numbers from 1000 on are private chats. */
export enum ChatTypeInterface {
  CHAT_TYPE_WORLD = 1,
  CHAT_TYPE_LEGION = 2,
  CHAT_TYPE_SYSTEM = 3,
  /** A private chat without messages. The chat gets its own channel number with the first message. */
  CHAT_TYPE_PRIVATE = 4,
  CHAT_TYPE_DYNASTY_A = 5,
  CHAT_TYPE_DYNASTY_B = 6,
  CHAT_TYPE_ACTIVITY_WATCH = 7,
  CHAT_TYPE_WDTX = 8,
  CHAT_TYPE_CROSS_SERVER = 9,
  CHAT_TYPE_FW_CROWW = 10,
  CHAT_TYPE_KFZC = 11,
  CHAT_PRIVATE_BEGIN_CHANNEL_ID = 1000,
}

/**
 * Limits the raw text of a message to this multiple of `CHAT_LENGTH`. The raw text may be longer than `CHAT_LENGTH`,
 * because a city token counts as only two characters.
 */
export const RAW_LENGTH_FACTOR = 5;

/** Whether the channel is a private chat. */
export function isPrivate(channel: number): boolean {
  return channel === ChatTypeInterface.CHAT_TYPE_PRIVATE || channel >= ChatTypeInterface.CHAT_PRIVATE_BEGIN_CHANNEL_ID;
}
