import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';

const { API } = Proto;
const CLAIMABLE = 1;

interface Best {
  sid: number;
  cn: string;
  val: number;
}

interface PastSeason {
  season: number;
  /** Of the own server. */
  rank: number;
  /** By `ranktype`; -1 is a legion, -2 a player. */
  hisMap: Map<number, Best>;
}

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;

/** What is told before a season of four servers begins: when, and how earlier ones ended. */
export class ActivityCrossPreheatLogic {
  static season = 0;
  static stTime = 0;
  static bgNm = '';
  static iconNm = '';
  static readonly history = new Map<number, PastSeason>();
  /** The latest season that is over; -1 while none is known. */
  static total = -1;
  private static cfgMap: Map<number, Ranking[]> | null = null;

  static clearData(): void {
    ActivityCrossPreheatLogic.history.clear();
    ActivityCrossPreheatLogic.total = -1;
  }

  static sendPreInfoGetReq(): void {
    Requests.send(API.ProtoFourWar_FourWarPreInfoReq);
  }

  static recvPreInfoGetResp({ info }: Reply<'ProtoFourWar_FourWarPreInfoReq'>): void {
    const own = ActivityCrossPreheatLogic;
    const [season, start, pictures = ''] = info.split('|');
    [own.season, own.stTime] = [Number(season), Number(start)];
    [own.bgNm, own.iconNm = ''] = pictures.split(':');
    GameEventManager.event(GameEventType.FOURWAR_PRE_INFOGET);
  }

  /** 0 asks for the latest one. */
  static sendHistoryGetReq(season: number): void {
    if (ActivityCrossPreheatLogic.history.has(season)) GameEventManager.event(GameEventType.FOURWAR_PRE_HISTORYGET);
    else Requests.send(API.ProtoFourWar_FourWarHistoryInfoReq, { season });
  }

  static recvHistoryGetResp({ season, info, total, rank }: Reply<'ProtoFourWar_FourWarHistoryInfoReq'>): void {
    const own = ActivityCrossPreheatLogic;
    if (total > 0) {
      const [number, entries = ''] = info.split('||');
      const hisMap = new Map(
        entries
          .split('|')
          .filter(Boolean)
          .map((entry): [number, Best] => {
            const [type, sid, cn, val] = entry.split(',');
            return [Number(type), { sid: Number(sid), cn, val: Number(val) }];
          }),
      );
      own.history.set(season, { season: Number(number), rank, hisMap });
      own.total = total;
    }
    GameEventManager.event(GameEventType.FOURWAR_PRE_HISTORYGET);
  }

  /** Rankings by whom they are of: 0 players, 1 legions. */
  static getCfgMap(): Map<number, Ranking[]> {
    const own = ActivityCrossPreheatLogic;
    if (!own.cfgMap) {
      own.cfgMap = new Map();
      const rows = [...TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK)].sort((a, b) => a.id - b.id);
      for (const row of rows) if (row.enable) own.cfgMap.set(row.mark, [...(own.cfgMap.get(row.mark) ?? []), row]);
    }
    return own.cfgMap;
  }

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
