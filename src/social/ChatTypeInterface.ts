/** Channels; every number from 1000 up is a talk of two players. */
export enum ChatTypeInterface {
  CHAT_TYPE_WORLD = 1,
  CHAT_TYPE_LEGION = 2,
  CHAT_TYPE_SYSTEM = 3,
  /** A talk that has no number of its own yet. */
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

/** Letters that count as fewer make a line longer, but not without end. */
export const MOST_RAW = 5;

/** Whether two players talk there. */
export function isPrivate(channel: number): boolean {
  return channel === ChatTypeInterface.CHAT_TYPE_PRIVATE || channel >= ChatTypeInterface.CHAT_PRIVATE_BEGIN_CHANNEL_ID;
}
