import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests, Wait } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { Proto, type Reply } from '../../proto/Proto';
import { mayOpenPanel, opensPanel } from '../../ui/framework/panelRequests';
import { CommonTeamViewMemberData } from '../../ui/widgets/CommonTeamViewMemberData';
import { PantheonData } from './PantheonData';

const { API } = Proto;

type TempleTeam = Reply<'ProtoTemple_TempleGetTempleEmbattleInfoReq'>;

/** Value of `nShowBtnSelect`: the window with a player's team has no button to fight him. */
const NO_BUTTON = 0;

/**
 * Requests of the pantheon and their replies; `PantheonData` keeps what arrives. The season and the rankings are
 * requested once the player has unlocked the pantheon, and again each day, when another temple opens. A duel takes
 * three requests: `sendEmbattle` saves the team, `sendMatchBattleTeam` finds an opponent, and `sendBattleReq` fights.
 */
export class PantheonLogic {
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, PantheonLogic, PantheonLogic.DayReset);
    for (const type of [GameEventType.PLAYER_LV_UPDATE, GameEventType.LOGIN_REGISTER_SUCCESS])
      GameEventManager.on(type, PantheonLogic, PantheonLogic.eventPlayerLvUpdate);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(PantheonLogic);
  }

  /** Requests the rankings once the player has logged in and has unlocked the pantheon, perhaps at a later level. */
  private static eventPlayerLvUpdate(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PANTHEON)) return;
    PantheonLogic.requestSeason();
    GameEventManager.off(GameEventType.PLAYER_LV_UPDATE, PantheonLogic, PantheonLogic.eventPlayerLvUpdate);
  }

  /** Requests which temple is open, and the rankings of all temples. */
  private static requestSeason(): void {
    Requests.send(API.ProtoTemple_TempleGetTempleSeasonInfoReq);
    PantheonLogic.sendGetTempleRankInfo();
  }

  /** A new day begins, and another temple opens. */
  private static DayReset(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PANTHEON)) return;
    PantheonLogic.requestSeason();
    const panels = [PanelManageIdx.PANTHEON_MAIN, PanelManageIdx.PANTHEON_INSIDE];
    const isShown = panels.some((id) => ManageBasis.PanelManage.IsPanelShow(id));
    if (isShown) PantheonLogic.sendGetTempleBaseInfo();
  }

  /** Stores which temple is open. If a new season has begun, closes the window of a temple of the old one. */
  static recvGetTempleSeasonInfo(reply: Reply<'ProtoTemple_TempleGetTempleSeasonInfoReq'>): void {
    const { inst } = PantheonData;
    const { PanelManage } = ManageBasis;
    const isNewSeason = !!inst.season && inst.season !== reply.season;
    if (isNewSeason && PanelManage.IsPanelShow(PanelManageIdx.PANTHEON_INSIDE))
      PanelManage.getPanelById(PanelManageIdx.PANTHEON_INSIDE)!.closeWithPopups();
    inst.setSeasonInfo(reply);
    GameEventManager.eventMsg(API.ProtoTemple_TempleGetTempleSeasonInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendGetTempleBaseInfo(): void {
    Requests.send(API.ProtoTemple_TempleGetTempleBaseInfoReq);
  }

  static recvGetTempleBaseInfo(reply: Reply<'ProtoTemple_TempleGetTempleBaseInfoReq'>): void {
    PantheonData.inst.setBaseInfo(reply);
    GameEventManager.eventMsg(API.ProtoTemple_TempleGetTempleBaseInfoReq, reply);
  }

  /** Saves the player's team. With `attacks`, the search for an opponent starts as soon as the team is saved. */
  static sendEmbattle(heroUidStr: string, attacks: boolean): void {
    Requests.send(API.ProtoTemple_TempleEmbattleReq, { heroUidStr }, { once: true, context: { heroUidStr, attacks } });
  }

  /** The server has saved the team. Its reply is empty, so the team is taken from the context of the request. */
  static recvEmbattle(reply: Reply<'ProtoTemple_TempleEmbattleReq'>): void {
    const saved = Requests.answered as { heroUidStr: string; attacks: boolean } | undefined;
    if (saved) PantheonData.inst.setHeroUidStr(saved.heroUidStr);
    GameEventManager.eventMsg(API.ProtoTemple_TempleEmbattleReq, reply);
    if (saved?.attacks) PantheonLogic.sendMatchBattleTeam();
  }

  /** Asks the server for an opponent in today's temple. */
  static sendMatchBattleTeam(): void {
    Requests.send(API.ProtoTemple_TempleMatchBattleTeamReq, {}, { once: true, wait: Wait.BLOCKED_INPUT });
  }

  static recvMatchBattleTeam(reply: Reply<'ProtoTemple_TempleMatchBattleTeamReq'>): void {
    PantheonData.inst.MatchBattleTeam = reply;
    GameEventManager.eventMsg(API.ProtoTemple_TempleMatchBattleTeamReq, reply);
  }

  /** Fights the duel against the opponent who was found. Returns whether the request was sent. */
  static sendBattleReq(): boolean {
    return Requests.send(API.ProtoTemple_TempleBattleReq, {}, { once: true });
  }

  /** Reloads the ranking, because a duel can change other players' places too. */
  static recvBattleReq(reply: Reply<'ProtoTemple_TempleBattleReq'>): void {
    PantheonLogic.sendGetTempleRankInfo();
    GameEventManager.eventMsg(API.ProtoTemple_TempleBattleReq, reply);
  }

  static sendGetTempleRankInfo(): void {
    Requests.send(API.ProtoTemple_TempleGetTempleRankInfoReq, {}, { context: true });
  }

  static recvGetTempleRankInfo(reply: Reply<'ProtoTemple_TempleGetTempleRankInfoReq'>): void {
    // A reply contains the whole ranking, a push only the changed rows.
    if (Requests.answered) PantheonData.inst.rankInfoMap.clear();
    PantheonData.inst.setRankInfo(reply);
    GameEventManager.eventMsg(API.ProtoTemple_TempleGetTempleRankInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Requests a player's team in a temple. With `opensWindow`, the reply opens a window with it. */
  static sendGetTempleEmbattleInfo(templeId: number, playerUid: number, opensWindow = true): void {
    Requests.send(
      API.ProtoTemple_TempleGetTempleEmbattleInfoReq,
      { templeId, playerUid: BigInt(playerUid) },
      { once: `${templeId}_${playerUid}`, context: { playerUid, ...(opensWindow && opensPanel()) } },
    );
  }

  /** Receives a player's team in a temple. */
  static recvGetTempleEmbattleInfo(reply: TempleTeam): void {
    if (mayOpenPanel()) PantheonLogic.openTeamView(reply);
    // Some servers do not send the uid of the team's owner; then the uid in the request is used.
    const requestedUid = (Requests.answered as { playerUid: number } | undefined)?.playerUid ?? 0;
    GameEventManager.eventMsg(API.ProtoTemple_TempleGetTempleEmbattleInfoReq, {
      ...reply,
      playerUid: reply.playerUid || BigInt(requestedUid),
    });
  }

  /** Opens a window with a player's heroes and their troops. */
  private static openTeamView({ name, playerLv, power, info: heroes }: TempleTeam): void {
    openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
      nPlayerName: name,
      nPlayerLv: playerLv,
      nMaxPower: num(power),
      nShowBtnSelect: NO_BUTTON,
      aryMember: heroes.map((hero) =>
        Object.assign(new CommonTeamViewMemberData(), {
          nArmyID: hero.armyId,
          nArmyLv: hero.armyLv,
          nHeroID: hero.heroId,
          nHeroLv: hero.heroLv,
          nHeroStar: hero.heroStar,
          potential: hero.heroQuality,
        }),
      ),
    });
  }

  /** Worships the winner of a closed temple. */
  static sendWorship(templeId: number): void {
    Requests.send(API.ProtoTemple_TempleWorshipReq, { templeId }, { once: true, context: templeId });
  }

  /** The player has worshipped the winner of a temple, and gets a reward for it. */
  static recvWorship(reply: Reply<'ProtoTemple_TempleWorshipReq'>): void {
    const temple = Number(Requests.answered);
    const worship = PantheonData.inst.worshipOf(temple);
    worship.IsWorship = true;
    worship.WorshipNum++;
    GameEventManager.eventMsg(API.ProtoTemple_TempleWorshipReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
    openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(reply.rewardStr) });
  }

  /** Reports that the player has closed the pantheon: "Exist" means "exit". */
  static sendPlayerExistTemple(): void {
    Requests.send(API.ProtoTemple_TemplePlayerExistTempleReq);
  }
}
