import { Text } from '../../core/texts';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { nextPrice } from '../../core/nextPrice';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import { BagData } from '../../items/BagData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MarchStatus } from '../rules';
import { ResouMapData } from '../ResouMapData';
import * as staminaPacks from './staminaPacks';
import { type RMapMarchingChangeData, showItem } from './marchPanel';

// Describes an item for marches on the treasure map. Normally that is a stamina pack, which the player can use or buy here
// (`staminaPacks.ts`). For the banner that protects a march, the window has no buttons, but shows whether the march is in
// ambush.

const { RESOU_MAP_STAMINA_ID: STAMINA, RESOU_MAP_PROTECTION_ID: PROTECTION_BANNER } = SysGameConfig;
const STAMINA_TITLE_TEXT = 800248;
const LEFT_TEXT = 800245;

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
    this.view.getChild('Btn_use').onClick(this, staminaPacks.Use);
    this.view.getChild('Btn_buy').onClick(this, staminaPacks.Buy);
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
    GameEventManager.onMsg(bought, this, staminaPacks.TogetherBuyPurchase);
    GameEventManager.on(GameEventType.RECHARGE_UPDATA, this, this.UpData);
    // After a purchase or when a new day begins, the number of packs that the player can still buy changes.
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.UpData);
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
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
      this.m_strTitle.text = TemplateReader.getLanguageById(isStamina ? STAMINA_TITLE_TEXT : Text.MARCH_PROTECT);
    view.getChild('Btn_use').enabled = isStamina && BagData.inst.getItemNum(item) > 0;
    if (!isStamina) {
      this.watch();
      timer.loop(200, this, this.watch);
      return;
    }

    const { done: boughtPacks, most: dailyLimit, prices } = staminaPacks.purchasesToday();
    // When the daily limit is reached, shows the price of the last pack.
    const price = nextPrice(prices, Math.min(boughtPacks, dailyLimit - 1));
    const packsLeft = Math.max(0, dailyLimit - boughtPacks);
    view.setPage('c_show', Content.STAMINA);
    view.getChild('com_gold').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('com_gold').title = price ?? '';
    view.getChild('text_time').text = TemplateReader.getLanguageById2(LEFT_TEXT, packsLeft, dailyLimit);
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
}
