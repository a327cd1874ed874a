import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';

// Reports of unusual events to the server. The only one so far is about a player's name that is too long.

export function sendSpecialInfoByType(type: number, info: string): void {
  Requests.send(Proto.API.ProtoPlayer_PlayerSendSpecialInfoByTypeReq, { type, info });
}

/** Remembers that the server has received the report about a long player name. It is sent only once. */
export function recvSpecialInfoByType(): void {
  ComFunConfig.SaveLocalUserData(`UIDPLAYER${ManageBasis.CharData.playerUid}`, '1');
}
