import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { isRepeatedTap } from '../../core/isRepeatedTap';
import { nextPrice } from '../../core/nextPrice';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BUFFS_PER_PACK, BossActivityID, type BuffPack, packPrice } from './bossRules';
import { BossState, WorldBossData } from '../WorldBossData';
import { WorldBossLogic } from '../WorldBossLogic';

const BUY_MORE_TEXT = 918008;
const NO_MORE_TEXT = 912043;
/** Settings of the sale, by boss: how many buffs a player can buy, and the price of each. */
const OFFERS = {
  [BossActivityID.WMAPBoss]: { most: 100111, prices: Setting.BOSS_BUFF_PRICES },
  [BossActivityID.RMAPBoss]: { most: 918002, prices: 918003 },
} as const;

/** Text after a number of buffs that cannot be increased. */
const MOST_REACHED = ' (MAX)';
/** Pages of `c_state`. The first one also shows the price of the pack without its discount. */
enum PackPrice {
  DISCOUNTED,
  FULL,
}

/** Sells buffs against the boss for gold, one or five at once. */
export class WorldBossBuff extends QF_Window<'AcEvent/com_buff'> {
  private MaxBuffCount = 0;
  private GoldNumArr: number[] = [];
  private BuffDaraArr: [attribute: string, value: number][] = [];

  constructor() {
    super('AcEvent/com_buff');
    this.view.getChild('lst_prop').setRenderer(this, this.drawValue);
    this.view.getChild('btn_1buff').onClick(this, this.buy, [1]);
    this.view.getChild('btn_5buff').onClick(this, this.buy, [BUFFS_PER_PACK]);
  }

  private get bought(): number {
    return WorldBossData.inst.worldBossInfo?.buffCount ?? 0;
  }

  /** Shows the buffs against today's boss. Each of the two bosses has its own buffs, prices and limit. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    const bossId = WorldBossData.inst.worldBossOpenId;
    this.MaxBuffCount = numberSetting(OFFERS[bossId].most);
    this.GoldNumArr = ComFunConfig.StringToArray(TemplateReader.getGameConfig(OFFERS[bossId].prices)).map(Number);
    this.BuffDaraArr = WorldBossData.inst.BuffDaraMap.get(bossId) ?? [];
    this.view.setPage('c_type', bossId === BossActivityID.RMAPBoss);
    this.UpData();
    GameEventManager.onMsg(Proto.API.ProtoWorldBoss_WorldBossBugBuffReq, this, this.UpData);
    return true;
  }

  private get prices(): { one: number; pack: BuffPack } {
    const { bought, GoldNumArr, MaxBuffCount } = this;
    return { one: nextPrice(GoldNumArr, bought), pack: packPrice(GoldNumArr, bought, MaxBuffCount) };
  }

  /** Shows the prices of the next buff and of the next five, and what the bought buffs bring. */
  private UpData(): void {
    const { view, bought, MaxBuffCount } = this;
    const { one: priceOfOne, pack } = this.prices;
    this.showPrice('com_cost1', priceOfOne);
    this.showPrice('com_cost5', pack.price);
    // Shown only beside the price of a pack with a discount.
    this.showPrice('com_cost6', pack.full);
    view.setPage('c_state', pack.isCheaper ? PackPrice.DISCOUNTED : PackPrice.FULL);
    view.getChild('lst_prop').numItems = this.BuffDaraArr.length;
    const buffsLeft = MaxBuffCount - bought;
    const isLimitReached = buffsLeft <= 0;
    // Hides both buttons and their prices.
    view.setPage('c_max', isLimitReached);
    if (isLimitReached) return;
    // Shortly before the limit, the pack contains only the buffs that are left.
    const packSize = Math.min(BUFFS_PER_PACK, buffsLeft);
    view.getChild('btn_5buff').title = TemplateReader.getLanguageById2(BUY_MORE_TEXT, packSize);
  }

  private showPrice(name: 'com_cost1' | 'com_cost5' | 'com_cost6', gold: number): void {
    const icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    Object.assign(this.view.getChild(name), { icon, title: String(gold) });
  }

  /** Shows an attribute that each buff raises, by how much, and how often the player has bought the buff. */
  private drawValue(index: number, row: UiOf<'AcEvent/com_buff.lst_prop_item'>): void {
    const [attribute, value] = this.BuffDaraArr[index];
    const { bought, MaxBuffCount } = this;
    row.getChild('text_prop_name').text = HeroData.getLgIDbyNameText(attribute);
    // `value` is in hundredths of a percent.
    row.getChild('text_prop').text = `${value / 100}%`;
    row.getChild('text_add').text = `X${bought}${bought < MaxBuffCount ? '' : MOST_REACHED}`;
  }

  /** Buys one buff or a pack of five, if the player has the gold. */
  private buy(count: 1 | 5): void {
    // The next five buffs cost far more. A repeated tap must not buy them before the player has read the new price.
    if (count === BUFFS_PER_PACK && isRepeatedTap()) return;
    const { one: priceOfOne, pack } = this.prices;
    const price = count === 1 ? priceOfOne : pack.price;
    if (WorldBossData.inst.worldBossStatuInfo.state === BossState.OVER) prompt(Text.IS_OVER);
    else if (this.bought >= this.MaxBuffCount) prompt(NO_MORE_TEXT);
    else if (!CharData.isShortOfGold(price)) WorldBossLogic.sendWorldBossBugBuff(count);
  }
}
