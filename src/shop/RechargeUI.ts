import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import type { UiObject } from '../engine/ui/UiObject';
import type { UiOf } from '../engine/ui/UiComponent';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { openAddress } from '../platform/openAddress';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { Proto } from '../proto/Proto';
import { ComSlot } from '../ui/widgets/ComSlot';
import { RechargeLogic } from './RechargeLogic';
import { Page } from '../ui/framework/Page';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { RechargePage } from './RechargeUIData';
import { showVipProgress } from './vipProgress';
import { type Offer, showColourGold, showGold, showPrice } from './goldPackage';

/** `type` and `fun` of gold packages in the table `RECHARGE`. */
const GOLD_PACKAGES = 1;
const { ColorGoldSwitchType_R2C: FOR_MONEY, ColorGoldSwitchType_C2G: FOR_COLOR_GOLD } = ColorGoldSwitchType;

/** How the player pays on this page. */
export enum GoldPage {
  FOR_MONEY,
  FOR_COLOUR_GOLD,
}

/** Pages of the controller "type". */
enum LegionGift {
  SHOWN,
  NONE,
}

/** Platforms that give their own members (`vip_info`) benefits in the game. */
const PLATFORMS = {
  first: { page: 0, buttonPage: 0, pictureKind: '75' },
  second: { page: 1, buttonPage: 2, pictureKind: '138' },
};
/** `testChannel` of the host page on the second platform. */
const SECOND_PLATFORM = '202';

/**
 * Page that sells gold for money. If colour gold (a second currency) is in use, this page sells colour gold for money,
 * and a second page sells gold for colour gold.
 */
export class RechargeUI extends Page<'Recharge/ReChangeUI'> {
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
    const hasPlatformOffers = this.kind === GoldPage.FOR_MONEY && !!hostPage.loginParams?.vip_info;
    this.view.setPage('c_KX', hasPlatformOffers);
    if (hasPlatformOffers) this.updateKX();
    this.m_aryGold = this.getAryGold();
    this.view.getChild('lst_goods').numItems = this.m_aryGold.length;
    showVipProgress(this.view.getChild('com_vip'));
  }

  /** Offers of this page, cheapest first. */
  private getAryGold(): Offer[] {
    return this.offers().sort((a, b) => a.num - b.num);
  }

  private offers(): Offer[] {
    if (CharData.isColorGoldSwitch()) {
      const payment = this.kind === GoldPage.FOR_MONEY ? FOR_MONEY : FOR_COLOR_GOLD;
      const ids = CharData.m_mapColorGoldSwitch[payment] ?? [];
      return ids.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.RECHARGE, id) ?? []);
    }
    return this.kind === GoldPage.FOR_MONEY ? RechargeLogic.getRechargeData(GOLD_PACKAGES, [GOLD_PACKAGES]) : [];
  }

  /** Draws a package of gold or colour gold, with its price and the gift for the player's legion. */
  private onRenderRechargeGold(index: number, item: UiOf<'Recharge/package'>): void {
    const offer = this.m_aryGold[index];
    if (CharData.isRMBBuyColorGold(offer.id)) showColourGold(item, offer);
    else showGold(item, offer);
    showPrice(item, offer);
    this.showLegionGift(item, offer.factiongift ?? '');
    item.onClick(this, this.gotoPay, [offer]);
  }

  /** Shows the legion gift that comes with a package. Players without a legion do not see it. */
  private showLegionGift(item: UiOf<'Recharge/package'>, gift: string): void {
    const slot = item.getChild('com_icon');
    const isShown = !!gift && LegionData.isHaveLegion();
    slot.visible = isShown;
    item.setPage('type', isShown ? LegionGift.SHOWN : LegionGift.NONE);
    if (!isShown) return;
    ComSlot.setComSlot(slot, gift, true).setOnClick(false);
    slot.onClick(this, this.onClickcomGift, [gift, slot]);
  }

  private gotoPay({ id, num: price }: Offer): void {
    const colourGold = GameDataConfig.RESOURCE_ID_COLOR_GOLD;
    const costsColourGold = CharData.isColorGoldSwitch(FOR_COLOR_GOLD, id);
    if (costsColourGold && CharData.getBaseAttr(colourGold) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: colourGold, demandNum: price });
    else RechargeLogic.sendPlayerRechargeReq({ id });
  }

  /**
   * Shows the content of `factiongift`, a gift that only members of a legion see in the offer. `click.stop` prevents
   * that the same tap also starts a purchase.
   */
  private onClickcomGift(gift: string, button: UiObject, click: PointerInfo): void {
    click.stop();
    // The gift is an item that contains a box. The player is shown what this box contains.
    const giftItem = firstItemOf(gift);
    const box = firstItemOf(giftItem?.data);
    if (!box) return;
    const isInLowerHalf = button.localToStage(0, 0).y > stage.height / 2;
    openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
      title: box.name,
      reward: box.data,
      ArrowState: isInLowerHalf ? BubblePosition.ABOVE : BubblePosition.BELOW,
      BoxCom: button,
    });
  }

  /** Shows the banner and the buttons of the platform on which the player is a member. */
  private updateKX(): void {
    const isSecond = String(hostPage.testChannel) === SECOND_PLATFORM;
    const platform = isSecond ? PLATFORMS.second : PLATFORMS.first;
    this.view.setPage('c_type', platform.page);
    this.view.getChild('btn_blue1').setPage('c_type', platform.buttonPage);
    const banner = bannerOf(platform.pictureKind);
    this.view.getChild('gp_banner').url = banner === undefined ? '' : ResConfig.getActivityOpenBg(banner);
  }
}

/** Table row of the first item in rewards "type:id:count,…". */
function firstItemOf(rewards: unknown) {
  const [firstReward] = splitList(rewards);
  return itemRow(firstReward?.split(':')[1]);
}

/** The banner for a kind of picture. The setting has the form "kind:background:hero:banner,…". */
function bannerOf(pictureKind: string): string | undefined {
  const pictures = splitList(TemplateReader.getGameConfig(Setting.ACTIVITY_PICTURES)).map((entry) => entry.split(':'));
  const [, , , banner] = pictures.find(([kind]) => kind === pictureKind) ?? [];
  return banner;
}
