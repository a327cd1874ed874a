/** Chat channels. Numbers from 1000 on are private chats. */
export enum ChatTypeInterface {
  CHAT_TYPE_WORLD = 1,
  CHAT_TYPE_LEGION = 2,
  CHAT_TYPE_SYSTEM = 3,
  /** A private chat that has no number yet. */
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

/** Some characters count as less than one. This factor limits the raw length of a message. */
export const RAW_LENGTH_FACTOR = 5;

/** Whether the channel is a private chat. */
export function isPrivate(channel: number): boolean {
  return channel === ChatTypeInterface.CHAT_TYPE_PRIVATE || channel >= ChatTypeInterface.CHAT_PRIVATE_BEGIN_CHANNEL_ID;
}
