import { Text } from '../../core/texts';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { nextPrice } from '../../core/nextPrice';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { GameDataConfig } from '../../core/GameDataConfig';
import { RechargeTab } from '../../core/RechargeTab';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import { BagData } from '../../items/BagData';
import { BagLogic } from '../../items/BagLogic';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { VipLogic } from '../../shop/VipLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MarchStatus } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { type RMapMarchingChangeData, showItem } from './marchPanel';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// Hunting on the treasure map costs stamina. In this window the player uses a stamina pack or buys one. He can buy only
// some packs a day, and more of them with a higher VIP level. After a purchase (`Buy`), the server's reply calls
// `TogetherBuyPurchase`, which offers to use the pack at once.
//
// The same window also describes the banner that protects a march from attacks.

const { RESOU_MAP_STAMINA_ID: STAMINA, RESOU_MAP_PROTECTION_ID: PROTECTION_BANNER, RMAP_POWER } = SysGameConfig;
/** Kind by which `VipData.getVipAnyTimes` knows the purchases of stamina packs. */
const STAMINA_PURCHASES = 13;
const STAMINA_TITLE_TEXT = 800248;
const PROTECT_TITLE_TEXT = Text.MARCH_PROTECT;
const LEFT_TEXT = 800245;
const MORE_BY_VIP_TEXT = 105699;
const NONE_LEFT_TEXT = Text.NO_PURCHASE_LEFT;
const USE_NOW_TEXT = 800280;

/** Pages of the controller `c_show`. */
enum Content {
  BANNER,
  BANNER_IN_AMBUSH,
  STAMINA,
}

/** Window for stamina packs, and for the banner that protects a march. */
export class RMapMarchingChange extends QF_Window<'Resource/RMapMarchingChange'> {
  private _ItemId = STAMINA;
  private _HeroUIdsStr = '';

  constructor() {
    super('Resource/RMapMarchingChange', { maskAlpha: 0 });
    this.view.getChild('Btn_use').onClick(this, this.Use);
    this.view.getChild('Btn_buy').onClick(this, this.Buy);
    this.view.getChild('Btn_Cancel').onClick(this, this.closeInterface);
  }

  /** Shows the item of the record, or stamina packs if the record names none. */
  override onDisplay(record: RMapMarchingChangeData | null = null): boolean {
    super.onDisplay(record);
    this._ItemId = record?.itemID || STAMINA;
    this._HeroUIdsStr = record?.heroUIdsStr ?? '';
    const isKnownItem = this._ItemId === STAMINA || this._ItemId === PROTECTION_BANNER;
    if (!isKnownItem) {
      report(`RMapMarchingChange shows only stamina packs and protection banners, not item ${this._ItemId}`);
      return false;
    }
    this.UpData();
    const { ProtoCampaign_CampaignTogetherBuyPurchaseReq: bought } = Proto.API;
    GameEventManager.onMsg(bought, this, this.TogetherBuyPurchase);
    GameEventManager.on(GameEventType.RECHARGE_UPDATA, this, this.UpData);
    // After a purchase or when a new day begins, the number of packs that the player can still buy changes.
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.UpData);
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
  }

  /** Stamina packs that the player has bought today, how many he may buy, and their prices in gold. */
  private get purchases(): { done: number; most: number; prices: string[] } {
    return {
      done: VipData.getBuyCount(RMAP_POWER),
      most: VipData.getVipAnyTimes(STAMINA_PURCHASES),
      prices: SysGameConfig.RESOU_MAP_PHYSICALSTRENGTHBUYGOLDCON,
    };
  }

  /**
   * Describes the item. For stamina packs, also shows the purchase; for a banner, watches the march that it protects.
   */
  private UpData(): void {
    const { view, _ItemId: item } = this;
    const template = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    view.getChild('text_name').text = template?.name ?? '';
    view.getChild('text_desc').text = template?.desc ?? '';
    showItem(view.getChild('com_icon'), item);
    const isStamina = item === STAMINA;
    if (this.m_strTitle)
      this.m_strTitle.text = TemplateReader.getLanguageById(isStamina ? STAMINA_TITLE_TEXT : PROTECT_TITLE_TEXT);
    view.getChild('Btn_use').enabled = isStamina && BagData.inst.getItemNum(item) > 0;
    if (!isStamina) {
      this.watch();
      timer.loop(200, this, this.watch);
      return;
    }

    const { done, most, prices } = this.purchases;
    // When the daily limit is reached, shows the price of the last pack.
    const price = nextPrice(prices, Math.min(done, most - 1));
    view.setPage('c_show', Content.STAMINA);
    view.getChild('com_gold').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('com_gold').title = price ?? '';
    view.getChild('text_time').text = TemplateReader.getLanguageById2(LEFT_TEXT, Math.max(0, most - done), most);
  }

  /** Updates whether the march that the banner would protect is in ambush. Closes the window if the march is gone. */
  private watch(): void {
    const march = ResouMapData.getMarchingDataByUid(this._HeroUIdsStr);
    if (!march) {
      this.closeWithPopups();
      return;
    }
    const isInAmbush = march.status === MarchStatus.AMBUSHES;
    this.view.setPage('c_show', isInAmbush ? Content.BANNER_IN_AMBUSH : Content.BANNER);
  }

  private Use(): void {
    if (this._ItemId === STAMINA && BagData.inst.getItemNum(STAMINA))
      BagLogic.sendUseItem({ itemID: STAMINA, itemNum: 1 });
  }

  /** Buys a stamina pack. `done`: packs that the player has bought today. `most`: his daily limit. */
  private Buy(): void {
    const { done, most, prices } = this.purchases;
    const isBelowLimit = done < most;
    if (isBelowLimit) {
      const price = Number(nextPrice(prices, done));
      if (!CharData.isShortOfGold(price)) VipLogic.sendCampaignTogetherBuyPurchase(RMAP_POWER);
      return;
    }
    // A higher VIP level may raise the limit.
    const limitAtTopVip = VipData.getVipAnyTimes(STAMINA_PURCHASES, true);
    if (most >= limitAtTopVip) {
      prompt(NONE_LEFT_TEXT);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(MORE_BY_VIP_TEXT),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
    });
  }

  /** After the player has bought a stamina pack, asks whether to use it now. */
  private TogetherBuyPurchase({ type, boo1: isBought }: Reply<'ProtoCampaign_CampaignTogetherBuyPurchaseReq'>): void {
    if (type !== RMAP_POWER || !isBought) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      content: TemplateReader.getLanguageById(USE_NOW_TEXT),
      popupID: MessageBoxID.RMAP_POWER_BUY,
      okHandler: Callback.of(this, this.Use),
    });
  }
}
