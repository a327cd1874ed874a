/*
 * Asks the server for the troop types and passes its answers to the shared store, then raises an
 * event so that listeners can redraw. The full answer also sets the refinement level and marks the
 * first load as done; an update changes the listed types alone.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { CampData } from './CampData';

const { API } = Proto;

/** What the client asks about troop types, and what comes of the answers. */
export class CampLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendSoldierInfo(): void {
    Requests.send(API.ProtoBarracks_BarracksGetSoldierInfoReq);
  }

  static recvSoldierInfo(reply: Reply<'ProtoBarracks_BarracksGetSoldierInfoReq'>): void {
    const { inst } = CampData;
    inst.init(reply.soldierInfos, reply.propkey, reply.propskey);
    inst.initRefresh(reply.armyRefELv, reply.armyRefExp);
    inst.campIDary = [...reply.actArmy];
    inst.firstRefresh = true;
    GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
  }

  static recvUpdateSoldier(reply: Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>): void {
    const { inst } = CampData;
    // Must run before init: it finds new types by their missing uid, and init fills that in.
    inst.updataActive(reply.soldierInfo);
    inst.init(reply.soldierInfo, reply.propkey, reply.propskey);
    GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
  }
}
