import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { Proto, type Reply } from '../../proto/Proto';
import { arenaReports } from '../../pvp/arena/ArenaReportData';
import { mayOpenPanel, opensPanel } from '../../ui/framework/panelRequests';
import { ModeState } from '../ModeState';
import { TowerData, type TowerResult } from './TowerData';

const { API } = Proto;

/** The tower: every team defends its position against all players, and can attack the layer above. */
export class TowerLogic {
  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.HOME_TOWER,
    delay: DELAY_SEND_MSG.JJc,
    request: () => Requests.send(API.ProtoCampaign_CampaignTowerForeverInfoReq),
  });

  static receiveLogin(): void {
    TowerLogic.state.receiveLogin();
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, TowerLogic, TowerLogic.sendCampaignTowerForeverActivityTimeReq);
  }

  static clearData(): void {
    TowerLogic.state.clearData();
    GameEventManager.offAllCaller(TowerLogic);
    TowerData.inst.clearData();
  }

  static sendInitMsg(): void {
    TowerLogic.state.requestPending();
  }

  static sendCampaignTowerForeverInfoReq(): void {
    TowerLogic.state.request();
  }

  static recvCampaignTowerForeverInfoResp(reply: Reply<'ProtoCampaign_CampaignTowerForeverInfoReq'>): void {
    TowerData.inst.init(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTowerForeverInfoReq);
  }

  static sendCampaignTowerForeverActivityTimeReq(): void {
    Requests.send(API.ProtoCampaign_CampaignTowerForeverActivityTimeReq);
  }

  static recvCampaignTowerForeverActivityTimeResp(
    reply: Reply<'ProtoCampaign_CampaignTowerForeverActivityTimeReq'>,
  ): void {
    TowerData.inst.setWindow(reply);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTowerForeverActivityTimeReq);
  }

  /** Saves the heroes of one of the player's teams. `heroStr` holds their uids, `index` is the team's number. */
  static sendCampaignSaveTowerForeverHeroReq(heroStr: string, index: number): void {
    Requests.send(
      API.ProtoCampaign_CampaignSaveTowerForeverHeroReq,
      { index, heroStr },
      { once: index, context: { index, heroStr } },
    );
  }

  static recvCampaignSaveTowerForeverHeroResp(): void {
    const saved = Requests.answered as { index: number; heroStr: string } | undefined;
    if (saved) TowerData.inst.updateHeroInfo(saved.index, saved.heroStr);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignSaveTowerForeverHeroReq);
  }

  /** Requests the ranking. If `opens` is true, the window with the ranking opens when the reply arrives. */
  static sendCampaignTowerForeverRankReq(opens = false): void {
    Requests.send(
      API.ProtoCampaign_CampaignTowerForeverRankReq,
      {},
      opens ? { once: 'opens', context: opensPanel() } : {},
    );
  }

  static recvCampaignTowerForeverRankResp({
    towerForeverObj,
  }: Reply<'ProtoCampaign_CampaignTowerForeverRankReq'>): void {
    TowerData.inst.setRank(towerForeverObj);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTowerForeverRankReq);
  }

  /** The server sends teams that have moved or have new heroes, while the player has the tower open. */
  static recvCampaignBattleTowerForeverResp({
    towerForeverObj,
  }: Reply<'ProtoCampaign_CampaignBattleTowerForeverReq'>): void {
    for (const team of towerForeverObj) TowerData.inst.updateTeam(team);
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignBattleTowerForeverReq);
  }

  /** Result of the player's own fight. */
  static recvBattle(result: TowerResult): void {
    TowerData.inst.battleInfo = result;
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignBattleCallBackReq);
  }

  /** Requests the heroes of one of the tower's own teams. */
  static sendCampaignTowerForeverInstanceReq(instanceid: number): void {
    Requests.send(API.ProtoCampaign_CampaignTowerForeverInstanceReq, { instanceid });
  }

  static recvCampaignTowerForeverInstanceResp({
    towerForeverObj,
  }: Reply<'ProtoCampaign_CampaignTowerForeverInstanceReq'>): void {
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTowerForeverInstanceReq, towerForeverObj);
  }

  /** Tells the server that the player has closed the tower, so that it no longer sends changed teams. */
  static sendCampaignLeaveTowerForeverReq(): void {
    Requests.send(API.ProtoCampaign_CampaignLeaveTowerForeverReq);
  }

  /** Requests the reports of earlier attacks. Their window opens when the reply arrives. */
  static sendReport(): void {
    Requests.send(API.ProtoCampaign_CampaignTowerForeverWarReportReq, {}, { context: opensPanel() });
  }

  static recvReport({ towerForeverWarReport }: Reply<'ProtoCampaign_CampaignTowerForeverWarReportReq'>): void {
    if (mayOpenPanel())
      openPanel(PanelManageIdx.ARENA_REPORT, { m_battlerReport: arenaReports(towerForeverWarReport) });
    GameEventManager.eventMsg(API.ProtoCampaign_CampaignTowerForeverWarReportReq);
  }
}
