import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import { ActivityItemInfo } from './ActivityItemInfo';
import { ActivityRankData } from './ActivityRankData';
import { ActivityRankItem } from './ActivityRankItem';

/** Type of ranking for `ActivityRankItem`. Rankings of legions have negative types. */
const RANKING_OF_PLAYERS = 0;

/** The final ranking of an event that has ended. */
interface ActionResultRecord {
  aryRank: ActivityRankItem[];
  mapOtherInfo: Record<string, number>;
}

export interface ActivityFactionScore {
  factionId: number;
  score: number;
  /** Time at which the score was reached. If scores are equal, the earlier legion is ahead. */
  ts: number;
}

/** Results of an activity for all its players: records of won prizes (`aryRecord`), rankings, scores. */
export class ActivityResultInfo {
  aryRecord: string[] = [];
  /** Number of entries for `aryRecord` in the last message from the server. */
  private lastCount = 0;
  aryPlayers: number[] = [];
  mapOtherInfo: Record<string, number> = {};
  readonly mapRank = new Map<number, ActivityRankData>();
  readonly mapFactionScore = new Map<number, ActivityFactionScore>();
  /** Final rankings of events that have ended, by the id of the event in the table `ActivityDefine`. */
  readonly mapResultRecord = new Map<number, ActionResultRecord>();
  /** Heroes whose souls players got for blank cards (items): "legion tag,player,hero id", newest first. */
  stoleRecord: string[] = [];
  mapActivityDatas = new Map<number, ActivityItemInfo>();

  /**
   * Takes over results that the server has sent. Records, players, rankings and scores are added to the known ones. The
   * copied heroes and the progress of the missions are replaced.
   */
  update(info: Messages['ProtoActivity.ActivityResultInfo'] | null | undefined): void {
    if (!info) return;
    if (info.record.length) this.addRecords(info.record);
    this.aryPlayers = [...new Set([...this.aryPlayers, ...info.payPlayers])];
    Object.assign(this.mapOtherInfo, toNumbers(info.otherInfo));

    // Running rankings, and the scores of legions (`faction`).
    for (const [type, ranking] of Object.entries(info.templateRankMap))
      this.mapRank.set(Number(type), new ActivityRankData().init(ranking));
    for (const { factionId, score, ts } of info.factionScore)
      this.mapFactionScore.set(factionId, { factionId, score: num(score), ts: num(ts) });
    // Final rankings of events that have ended.
    for (const [defineId, { templateRank, otherInfo }] of Object.entries(info.resultRecord)) {
      const aryRank = templateRank.map((entry) => new ActivityRankItem().update(entry, RANKING_OF_PLAYERS));
      this.mapResultRecord.set(Number(defineId), { aryRank, mapOtherInfo: toNumbers(otherInfo) });
    }

    // Copied heroes, the newest first.
    this.stoleRecord = [...info.stoleRecord].reverse();
    this.mapActivityDatas = new Map(
      Object.entries(info.missionRecords).map(([id, mission]) => [Number(id), new ActivityItemInfo().update(mission)]),
    );
  }

  /**
   * Adds entries to `aryRecord` without repeating any. Some servers send only new entries. Other servers send their
   * list of the latest entries each time, so the first ones may be in `aryRecord` already. Example: after the message
   * [a, b], the message [c] leads to [a, b, c], and the message [b, c] to [b, c].
   */
  private addRecords(received: readonly string[]): void {
    this.aryRecord = [...this.aryRecord.slice(0, this.keptCount(received)), ...received];
    this.lastCount = received.length;
  }

  /**
   * Number of known entries that `addRecords` keeps. New entries are added to all known ones. A list of the latest
   * entries replaces the last message, which was the previous state of this list.
   */
  private keptCount(received: readonly string[]): number {
    const { aryRecord: known, lastCount: lengthOfLastMessage } = this;
    const firstRepeated = firstRepeatedEntry(known, received);
    // The list of the latest entries never becomes shorter.
    const isLatestList = firstRepeated >= 0 && received.length >= lengthOfLastMessage;
    if (!isLatestList) return known.length;
    const startOfLastMessage = known.length - lengthOfLastMessage;
    return Math.min(firstRepeated, startOfLastMessage);
  }
}

/**
 * Index of the known entry with which `received` begins, if all later known entries follow there as well; otherwise -1.
 * Example: 2 for the known entries [a, b, c, d] and the received ones [c, d, e].
 */
function firstRepeatedEntry(known: readonly string[], received: readonly string[]): number {
  const repeatsAllFrom = (from: number) => known.slice(from).every((entry, index) => entry === received[index]);
  return known.findIndex((_entry, index) => repeatsAllFrom(index));
}

function toNumbers(values: Record<string, bigint>): Record<string, number> {
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, num(value)]));
}
