import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { FlagOf, showServerFlag } from '../pvp/season/serverFlag';
import { Page } from '../ui/framework/Page';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { drawGoods } from './preheatShop';
import { ActivityCrossPreheatLogic } from './ActivityCrossPreheatLogic';
import { PastSeasons } from './PastSeasons';

// Before a season, in which four servers compete, this page shows what awaits the players. `showTab` opens one of its
// three tabs: the rewards of the season, a shop that is open in these days (`preheatShop.ts`), and the results of
// earlier seasons (`PastSeasons.ts`).

const REWARDS_SETTING = 1022004;
const SLOTS = [1, 2, 3, 4] as const;
const OWN_SERVER_SLOT = 1;
const ENDS_IN_TEXT = 110069;
enum Tab {
  REWARDS,
  SHOP,
  HISTORY,
}

/** Page for the days before a season. */
export class CrossServicePreheat extends Page<'Rise/Rise_CrossPreheat'> {
  private readonly pastSeasons = new PastSeasons(this.view.getChild('com_past'));

  constructor() {
    super('Rise/Rise_CrossPreheat');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.children.forEach((tab, i) => (tab.name = `part_${i}`));
    tabs.on('clickitem', this, () => this.showTab(tabs.selectedIndex));
    view.getChild('lst_shop').setRenderer(this, this.drawGoods);
  }

  private get preheatActivity(): ActivityInfo | null {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
  }

  /** Opens the page with the rewards of the season. */
  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showTimeLeft);
    GameEventManager.on(GameEventType.FOURWAR_PRE_INFOGET, this, this.showServers);
    GameEventManager.on(GameEventType.FOURWAR_PRE_HISTORYGET, this, () => this.pastSeasons.showHistory());
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.update);
    this.showServers();
    this.showTab(Tab.REWARDS);
    this.showTimeLeft();
    ActivityCrossPreheatLogic.sendPreInfoGetReq();
    return true;
  }

  /** Shows the four servers of the season. Only the player's own server is known yet, so the others have no name. */
  private showServers(): void {
    for (const slot of SLOTS) {
      const country = this.view.getChild(`com_country${slot}`);
      const isOwnServer = slot === OWN_SERVER_SLOT;
      showServerFlag(country.getChild('com_slot'), '', FlagOf.NONE);
      country.getChild('text_name').text = isOwnServer
        ? CrossServerLogic.inst.getServiceName(CharData.m_nServerID)
        : TemplateReader.getLanguageById(Text.NONE_YET);
    }
  }

  private showTimeLeft(): void {
    const seconds = Math.max(0, Math.ceil((this.preheatActivity?.endTime ?? 0) - CharData.time));
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
      ENDS_IN_TEXT,
      ComFunConfig.frameTime(seconds),
    );
  }

  /** Shows the rewards, the shop or the history. The history always begins with the latest season. */
  private showTab(tab: Tab): void {
    this.view.getChild('lst_tab').selectedIndex = tab;
    this.view.setPage('c_tab', tab);
    this.update();
    if (tab === Tab.HISTORY) this.pastSeasons.open();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Updates the open tab, and the red dot of the shop. */
  private update(): void {
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    const rewards = view.getChild('lst_rewards');
    // The rewards never change, so they are drawn only once.
    if (tabs.selectedIndex === Tab.REWARDS && !rewards.numItems)
      fillRewards(rewards, TemplateReader.getGameConfig(REWARDS_SETTING));
    if (tabs.selectedIndex === Tab.SHOP) view.getChild('lst_shop').numItems = this.goods.length;
    tabs.getChildAt(Tab.SHOP)?.showRedPoint(ActivityCrossPreheatLogic.getShopRedPoint());
  }

  private get goods() {
    return TemplateReader.getTemplateArray(TemplateReader.CROSSSERVICESHOP);
  }

  private drawGoods(index: number, card: UiOf<'Rise/cross_goods'>): void {
    drawGoods(this.goods[index], card, this.preheatActivity);
  }
}
