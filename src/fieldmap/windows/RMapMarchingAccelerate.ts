import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { placeAtBottom } from '../../ui/framework/placeAtBottom';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { MarchKind } from '../rules';
import { distanceTravelled, wayLength } from '../marches/ways';
import { makeRoom, showInterfaceAgain } from './makeRoom';
import { cellText, type MarchPanelData, showItem, useOrBuy, Offer } from './marchPanel';

// The player can speed up his march with items. This window lists them, and counts the time until the march arrives
// (`timeUpdate`). A player without the item buys one, which is used at once.
//
// After an item has been used, the server sends the changed march, which calls `setMatching`. When the march has
// arrived, the window closes.

/** Items that speed up a march, and the goods of the shop by which the player can buy them. */
const AccelerateItems = [
  { item: 40023, goods: 106001 },
  { item: 40024, goods: 106002 },
];
const BUY_SPEED_TEXT = 800207;
const REACHES_CELL_TEXT = 800012;
const REACHES_CART_TEXT = 801013;
const REACHES_BOSS_TEXT = 801014;

/** Window with items that speed up a march of the player. */
export class RMapMarchingAccelerate extends QF_Window<'Resource/RMapMarchingAccelerate'> {
  /** Key of the march. */
  HeroUIdsStr = '';

  constructor() {
    super('Resource/RMapMarchingAccelerate', { autoCenter: false, maskAlpha: 0 });
    this.view.getChild('list_item').setRenderer(this, this.showSpeedUp);
    this.view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
  }

  override resize(): void {
    super.resize();
    placeAtBottom(this.view);
  }

  /** Opens only while the march is moving. */
  override onDisplay(record: MarchPanelData | null = null): boolean {
    super.onDisplay(record);
    this.HeroUIdsStr = record?.heroUIdsStr ?? '';
    // Null if the march is not moving.
    if (!this._MarchDartData) return false;
    this.setMatching();
    timer.loop(100, this, this.timeUpdate);
    GameEventManager.on(GameEventType.RMAP_MARCHING_UPDATA, this, this.setMatching);
    // Hides the interface of the map below this window.
    makeRoom();
    return true;
  }

  protected override belongingsChanged(): void {
    this.setMatching();
  }

  override onHide(): void {
    super.onHide();
    showInterfaceAgain();
  }

  /** The march while it is moving, otherwise null. */
  private get _MarchDartData(): MarchingClass | null {
    const march = ResouMapData.getMarchingDataByUid(this.HeroUIdsStr);
    return march?.getMarchIsOperational() ? march : null;
  }

  /** Shows the leader of the march and the items. Closes the window if the march has arrived. */
  private setMatching(): void {
    const { _MarchDartData: march } = this;
    if (!march) {
      this.closeWithPopups();
      return;
    }
    const leader = HeroData.getHeroById(march.heroViewId);
    ComSlot.createEx(this.view.getChild('lod_icon'), {
      type: ComSlot.HERO,
      itemID: march.heroViewId,
      itemValue: leader?.lv,
      star: leader?.star,
      potential: leader?.potential,
      heroRank: leader?.rank,
    });
    this.view.getChild('bar').max = wayLength(march.marchRouteInfos);
    this.view.getChild('list_item').numItems = AccelerateItems.length;
    this.timeUpdate();
  }

  /** Shows how far the march has come, and when it will arrive. */
  private timeUpdate(): void {
    const { _MarchDartData: march, view } = this;
    const secondsLeft = march ? march.estimateTime - CharData.time : 0;
    if (!march || secondsLeft <= 0) {
      this.closeWithPopups();
      return;
    }
    view.getChild('txt_time').text = TimeUtil.numberToTime(secondsLeft);
    view.getChild('txt_des').text = arrivalText(march);
    view.getChild('bar').value = distanceTravelled(march, CharData.time);
  }

  /** Draws an item that speeds up the march. If the player has none, the button buys one and uses it at once. */
  private showSpeedUp(index: number, row: UiOf<'Resource/RMapMarchingAccelerate.list_item_item'>): void {
    const { item, goods } = AccelerateItems[index];
    const template = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    // "type:currency:price"
    const cost = TemplateReader.getTemplateById(TemplateReader.SHOP, goods)?.cost ?? '';
    const [, currency, price] = cost.split(':').map(Number);
    const hasItem = BagData.inst.getItemNum(item) > 0;
    showItem(row.getChild('com_icon'), item);
    row.getChild('txt_name').text = template?.name ?? '';
    row.getChild('txt_des').text = template?.desc ?? '';
    row.setPage('c_use', hasItem ? Offer.USE : Offer.BUY);
    row.getChild('lod_moneyIcon').url = ResConfig.getUItemIconUrl(currency);
    row.getChild('text_moneyNum').text = String(price);
    const button = row.getChild('btn_OK');
    button.title = TemplateReader.getLanguageById(hasItem ? Text.USE : Text.BUY);
    button.offAll(this);
    button.onClick(this, () =>
      useOrBuy({
        title: BUY_SPEED_TEXT,
        item,
        price,
        popupID: MessageBoxID.RMAP_BUY_ACCELERATE,
        use: () => ResouMapLogic.sendSpeedMarching(this.HeroUIdsStr, goods),
      }),
    );
  }
}

/** Says when a team will reach its target: a cell, the boss, or an escort (a cart with goods). */
function arrivalText(march: MarchingClass): string {
  // In the king war, the player has teams of their own kind instead of troop groups.
  const teams = march.MapType ? ResouMapData.HMapMarchInfo : PlayerGroupsData.inst.getGroupsArray();
  const uid = march.groupUid || march.heroUIdsStr;
  const team = teams.find(({ nUID }) => nUID === uid)?.strName ?? '';
  const time = TimeUtil.getDateTimeStr(march.estimateTime, TimeUtil.hms);
  const followed = march.followHeroUidStr ? ResouMapData.getMarchingDataByUid(march.followHeroUidStr) : null;
  if (followed?.marchingType === MarchKind.ESCORT)
    return TemplateReader.getLanguageById2(REACHES_CART_TEXT, team, time, followed.playerName);
  if (followed?.marchingType === MarchKind.BOSS) return TemplateReader.getLanguageById2(REACHES_BOSS_TEXT, team, time);
  return TemplateReader.getLanguageById2(REACHES_CELL_TEXT, team, time, cellText(march.aimsData.point));
}
