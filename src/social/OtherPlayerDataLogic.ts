import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { comparePlayers, type Comparison } from './comparePlayers';
import { sendViewHeroInfo } from './viewBelongings';

type Hero = Messages['ProtoHero.HeroInfo'];
type Soldier = Messages['ProtoBarracks.SoldierInfo'];
type CompareInfo = Messages['ProtoPlayer.PlayerCompareInfo'];

const { API } = Proto;
const NONE = '--';
/** Highest post in a legion. Lower posts have larger numbers. */
const LEADER = 1;

/** For whom and why a profile was requested. `Requests` keeps this until the reply arrives. */
interface ProfileRequest {
  uid: number;
  /** Hero whose details open with the profile; 0 for none. */
  heroDefId: number;
}

/**
 * Requests players' profiles and comparisons with other players. Keeps only the last profile and the last comparison.
 * The profile window asks for a profile when it opens, and is filled when the reply has arrived. A comparison opens its
 * window only with the reply.
 */
export class OtherPlayerDataLogic {
  private static _inst: OtherPlayerDataLogic | null = null;

  static get inst(): OtherPlayerDataLogic {
    return (OtherPlayerDataLogic._inst ??= new OtherPlayerDataLogic());
  }

  // The last comparison: the values of both players, and the rows in which the window compares them

  static selfInfo: CompareInfo | null = null;
  static otherInfo: CompareInfo | null = null;
  static CompareData: Comparison[] = [];

  /** Posts of a legion, the leader first. */
  readonly PlayerOfficeData: readonly RowOf<'FactionJob'>[] = TemplateReader.getTemplateArray(
    TemplateReader.FACTION_JOB,
  );

  // The last profile, filled by `init`

  /** Uid of the player whose profile was received last; 0 for none. */
  uid = 0;
  Name = '';
  Lv = 0;
  playerPower = 0;
  /** Id of the hero on his portrait. */
  Head = 1;
  Vip = 0;
  /** Id of the player's legion; 0 for none. */
  RegimentId = 0;
  /** Name of the legion. */
  rName = NONE;
  /** Post in the legion, 1 for the leader; 0 for none. */
  RegimentJob = 0;
  /** Name of the post. */
  Office = NONE;
  RegimentFame = 0;
  FactionContribution = 0;
  Rank = 0;
  /** 0: the player cannot be challenged. */
  fight = 0;
  /** His strongest heroes and troop types. */
  Heros: readonly Hero[] = [];
  Army: readonly Soldier[] = [];
  serverID = 0;
  LoginAdd = '';

  static clearData(): void {
    OtherPlayerDataLogic._inst = OtherPlayerDataLogic.selfInfo = OtherPlayerDataLogic.otherInfo = null;
    OtherPlayerDataLogic.CompareData = [];
  }

  static sendOtherPlayerInfo(uid: number, heroDefId = 0): void {
    const context: ProfileRequest = { uid, heroDefId };
    Requests.send(API.ProtoPlayer_PlayerOtherPlayerInfoReq, { uid }, { context });
  }

  /** Keeps a received profile, and opens the hero for which it was requested. */
  static recvOtherPlayerInfo(reply: Reply<'ProtoPlayer_PlayerOtherPlayerInfoReq'>): void {
    // `Requests.answered` is undefined if the request has timed out. The client then does not know whose profile this
    // reply contains.
    if (!Requests.answered) return;
    const { uid, heroDefId } = Requests.answered as ProfileRequest;
    OtherPlayerDataLogic.inst.init(uid, reply);
    GameEventManager.event(GameEventType.OTHER_PLAYER);
    const heroToOpen = heroDefId && OtherPlayerDataLogic.getHeroData(heroDefId);
    if (heroToOpen) sendViewHeroInfo({ playerUID: uid, heroUID: num(heroToOpen.heroUid) });
  }

  static getHeroData(defId: number): Hero | null {
    return OtherPlayerDataLogic.inst.Heros.find((hero) => hero.defId === defId) ?? null;
  }

  /** Stores a received profile in the fields above. */
  init(uid: number, reply: Reply<'ProtoPlayer_PlayerOtherPlayerInfoReq'>): void {
    const RegimentJob = Math.max(reply.factionJob, 0);
    Object.assign(this, {
      uid,
      Head: reply.icon || 1,
      Vip: reply.vipLv,
      playerPower: num(reply.power),
      Name: reply.name,
      Lv: reply.lv,
      RegimentId: reply.factionId,
      rName: reply.factionName || NONE,
      RegimentJob,
      Office: this.PlayerOfficeData[RegimentJob - 1]?.name ?? NONE,
      RegimentFame: reply.factionFame,
      FactionContribution: reply.factionContribution,
      Rank: reply.rank,
      fight: reply.fight,
      Heros: reply.mostHeros,
      Army: reply.mostSoldiers,
      serverID: num(reply.serverId),
      LoginAdd: reply.loginAdd,
    });
  }

  // Permissions to dismiss legion members and to assign posts

  /** Whether the player may dismiss the shown player from the legion. */
  isShowOutBtn(): boolean {
    const { inst } = LegionData;
    return inst.legionID === this.RegimentId && inst.ownJob < this.RegimentJob && inst.factionJudge('kick');
  }

  /** Whether the player may assign posts in his legion. In some legions (`m_nJobGetType`), only the leader may. */
  isShowChangeBtn(): boolean {
    const { ownJob, m_nJobGetType } = LegionData.inst;
    return this.PlayerOfficeData[ownJob - 1]?.changejob === 1 && (m_nJobGetType === 1 || ownJob === LEADER);
  }

  // Comparison with another player

  /** `level` is the other player's level. The reply opens the comparison with it. */
  static sendPlayerCompare(otherPlayerUid: number, level: number): void {
    Requests.send(API.ProtoPlayer_PlayerComparePlayerReq, { otherPlayerUid }, { once: otherPlayerUid, context: level });
  }

  /**
   * Requests the open comparison again. The request has no `context`, so `recvPlayerCompare` updates the panel instead
   * of opening it.
   */
  static renewPlayerCompare(): void {
    const { otherInfo } = OtherPlayerDataLogic;
    if (otherInfo && ManageBasis.GameSocket.canSend())
      Requests.send(API.ProtoPlayer_PlayerComparePlayerReq, { otherPlayerUid: otherInfo.playerUid });
  }

  /** Opens the comparison, or updates it if `renewPlayerCompare` has requested it. */
  static recvPlayerCompare({ playerInfos }: Reply<'ProtoPlayer_PlayerComparePlayerReq'>): void {
    const isOwn = ({ playerUid }: CompareInfo) => num(playerUid) === CharData.playerUid;
    const own = (OtherPlayerDataLogic.selfInfo = playerInfos.findLast(isOwn) ?? null);
    const other = (OtherPlayerDataLogic.otherInfo = playerInfos.findLast((info) => !isOwn(info)) ?? null);
    OtherPlayerDataLogic.CompareData = own && other ? comparePlayers(own, other) : [];
    if (!own || !other) return;
    const otherPlayersLevel = Requests.answered as number | undefined;
    if (otherPlayersLevel === undefined) GameEventManager.eventMsg(API.ProtoPlayer_PlayerComparePlayerReq);
    else openPanel(PanelManageIdx.PLAYER_CPMPARE, { param: String(otherPlayersLevel) });
  }
}
