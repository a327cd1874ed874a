import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { byScore, Legends } from './godHeroRules';

// Rankings of the players who hunt legendary heroes on the field map. One is shown in its own window (`GodHeroRank`),
// the other one on the field map while the heroes are there (`RMapGodRank…`).

const { API } = Proto;
/** `server` in a request for the ranking of servers instead of players. */
const SERVER_RANKING = 1;

export interface GodHeroScore {
  godHeroId: number;
  playerUid: number;
  name: string;
  score: number;
  factionId: number;
  serverId: number;
  /** Time at which the score was reached. */
  ts: number;
}

const scoreOf = (entry: Messages['ProtoGodHero.GodHeroRank']): GodHeroScore => ({
  ...copyOf(entry),
  playerUid: num(entry.playerUid),
  score: num(entry.score),
  ts: num(entry.ts),
});

export class GodHeroRankings {
  /** The ranking that was requested last. */
  static GodHeroRank: GodHeroScore[] = [];
  /** Type of the ranking that was requested last. */
  static GodHeroRankType = 0;
  /** Entries of the ranking that the field map shows, by uid of the player. */
  static RMapGodRankMap = new Map<number, GodHeroScore>();
  /** The same entries, highest score first. */
  static RMapGodRankArr: GodHeroScore[] = [];
  static clear(): void {
    GodHeroRankings.GodHeroRank = [];
    GodHeroRankings.RMapGodRankMap.clear();
    GodHeroRankings.RMapGodRankArr = [];
  }

  /** Requests the ranking of a hunt. `server` is 0 for the ranking of players, 1 for that of servers. */
  static sendGodHeroRankReq(godHeroType: number, server = 0): void {
    GodHeroRankings.GodHeroRankType = godHeroType;
    Requests.send(API.ProtoGodHero_TreasureGodHeroRankReq, { godHeroType, server });
  }

  /**
   * Opens the window with the requested ranking. In the weekly hunt, that window may be open already and have requested
   * another of its tabs: then it only draws the new ranking.
   */
  static recvGodHeroResp(reply: Reply<'ProtoGodHero_TreasureGodHeroRankReq'>): void {
    GodHeroRankings.initRankData(reply);
    const isWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.GOD_HERO_RANK);
    const isForTab = reply.server === SERVER_RANKING || isWindowOpen;
    if (GodHeroRankings.GodHeroRankType === Legends.WEEKLY && isForTab)
      GameEventManager.eventMsg(API.ProtoGodHero_TreasureGodHeroRankReq);
    else openPanel(PanelManageIdx.GOD_HERO_RANK);
  }

  static initRankData({ godHeroRank }: Pick<Reply<'ProtoGodHero_TreasureGodHeroRankReq'>, 'godHeroRank'>): void {
    GodHeroRankings.GodHeroRank = godHeroRank.map(scoreOf).sort(GodHeroRankings.sortScore);
  }

  /** Requests the ranking that the field map shows while legendary heroes are there. */
  static sendUpdateGodHeroRank(): void {
    GodHeroRankings.RMapGodRankMap.clear();
    GodHeroRankings.RMapGodRankArr = [];
    const godHeroType = ManageBasis.ResouMapData.isGodHeroOpen();
    Requests.send(API.ProtoGodHero_TreasureUpdateGodHeroRankReq, { godHeroType, server: 0 });
  }

  static recvUpdateGodHeroRank({ godHeroRank }: Reply<'ProtoGodHero_TreasureUpdateGodHeroRankReq'>): void {
    for (const entry of godHeroRank.map(scoreOf)) GodHeroRankings.RMapGodRankMap.set(entry.playerUid, entry);
    GodHeroRankings.RMapGodRankArr = [...GodHeroRankings.RMapGodRankMap.values()].sort(GodHeroRankings.sortScore);
    GameEventManager.eventMsg(API.ProtoGodHero_TreasureUpdateGodHeroRankReq);
  }

  static readonly sortScore = byScore;
}
