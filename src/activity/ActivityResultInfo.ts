import { num } from '../core/num';
import type { Messages } from '../proto/gen/messages';
import { ActivityItemInfo } from './ActivityItemInfo';
import { ActivityRankData } from './ActivityRankData';
import { ActivityRankItem } from './ActivityRankItem';

interface ActionResultRecord {
  aryRank: ActivityRankItem[];
  mapOtherInfo: Record<string, number>;
}

/** What an activity has come to as a whole: records, rankings, scores. */
export class ActivityResultInfo {
  aryRecord: string[] = [];
  aryPlayers: number[] = [];
  mapOtherInfo: Record<string, number> = {};
  readonly mapRank = new Map<number, ActivityRankData>();
  readonly mapFactionScore = new Map<number, { factionId: number; score: number }>();
  readonly mapResultRecord = new Map<number, ActionResultRecord>();
  /** Newest first. */
  stoleRecord: string[] = [];
  mapActivityDatas = new Map<number, ActivityItemInfo>();

  update(info: Messages['ProtoActivity.ActivityResultInfo'] | null | undefined): void {
    if (!info) return;
    this.aryRecord.push(...info.record);
    this.aryPlayers.push(...info.payPlayers);
    for (const [key, value] of Object.entries(info.otherInfo)) this.mapOtherInfo[key] = num(value);
    for (const [type, ranks] of Object.entries(info.templateRankMap)) this.mapRank.set(Number(type), new ActivityRankData().init(ranks));
    for (const { factionId, score } of info.factionScore) this.mapFactionScore.set(num(factionId), { factionId: num(factionId), score: num(score) });
    for (const [key, { templateRank, otherInfo }] of Object.entries(info.resultRecord)) {
      this.mapResultRecord.set(Number(key), {
        aryRank: templateRank.map((entry) => new ActivityRankItem().update(entry, 0)),
        mapOtherInfo: Object.fromEntries(Object.entries(otherInfo).map(([name, value]) => [name, num(value)])),
      });
    }
    this.stoleRecord = [...info.stoleRecord].reverse();
    this.mapActivityDatas = new Map(Object.entries(info.missionRecords).map(([id, mission]) => [Number(id), new ActivityItemInfo().update(mission)]));
  }
}
