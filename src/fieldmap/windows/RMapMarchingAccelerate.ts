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
import type { MarchingClass } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { MarchKind } from '../rules';
import { distanceTravelled, wayLength } from '../ways';
import { makeRoom } from './makeRoom';
import { cellText, type MarchPanelData, showItem, useOrBuy } from './marchPanel';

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

  override onDisplay(record: MarchPanelData | null = null): boolean {
    super.onDisplay(record);
    this.HeroUIdsStr = record?.heroUIdsStr ?? '';
    if (!this._MarchDartData) return false;
    this.setMatching();
    timer.loop(100, this, this.timeUpdate);
    GameEventManager.on(GameEventType.RMAP_MARCHING_UPDATA, this, this.setMatching);
    makeRoom(true);
    return true;
  }

  protected override belongingsChanged(): void {
    this.setMatching();
  }

  override onHide(): void {
    super.onHide();
    makeRoom(false);
  }

  /** The march while it is moving, otherwise null. */
  private get _MarchDartData(): MarchingClass | null {
    const march = ResouMapData.getMarchingDataByUid(this.HeroUIdsStr);
    return march?.getMarchIsOperational() ? march : null;
  }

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

  private timeUpdate(): void {
    const { _MarchDartData: march } = this;
    const secondsLeft = march ? march.estimateTime - CharData.time : 0;
    if (!march || secondsLeft <= 0) {
      this.closeWithPopups();
      return;
    }
    const teams = march.MapType ? ResouMapData.HMapMarchInfo : PlayerGroupsData.inst.getGroupsArray();
    const team = teams.find(({ nUID }) => nUID === (march.groupUid || march.heroUIdsStr))?.strName ?? '';
    const time = TimeUtil.getDateTimeStr(march.estimateTime, TimeUtil.hms);
    const followed = march.followHeroUidStr ? ResouMapData.getMarchingDataByUid(march.followHeroUidStr) : null;
    this.view.getChild('txt_time').text = TimeUtil.numberToTime(secondsLeft);
    this.view.getChild('txt_des').text =
      followed?.marchingType === MarchKind.ESCORT
        ? TemplateReader.getLanguageById2(REACHES_CART_TEXT, team, time, followed.playerName)
        : followed?.marchingType === MarchKind.BOSS
          ? TemplateReader.getLanguageById2(REACHES_BOSS_TEXT, team, time)
          : TemplateReader.getLanguageById2(REACHES_CELL_TEXT, team, time, cellText(march.aimsData.point));
    this.view.getChild('bar').value = distanceTravelled(march, CharData.time);
  }

  private showSpeedUp(index: number, row: UiOf<'Resource/RMapMarchingAccelerate.list_item_item'>): void {
    const { item, goods } = AccelerateItems[index];
    const template = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    const cost = TemplateReader.getTemplateById(TemplateReader.SHOP, goods)?.cost ?? '';
    const [, currency, price] = cost.split(':').map(Number);
    const owned = BagData.inst.getItemNum(item) > 0;
    showItem(row.getChild('com_icon'), item);
    row.getChild('txt_name').text = template?.name ?? '';
    row.getChild('txt_des').text = template?.desc ?? '';
    row.setPage('c_use', owned ? 0 : 1);
    row.getChild('lod_moneyIcon').url = ResConfig.getUItemIconUrl(currency);
    row.getChild('text_moneyNum').text = String(price);
    const button = row.getChild('btn_OK');
    button.title = TemplateReader.getLanguageById(owned ? Text.USE : Text.BUY);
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
