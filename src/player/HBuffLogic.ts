import { GameEventManager } from '../core/GameEventManager';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { isOutranked, sameGroup } from './buffRules';

const ENDLESS = -1;

const rowOf = (buffId: number | string) => TemplateReader.getTemplateById('HBuff', buffId);
const gradeOf = (buffId: number | string): number => rowOf(buffId)?.gp ?? 0;

/** Buffs that the player has activated by using items. */
export class HBuffLogic {
  /** End times by the id of the buff, in milliseconds. -1 means that the buff never ends. */
  static m_pData: Record<string, number> = {};

  static receiveLogin(): void {
    HBuffLogic.m_pData = {};
  }

  static clearData(): void {
    HBuffLogic.m_pData = {};
  }

  static sendBuffGetItemBuffsReq(): void {
    Requests.send(Proto.API.ProtoBuff_BuffGetItemBuffsReq);
  }

  static recvBuffGetItemBuffsReq(reply: Reply<'ProtoBuff_BuffGetItemBuffsReq'>): void {
    HBuffLogic.getNewData(reply.itemBuffs);
    GameEventManager.eventMsg(Proto.API.ProtoBuff_BuffGetItemBuffsReq);
  }

  /** Stores buffs that the server has sent, with their end times. 0 means that a buff has ended. */
  static getNewData(buffs: Record<string, bigint | number>): void {
    for (const [id, wireEnd] of Object.entries(buffs)) {
      // The field is unsigned: -1 arrives as the largest number of 64 bits and must be converted back.
      const end = typeof wireEnd === 'bigint' ? num(BigInt.asIntN(64, wireEnd)) : wireEnd;
      if (end > 0) HBuffLogic.startBuff(id, end);
      else if (end === ENDLESS) HBuffLogic.m_pData[id] = ENDLESS;
      else delete HBuffLogic.m_pData[id];
    }
  }

  /** A new buff replaces buffs of its group with a lower or equal grade. */
  private static startBuff(id: string, end: number): void {
    const activeBuffs = HBuffLogic.m_pData;
    const grade = gradeOf(id);
    for (const activeId of Object.keys(activeBuffs)) {
      const activeGrade = gradeOf(activeId);
      if (sameGroup(activeGrade, grade) && activeGrade <= grade) delete activeBuffs[activeId];
    }
    activeBuffs[id] = rowOf(id)?.time === ENDLESS ? ENDLESS : end;
  }

  /** Whether the item of a buff can be used: not while a buff of its group with a higher grade is active. */
  static canUseBuffItem(buffId: number | string): boolean {
    return !isOutranked(gradeOf(buffId), Object.keys(HBuffLogic.m_pData).map(gradeOf));
  }
}
