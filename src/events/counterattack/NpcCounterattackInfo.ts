import { num } from '../../core/num';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { nextRound } from './counterattackRules';

type State = Reply<'ProtoCityWar_CityWarGetActInfoReq'>;

/** Progress of the counterattack, the event in which computer players attack the cities. Times are in seconds. */
export class NpcCounterattackInfo {
  /** Whether the first round of the counterattack has begun. */
  isStart = false;
  isEnd = false;
  /** Start of the current round or, between two rounds, of the next one. */
  startTime = 0;
  endTime = 0;
  curRound = 0;
  maxRound = 0;
  /** Number of resets of the world. Each reset takes the cities from the legions. */
  resetTimes = 0;

  /** Stores the progress from the server, or clears it. */
  init(info?: State['cityWarInfo']): this {
    return Object.assign(this, {
      isStart: info?.isStart === 1,
      isEnd: info?.isEnd === 1,
      startTime: num(info?.startTime) / 1000,
      endTime: num(info?.endTime) / 1000,
      curRound: info?.curRound ?? 0,
      maxRound: info?.maxRound ?? 0,
      resetTimes: info?.resetTimes ?? 0,
    });
  }

  /**
   * Whether the first counterattack has not begun yet. The server already reports `isEnd` then, but with a start in the
   * future.
   */
  isStillToCome(): boolean {
    return this.isEnd && this.startTime > CharData.time;
  }

  /** Number of the current round. The server sends the number of the next round before that round begins. */
  getCurRound(): number {
    return this.startTime > CharData.time ? Math.max(0, this.curRound - 1) : this.curRound;
  }

  /** Start of the next round; 0 after the last one. */
  getNextRoundTime(): number {
    const { startTime } = this;
    if (startTime > CharData.time) return startTime;
    if (this.curRound >= this.maxRound) return 0;
    const hours = TemplateReader.getGameConfig(Setting.COUNTERATTACK_HOURS);
    return nextRound(startTime, TimeUtil.getMidNightTime(startTime), hours);
  }
}

/** What all players together have achieved against the counterattack. */
export class NpcCounterattackResourceData {
  killNum = 0;
  totalGold = 0;
  aryItem: readonly { name: string; totalGold: number }[] = [];

  init(result?: State['actRet']): this {
    return Object.assign(this, {
      killNum: result?.killNum ?? 0,
      totalGold: result?.totalGold ?? 0,
      aryItem: result?.warAct ?? [],
    });
  }
}
