import { CampaginLogic } from '../../battle/CampaginLogic';
import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { NO_ANSWER, Requests } from '../../core/Requests';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Proto } from '../../proto/Proto';
import { SettlementType, SettlementStyle } from '../../pvp/godOfWar/GodOfWarSettlementData';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { InputLock } from '../../ui/framework/InputLock';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { hasAttempt } from '../instanceFight';
import type { TeamPlace } from './drawTowerTeam';
import { TowerData } from './TowerData';
import { TowerLogic } from './TowerLogic';
import type { TowerRows, TowerAttack } from './TowerRows';
import { RESERVE, occupantKey } from './towerRules';
import { type TowerTeam, isOwnTeam } from './towerTeams';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_TOWER;

/** Members of `TowerMain` that an attack uses. */
interface TowerWindow extends ComponentBasis {
  readonly rows: TowerRows;
  update(): void;
  /** Selects one of the player's teams and scrolls to it. */
  onClickJumpTeam(team: TowerTeam | undefined): void;
}

/**
 * An attack of one of the player's teams on a position of the tower. `startAttack` requests it and plays its animation.
 * When both the animation has ended and the reply is there, `completedBattle` shows the result.
 */
export class TowerFight {
  private runningAttack: TowerAttack | null = null;
  /** The animation of the attack has ended. The result is shown when the server's reply is there too. */
  private isAnimationOver = false;

  constructor(private readonly window: TowerWindow) {}

  private get tower() {
    return TowerData.inst;
  }

  private get rows(): TowerRows {
    return this.window.rows;
  }

  get isRunning(): boolean {
    return !!this.runningAttack;
  }

  /** Called when the window opens. It may have been closed during an attack, or in the pause after it. */
  begin(): void {
    this.runningAttack = null;
    this.rows.m_bBattleInterva = false;
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBattleCallBackReq, this, this.completedBattle, []);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
  }

  /** Called when the window closes. */
  stop(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  /** Starts an attack, or tells the player why it is not possible. */
  onClickBattleFight(attack: TowerAttack): void {
    const { layer, position, seen: viewedTeam } = attack;
    guideDone();
    if (!TowerData.isStart) prompt(Text.TOWER_CLOSED);
    else if (isOwnTeam(this.tower.getEnemyInfo(layer, position))) prompt(Text.OWN_TEAM_STANDS_THERE);
    else if (!viewedTeam && this.rows.hasJustChanged(layer, position)) prompt(Text.HAS_CHANGED);
    else if (hasAttempt(BATTLE_TYPE) && !this.runningAttack) this.startAttack(attack);
  }

  /** Requests an attack and plays its animation. */
  private startAttack(attack: TowerAttack): void {
    const { team, layer, position, seen: viewedTeam } = attack;
    const targetRow = this.rows.rowOf(layer);
    const attackerRow = this.rows.rowOf(team.layer);
    if (!targetRow || !attackerRow) return;
    // `completedBattle` waits until the new result is here.
    this.tower.battleInfo = null;
    // The server refuses the attack if another team has taken the position since the player looked.
    const expectedTeam = viewedTeam ?? this.tower.getEnemyInfo(layer, position);
    const params = [layer, position, occupantKey(expectedTeam)].join();
    const isRequested = CampaginLogic.reqBattleInfo(BATTLE_TYPE, team.index, params);
    // The player's last attack was only a moment ago.
    if (!isRequested) return;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_TEAM_VIEW);
    this.runningAttack = attack;
    // Disables the attack buttons for some seconds.
    this.rows.m_bBattleInterva = true;
    timer.once(CampaginLogic.BattleIntervalTime * 1000, this, this.recoverBtn);
    // Ignores taps until `endAttack`, or until the server has refused the request.
    InputLock.lock(this.window, { code: API.ProtoCampaign_CampaignBatValidReq });

    // The attacker flies to its target and back.
    this.isAnimationOver = false;
    const onAnimationEnd = () => {
      this.isAnimationOver = true;
      this.completedBattle();
    };
    // The row of the reserve has only one place.
    const attackerIndex = team.layer === RESERVE ? 0 : team.position - 1;
    TweenEffect.inst.createTowerBattleEffect({
      sourceCom: attackerRow.getChild('lst_team').children[attackerIndex],
      tarTeam: targetRow.getChild('lst_team').children[position - 1] as TeamPlace,
      handle: Callback.of(this, onAnimationEnd),
    });
  }

  /** Enables the attack buttons again after the pause that follows each attack. */
  private recoverBtn(): void {
    this.rows.m_bBattleInterva = false;
    this.window.update();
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
    // Scrolls to the team's new place in the tower.
    this.window.onClickJumpTeam(team);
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
    InputLock.unlock(this.window);
    this.window.update();
  }
}
