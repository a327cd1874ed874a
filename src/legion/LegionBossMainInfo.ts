import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import type { Reply } from '../proto/Proto';

export const wholePercent = (share: number) => Math.floor(100 * share);

/** What the window shows of a boss, and the items that the boss drops. */
interface LegionBossInstanceData {
  instanceId: number;
  name: string;
  /** Id of the hero whose picture the boss has. */
  leader: number;
  dropItem: string;
}

/** The legion's progress with the bosses of the week. */
export class LegionBossMainInfo {
  /** Index of the current boss, from 0. */
  instId = 0;
  /** Health that the current boss has lost, in whole percent. */
  ratio = 0;
  /** Whether the boss can be attacked now. */
  battle = false;
  /** Number of bosses killed today. */
  clearanceTimes = 0;
  /** Reward boxes that the player has opened, by boss index and box number. */
  reward: Record<number, Record<number, true>> = {};
  BInstanceData: LegionBossInstanceData[] = [];

  constructor(info?: Reply<'ProtoFactionBoss_FactionBossGetMainInfoReq'>) {
    if (!info) return;
    this.instId = info.instId;
    this.ratio = wholePercent(info.ratio);
    this.battle = info.battle;
    this.clearanceTimes = info.clearanceTimes;
    this.BInstanceData = info.bossInstanceData;
    // "boss_box,box:boss_box", for example "0_1,2,3,4:1_1".
    for (const openedBoxes of splitList(info.reward, ':')) {
      const [boss, boxes = ''] = openedBoxes.split('_');
      this.reward[Number(boss)] = Object.fromEntries(
        ComFunConfig.StringToArray(boxes).map((box) => [Number(box), true]),
      );
    }
  }
}
