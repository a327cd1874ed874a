import { SysGameConfig } from '../core/SysGameConfig';
import { CharData } from '../player/CharData';
import type { ChatInfo } from './ChatInfo';

/** Pages of the controllers `c_bg` and `c_own`: whether the message, or its crusade, is the player's own. */
export enum Side {
  OWN,
  OTHERS,
}

export const isOwnMessage = (line: ChatInfo) => line.nPlayerUID === CharData.playerUid;
export const isSystemMessage = (line: ChatInfo) => line.nPlayerUID === SysGameConfig.SYSTEM_UID;
