import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { askHostPage, hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { openAddress } from '../../platform/openAddress';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { Proto } from '../../proto/Proto';
import { RechargeLogic } from './RechargeLogic';
import { Page } from '../../ui/framework/Page';
import { RechargePage } from './RechargeUIData';
import { showVipProgress } from '../vip/vipProgress';
import { type Offer, showColourGold, showGold, showPrice } from './goldPackage';
import { updateKX } from './platformBanner';
import { showLegionGift } from '../gifts/legionGift';

/** `type` and `fun` of gold packages in the table `RECHARGE`. */
const GOLD_PACKAGES = 1;
const { ColorGoldSwitchType_R2C: FOR_MONEY, ColorGoldSwitchType_C2G: FOR_COLOR_GOLD } = ColorGoldSwitchType;

/** The two pages, by what the player pays with. */
export enum GoldPage {
  FOR_MONEY,
  FOR_COLOUR_GOLD,
}

/**
 * Page that sells gold. On most servers, the player buys gold for money. Other servers have a second currency, colour
 * gold (`CharData.isColorGoldSwitch`). There, one page sells colour gold for money, and another one sells gold for
 * colour gold.
 */
export class RechargeUI extends Page<'Recharge/ReChangeUI'> {
  /** The listed packages. */
  private m_aryGold: Offer[] = [];

  constructor(private readonly kind: GoldPage) {
    super('Recharge/ReChangeUI');
    const { view } = this;
    view.getChild('lst_goods').setRenderer(this, this.onRenderRechargeGold);
    view
      .getChild('com_vip')
      .getChild('btn_tequan')
      .onClick(this, () => GameEventManager.event(GameEventType.RECHARGE_VIP, RechargePage.VIP));
    for (const name of ['btn_blue1', 'btn_blue2'] as const)
      view
        .getChild(name)
        .onClick(this, () => askHostPage('openBlue', () => ManageBasis.SdkProcess.GetBlueVipInfoSucess()));
    view.getChild('btn_text').onClick(this, () => openAddress(askHostPage('getZuanUrl')));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.upDate();
    for (const type of [GameEventType.RECHARGE_UPDATA, GameEventType.LEGION_UPDATE])
      GameEventManager.on(type, this, this.upDate);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRechargeInfoReq, this, this.upDate);
    return true;
  }

  protected override belongingsChanged(): void {
    this.upDate();
  }

  upDate(): void {
    // Some platforms give their own members benefits in the game, and name the members in `vip_info`.
    const isPlatformMember = this.kind === GoldPage.FOR_MONEY && !!hostPage.loginParams?.vip_info;
    this.view.setPage('c_KX', isPlatformMember);
    if (isPlatformMember) updateKX(this.view);
    this.m_aryGold = this.getAryGold();
    this.view.getChild('lst_goods').numItems = this.m_aryGold.length;
    showVipProgress(this.view.getChild('com_vip'));
  }

  /** Packages that this page sells, cheapest first. */
  private getAryGold(): Offer[] {
    const isForMoney = this.kind === GoldPage.FOR_MONEY;
    let packages: Offer[] = [];
    // On servers with colour gold (a second currency), the server names the packages of both pages.
    if (CharData.isColorGoldSwitch()) {
      const ids = CharData.m_mapColorGoldSwitch[isForMoney ? FOR_MONEY : FOR_COLOR_GOLD] ?? [];
      packages = ids.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.RECHARGE, id) ?? []);
    } else if (isForMoney) {
      packages = RechargeLogic.getRechargeData(GOLD_PACKAGES, [GOLD_PACKAGES]);
    }
    return packages.sort((a, b) => a.num - b.num);
  }

  /** Draws a package of gold or colour gold, with its price and the gift for the player's legion. */
  private onRenderRechargeGold(index: number, item: UiOf<'Recharge/package'>): void {
    const offer = this.m_aryGold[index];
    if (CharData.isRMBBuyColorGold(offer.id)) showColourGold(item, offer);
    else showGold(item, offer);
    showPrice(item, offer);
    showLegionGift(item, offer.factiongift ?? '');
    item.onClick(this, this.gotoPay, [offer]);
  }

  /** Buys a package. If the player has too little colour gold for it, shows where to get more. */
  private gotoPay({ id, num: price }: Offer): void {
    const colourGold = GameDataConfig.RESOURCE_ID_COLOR_GOLD;
    const costsColourGold = CharData.isColorGoldSwitch(FOR_COLOR_GOLD, id);
    if (costsColourGold && CharData.getBaseAttr(colourGold) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: colourGold, demandNum: price });
    else RechargeLogic.sendPlayerRechargeReq({ id });
  }
}
