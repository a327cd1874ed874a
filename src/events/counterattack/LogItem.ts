import { numberSetting } from '../../core/numberSetting';
import type { Reply } from '../../proto/Proto';
import { goldFor } from './counterattackRules';

type Entry = Pick<Reply<'ProtoCityWar_CityWarAtkNpcRankReq'>['rank'][number], 'playerName' | 'killNum'>;

/**
 * A player in the log of the event in which computer players attack the cities: how many enemy groups he has defeated,
 * and the gold that he has earned for them.
 */
export class LogItem {
  playerName = '';
  killNum = 0;
  goldNum = 0;

  init({ playerName, killNum }: Entry): this {
    return Object.assign(this, { playerName, killNum, goldNum: LogItem.getGoldNum(killNum) });
  }

  static getGoldNum(kills: number): number {
    return goldFor(kills, numberSetting);
  }
}
