import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { PlayerGroupsData } from './PlayerGroupsData';

const { API } = Proto;

/** What the client asks about troop groups. */
export class PlayerGroupsLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGroupsGetAllGroupsReq(): void {
    Requests.send(API.ProtoGroups_GroupsGetAllGroupsReq);
  }

  static recvGroupsGetAllGroupsResp(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    PlayerGroupsData.inst.setAllGroups(reply);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
    GameEventManager.eventMsg(API.ProtoGroups_GroupsGetAllGroupsReq, reply);
  }
}
