import { BattleType } from '../../core/BattleType';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { costOf, type ShopItemData } from '../../shop/ShopItemData';
import { limitOf } from '../../shop/shopRules';
import { VipData } from '../../shop/vip/VipData';
import { mayOpenPanel, opensPanel } from '../../ui/framework/panelRequests';
import { ArenaData } from './ArenaData';
import { isReached, getAllShop, ArenaShopKind } from './arenaGoods';
import { arenaReports } from './ArenaReportData';
import { showOpponentsTeam } from './opponentTeam';
import { PantheonData } from '../pantheon/PantheonData';
import { refreshUser } from './RefreshUser';

const { API } = Proto;
/** Return values of `isShowRedDot`: the contest in which the player has attempts left. */
enum AttemptsLeft {
  NONE = 0,
  ARENA = 1,
  PANTHEON = 3,
}

/**
 * Arena requests and their replies. The arena has stages (leagues); in each of them, the player attacks the holders of
 * better places and takes their place. He beats players below him without a battle (a sweep). `ArenaData` keeps what
 * arrives.
 *
 * Some requests open a window when their reply arrives: they have `opensPanel()` as context, and the function that
 * receives the reply asks `mayOpenPanel()`. Without a request from the player, the same replies only update open
 * windows.
 */
export class ArenaLogic {
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, ArenaLogic, ArenaLogic.requestInfoSoon);
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, ArenaLogic, ArenaLogic.eventPlayerAttrUpdate);
  }

  /**
   * Runs after each login, also after a reconnection during a battle: the battle may have changed the player's place,
   * and its result may have been lost with the connection.
   */
  private static requestInfoSoon(): void {
    timer.once(DELAY_SEND_MSG.JJc, ArenaLogic, ArenaLogic.sendArenaInfo, [false]);
  }

  static clearData(): void {
    timer.clear(ArenaLogic, ArenaLogic.sendArenaInfo);
    GameEventManager.offAllCaller(ArenaLogic);
  }

  /** Requests the arena's data as soon as the player reaches the level that opens the arena. */
  private static eventPlayerAttrUpdate(change: { resID: number; lastValue: number; value: number }): void {
    const openingLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_ARENA);
    const isLevelChange = change.resID === SysGameConfig.PLAYER_ATTR_LV;
    const opensArena = change.lastValue < openingLevel && openingLevel <= change.value;
    if (isLevelChange && opensArena) ArenaLogic.sendArenaInfo(false);
  }

  /**
   * Requests the arena's data. `opens` says that the reply opens the arena's window. `defeat` 1 says that the player
   * will see the last change of his place: the server then sends this change only once.
   */
  static sendArenaInfo(this: void, opens = true, defeat = 0): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_ARENA) && ManageBasis.GameSocket.canSend())
      Requests.send(API.ProtoCampaign_CampaignArenaInfoReq, { defeat }, { context: opens && opensPanel() });
  }

  /** Updates everything that shows the arena. Opens its window if the player has asked for it. */
  static recvArenaInfo(reply: Reply<'ProtoCampaign_CampaignArenaInfoReq'>): void {
    ArenaData.inst.init(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignArenaInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
    if (mayOpenPanel() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.ARENA_DLG))
      openPanel(PanelManageIdx.ARENA_DLG, { issend: true });
  }

  /** Requests the best players of a stage (league). `opens` says that the reply opens the window with the ranking. */
  static sendArenaRank(stage: number, opens = true): void {
    Requests.send(API.ProtoCampaign_CampaignArenaRankingsReq, { rank: stage }, { context: opens && opensPanel() });
  }

  static recvRank(reply: Reply<'ProtoCampaign_CampaignArenaRankingsReq'>): void {
    const { arenaRanUserList: bestPlayers, rank: stage } = reply;
    ArenaData.initRank(stage, bestPlayers);
    if (mayOpenPanel()) openPanel(PanelManageIdx.ARENA_RANK);
    else GameEventManager.eventMsg(API.ProtoCampaign_CampaignArenaRankingsReq, stage);
  }

  /** Moves the player up to the next stage (league). */
  static sendUpgradeStage(): void {
    Requests.send(API.ProtoCampaign_CampaignArenaUpgradeRankReq, {}, { once: true });
  }

  /** Congratulates the player on his promotion, and requests opponents of the new stage (league). */
  static recvUpgradeStage(reply: Reply<'ProtoCampaign_CampaignArenaUpgradeRankReq'>): void {
    ArenaData.refreshStageAndRank(reply);
    openPanel(PanelManageIdx.ARENA_LAYER);
    ArenaLogic.sendArenaInfo(false);
  }

  /** Requests the player's place and stage, which change after a victory. */
  static sendSelfRank(): void {
    Requests.send(API.ProtoCampaign_CampaignRankingInfoReq, { playerUid: BigInt(CharData.playerUid) });
  }

  /** Receives the player's own place. `recvRank` receives those of the best players. */
  static recvArenaRank(reply: Reply<'ProtoCampaign_CampaignRankingInfoReq'>): void {
    ArenaData.inst.initSelfRank(reply);
  }

  /** Requests other opponents. */
  static sendFreshList(): void {
    Requests.send(API.ProtoCampaign_CampaignRefreshHeroReq, {}, { once: true });
  }

  static recvFreshList({ refreshUserList }: Reply<'ProtoCampaign_CampaignRefreshHeroReq'>): void {
    ArenaData.inst.initRefreshLst(refreshUserList);
    GameEventManager.event(GameEventType.ARENA_BATTLE_REFRESH);
  }

  /** Requests the reports of the player's battles in the arena, or with `templeId` in a temple of the pantheon. */
  static sendReport(battleType = BattleType.COMBAT_TYPE_JJC, templeId = 0): void {
    Requests.send(API.ProtoCampaign_CampaignWarReportReq, { battleType, templeId }, { context: opensPanel() });
  }

  static recvReport({ warReportList }: Reply<'ProtoCampaign_CampaignWarReportReq'>): void {
    // The player now learns of his defeats.
    ArenaData.m_deFeat = 0;
    if (mayOpenPanel()) openPanel(PanelManageIdx.ARENA_REPORT, { m_battlerReport: arenaReports(warReportList) });
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignWarReportReq);
  }

  /**
   * Called when another player has defeated this player's defence team. `defeat` counts the defeats he has not seen.
   */
  static recvArenaDefeatResp({ defeat }: Reply<'ProtoCampaign_CampaignArenaDefeatReq'>): void {
    ArenaData.m_deFeat = defeat;
    ArenaData.isOutdated = true;
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignArenaDefeatReq);
  }

  /** Requests the reports of the best players' battles. `opens` says that the reply opens their window. */
  static sendCampaignDFReport(opens = false): void {
    Requests.send(API.ProtoCampaign_CampaignPeakWarReportReq, {}, { context: opens && opensPanel() });
  }

  static recvCampaignDFReport(reply: Reply<'ProtoCampaign_CampaignPeakWarReportReq'>): void {
    ArenaData.inst.initDFReport(reply);
    if (mayOpenPanel()) openPanel(PanelManageIdx.ARENA_DF_REPORT);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignPeakWarReportReq);
  }

  /**
   * Requests an opponent's team. The reply shows it. `stage` is the stage (league) in whose list the player has tapped
   * him.
   */
  static SendSinglePlayer(uid: number, stage: number): void {
    ArenaData.selectStageIdx = stage;
    Requests.send(
      API.ProtoCampaign_CampaignRefreshPlayerReq,
      { playerUid: BigInt(uid) },
      { once: true, context: opensPanel() },
    );
  }

  static RecvSinglePlayer({ refreshUser: user }: Reply<'ProtoCampaign_CampaignRefreshPlayerReq'>): void {
    if (user && mayOpenPanel()) showOpponentsTeam(refreshUser(user), ArenaData.selectStageIdx);
  }

  /** Beats the holder of a place below the player's own without a battle. */
  static SendCampaignArenaSweep(ranking: number): void {
    Requests.send(API.ProtoCampaign_CampaignArenaSweepReq, { ranking }, { once: true });
  }

  static RecvCampaignArenaSweep({ rewards }: Reply<'ProtoCampaign_CampaignArenaSweepReq'>): void {
    openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(rewards) });
  }

  /** Called when the player has seen the result of his attack. A victory changes his place and his opponents. */
  static recvArenaBattle({ star }: { star: number }): void {
    const hasWon = star >= 1;
    if (!hasWon) return;
    ArenaLogic.sendFreshList();
    ArenaLogic.sendSelfRank();
  }

  // Red dots

  /** Returns a number above 0 if the player can still fight in the arena or the pantheon today. */
  static isShowRedDot(): number {
    if (VipData.getSurplusValue(BattleType.COMBAT_TYPE_JJC) > 0) return AttemptsLeft.ARENA;
    return PantheonData.inst.getChallengeTimes() > 0 ? AttemptsLeft.PANTHEON : AttemptsLeft.NONE;
  }

  /** Whether the rank shop has something that the player can buy and afford, and has not seen since the login. */
  static getCanBuy(): boolean {
    const coins = CharData.getResValue(GameDataConfig.RESOURCE_ID_LONG_BI);
    const canBuy = (ware: ShopItemData) => {
      const isSold = limitOf(ware.temShop, ware)?.left === 0;
      return isReached(ware) && !isSold && coins >= costOf(ware.temShop);
    };
    return ArenaData.showShopRed && getAllShop(ArenaShopKind.RANKS).some(canBuy);
  }
}
