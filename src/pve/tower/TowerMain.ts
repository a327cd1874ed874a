import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { Proto } from '../../proto/Proto';
import { SettlementStyle, SettlementType } from '../../pvp/godOfWar/GodOfWarSettlementData';
import { VipData } from '../../shop/vip/VipData';
import { mayOpenPanel } from '../../ui/framework/panelRequests';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonRanking } from '../../ui/widgets/CommonRanking';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts } from '../instanceFight';
import { drawOwnTeam } from './drawTowerTeam';
import { TowerData } from './TowerData';
import { TowerFight } from './TowerFight';
import { towerRanking } from './towerRanking';
import { TowerLogic } from './TowerLogic';
import { TowerRows, type TowerAttack } from './TowerRows';
import { RESERVE } from './towerRules';
import { ownTeamRules, type TowerTeam, type Occupant, isOwnTeam, isTeamLocked } from './towerTeams';
import { viewTowerTeam, AttackButton } from './viewTowerTeam';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_TOWER;
const HELP_TEXT = 9900191;
const ATTEMPTS_TEXT = 105701;

/**
 * Main window of the tower: its layers with all teams (`TowerRows`), and a list of the player's own teams.
 *
 * An attack (`TowerFight`) begins at a line between two layers or in the window that shows a team. Until its result is
 * shown, `update` changes nothing on the screen.
 */
export class TowerMain extends QF_Dialog<'Arena/Tower'> {
  readonly rows: TowerRows;
  private readonly fight = new TowerFight(this);
  /** Number of the team whose heroes the player last changed. */
  private changedTeam = 1;
  /** Possible attacks on the team that the player is viewing. */
  private possibleAttacks: TowerAttack[] = [];

  constructor() {
    super('Arena/Tower');
    const { view } = this;
    this.rows = new TowerRows(view, {
      onAttack: (attack) => this.fight.onClickBattleFight(attack),
      onTeam: (occupant, layer, position) => this.onClickPlayerSlot(occupant, layer, position),
    });
    view.getChild('lst_team').setRenderer(this, this.onRenderSelfTeam);
    view
      .getChild('com_playtimes')
      .getChild('btn_add2')
      .onClick(this, () => (TowerData.isStart ? buyAttempts(BATTLE_TYPE) : prompt(Text.TOWER_CLOSED)));
    view.getChild('btn_paihang').onClick(this, () => TowerLogic.sendCampaignTowerForeverRankReq(true));
    view.getChild('btn_report').onClick(this, () => TowerLogic.sendReport());
  }

  /** Shows the tower as the client knows it, with the player's first team in view, and requests its present state. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.fight.begin();
    this.update();
    this.onClickJumpTeam(this.tower.getfirstTeam());
    TowerLogic.sendCampaignTowerForeverInfoReq();

    GameEventManager.onMsg(API.ProtoCampaign_CampaignTowerForeverInfoReq, this, this.eventInit, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignTowerForeverRankReq, this, this.onRanking, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBattleTowerForeverReq, this, this.update, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignSaveTowerForeverHeroReq, this, this.eventUpdateSelfTeam, []);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.showAttempts, []);
    GameEventManager.on(GameEventType.TOWER_BATTLE, this, this.eventClickBattle);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_TOWER);
    return true;
  }

  /** Loads the tower again: results of attacks may have been lost with the connection. */
  override socketReconnect(): void {
    TowerLogic.sendCampaignTowerForeverInfoReq();
  }

  /**
   * Shows the tower after the server has sent it: when the window opens, after a reconnection, and when a new season of
   * the tower begins. Then shows which teams were moved while the player was away.
   */
  private eventInit(): void {
    TowerLogic.sendCampaignTowerForeverRankReq();
    this.rows.forgetArrivals();
    this.update();
    // The selected team stays selected, so that the player's next tap does not send another one.
    const selectedTeam = this.tower.getTeamByIndex(this.view.getChild('lst_team').selectedIndex + 1);
    this.onClickJumpTeam(selectedTeam ?? this.tower.getfirstTeam());
    const aryChande = this.tower.getChangeTeam();
    if (aryChande.length)
      openPanel(PanelManageIdx.GODOFWAR_SETTLEMENT, {
        type: SettlementType.TOWER,
        style: SettlementStyle.TEAMS_MOVED,
        aryChande,
      });
  }

  /** Redraws the tower and the player's teams. Nothing changes on the screen while an attack is animated. */
  update(): void {
    if (this.fight.isRunning) return;
    this.view.getChild('lst_team').numItems = ownTeamRules().length;
    this.rows.update();
    this.showAttempts();
  }

  private showAttempts(): void {
    this.view.getChild('com_playtimes').getChild('title_arena').text = TemplateReader.getLanguageById2(
      ATTEMPTS_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );
  }

  // The player's teams

  /**
   * Draws one of the player's teams in the list. A tap shows the team in the tower; for a team without heroes, it opens
   * the window that chooses them.
   */
  private onRenderSelfTeam(at: number, item: UiOf<'Arena/tower_own'>): void {
    const index = at + 1;
    const team = this.tower.getTeamByIndex(index);
    drawOwnTeam(item, index, team);
    const changeButton = item.getChild('btn_change');
    for (const button of [item, changeButton]) button.offAll(this);
    changeButton.onClick(this, this.onClickSetTeam, [index]);
    if (isTeamLocked(index)) return;
    const hasHeroes = !!team?.first;
    if (hasHeroes) item.onClick(this, () => this.onClickJumpTeam(this.tower.getTeamByIndex(index)));
    else item.onClick(this, this.onClickSetTeam, [index]);
  }

  /** Opens the window that chooses the heroes of one of the player's teams. */
  private onClickSetTeam(nGroupUID: number): void {
    // `eventUpdateSelfTeam` shows this team when the server has saved it.
    this.changedTeam = nGroupUID;
    openPanel(
      PanelManageIdx.HERO_TEAM_WND,
      {
        nFormationID: BATTLE_TYPE,
        nGroupUID,
        nCombatBtnLangId: Text.CONFIRM_CHOICE,
        aryHero: heroCandidates(),
        hCallback: Callback.of(null, (uids: number[]) =>
          TowerLogic.sendCampaignSaveTowerForeverHeroReq(uids.join(), nGroupUID),
        ),
      },
      thenGuideDone(),
    );
  }

  /** Shows the team whose heroes the server has just saved. */
  private eventUpdateSelfTeam(): void {
    this.update();
    this.onClickJumpTeam(this.tower.getTeamByIndex(this.changedTeam));
    guideDone();
  }

  /**
   * Selects one of the player's teams and scrolls to it. A team in the reserve gets a row below the lowest layer, from
   * which it can attack. A player without teams sees the lowest layer.
   */
  onClickJumpTeam(team: TowerTeam | undefined): void {
    if (!team) {
      this.rows.jumpTo(this.tower.lowestLayer);
      return;
    }
    this.view.getChild('lst_team').selectedIndex = team.index - 1;
    const isInReserve = team.layer === RESERVE;
    // `update` adds the row of the reserve for this team.
    this.rows.m_YuBeiQu = isInReserve ? team : null;
    this.update();
    this.rows.jumpTo(team.layer);
  }

  // Attacks

  /** Shows a team of the tower in a window. The player's teams can attack it from there if their rows are in view. */
  private onClickPlayerSlot(occupant: Occupant, layer: number, position: number): void {
    const attackers = isOwnTeam(occupant)
      ? []
      : this.tower.attackersOf(layer, position, this.rows.m_YuBeiQu).filter((team) => this.rows.rowOf(team.layer));
    this.possibleAttacks = attackers.map((team) => ({ team, layer, position, seen: occupant }));
    viewTowerTeam(occupant, layer, position, attackers.length);
  }

  /** Attacks the viewed team with the team of the tapped button. */
  private eventClickBattle({ type: button }: { type: AttackButton }): void {
    const attack = this.possibleAttacks[button - AttackButton.FIRST];
    if (attack) this.fight.onClickBattleFight(attack);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  // Ranking

  /** Opens the ranking if the player has asked for it. Otherwise updates it if it is open. */
  private onRanking(): void {
    if (mayOpenPanel()) openPanel(PanelManageIdx.COMMON_RANKING, towerRanking(this.panelID));
    else CommonRanking.updateOpenRanking(towerRanking(this.panelID));
  }

  /** The attack button that the tutorial points at. */
  getBattleBtn_guide() {
    const { rows } = this;
    return rows.m_YuBeiQu ? (rows.rowOf(RESERVE)?.getChild('img_line1').getChild('btn_battle') ?? null) : null;
  }

  override onHide(): void {
    super.onHide();
    this.fight.stop();
    TowerLogic.sendCampaignLeaveTowerForeverReq();
  }

  private get tower() {
    return TowerData.inst;
  }
}
