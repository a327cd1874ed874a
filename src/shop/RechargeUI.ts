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
import { TemplateReader, type RowOf } from '../core/TemplateReader';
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
import { showVipProgress } from './vipProgress';

type Offer = RowOf<typeof TemplateReader.RECHARGE> & { count?: number };

const PACKAGES = 1;
const VIP_PAGE = 2;
const SECOND_PLATFORM = '202';
const ARROW_DOWN = 2;
const { ColorGoldSwitchType_R2C: FOR_MONEY, ColorGoldSwitchType_C2G: FOR_COLOR_GOLD } = ColorGoldSwitchType;

/**
 * Page that sells gold for money. If colour gold (a second currency) is in use, this page sells colour gold for money,
 * and a second page (`isColorGold`) sells gold for colour gold.
 */
export class RechargeUI extends Page<'Recharge/ReChangeUI'> {
  private m_aryGold: Offer[] = [];

  constructor(private readonly isColorGold: boolean) {
    super('Recharge/ReChangeUI');
    const { view } = this;
    view.getChild('lst_goods').setRenderer(this, this.onRenderRechargeGold);
    view
      .getChild('com_vip')
      .getChild('btn_tequan')
      .onClick(this, () => GameEventManager.event(GameEventType.RECHARGE_VIP, VIP_PAGE));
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
    const hasStrip = !this.isColorGold && !!hostPage.loginParams?.vip_info;
    this.view.setPage('c_KX', hasStrip);
    if (hasStrip) this.updateKX();
    this.m_aryGold = this.getAryGold();
    this.view.getChild('lst_goods').numItems = this.m_aryGold.length;
    showVipProgress(this.view.getChild('com_vip'));
  }

  /** Offers of this page, cheapest first. */
  private getAryGold(): Offer[] {
    const offers: Offer[] = CharData.isColorGoldSwitch()
      ? (CharData.m_mapColorGoldSwitch[this.isColorGold ? FOR_COLOR_GOLD : FOR_MONEY] ?? []).flatMap(
          (id) => TemplateReader.getTemplateById(TemplateReader.RECHARGE, id) ?? [],
        )
      : this.isColorGold
        ? []
        : RechargeLogic.getRechargeData(PACKAGES, [PACKAGES]);
    return offers.sort((a, b) => a.num - b.num);
  }

  private onRenderRechargeGold(index: number, item: UiOf<'Recharge/package'>): void {
    const offer = this.m_aryGold[index];
    const { id, num, money, icon, symbol, factiongift } = offer;
    const buysColorGold = CharData.isRMBBuyColorGold(id);
    const costsColorGold = !buysColorGold && CharData.isColorGoldSwitch(FOR_COLOR_GOLD, id);
    const isFirst = !RechargeLogic.getRechargeTimes(id);
    const resource = buysColorGold ? GameDataConfig.RESOURCE_ID_COLOR_GOLD : GameDataConfig.RESOURCE_ID_GOLD;
    item.setPage('c_paywhat', buysColorGold);
    item.setPage('c_double', isFirst ? 0 : 1);
    item.setPage('c_cost', costsColorGold);
    item.getChild('lod_money').url = `ui://Recharge/${icon}${buysColorGold ? '_diamond' : ''}`;
    const goods = item.getChild('com_goods');
    goods.icon = ResConfig.getUItemIconUrl(resource);
    goods.title = String(buysColorGold ? CharData.getRMBExchangeColorGold(num) : money);
    const bonus = item.getChild('com_goods_more');
    bonus.visible = !buysColorGold;
    bonus.icon = goods.icon;
    bonus.title = String(isFirst ? money : offer.rebateGold);
    item.getChild('lbl_cost').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_COLOR_GOLD);
    item.getChild('lbl_cost').title = String(num);
    item.getChild('text_price1').text = symbol;
    item.getChild('text_price2').text = String(num);
    this.showLegionGift(item, factiongift ?? '');
    item.onClick(this, this.gotoPay, [offer]);
  }

  private showLegionGift(item: UiOf<'Recharge/package'>, gift: string): void {
    const slot = item.getChild('com_icon');
    const isShown = !!gift && LegionData.isHaveLegion();
    slot.visible = isShown;
    item.setPage('type', isShown ? 0 : 1);
    if (!isShown) return;
    ComSlot.setComSlot(slot, gift, true).setOnClick(false);
    slot.onClick(this, this.onClickcomGift, [gift, slot]);
  }

  private gotoPay({ id, num }: Offer): void {
    const colorGold = GameDataConfig.RESOURCE_ID_COLOR_GOLD;
    const lacks = CharData.isColorGoldSwitch(FOR_COLOR_GOLD, id) && CharData.getBaseAttr(colorGold) < num;
    if (lacks) openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: colorGold, demandNum: num });
    else RechargeLogic.sendPlayerRechargeReq({ id });
  }

  /**
   * Shows the content of `factiongift`, a gift that only members of a legion see in the offer. `click.stop` prevents
   * that the same tap also starts a purchase.
   */
  private onClickcomGift(gift: string, button: UiObject, click: PointerInfo): void {
    click.stop();
    const itemOf = (entry: unknown) => itemRow(splitList(entry)[0]?.split(':')[1]);
    const box = itemOf(itemOf(gift)?.data);
    if (!box) return;
    const ArrowState = button.localToStage(0, 0).y > stage.height / 2 ? ARROW_DOWN : 0;
    openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
      title: box.name,
      reward: box.data,
      ArrowState,
      BoxCom: button,
    });
  }

  private updateKX(): void {
    const isFirst = String(hostPage.testChannel) !== SECOND_PLATFORM;
    this.view.setPage('c_type', isFirst ? 0 : 1);
    this.view.getChild('btn_blue1').setPage('c_type', isFirst ? 0 : 2);
    const banner = splitList(TemplateReader.getGameConfig(Setting.ACTIVITY_PICTURES))
      .map((entry) => entry.split(':'))
      .find(([channel]) => channel === (isFirst ? '75' : '138'));
    this.view.getChild('gp_banner').url = banner ? ResConfig.getActivityOpenBg(banner[3]) : '';
  }
}
