import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';

const { API } = Proto;
const CLAIMABLE = 1;

interface Best {
  sid: number;
  cn: string;
  val: number;
}

export interface PastSeason {
  season: number;
  /** Rank that the player's own server reached in this season (contest of four servers). */
  rank: number;
  /** Best results by `ranktype`; type -1 is the best legion, -2 the best player. */
  hisMap: Map<number, Best>;
}

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;

/** Data for the days before a season of four servers: when it begins, and the results of earlier seasons. */
export class ActivityCrossPreheatLogic {
  static season = 0;
  static stTime = 0;
  static bgNm = '';
  static iconNm = '';
  static readonly history = new Map<number, PastSeason>();
  /** Number of the latest finished season (contest of four servers); -1 while it is unknown. */
  static total = -1;
  private static cfgMap: Map<number, Ranking[]> | null = null;

  static clearData(): void {
    ActivityCrossPreheatLogic.history.clear();
    ActivityCrossPreheatLogic.total = -1;
  }

  static sendPreInfoGetReq(): void {
    Requests.send(API.ProtoFourWar_FourWarPreInfoReq);
  }

  /** Stores data about the next season. Format of `info`: "season|start time|background:icon". */
  static recvPreInfoGetResp({ info }: Reply<'ProtoFourWar_FourWarPreInfoReq'>): void {
    const logic = ActivityCrossPreheatLogic;
    const [season, start, pictures = ''] = info.split('|');
    [logic.season, logic.stTime] = [Number(season), Number(start)];
    [logic.bgNm, logic.iconNm = ''] = pictures.split(':');
    GameEventManager.event(GameEventType.FOURWAR_PRE_INFOGET);
  }

  /** Requests the results of a season; 0 means the latest one. */
  static sendHistoryGetReq(season: number): void {
    if (ActivityCrossPreheatLogic.history.has(season)) GameEventManager.event(GameEventType.FOURWAR_PRE_HISTORYGET);
    else Requests.send(API.ProtoFourWar_FourWarHistoryInfoReq, { season });
  }

  /** Stores the results of a finished season. Format of `info`: "season||best result|best result|…". */
  static recvHistoryGetResp({ season, info, total, rank }: Reply<'ProtoFourWar_FourWarHistoryInfoReq'>): void {
    const logic = ActivityCrossPreheatLogic;
    const hasFinishedSeason = total > 0;
    if (hasFinishedSeason) {
      const [seasonNumber, bestResults = ''] = info.split('||');
      logic.history.set(season, { season: Number(seasonNumber), rank, hisMap: parseBestResults(bestResults) });
      logic.total = total;
    }
    GameEventManager.event(GameEventType.FOURWAR_PRE_HISTORYGET);
  }

  /** Rankings by their column `mark`: 0 for players, 1 for legions. */
  static getCfgMap(): Map<number, Ranking[]> {
    const logic = ActivityCrossPreheatLogic;
    if (!logic.cfgMap) {
      logic.cfgMap = new Map();
      const rankings = [...TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK)].sort((a, b) => a.id - b.id);
      for (const ranking of rankings) {
        if (!ranking.enable) continue;
        const sameMark = logic.cfgMap.get(ranking.mark) ?? [];
        logic.cfgMap.set(ranking.mark, [...sameMark, ranking]);
      }
    }
    return logic.cfgMap;
  }

  /** Whether the player has paid money for goods in the shop and not claimed them yet. */
  static getShopRedPoint(): boolean {
    const shop = ManageBasis.ActivityLogic?.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
    return (
      !!shop &&
      TemplateReader.getTemplateArray(TemplateReader.CROSSSERVICESHOP).some(
        ({ id }) => shop.mapItem.get(id)?.status === CLAIMABLE,
      )
    );
  }
}

/** Parses the best results of a season by `ranktype`, from "type,server id,name,value|…". */
function parseBestResults(text: string): Map<number, Best> {
  return new Map(
    text
      .split('|')
      .filter(Boolean)
      .map((entry): [number, Best] => {
        const [type, sid, cn, val] = entry.split(',');
        return [Number(type), { sid: Number(sid), cn, val: Number(val) }];
      }),
  );
}
