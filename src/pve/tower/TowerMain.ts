import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { CampaginLogic } from '../../battle/CampaginLogic';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { NO_ANSWER, Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { Proto } from '../../proto/Proto';
import { SettlementStyle, SettlementType } from '../../pvp/GodOfWarSettlementData';
import { VipData } from '../../shop/VipData';
import { InputLock } from '../../ui/framework/InputLock';
import { mayOpenPanel } from '../../ui/framework/panelRequests';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { CommonRanking } from '../../ui/widgets/CommonRanking';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { drawOwnTeam, type TeamPlace } from './drawTowerTeam';
import { TowerData } from './TowerData';
import { towerRanking } from './towerRanking';
import { TowerLogic } from './TowerLogic';
import { TowerRows, type TowerAttack } from './TowerRows';
import { occupantKey, RESERVE } from './towerRules';
import { ownTeamRules, type TowerTeam, type Occupant, isOwnTeam, isTeamLocked } from './towerTeams';
import { viewTowerTeam, AttackButton } from './viewTowerTeam';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_TOWER;
const HELP_TEXT = 9900191;
const ATTEMPTS_TEXT = 105701;

/**
 * Main window of the tower: its layers with all teams (`TowerRows`), and a list of the player's own teams.
 *
 * An attack begins at a line between two layers or in the window that shows a team (`onClickBattleFight`).
 * `startAttack` requests it and plays its animation. When both the animation has ended and the reply is there,
 * `completedBattle` shows the result. Until then, `update` changes nothing on the screen.
 */
export class TowerMain extends QF_Dialog<'Arena/Tower'> {
  private readonly rows: TowerRows;
  /** Number of the team whose heroes the player last changed. */
  private changedTeam = 1;
  /** Possible attacks on the team that the player is viewing. */
  private possibleAttacks: TowerAttack[] = [];
  private runningAttack: TowerAttack | null = null;
  /** The animation of the attack has ended. The result is shown when the server's reply is there too. */
  private isAnimationOver = false;

  constructor() {
    super('Arena/Tower');
    const { view } = this;
    this.rows = new TowerRows(view, {
      onAttack: (attack) => this.onClickBattleFight(attack),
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
    // The window may have been closed during an attack, or in the pause after it.
    this.runningAttack = null;
    this.rows.m_bBattleInterva = false;
    this.update();
    this.onClickJumpTeam(this.tower.getfirstTeam());
    TowerLogic.sendCampaignTowerForeverInfoReq();

    GameEventManager.onMsg(API.ProtoCampaign_CampaignTowerForeverInfoReq, this, this.eventInit, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignTowerForeverRankReq, this, this.onRanking, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBattleTowerForeverReq, this, this.update, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignSaveTowerForeverHeroReq, this, this.eventUpdateSelfTeam, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBattleCallBackReq, this, this.completedBattle, []);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.showAttempts, []);
    GameEventManager.on(GameEventType.TOWER_BATTLE, this, this.eventClickBattle);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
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
  private update(): void {
    if (this.runningAttack) return;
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
  private onClickJumpTeam(team: TowerTeam | undefined): void {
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
    if (attack) this.onClickBattleFight(attack);
  }

  /** Starts an attack, or tells the player why it is not possible. */
  private onClickBattleFight(attack: TowerAttack): void {
    guideDone();
    const refusal = this.refusalOf(attack);
    if (refusal) prompt(refusal);
    else if (hasAttempt(BATTLE_TYPE) && !this.runningAttack) this.startAttack(attack);
  }

  /** Id of the text that says why the player cannot attack a position; 0 if he can. */
  private refusalOf({ layer, position, seen: viewedTeam }: TowerAttack): TextId {
    if (!TowerData.isStart) return Text.TOWER_CLOSED;
    if (isOwnTeam(this.tower.getEnemyInfo(layer, position))) return Text.OWN_TEAM_STANDS_THERE;
    const hasViewedTeam = !!viewedTeam;
    return !hasViewedTeam && this.rows.hasJustChanged(layer, position) ? Text.HAS_CHANGED : 0;
  }

  /** Requests an attack and plays its animation. */
  private startAttack(attack: TowerAttack): void {
    const targetRow = this.rows.rowOf(attack.layer);
    const attackerRow = this.rows.rowOf(attack.team.layer);
    if (!targetRow || !attackerRow || !this.requestAttack(attack)) return;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_TEAM_VIEW);
    this.runningAttack = attack;
    // Disables the attack buttons for some seconds.
    this.rows.m_bBattleInterva = true;
    timer.once(CampaginLogic.BattleIntervalTime * 1000, this, this.recoverBtn);
    InputLock.lock(this, { code: API.ProtoCampaign_CampaignBatValidReq });

    // The attacker flies to its target and back.
    this.isAnimationOver = false;
    const { team, position } = attack;
    // The row of the reserve has only one place.
    const attackerIndex = team.layer === RESERVE ? 0 : team.position - 1;
    TweenEffect.inst.createTowerBattleEffect({
      sourceCom: attackerRow.getChild('lst_team').children[attackerIndex],
      tarTeam: targetRow.getChild('lst_team').children[position - 1] as TeamPlace,
      handle: Callback.of(this, this.onAnimationEnd),
    });
  }

  /**
   * Requests an attack. The server refuses it if another team has taken the position since the player looked. Returns
   * false if the player's last attack was only a moment ago.
   */
  private requestAttack({ team, layer, position, seen: viewedTeam }: TowerAttack): boolean {
    // `completedBattle` waits until the new result is here.
    this.tower.battleInfo = null;
    const expectedTeam = viewedTeam ?? this.tower.getEnemyInfo(layer, position);
    const params = [layer, position, occupantKey(expectedTeam)].join();
    return CampaginLogic.reqBattleInfo(BATTLE_TYPE, team.index, params);
  }

  /** Enables the attack buttons again after the pause that follows each attack. */
  private recoverBtn(): void {
    this.rows.m_bBattleInterva = false;
    this.update();
  }

  private onAnimationEnd(): void {
    this.isAnimationOver = true;
    this.completedBattle();
  }

  /** Shows the result of an attack when both the animation has ended and the server has replied. */
  private completedBattle(): void {
    const { runningAttack, tower } = this;
    const result = tower.battleInfo;
    if (!runningAttack || !this.isAnimationOver || !result) return;
    tower.battleInfo = null;
    this.endAttack();
    TowerLogic.sendCampaignTowerForeverRankReq();
    const { instId: teamIndex, star: isWon, params, dropStr: strRewards } = result;
    const team = tower.getTeamByIndex(teamIndex);
    this.onClickJumpTeam(team);
    // "0:layer before:layer after" of the attacking team.
    const [, beforeLayer, layer] = params.split(':').map(Number);
    if (team)
      openPanel(PanelManageIdx.GODOFWAR_SETTLEMENT, {
        type: SettlementType.TOWER,
        style: isWon ? SettlementStyle.WON : SettlementStyle.LOST,
        aryChande: [{ ...team, beforeLayer, layer }],
        strRewards,
      });
  }

  /** Ends the attack whose request has failed. */
  private onRequestFailed(code: number, errno: number): void {
    const { runningAttack } = this;
    if (code !== API.ProtoCampaign_CampaignBatValidReq || !runningAttack) return;
    const isRefused = errno !== NO_ANSWER;
    if (isRefused) this.endAttack();
    // The attack may have been decided while the connection was lost: its result then is among the missed messages.
    else Requests.afterMissed(() => this.runningAttack === runningAttack && !this.tower.battleInfo && this.endAttack());
  }

  private endAttack(): void {
    this.runningAttack = null;
    InputLock.unlock(this);
    this.update();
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
    TowerLogic.sendCampaignLeaveTowerForeverReq();
  }

  private get tower() {
    return TowerData.inst;
  }
}
