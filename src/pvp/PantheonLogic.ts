/*
 * Sends the temple requests and processes their replies. Where a reply changes `PantheonData`, the
 * change is made before the event with the same API code is raised, so listening windows redraw
 * from current values. What a reply lacks, such as the temple that was worshipped, travels as the
 * request's context and is read back from `Requests.answered`. Some replies start the next step: a
 * saved team can start the search for an opponent, and a finished duel reloads the ranking.
 */
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { Proto, type Reply } from '../proto/Proto';
import { mayOpenPanel, opensPanel } from '../ui/framework/panelRequests';
import { CommonTeamViewMemberData } from '../ui/widgets/CommonTeamViewMemberData';
import { PantheonData } from './PantheonData';

const { API } = Proto;

/** Requests of the pantheon and their replies. */
export class PantheonLogic {
  /**
   * Registers the class itself as the caller, which lets `clearData` remove these listeners in one
   * call.
   */
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, PantheonLogic, PantheonLogic.DayReset);
    for (const type of [GameEventType.PLAYER_LV_UPDATE, GameEventType.LOGIN_REGISTER_SUCCESS])
      GameEventManager.on(type, PantheonLogic, PantheonLogic.eventPlayerLvUpdate);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(PantheonLogic);
  }

  private static eventPlayerLvUpdate(): void {
    // While the function is closed, the method returns with its listeners intact, so a later
    // level-up tries again. The first call that finds it open loads the data and drops the level
    // listener, as further levels need no reload.
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PANTHEON)) return;
    PantheonLogic.askAll();
    GameEventManager.off(GameEventType.PLAYER_LV_UPDATE, PantheonLogic, PantheonLogic.eventPlayerLvUpdate);
  }

  private static askAll(): void {
    Requests.send(API.ProtoTemple_TempleGetTempleSeasonInfoReq);
    PantheonLogic.sendGetTempleRankInfo();
  }

  private static DayReset(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_PANTHEON)) return;
    PantheonLogic.askAll();
    const panels = [PanelManageIdx.PANTHEON_MAIN, PanelManageIdx.PANTHEON_INSIDE];
    // Season and ranking are requested on every reset, but the base info just when a window that
    // displays it is showing; `PantheonMain` requests it anyway when it opens.
    if (panels.some((id) => ManageBasis.PanelManage.IsPanelShow(id))) PantheonLogic.sendGetTempleBaseInfo();
  }

  static recvGetTempleSeasonInfo(reply: Reply<'ProtoTemple_TempleGetTempleSeasonInfoReq'>): void {
    const { inst } = PantheonData;
    const { PanelManage } = ManageBasis;
    // Compares with the stored season before `setSeasonInfo` takes in the reply. With season 4
    // stored and 5 received, an open temple window is closed, since its temple belongs to the old
    // season. When no season is stored yet, as on the first load, nothing is closed.
    if (inst.season && inst.season !== reply.season && PanelManage.IsPanelShow(PanelManageIdx.PANTHEON_INSIDE))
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

  /** With `attacks`, the search for an opponent starts as soon as the team is saved. */
  static sendEmbattle(heroUidStr: string, attacks: boolean): void {
    // The context keeps the team and the flag until the reply, because `recvEmbattle` takes both
    // from there and not from the reply.
    Requests.send(API.ProtoTemple_TempleEmbattleReq, { heroUidStr }, { once: true, context: { heroUidStr, attacks } });
  }

  static recvEmbattle(reply: Reply<'ProtoTemple_TempleEmbattleReq'>): void {
    const saved = Requests.answered as { heroUidStr: string; attacks: boolean } | undefined;
    if (saved) PantheonData.inst.setHeroUidStr(saved.heroUidStr);
    GameEventManager.eventMsg(API.ProtoTemple_TempleEmbattleReq, reply);
    // The search request carries no team of its own, so it waits until the save has been answered.
    if (saved?.attacks) PantheonLogic.sendMatchBattleTeam();
  }

  static sendMatchBattleTeam(): void {
    Requests.send(API.ProtoTemple_TempleMatchBattleTeamReq, {}, { once: true, wait: 2 });
  }

  static recvMatchBattleTeam(reply: Reply<'ProtoTemple_TempleMatchBattleTeamReq'>): void {
    // Kept as well as announced: `PantheonMain` may receive its base info later and then still
    // finds the opponent here. Its `ShowGodOfWarMatching` sets the field back to null, so one
    // match opens the duel window once.
    PantheonData.inst.MatchBattleTeam = reply;
    GameEventManager.eventMsg(API.ProtoTemple_TempleMatchBattleTeamReq, reply);
  }

  static sendBattleReq(): boolean {
    return Requests.send(API.ProtoTemple_TempleBattleReq, {}, { once: true });
  }

  /** Reloads the ranking, because a duel can change other players' places too. */
  static recvBattleReq(reply: Reply<'ProtoTemple_TempleBattleReq'>): void {
    PantheonLogic.sendGetTempleRankInfo();
    GameEventManager.eventMsg(API.ProtoTemple_TempleBattleReq, reply);
  }

  static sendGetTempleRankInfo(): void {
    // The context `true` has no content of interest; it makes `Requests.answered` truthy, by which
    // `recvGetTempleRankInfo` tells a reply from a push.
    Requests.send(API.ProtoTemple_TempleGetTempleRankInfoReq, {}, { context: true });
  }

  static recvGetTempleRankInfo(reply: Reply<'ProtoTemple_TempleGetTempleRankInfoReq'>): void {
    // A reply contains the whole ranking, a push only the changed rows.
    if (Requests.answered) PantheonData.inst.rankInfoMap.clear();
    // Must follow the clearing above, which would otherwise discard the rows just received.
    PantheonData.inst.setRankInfo(reply);
    GameEventManager.eventMsg(API.ProtoTemple_TempleGetTempleRankInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /**
   * Requests a player's team. The key in `once` joins temple and player, so `3_1001` and `3_1002`
   * count as different requests. The context always holds the uid, but the mark that allows a
   * panel to open is added only with `shows`. `BigInt` throws on a fraction, so the uid must be a
   * whole number.
   */
  static sendGetTempleEmbattleInfo(templeId: number, playerUid: number, shows = true): void {
    Requests.send(
      API.ProtoTemple_TempleGetTempleEmbattleInfoReq,
      { templeId, playerUid: BigInt(playerUid) },
      { once: `${templeId}_${playerUid}`, context: { playerUid, ...(shows && opensPanel()) } },
    );
  }

  static recvGetTempleEmbattleInfo(reply: Reply<'ProtoTemple_TempleGetTempleEmbattleInfoReq'>): void {
    // Affects the panel alone; the event below is raised either way, which is how `PantheonInside`
    // gets the winner's team without a panel.
    if (mayOpenPanel())
      openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
        nPlayerName: reply.name,
        nPlayerLv: reply.playerLv,
        nMaxPower: num(reply.power),
        nShowBtnSelect: 0,
        aryMember: reply.info.map((hero) =>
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
    // Some servers do not send the uid of the team's owner; then the uid in the request is used.
    const asked = (Requests.answered as { playerUid: number } | undefined)?.playerUid ?? 0;
    // Listeners get a copy with the uid filled in, because `PantheonInside` compares it with the
    // leader and would ignore a team without it. A uid of zero counts as absent.
    GameEventManager.eventMsg(API.ProtoTemple_TempleGetTempleEmbattleInfoReq, {
      ...reply,
      playerUid: reply.playerUid || BigInt(asked),
    });
  }

  static sendWorship(templeId: number): void {
    Requests.send(API.ProtoTemple_TempleWorshipReq, { templeId }, { once: true, context: templeId });
  }

  static recvWorship(reply: Reply<'ProtoTemple_TempleWorshipReq'>): void {
    // The temple comes from the context that `sendWorship` attached.
    const worship = PantheonData.inst.worshipOf(Number(Requests.answered));
    worship.IsWorship = true;
    // Counts the player's own worship locally, from 41 to 42 for example, so no new base info is
    // needed before the windows redraw.
    worship.WorshipNum++;
    GameEventManager.eventMsg(API.ProtoTemple_TempleWorshipReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
    openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: splitList(reply.rewardStr) });
  }

  static sendPlayerExistTemple(): void {
    Requests.send(API.ProtoTemple_TemplePlayerExistTempleReq);
  }
}
