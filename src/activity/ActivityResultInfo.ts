import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import { ActivityItemInfo } from './ActivityItemInfo';
import { ActivityRankData } from './ActivityRankData';
import { ActivityRankItem } from './ActivityRankItem';

/** The final ranking of an event that has ended. */
export interface ActionResultRecord {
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
  readonly mapResultRecord = new Map<number, ActionResultRecord>();
  /** Heroes whose souls players got for blank cards (items): "legion tag,player,hero id", newest first. */
  stoleRecord: string[] = [];
  mapActivityDatas = new Map<number, ActivityItemInfo>();

  update(info: Messages['ProtoActivity.ActivityResultInfo'] | null | undefined): void {
    if (!info) return;
    if (info.record.length) this.addRecords(info.record);
    this.aryPlayers = [...new Set([...this.aryPlayers, ...info.payPlayers])];
    for (const [key, value] of Object.entries(info.otherInfo)) this.mapOtherInfo[key] = num(value);
    for (const [type, ranks] of Object.entries(info.templateRankMap))
      this.mapRank.set(Number(type), new ActivityRankData().init(ranks));
    for (const { factionId, score, ts } of info.factionScore)
      this.mapFactionScore.set(factionId, { factionId, score: num(score), ts: num(ts) });
    for (const [key, { templateRank, otherInfo }] of Object.entries(info.resultRecord)) {
      this.mapResultRecord.set(Number(key), {
        aryRank: templateRank.map((entry) => new ActivityRankItem().update(entry, 0)),
        mapOtherInfo: Object.fromEntries(Object.entries(otherInfo).map(([name, value]) => [name, num(value)])),
      });
    }
    this.stoleRecord = [...info.stoleRecord].reverse();
    this.mapActivityDatas = new Map(
      Object.entries(info.missionRecords).map(([id, mission]) => [Number(id), new ActivityItemInfo().update(mission)]),
    );
  }

  /**
   * Adds entries to `aryRecord` without repeating any. Some servers send only new entries. Other servers send the
   * latest or all entries, so the first ones may be in `aryRecord` already.
   */
  private addRecords(lines: readonly string[]): void {
    const { aryRecord: known, lastCount: toldLast } = this;
    const from = known.findIndex((_line, at) => known.slice(at).every((line, i) => line === lines[i]));
    const isRepeated = from >= 0 && lines.length >= toldLast;
    const kept = isRepeated ? Math.min(from, known.length - toldLast) : known.length;
    this.aryRecord = [...known.slice(0, kept), ...lines];
    this.lastCount = lines.length;
  }
}
