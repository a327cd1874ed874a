import type { ActivityInfo } from '../activity/ActivityInfo';
import { CLAIMABLE, CLAIMED } from '../activity/ActivityItemInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { drawSaleButton, priceOf } from '../activity/stateButton';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import type { RowOf } from '../core/TemplateReader';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { measureText } from '../engine/ui/UiText';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { FlagOf, showServerFlag } from '../pvp/serverFlag';
import { Page } from '../ui/framework/Page';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { slotContent } from '../ui/widgets/slotContent';
import { ActivityCrossPreheatLogic } from './ActivityCrossPreheatLogic';

const REWARDS_SETTING = 1022004;
const SLOTS = [1, 2, 3, 4] as const;
const ENDS_IN_TEXT = 110069;
const SEASON_TEXT = 110060;
const OUR_RANK_TEXT = 110066;
const BEST_PLAYER_TEXT = 110067;
const BEST_LEGION_TEXT = 110068;
const BOUGHT_TEXT = 110059;
const SOLD_OUT_TEXT = 108476;
const NO_DAILY_REFRESH = -1;
const LEGION = -1;
const PLAYER = -2;
/** The two blocks of the history: rankings of players, rankings of legions. */
const BLOCKS = [0, 1] as const;
/** Number of dashes that fit into a line without the text at its end. */
const DASHES_PER_LINE = 28;
const BLOCK_EDGE = 23;
const ROW_GAP = 5;
enum Tab {
  REWARDS,
  SHOP,
  HISTORY,
}

type Goods = RowOf<typeof TemplateReader.CROSSSERVICESHOP>;
type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;

/** Length of a text in digits. Characters outside of ASCII are twice as wide as a digit, so each counts as two. */
const lengthOf = (text: string): number => [...text].reduce((sum, one) => sum + (one.charCodeAt(0) < 128 ? 1 : 2), 0);

/**
 * Dashes that fill the rest of a line that ends with `text`. `dash` and `digit` are the widths of "- " and "0" in
 * pixels.
 */
const dashesFor = (text: string, dash: number, digit: number): string =>
  '- '.repeat(Math.max(0, Math.round((DASHES_PER_LINE * dash - lengthOf(text) * digit) / dash)));

/**
 * Page for the days before a season (contest of four servers): its rewards, a shop, and the results of earlier seasons.
 */
export class CrossServicePreheat extends Page<'Rise/Rise_CrossPreheat'> {
  /** Number of the season whose results are shown; 0 for the latest one. */
  private season = 0;

  constructor() {
    super('Rise/Rise_CrossPreheat');
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    tabs.children.forEach((tab, i) => (tab.name = `part_${i}`));
    tabs.on('clickitem', this, () => this.choose(tabs.selectedIndex));
    view.getChild('lst_shop').setRenderer(this, this.drawGoods);
    view.getChild('com_past').getChild('lst_message').setRenderer(this, this.drawBlock);
    this.bestPart.getChild('btn_add_l').onClick(this, () => this.changeSeason(-1));
    this.bestPart.getChild('btn_add_r').onClick(this, () => this.changeSeason(1));
  }

  private get bestPart() {
    return this.view.getChild('com_past').getChild('com_best');
  }

  private get activity(): ActivityInfo | null {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
  }

  private get record() {
    return ActivityCrossPreheatLogic.history.get(this.season);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.FOURWAR_PRE_INFOGET, this, this.showServers);
    GameEventManager.on(GameEventType.FOURWAR_PRE_HISTORYGET, this, this.showHistory);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.update);
    this.showServers();
    this.choose(Tab.REWARDS);
    this.tick();
    ActivityCrossPreheatLogic.sendPreInfoGetReq();
    return true;
  }

  /** Shows the four servers of the season. Only the player's own server is known yet, so the others have no name. */
  private showServers(): void {
    for (const slot of SLOTS) {
      const country = this.view.getChild(`com_country${slot}`);
      showServerFlag(country.getChild('com_slot'), '', FlagOf.NONE);
      country.getChild('text_name').text =
        slot === 1
          ? CrossServerLogic.inst.getServiceName(CharData.m_nServerID)
          : TemplateReader.getLanguageById(Text.NONE_YET);
    }
  }

  private tick(): void {
    const seconds = Math.max(0, Math.ceil((this.activity?.endTime ?? 0) - CharData.time));
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
      ENDS_IN_TEXT,
      ComFunConfig.frameTime(seconds),
    );
  }

  private choose(tab: Tab): void {
    this.view.getChild('lst_tab').selectedIndex = tab;
    this.view.setPage('c_tab', tab);
    this.update();
    if (tab !== Tab.HISTORY) return;
    this.season = 0;
    this.showHistory();
    ActivityCrossPreheatLogic.sendHistoryGetReq(0);
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private update(): void {
    const { view } = this;
    const tabs = view.getChild('lst_tab');
    const rewards = view.getChild('lst_rewards');
    if (tabs.selectedIndex === Tab.REWARDS && !rewards.numItems)
      fillRewards(rewards, TemplateReader.getGameConfig(REWARDS_SETTING));
    if (tabs.selectedIndex === Tab.SHOP) view.getChild('lst_shop').numItems = this.goods.length;
    tabs.getChildAt(Tab.SHOP)?.showRedPoint(ActivityCrossPreheatLogic.getShopRedPoint());
  }

  // Shop of the page

  private get goods(): readonly Goods[] {
    return TemplateReader.getTemplateArray(TemplateReader.CROSSSERVICESHOP);
  }

  private drawGoods(index: number, card: UiOf<'Rise/cross_goods'>): void {
    const row = this.goods[index];
    const { activity } = this;
    const item = activity?.mapItem.get(row.id);
    const itemsLeft = item?.leftNum ?? 0;
    const isPaid = row.rechargeid > 0 && item?.status === CLAIMABLE;
    const status = isPaid ? CLAIMABLE : itemsLeft > 0 ? 0 : CLAIMED;
    card.name = `goods_${row.id}`;
    card.getChild('title').text = row.title;
    card.getChild('com_badge').visible = !!row.ratio;
    card.getChild('com_badge').getChild('text_discounticon').text = row.ratio;
    card.getChild('text_paytime').text = TemplateReader.getLanguageById2(
      row.refresh === NO_DAILY_REFRESH ? BOUGHT_TEXT : Text.TODAY_OF,
      row.limit - itemsLeft,
      row.limit,
    );
    this.showOldPrice(row, card);
    this.showContent(row, card);
    const claim = () => activity && ActivityLogic.sendGetReward(activity.activityId, row.id);
    drawSaleButton(
      card.getChild('btn_buy'),
      status,
      row.rechargeid > 0
        ? { product: row.rechargeid, ext: `${activity?.activityId}_${row.id}`, taken: SOLD_OUT_TEXT }
        : { cost: row.pirce, buy: claim, taken: SOLD_OUT_TEXT },
      claim,
    );
  }

  private showOldPrice({ rechargeid, discount }: Goods, card: UiOf<'Rise/cross_goods'>): void {
    const isForMoney = rechargeid > 0;
    const inColourGold = isForMoney && CharData.isColorGoldSwitch();
    const old = card.getChild('lbl_oldpirce');
    card.setPage('c_style', !isForMoney || inColourGold);
    if (!isForMoney) showPrice(old, discount);
    else if (inColourGold) {
      old.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_COLOR_GOLD);
      old.text = String(CharData.getRMBExchangeColorGold(Number(discount)));
    } else card.getChild('text_oldpirce').text = priceOf(rechargeid).replace(/[\d.]+/, discount);
  }

  private showContent({ rewards }: Goods, card: UiOf<'Rise/cross_goods'>): void {
    const entries = splitList(LegionLogic.screenRewardByLegion(rewards));
    const list = card.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Rise/cross_goods.lst_rewards_item'>) => {
      const [type, id] = entries[index].split(':').map(Number);
      ComSlot.setComSlot(item.getChild('com_slot_item'), entries[index]);
      item.getChild('title').text = slotContent(type, id).name;
    });
    list.numItems = entries.length;
  }

  // Results of earlier seasons (contests of four servers)

  private changeSeason(delta: number): void {
    const { total } = ActivityCrossPreheatLogic;
    const season = this.season + delta;
    if (total < 0 || season < 1 || season > total) return;
    this.season = season;
    ActivityCrossPreheatLogic.sendHistoryGetReq(season);
  }

  private showHistory(): void {
    const { total } = ActivityCrossPreheatLogic;
    const past = this.view.getChild('com_past');
    if (!this.season) this.season = Math.max(0, total);
    const { record, bestPart: best } = this;
    past.setPage('c_data', total < 0);
    best.getChild('btn_add_l').visible = this.season > 1;
    best.getChild('btn_add_r').visible = this.season < total;
    if (!record) return;
    const language = TemplateReader.getLanguageById2;
    const nobody = TemplateReader.getLanguageById(Text.NONE_YET);
    best.getChild('text_title2').text = language(SEASON_TEXT, record.season);
    best.getChild('text_rank').text = language(OUR_RANK_TEXT, record.rank);
    best.getChild('text_legion_name').text = language(BEST_LEGION_TEXT, record.hisMap.get(LEGION)?.cn ?? nobody);
    best.getChild('text_name').text = language(BEST_PLAYER_TEXT, record.hisMap.get(PLAYER)?.cn ?? nobody);
    past.getChild('lst_message').numItems = BLOCKS.length;
  }

  private drawBlock(index: number, block: UiOf<'Rise/Rise_CrossPreheat.com_past.lst_message_item'>): void {
    const rows = ActivityCrossPreheatLogic.getCfgMap().get(BLOCKS[index]) ?? [];
    const list = block.getChild('lst_rank');
    list.setRenderer(this, (at: number, item: UiOf<'Rise/cross_record'>) => this.drawRecord(rows[at], item));
    list.numItems = rows.length;
    list.height = ((list.getChildAt(0)?.height ?? 0) + ROW_GAP) * rows.length;
    block.height = list.height + BLOCK_EDGE;
  }

  private drawRecord({ ranktype, title, text, text2 }: Ranking, item: UiOf<'Rise/cross_record'>): void {
    const entry = this.record?.hisMap.get(ranktype);
    const deed = entry ? text.replace('{s1}', ComFunConfig.frameValue2(entry.val)) : text2;
    const dashes = item.getChild('text_none');
    const width = (one: string) => measureText(one, dashes.fontSize, dashes.font);
    item.setPage('c_data', entry ? 0 : 1);
    item.getChild('title').text = title;
    item.getChild('text_player_name').text = entry?.cn ?? '';
    item.getChild('text_dec').text = deed;
    dashes.text = dashesFor(deed, width('- '), width('0'));
  }
}
