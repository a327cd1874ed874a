import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BossState, WorldBossData } from '../WorldBossData';
import { Revival, WorldBossLogic } from '../WorldBossLogic';
import { askAutoBuy } from './askAutoBuy';

const PANELS_TO_KEEP_IN_FRONT = [
  PanelManageIdx.WORLD_BOSS_RANK,
  PanelManageIdx.WORLD_BOSS_BUFF,
  PanelManageIdx.WORLD_BOSS_KILLAWARD,
  PanelManageIdx.HERO_TEAM_WND,
  PanelManageIdx.RECHARGE_DLG,
];

/**
 * Window that opens when the player's team is defeated. The team revives after some time, or at once for gold, and then
 * attacks again by itself. Two switches, of which at most one is on, revive it automatically: for free after the
 * waiting time (`MyAutoResurre`), or at once for gold (`MyAutoBuy`).
 */
export class WorldBossDead extends QF_Window<'AcEvent/Dead'> {
  constructor() {
    super('AcEvent/Dead', { maskAlpha: 0 });
    this.removeMask();
    const { view } = this;
    view.getChild('btn_R').onClick(this, () => WorldBossLogic.sendWorldBossRevivePlayer(Revival.FREE));
    view.getChild('btn_L').onClick(this, this.reviveForGold);
    view.getChild('btn_check').onClick(this, this.onFreeRevivalSwitch);
    view.getChild('btn_check2').onClick(this, this.onPaidRevivalSwitch);
  }

  private get boss(): WorldBossData {
    return WorldBossData.inst;
  }

  private get secondsLeft(): number {
    return Math.ceil((this.boss.worldBossInfo?.reviveTime ?? 0) - CharData.time);
  }

  /** Whether the team can be revived: the fight continues, and the player's last attack has been shown to its end. */
  private get canRevive(): boolean {
    const { ResurrectionTime, Hero_Total_Time: attackSeconds, worldBossStatuInfo } = this.boss;
    // The waiting time begins together with the attack.
    const isAttackShown = this.secondsLeft <= ResurrectionTime - attackSeconds;
    return worldBossStatuInfo.state === BossState.FIGHTS && isAttackShown;
  }

  /** Shows the waiting time and the price of a revival. Opens only over the window of the boss fight. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    // `reviveTime` is 0 before the player's first attack.
    const hasAttacked = !!this.boss.worldBossInfo?.reviveTime;
    const isFightOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.WORLD_BOSS);
    if (!hasAttacked || !this.canRevive || !isFightOpen) return false;
    this.showSwitches();
    Object.assign(this.view.getChild('com_cost'), {
      icon: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD),
      title: String(this.boss.getGoldCount()),
    });
    this.showWaitingTime();
    timer.loop(300, this, this.showWaitingTime);
    GameEventManager.onMsg(Proto.API.ProtoWorldBoss_WorldBossRevivePlayerReq, this, this.showWaitingTime);
    return true;
  }

  /** The window opens by itself, so panels that the player is using stay in front of it. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    for (const panel of [this.panelID, ...PANELS_TO_KEEP_IN_FRONT]) ManageBasis.PanelManage.ReductionUILevel(panel);
  }

  private showSwitches(): void {
    this.view.getChild('btn_check').selected = this.boss.MyAutoResurre;
    this.view.getChild('btn_check2').selected = this.boss.MyAutoBuy;
  }

  /** Counts the waiting time down. Before its end the team can revive only for gold, afterwards only for free. */
  private showWaitingTime(): void {
    const { view, secondsLeft, boss: data } = this;
    if (!this.canRevive) {
      this.closeInterface();
      return;
    }
    const mustWait = secondsLeft > 0;
    const isAutomatic = data.MyAutoResurre || data.MyAutoBuy;
    view.getChild('text_time').text = String(Math.max(0, secondsLeft));
    view.getChild('btn_L').enabled = mustWait;
    view.getChild('btn_R').enabled = !mustWait;
    view.getChild('ani_relive').visible = !mustWait && !isAutomatic;
    this.showSwitches();
  }

  private reviveForGold(): void {
    const price = this.boss.getGoldCount();
    if (!CharData.isShortOfGold(price)) WorldBossLogic.sendWorldBossRevivePlayer(Revival.PAID);
  }

  private onFreeRevivalSwitch(): void {
    this.boss.MyAutoResurre = this.view.getChild('btn_check').selected;
    if (this.boss.MyAutoResurre) this.boss.MyAutoBuy = false;
    this.showSwitches();
  }

  /** The player has tapped the switch for automatic revivals for gold. They begin only after he has confirmed it. */
  private onPaidRevivalSwitch(): void {
    const isSwitchedOn = this.view.getChild('btn_check2').selected;
    if (isSwitchedOn && this.canPayNextRevival()) askAutoBuy(() => this.showSwitches());
    else this.boss.MyAutoBuy = false;
    if (!isSwitchedOn) prompt(Text.NO_AUTOMATIC_REVIVAL);
    // The tap has already moved the switch: show it as off until the player has confirmed.
    this.showSwitches();
  }

  /** Whether the next revival is free, or the player has enough gold for it. If not, offers him to buy gold. */
  private canPayNextRevival(): boolean {
    const isNextRevivalFree = this.secondsLeft <= 0;
    return isNextRevivalFree || !CharData.isShortOfGold(this.boss.getGoldCount());
  }
}
