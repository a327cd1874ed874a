import { GameEventManager } from '../core/GameEventManager';
import { Requests } from '../core/Requests';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { CharData } from './CharData';

export interface BuffInfo {
  id: number;
  endTime: number;
  heroUidStr: string;
  funcId: number;
  BuffTm: RowOf<'HBuff'> | undefined;
}

/** Buffs (temporary bonuses) that game features grant to the player's teams. */
export class BuffLogic {
  /** Buffs by the id of the game feature, then by the key of the team. */
  static BuffMap = new Map<number, Map<string, BuffInfo[]>>();

  static receiveLogin(): void {}

  static clearData(): void {
    BuffLogic.BuffMap.clear();
  }

  static sendGetPlayerBuffs(funcId: number): void {
    Requests.send(Proto.API.ProtoBuff_BuffGetPlayerBuffsReq, { funcId });
  }

  /** Stores the buffs of a game feature. They replace those that the feature has granted before. */
  static recvGetPlayerBuffs(reply: Reply<'ProtoBuff_BuffGetPlayerBuffsReq'>): void {
    const { funcId, buffs } = reply;
    const buffsByTeam = new Map<string, BuffInfo[]>();
    for (const [team, { buff: teamBuffs }] of Object.entries(buffs)) {
      const withRows = teamBuffs.map(({ id, endTime, heroUidStr }) => ({
        id,
        endTime,
        heroUidStr,
        funcId,
        BuffTm: TemplateReader.getTemplateById('HBuff', id),
      }));
      buffsByTeam.set(team, withRows);
    }
    BuffLogic.BuffMap.set(funcId, buffsByTeam);
    GameEventManager.eventMsg(Proto.API.ProtoBuff_BuffGetPlayerBuffsReq, reply);
  }

  /** The team's buffs that have not ended yet, or null if there are none. */
  static getGroupBuffArr(funcId: number, team: string): BuffInfo[] | null {
    const buffs = BuffLogic.BuffMap.get(funcId)?.get(team) ?? [];
    const activeBuffs = buffs.filter((buff) => buff.endTime > CharData.time);
    return activeBuffs.length ? activeBuffs : null;
  }
}
