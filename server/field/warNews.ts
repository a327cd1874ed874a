import type { GameServer } from '../core/GameServer';
import { sendToWatchers } from './fieldWatchers';
import { changeWar } from './warState';

// News of the king war, which scroll over the map for all players who have it open.

const KEPT_NOTICES = 30;

/** Ids in `NOTICE` of the news that the ticker of the king war shows. */
export enum WarNotice {
  BEATEN = 4001,
  GRAIL_TAKEN,
  GRAIL_LOST,
  CHEST,
}

/** Shows news in the ticker of the players who have the map open, and keeps it for those who open the map later. */
export function announce(server: GameServer, map: number, noticeId: WarNotice, ...textParams: string[]): void {
  const war = changeWar(server, map);
  const notice = { noticeId, textParams, noticeTime: Math.floor(server.now) };
  war.notices = [...(war.notices ?? []), notice].slice(-KEPT_NOTICES);
  sendToWatchers(server, [map], 'ProtoChat_ChatPushNoticeReq', notice);
}
