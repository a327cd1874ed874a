/*
 * Sends the arena's requests to the server and processes the replies. The sending methods hand a
 * message to `Requests`; the receiving ones store the reply in `ArenaData` first, and then raise
 * events or open a panel, because the windows read their data from there. Requests meant to open a
 * panel carry `opensPanel()` as context, and several receivers ask `mayOpenPanel()` before they
 * open one. `receiveLogin` registers the listeners that load the arena's data, and `clearData`
 * removes them together with the pending timer.
 */
import { BattleType } from '../core/BattleType';
import { DELAY_SEND_MSG } from '../core/DELAY_SEND_MSG';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { costOf } from '../shop/ShopItemData';
import { limitOf } from '../shop/shopRules';
import { VipData } from '../shop/VipData';
import { mayOpenPanel, opensPanel } from '../ui/framework/panelRequests';
import { CommonTeamViewMemberData } from '../ui/widgets/CommonTeamViewMemberData';
import { ArenaData, ArenaShopKind } from './ArenaData';
import { arenaReports } from './ArenaReportData';
import { isFight } from './arenaRules';
import { PantheonData } from './PantheonData';
import { type RefreshUser, refreshUser } from './RefreshUser';

const { API } = Proto;
/** Reasons for the arena's red dot: return values of `isShowRedDot`. */
const ATTEMPTS_LEFT = 1;
const PANTHEON_ATTEMPTS_LEFT = 3;
/**
 * Not a red dot reason: `showTeam` passes this value as `nShowBtnSelect`.
 */
const FIGHT_BUTTON_ONLY = 4;

/**
 * Compares with `ArenaData.Rank` at the moment of the call, so a label must be made again after
 * the player's place changes.
 */
export const fightOrSweep = (place: number): string =>
  TemplateReader.getLanguageById(isFight(place, ArenaData.Rank) ? Text.FIGHT : Text.SWEEP);

/** Arena requests and their replies. */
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
    // `false` becomes `opens`, so this request loads the data without bringing up the arena
    // window.
    timer.once(DELAY_SEND_MSG.JJc, ArenaLogic, ArenaLogic.sendArenaInfo, [false]);
  }

  static clearData(): void {
    // Needs the same caller and method as the timer in `requestInfoSoon`; otherwise a request
    // scheduled before the logout would still go out.
    timer.clear(ArenaLogic, ArenaLogic.sendArenaInfo);
    GameEventManager.offAllCaller(ArenaLogic);
  }

  private static eventPlayerAttrUpdate(change: { resID: number; lastValue: number; value: number }): void {
    const level = FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_ARENA);
    // True only for the change that crosses the opening level. If that is 20, a rise from 19 to 21
    // sends the request, but one from 20 to 21 does not. It is needed because `sendArenaInfo`
    // sends nothing at login while the arena is closed.
    if (change.resID === SysGameConfig.PLAYER_ATTR_LV && change.lastValue < level && level <= change.value)
      ArenaLogic.sendArenaInfo(false);
  }

  /**
   * Does nothing if the arena is closed or the socket cannot send; the request is not kept for
   * later. `ArenaMain` passes 1 as `defeat` when the player is about to see the change of his
   * place.
   */
  static sendArenaInfo(this: void, opens = true, defeat = 0): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_ARENA) && ManageBasis.GameSocket.canSend())
      Requests.send(API.ProtoCampaign_CampaignArenaInfoReq, { defeat }, { context: opens && opensPanel() });
  }

  static recvArenaInfo(reply: Reply<'ProtoCampaign_CampaignArenaInfoReq'>): void {
    // Must come before the events, whose listeners draw from `ArenaData`. It also resets
    // `isOutdated`, which stops `ArenaMain` from requesting the same data again.
    ArenaData.inst.init(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignArenaInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
    // `issend` tells `ArenaMain` that the data has arrived. Without it, its `onDisplay` would send
    // another request and refuse to open. A window already on display redraws through the message
    // above.
    if (mayOpenPanel() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.ARENA_DLG))
      openPanel(PanelManageIdx.ARENA_DLG, { issend: true });
  }

  static sendArenaRank(stage: number, opens = true): void {
    Requests.send(API.ProtoCampaign_CampaignArenaRankingsReq, { rank: stage }, { context: opens && opensPanel() });
  }

  static recvRank({ arenaRanUserList, rank }: Reply<'ProtoCampaign_CampaignArenaRankingsReq'>): void {
    ArenaData.initRank(rank, arenaRanUserList);
    if (mayOpenPanel()) openPanel(PanelManageIdx.ARENA_RANK);
    else GameEventManager.eventMsg(API.ProtoCampaign_CampaignArenaRankingsReq, rank);
  }

  static sendUpgradeStage(): void {
    Requests.send(API.ProtoCampaign_CampaignArenaUpgradeRankReq, {}, { once: true });
  }

  static recvUpgradeStage(reply: Reply<'ProtoCampaign_CampaignArenaUpgradeRankReq'>): void {
    ArenaData.refreshStageAndRank(reply);
    openPanel(PanelManageIdx.ARENA_LAYER);
    // Comes last because the reply makes `init` copy `Rank` into `previewRank`. Until then,
    // `previewRank` holds the final place in the old stage, from which `ArenaLayer` works out the
    // gold.
    ArenaLogic.sendArenaInfo(false);
  }

  static sendSelfRank(): void {
    Requests.send(API.ProtoCampaign_CampaignRankingInfoReq, { playerUid: BigInt(CharData.playerUid) });
  }

  static recvArenaRank(reply: Reply<'ProtoCampaign_CampaignRankingInfoReq'>): void {
    ArenaData.inst.initSelfRank(reply);
  }

  static sendFreshList(): void {
    Requests.send(API.ProtoCampaign_CampaignRefreshHeroReq, {}, { once: true });
  }

  static recvFreshList({ refreshUserList }: Reply<'ProtoCampaign_CampaignRefreshHeroReq'>): void {
    ArenaData.inst.initRefreshLst(refreshUserList);
    GameEventManager.event(GameEventType.ARENA_BATTLE_REFRESH);
  }

  static sendReport(battleType = BattleType.COMBAT_TYPE_JJC, templeId = 0): void {
    Requests.send(API.ProtoCampaign_CampaignWarReportReq, { battleType, templeId }, { context: opensPanel() });
  }

  static recvReport({ warReportList }: Reply<'ProtoCampaign_CampaignWarReportReq'>): void {
    ArenaData.m_deFeat = 0;
    if (mayOpenPanel()) openPanel(PanelManageIdx.ARENA_REPORT, { m_battlerReport: arenaReports(warReportList) });
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignWarReportReq);
  }

  /** Another player has defeated this player's defence team. */
  static recvArenaDefeatResp({ defeat }: Reply<'ProtoCampaign_CampaignArenaDefeatReq'>): void {
    ArenaData.m_deFeat = defeat;
    // Set before the message, since `reloadIfOutdated` in `ArenaMain` checks it. A hidden window
    // leaves it set and reloads later.
    ArenaData.isOutdated = true;
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignArenaDefeatReq);
  }

  static sendCampaignDFReport(opens = false): void {
    Requests.send(API.ProtoCampaign_CampaignPeakWarReportReq, {}, { context: opens && opensPanel() });
  }

  static recvCampaignDFReport(reply: Reply<'ProtoCampaign_CampaignPeakWarReportReq'>): void {
    ArenaData.inst.initDFReport(reply);
    if (mayOpenPanel()) openPanel(PanelManageIdx.ARENA_DF_REPORT);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignPeakWarReportReq);
  }

  static SendSinglePlayer(uid: number, stage: number): void {
    // The request carries only the player's id, so the stage is kept here for `RecvSinglePlayer`.
    // A second call before the reply replaces it.
    ArenaData.selectStageIdx = stage;
    Requests.send(
      API.ProtoCampaign_CampaignRefreshPlayerReq,
      { playerUid: BigInt(uid) },
      { once: true, context: opensPanel() },
    );
  }

  static RecvSinglePlayer({ refreshUser: user }: Reply<'ProtoCampaign_CampaignRefreshPlayerReq'>): void {
    if (user && mayOpenPanel()) ArenaLogic.showTeam(refreshUser(user), ArenaData.selectStageIdx);
  }

  /** Shows an opponent's team. Only opponents of the player's own arena stage (league) get a fight button there. */
  static showTeam(user: RefreshUser, stage: number): void {
    // In his own stage the player's own entry gets 0 for the button, so he cannot challenge
    // himself.
    const isOwnStage = stage === ArenaData.stage;
    openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
      nPlayerName: user.name,
      nPlayerLv: user.level,
      nMaxPower: user.power,
      aryMember: user.heroInfo.map((hero) =>
        Object.assign(new CommonTeamViewMemberData(), {
          nHeroID: hero.id,
          nHeroLv: hero.level,
          nArmyID: hero.soldierId,
          nHeroStar: hero.star,
          potential: hero.heroQuality,
        }),
      ),
      nShowBtnSelect: isOwnStage && user.playerUid !== CharData.playerUid ? FIGHT_BUTTON_ONLY : 0,
      btn4Obj: isOwnStage ? user : null,
      btnName: fightOrSweep(isOwnStage ? user.ranking : user.rank),
      battleType: BattleType.COMBAT_TYPE_JJC,
    });
  }

  static SendCampaignArenaSweep(ranking: number): void {
    Requests.send(API.ProtoCampaign_CampaignArenaSweepReq, { ranking }, { once: true });
  }

  static RecvCampaignArenaSweep({ rewards }: Reply<'ProtoCampaign_CampaignArenaSweepReq'>): void {
    openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(rewards) });
  }

  static recvArenaBattle({ star }: { star: number }): void {
    // With 0 stars neither the opponents nor the place are requested again. From 1 star on, both
    // are, and each reply redraws its own part of the main window.
    if (star < 1) return;
    ArenaLogic.sendFreshList();
    ArenaLogic.sendSelfRank();
  }

  // Red dots

  static isShowRedDot(): number {
    // The arena's own attempts take precedence: 2 of them and 3 for the pantheon give 1, while 0
    // and 3 give 3. The result 0 means no dot.
    if (VipData.getSurplusValue(BattleType.COMBAT_TYPE_JJC) > 0) return ATTEMPTS_LEFT;
    return PantheonData.inst.getChallengeTimes() > 0 ? PANTHEON_ATTEMPTS_LEFT : 0;
  }

  /** Whether the rank shop has something that the player can buy and afford. */
  static getCanBuy(): boolean {
    // A ware for which `limitOf` gives nothing counts as unlimited, because `undefined !== 0` is
    // true. Coins equal to the price are enough.
    const coins = CharData.getResValue(GameDataConfig.RESOURCE_ID_LONG_BI);
    return (
      ArenaData.showShopRed &&
      ArenaData.getAllShop(ArenaShopKind.RANKS).some(
        (ware) => ArenaData.isReached(ware) && limitOf(ware.temShop, ware)?.left !== 0 && coins >= costOf(ware.temShop),
      )
    );
  }
}
