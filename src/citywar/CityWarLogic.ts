import { GameEventManager } from '../core/GameEventManager';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Text } from '../core/texts';
import { Proto, type Reply } from '../proto/Proto';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

const { API } = Proto;

export class CityWarLogic {
  static cityState = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  /** Asks which of the player's groups stand in which city wars. */
  static getPlayerDispatchGroup(type = 0): void {
    Requests.send(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, { type });
  }

  static recvPlayerDispatchGroup(reply: Reply<'ProtoCityWar_CityWarGetPlayerDispatchGroupReq'>): void {
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarGetPlayerDispatchGroupReq, reply);
  }

  static cityWarEnter(_cityId: number): void {}

  /** Into the war that was entered last: a group, or heroes without one. Side 1 attacks, 2 defends. */
  static dispatchGroup(side: number, heroStr: string, groupUid = 0): void {
    const group = groupUid ? PlayerGroupsData.inst.getGroupsByUID(groupUid) : null;
    if (group?.nState === HeroState.NORMAL && group.nStateSecond !== HeroCityWarState.NORMAL)
      PlayerGroupsLogic.sendGroupsStatusReq(groupUid, HeroCityWarState.NORMAL);
    const body = groupUid ? { patchType: side, groupUid } : { patchType: side, heroStr };
    Requests.send(API.ProtoCityWar_CityWarDispatchGroupReq, body, { once: groupUid || heroStr });
  }

  /** The number is that of the group's army there. */
  static retreatSingleGroup(groupUid: number): void {
    Requests.send(API.ProtoCityWar_CityWarRetreatSingleGroupReq, { groupUid }, { once: groupUid });
  }

  static retreatSingleGroupResp(reply: Reply<'ProtoCityWar_CityWarRetreatSingleGroupReq'>): void {
    prompt(Text.TROOPS_WITHDRAWN);
    GameEventManager.eventMsg(API.ProtoCityWar_CityWarRetreatSingleGroupReq, reply);
  }

  static PLAY_SPEED = 1;
  static cityWarData: { cityId: number; end: boolean; guideState?: number } | null = null;
}
