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

const PANELS_IN_FRONT = [
  PanelManageIdx.WORLD_BOSS_RANK,
  PanelManageIdx.WORLD_BOSS_BUFF,
  PanelManageIdx.WORLD_BOSS_KILLAWARD,
  PanelManageIdx.HERO_TEAM_WND,
  PanelManageIdx.RECHARGE_DLG,
];

/** Window that opens when the player's team is defeated. The team revives after some time, or at once for gold. */
export class WorldBossDead extends QF_Window<'AcEvent/Dead'> {
  constructor() {
    super('AcEvent/Dead', { maskAlpha: 0 });
    this.removeMask();
    const { view } = this;
    view.getChild('btn_R').onClick(this, () => WorldBossLogic.sendWorldBossRevivePlayer(Revival.FREE));
    view.getChild('btn_L').onClick(this, this.reviveForGold);
    view.getChild('btn_check').onClick(this, this.switchFree);
    view.getChild('btn_check2').onClick(this, this.switchPaid);
  }

  private get boss(): WorldBossData {
    return WorldBossData.inst;
  }

  private get secondsLeft(): number {
    return Math.ceil((this.boss.worldBossInfo?.reviveTime ?? 0) - CharData.time);
  }

  /** Whether the window may be open: the fight continues, and the player's last attack has been shown. */
  private get isDue(): boolean {
    const { ResurrectionTime, Hero_Total_Time, worldBossStatuInfo } = this.boss;
    return worldBossStatuInfo.state === BossState.FIGHTS && this.secondsLeft <= ResurrectionTime - Hero_Total_Time;
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const isFighting = !!this.boss.worldBossInfo?.reviveTime;
    if (!isFighting || !this.isDue || !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.WORLD_BOSS)) return false;
    this.showSwitches();
    Object.assign(this.view.getChild('com_cost'), {
      icon: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD),
      title: String(this.boss.getGoldCount()),
    });
    this.tick();
    timer.loop(300, this, this.tick);
    GameEventManager.onMsg(Proto.API.ProtoWorldBoss_WorldBossRevivePlayerReq, this, this.tick);
    return true;
  }

  /** The window opens by itself, so panels that the player is using stay in front of it. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    for (const panel of [this.panelID, ...PANELS_IN_FRONT]) ManageBasis.PanelManage.ReductionUILevel(panel);
  }

  private showSwitches(): void {
    this.view.getChild('btn_check').selected = this.boss.MyAutoResurre;
    this.view.getChild('btn_check2').selected = this.boss.MyAutoBuy;
  }

  private tick(): void {
    const { view, secondsLeft: left, boss: data } = this;
    if (!this.isDue) {
      this.closeInterface();
      return;
    }
    view.getChild('text_time').text = String(Math.max(0, left));
    view.getChild('btn_L').enabled = left > 0;
    view.getChild('btn_R').enabled = left <= 0;
    view.getChild('ani_relive').visible = left <= 0 && !data.MyAutoResurre && !data.MyAutoBuy;
    this.showSwitches();
  }

  private reviveForGold(): void {
    const price = this.boss.getGoldCount();
    if (!CharData.isShortOfGold(price)) WorldBossLogic.sendWorldBossRevivePlayer(Revival.PAID);
  }

  private switchFree(): void {
    this.boss.MyAutoResurre = this.view.getChild('btn_check').selected;
    if (this.boss.MyAutoResurre) this.boss.MyAutoBuy = false;
    this.showSwitches();
  }

  private switchPaid(): void {
    if (!this.view.getChild('btn_check2').selected) {
      this.boss.MyAutoBuy = false;
      prompt(Text.NO_AUTOMATIC_REVIVAL);
    } else if (this.secondsLeft > 0 && CharData.isShortOfGold(this.boss.getGoldCount())) this.boss.MyAutoBuy = false;
    else WorldBossLogic.askAutoBuy(() => this.showSwitches());
    this.showSwitches();
  }
}
