import { BattleType } from '../../core/BattleType';
import { gameDay } from '../../core/day';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { hasId } from '../../core/hasId';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { closesAt, opensIn, seasonAt, templeOfDay, TEMPLES } from './pantheonRules';

/** A player in the ranking of a temple. */
export interface PantheonRankClass {
  playerUid: number;
  playerLv: number;
  name: string;
  /** Portrait and frame, as "hero id:frame id". */
  icon: string;
  factionUid: number;
  score: number;
  rank: number;
}

/** How many players have worshipped the winner of a temple, and whether this player has. */
export interface PantheonWorshipClass {
  IsWorship: boolean;
  WorshipNum: number;
}

type Match = Reply<'ProtoTemple_TempleMatchBattleTeamReq'>;

const TIPS_SHOWN_KEY = 'PantheonData.showTipsDay';

/**
 * The pantheon contest. A season has six temples, numbered from 1; one of them opens each day (`templeId` is today's).
 * In a temple, players fight duels for places in its ranking until it closes in the evening. Then every player can
 * worship its winner once. `PantheonLogic` sends the requests and stores the replies here.
 */
export class PantheonData {
  private static _inst: PantheonData | null = null;

  static get inst(): PantheonData {
    return (PantheonData._inst ??= new PantheonData());
  }

  /** Number of the season; 0 until the server has sent it. */
  season = 0;
  /** Start of the pantheon's season in server seconds; 0 until the server has sent it. */
  seasonOpenTime = 0;
  /** Today's temple, from 1, as the server has sent it last. */
  templeId = 0;
  /** Uids of the team's heroes by place, -1 for an empty one. */
  heroUidStr = '';
  /** Ids of the team's heroes, without empty places. */
  heroIdArr: number[] = [];
  /** All players who have fought in a temple, by the temple's number. Some have no place yet: `ranking` omits them. */
  rankInfoMap = new Map<number, PantheonRankClass[]>();
  /** How each temple's winner was worshipped, by the temple's number. */
  worshipMap = new Map<number, PantheonWorshipClass>();
  /** An opponent found by the server, until a window shows him. */
  MatchBattleTeam: Match | null = null;

  receiveLogin(): void {}

  clearData(): void {
    PantheonData._inst = null;
  }

  /**
   * Stores the season: which temple is open, and in which temples the player has worshipped. The client requests this
   * after the login and on each new day.
   */
  setSeasonInfo(reply: Reply<'ProtoTemple_TempleGetTempleSeasonInfoReq'>): void {
    this.templeId = reply.templeId;
    this.season = reply.season;
    this.seasonOpenTime = Math.floor(num(reply.seasonOpenTime) / 1000);
    for (let temple = 1; temple <= this.templeId; temple++)
      this.worshipOf(temple).IsWorship = hasId(reply.worshipTempleIdStr, temple);
  }

  /**
   * Stores the player's team, and how often each winner was worshipped ("temple:count,…"). The main window requests
   * this; the reply repeats today's temple and where the player has worshipped.
   */
  setBaseInfo(reply: Reply<'ProtoTemple_TempleGetTempleBaseInfoReq'>): void {
    this.templeId = reply.templeId;
    this.setHeroUidStr(reply.heroUidStr);
    const readWorship = (entry: string): [temple: number, worship: PantheonWorshipClass] => {
      const [temple, count] = entry.split(':').map(Number);
      return [temple, { WorshipNum: count, IsWorship: hasId(reply.worshipTempleIdStr, temple) }];
    };
    this.worshipMap = new Map(splitList(reply.worshipTempleIdNumStr).map(readWorship));
  }

  /** Stores the player's team, given as the hero uids of its places. */
  setHeroUidStr(team: string): void {
    this.heroUidStr = team;
    const heroUids = splitList(team)
      .map(Number)
      .filter((uid) => uid > 0);
    this.heroIdArr = heroUids.map((uid) => HeroData.HeroUidToId(uid));
  }

  /** Adds players to the rankings of the temples where they have fought. A new row of a player replaces his old one. */
  setRankInfo({ infos: players }: Reply<'ProtoTemple_TempleGetTempleRankInfoReq'>): void {
    for (const { playerUid, playerLv, icon, name, factionUid, infos: results } of players)
      for (const { templeId, score, rank } of results) {
        const newRow = { playerUid: num(playerUid), playerLv, icon, name, factionUid, score, rank };
        const otherRows = (this.rankInfoMap.get(templeId) ?? []).filter((row) => row.playerUid !== newRow.playerUid);
        const ranking = [...otherRows, newRow].sort((a, b) => a.rank - b.rank || a.playerUid - b.playerUid);
        this.rankInfoMap.set(templeId, ranking);
      }
  }

  /** The players with a place in a temple, the first one at the top. */
  ranking(temple = this.templeId): PantheonRankClass[] {
    return (this.rankInfoMap.get(temple) ?? []).filter(({ rank }) => rank > 0);
  }

  /** How the winner of a temple was worshipped. Creates the entry if nobody has worshipped him yet. */
  worshipOf(temple: number): PantheonWorshipClass {
    let found = this.worshipMap.get(temple);
    if (!found) this.worshipMap.set(temple, (found = { IsWorship: false, WorshipNum: 0 }));
    return found;
  }

  // Opening times

  private get seasonStart(): number {
    return seasonAt(this.seasonOpenTime, CharData.time);
  }

  private get closingHour(): number {
    return numberSetting(Setting.TEMPLE_CLOSES);
  }

  /** Whether a temple has closed. Also true while the server has not sent the season yet. */
  getPantheonEnd(temple = this.templeId): boolean {
    if (!this.seasonOpenTime) return true;
    const { seasonStart } = this;
    // A new day may have begun since the server has sent `templeId`.
    const templeOfToday = templeOfDay(seasonStart, CharData.time);
    const isOfEarlierDay = temple < Math.max(this.templeId, templeOfToday);
    // On the first day of a new season, the last temple of the old one has closed.
    const isOfLastSeason = templeOfToday === 1 && temple === TEMPLES;
    return isOfEarlierDay || isOfLastSeason || CharData.time >= closesAt(seasonStart, temple, this.closingHour);
  }

  /** Seconds until a temple closes, not a time. */
  getPantheonEndTime(temple = this.templeId): number {
    if (!this.seasonOpenTime) return 0;
    return Math.max(0, closesAt(this.seasonStart, temple, this.closingHour) - CharData.time);
  }

  /** Seconds until a temple opens: for the first time, or again in the next season. */
  getPantheonNewTime(temple: number): number {
    return this.seasonOpenTime && opensIn(this.seasonStart, temple, CharData.time);
  }

  // Tips, shown once a day

  private get today(): string {
    return String(gameDay(CharData.time));
  }

  get isTipsShown(): boolean {
    return GameLocalStorage.getItem(TIPS_SHOWN_KEY) === this.today;
  }

  tipsShown(): void {
    GameLocalStorage.setItem(TIPS_SHOWN_KEY, this.today);
  }

  // What the player can still do, also for the red dots

  /** How many duels the player can still fight today. 0 while no temple is open. */
  getChallengeTimes(): number {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PANTHEON) || this.getPantheonEnd()) return 0;
    return VipData.getSurplusValue(BattleType.COMBAT_TYPE_PANTHEON);
  }

  /** Whether the player can still worship the winner of any closed temple, for which he gets a reward. */
  IsNotWorshipped(): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PANTHEON)) return false;
    const lastTemple = Math.min(this.templeId, TEMPLES);
    for (let temple = 1; temple <= lastTemple; temple++) {
      const hasWinner = this.ranking(temple).length > 0 && this.getPantheonEnd(temple);
      if (hasWinner && this.IsNotWorshippedIdx(temple)) return true;
    }
    return false;
  }

  /** Whether the player has not worshipped in this temple, even if it has no winner yet. */
  IsNotWorshippedIdx(temple: number): boolean {
    return !this.worshipMap.get(temple)?.IsWorship;
  }

  // The player's own place and team

  getMyPower(): number {
    return HeroData.getTeamPower(this.heroIdArr.map(HeroData.getHeroById));
  }

  /** The player's row. Use its `rank`, not its index: the server does not send all places above him. */
  ownRow(temple = this.templeId): PantheonRankClass | undefined {
    return this.rankInfoMap.get(temple)?.find(({ playerUid }) => playerUid === CharData.playerUid);
  }

  getMyCurrScore(): number {
    return this.ownRow()?.score ?? 0;
  }

  getMyCurrRank(): number {
    return this.ownRow()?.rank ?? 0;
  }
}
