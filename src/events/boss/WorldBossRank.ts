import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { Proto } from '../../proto/Proto';
import type { Page } from '../../ui/framework/Page';
import { QF_Window } from '../../ui/framework/QF_Window';
import { WorldBossData } from '../WorldBossData';
import { WorldBossRank_Damage } from './WorldBossRank_Damage';
import { WorldBossRank_KillRewards } from './WorldBossRank_KillRewards';
import { WorldBossRank_Ranking } from './WorldBossRank_Ranking';

const PAGES = [WorldBossRank_Ranking, WorldBossRank_KillRewards, WorldBossRank_Damage];
const { API } = Proto;

/** Window with the damage ranking, the player who has killed the boss, and the rewards for damage. */
export class WorldBossRank extends QF_Window<'AcEvent/MoreWindow'> {
  private readonly pages = new Map<number, Page & { onDisplay(): boolean }>();

  constructor() {
    super('AcEvent/MoreWindow');
    this.view.getController('c_tab').on('change', this, this.showTab);
  }

  /**
   * Opens the tab that the caller asks for, or the first one. When the game opens earlier panels again after another
   * panel or scene, this window stays closed.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (record?.isBack()) return false;
    // Callers count the tabs from 1, and 0 means none.
    const requestedTab = (record?.tab ?? 0) - 1;
    this.view.setPage('c_tab', Math.max(0, requestedTab));
    this.showTab();
    this.markClaimableRewards();
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossInitReq, this, this.markClaimableRewards);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossGetRewardReq, this, this.markClaimableRewards);
    return true;
  }

  /** Marks the tab of the damage rewards while the player can claim one. */
  private markClaimableRewards(): void {
    this.view.getChild('btn_tab3').showRedPoint(WorldBossData.inst.IsGetDamageRewards());
  }

  /** Shows the page of the selected tab. Pages are created when they are first needed. */
  private showTab(): void {
    const tab = this.view.getController('c_tab').selectedIndex;
    for (const page of this.pages.values()) page.onHide();
    let page = this.pages.get(tab);
    if (!page) this.pages.set(tab, (page = new PAGES[tab]()));
    this.view.getChild('lod_add').component = page;
    page.onDisplay();
  }

  override onHide(): void {
    super.onHide();
    for (const page of this.pages.values()) page.onHide();
  }
}
