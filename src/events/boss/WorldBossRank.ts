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

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (record?.isBack()) return false;
    this.view.setPage('c_tab', Math.max(0, (record?.tab ?? 0) - 1));
    this.showTab();
    this.showNews();
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossInitReq, this, this.showNews);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossGetRewardReq, this, this.showNews);
    return true;
  }

  private showNews(): void {
    this.view.getChild('btn_tab3').showRedPoint(WorldBossData.inst.IsGetDamageRewards());
  }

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
