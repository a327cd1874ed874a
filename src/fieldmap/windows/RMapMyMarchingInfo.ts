import { PlayerGroupsLogic } from '../../citywar/PlayerGroupsLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { itemName } from '../../core/names';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { cargo } from '../../events/escortRules';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { sendViewHeroInfo } from '../../social/viewBelongings';
import { QF_Window } from '../../ui/framework/QF_Window';
import { placeAtBottom } from '../../ui/framework/placeAtBottom';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { MarchKind, MarchStatus } from '../rules';
import { cellText, type MarchPanelData, showItem } from './marchPanel';
import { MarchView, viewOfMarch } from './MarchView';
import { carriedBy, carriedIds } from './marchPack';
import { drawHero } from './marchHeroRow';
import { heal, setAutoPick } from './marchCommands';

// Window at the lower edge of the screen with the heroes, the speed, the load and the target of a march. What else it
// shows depends on whose march it is (`MarchView`). For his own march, the player also sees the resources that it
// carries, and items that heal its heroes.
//
// `update` runs twice a second, because the march moves and gathers. The details of its heroes are requested when the
// window opens: the reply calls `HeroInfoUpData`. The window closes when the march arrives or changes what it does.

type Details = Reply<'ProtoGroups_GroupsGetHeroInfoReq'>;

/** Ids of the items that heal heroes. */
const ShowReturnHpId = [20176, 20177, 20178];
const A_CART_TEXT = 1128006;
enum HeroPage {
  EMPTY = 0,
  HERO = 4,
  HIDDEN = 5,
}

/** While a march is hiding, these views do not show its heroes. */
const VIEWS_HIDING_HEROES = [MarchView.ENEMY, MarchView.FOREIGN_CART, MarchView.PROTECTED];
/** While a march is hiding, a tap on its heroes does not open their details in these views. */
const VIEWS_HIDING_DETAILS = [MarchView.ENEMY, MarchView.FOREIGN_CART, MarchView.KING_WAR];

/** In these views, items stand to the right of the heroes: for healing, or the goods of a cart. */
const VIEWS_WITH_ITEMS = [MarchView.OWN, MarchView.OWN_CART, MarchView.FOREIGN_CART];
const WIDTH_WITHOUT_ITEMS = 754;

const MS_BETWEEN_UPDATES = 500;
/** Shorter, so that the window closes as soon as the march arrives. */
const MS_BETWEEN_STATUS_CHECKS = 100;

/** Window with the details of a march. */
export class RMapMyMarchingInfo extends QF_Window<'Resource/RMapMyMarchingInfo'> {
  /** Key of the march. */
  HeroUIdsStr = '';
  ShowMarchingType = MarchView.OWN;
  /** What the march was doing when the window opened. When this changes, the window closes. */
  private Marchstatus = MarchStatus.MOVES;
  private HeroDetailedInfo: Details | null = null;
  /** Ids of the resources that a march can carry. */
  private ShowSuppliesId: number[] = [];
  /** The amount of each resource. The button `Btn_Pack` opens another list of them, with bars. */
  private readonly amounts = this.view.getChild('list_items');
  private readonly amountsWithBars = this.view.getChild('com_bag').getChild('list_items');
  private readonly healingItems = this.view.getChild('com_bag2').getChild('lst_item');

  constructor() {
    super('Resource/RMapMyMarchingInfo', { autoCenter: false, maskAlpha: 0 });
    const { view } = this;
    view.getChild('list_member').setRenderer(this, this.showHero);
    this.amounts.setRenderer(this, this.showAmount);
    this.amountsWithBars.setRenderer(this, this.showAmountWithBar);
    this.healingItems.setRenderer(this, this.showHealingItem);
    view
      .getChild('Btn_player')
      .onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: this.march?.playerID }));
    view.getChild('Btn_Pack').onSwitch(this, () => {
      const isPackOpen = view.getController('c_Pack').selectedIndex === 1;
      view.setPage('c_Pack', !isPackOpen);
      this.resize();
    });
    view.getChild('btn_autoset').onClick(this, () => this.march && setAutoPick(this.march));
  }

  override resize(): void {
    super.resize();
    placeAtBottom(this.view);
  }

  /** Shows the march and requests the details of its heroes. */
  override onDisplay(record: MarchPanelData | null = null): boolean {
    super.onDisplay(record);
    this.HeroUIdsStr = record?.heroUIdsStr ?? '';
    const { march } = this;
    const isMapOpen = !!ResouMapData.TiledResInt;
    if (!march || !isMapOpen) return false;

    const { view } = this;
    this.ShowMarchingType = viewOfMarch(march);
    view.setPage('c_Troop', this.ShowMarchingType);
    view.width = VIEWS_WITH_ITEMS.includes(this.ShowMarchingType) ? view.initWidth : WIDTH_WITHOUT_ITEMS;
    this.ShowSuppliesId = carriedIds();
    this.showLeader(march);
    const escortRewards = view.getChild('lst_item');
    fillRewards(escortRewards, rewardsOf(march));
    // The list of what the march carries is closed at first.
    view.setPage('c_Pack', false);
    // The reply about the heroes contains the number of troops. Until it arrives, the number of the previous march
    // would stay visible.
    view.getChild('Text_TroopNum').text = '';
    view.getChild('btn_autoset').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO_QH);

    this.update();
    timer.loop(MS_BETWEEN_UPDATES, this, this.update);
    this.Marchstatus = march.status;
    timer.loop(MS_BETWEEN_STATUS_CHECKS, this, this.closeAfterChange);
    GameEventManager.onMsg(Proto.API.ProtoGroups_GroupsGetHeroInfoReq, this, this.HeroInfoUpData);
    PlayerGroupsLogic.sendGroupsGetHeroInfo(march.playerID, march.heroUIdsStr);
    return true;
  }

  private get march(): MarchingClass | null {
    return ResouMapData.getMarchingDataByUid(this.HeroUIdsStr);
  }

  /** Shows the picture of the hero who leads the march, unless the march hides its heroes. */
  private showLeader(march: MarchingClass): void {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, march.heroViewId);
    const isShown = hero && !this.areHeroesHidden(march);
    this.view.getChild('com_leader').getChild('lod_leader').url = isShown ? ResConfig.getHeroPicUrl(hero.id, 'a') : '';
  }

  private areHeroesHidden(march: MarchingClass): boolean {
    return march.hideEndTime > CharData.time && VIEWS_HIDING_HEROES.includes(this.ShowMarchingType);
  }

  /** Shows the speed, load, target and heroes of the march, and to its owner also what it carries. */
  private update(): void {
    const { view, march } = this;
    const isMapOpen = !!ResouMapData.TiledResInt;
    if (!march || !isMapOpen) {
      this.closeInterface();
      return;
    }
    const { collectionPspd: gatheredPerHour } = march;
    const loadShare = march.collectionLoad ? ResouMapData.getItemArrWeight(march) / march.collectionLoad : 0;
    view.getChild('Text_Name').text = march.playerName;
    view.getChild('Text_SpeedNum').text = String(march.speedShow);
    view.getChild('Text_Troop_get').text = ComFunConfig.frameValue(gatheredPerHour);
    view.getChild('Text_WeightNum').text = `${Math.min(100, Math.floor(loadShare * 100))}%`;
    view.getChild('Text_destinationNum').text = targetText(march);
    view.getChild('list_member').numItems = MAX_TEAM_HEROES;
    this.amounts.numItems = this.ShowSuppliesId.length;
    // Only the owner can open the list with bars, and heal the heroes.
    this.amountsWithBars.numItems = march.IsMy() ? this.ShowSuppliesId.length : 0;
    this.healingItems.numItems = march.IsMy() ? ShowReturnHpId.length : 0;
  }

  private HeroInfoUpData(reply: Details): void {
    this.HeroDetailedInfo = reply;
    this.view.getChild('Text_TroopNum').text = ComFunConfig.frameValue(num(reply.groupPower));
    this.update();
  }

  /** Closes the window when the march does something else than before, for example when it arrives. */
  private closeAfterChange(): void {
    const status = this.march?.status;
    // The window stays open if the owner sends his returning march to a new target.
    const isSentAgain = this.Marchstatus === MarchStatus.RETURNS && status === MarchStatus.MOVES;
    if (isSentAgain) this.Marchstatus = MarchStatus.MOVES;
    if (status !== this.Marchstatus || status === MarchStatus.ENDED) this.closeInterface();
  }

  /** Draws a hero of the march, or an empty place. Some views hide the heroes of a march that is hiding. */
  private showHero(index: number, row: UiOf<'Resource/march_hero'>): void {
    const { march, ShowMarchingType: view } = this;
    if (!march) return;
    const hero = march.heroSInfo[index];
    const usualPage = hero ? HeroPage.HERO : HeroPage.EMPTY;
    // The page `HIDDEN` shows "?" and hides all that is drawn below.
    row.setPage('c_Show', this.areHeroesHidden(march) ? HeroPage.HIDDEN : usualPage);
    row.offAll(this);
    if (!hero) {
      row.getChild('lod_bg').url = ComSlot.ICON_BG[1];
      return;
    }
    drawHero(row, hero, this.HeroDetailedInfo);
    const isOfPlayer = march.playerID > 0;
    const areDetailsHidden = march.hideEndTime > CharData.time && VIEWS_HIDING_DETAILS.includes(view);
    if (isOfPlayer && !areDetailsHidden)
      row.onClick(this, () => sendViewHeroInfo({ playerUID: march.playerID, heroUID: hero.uid }));
  }

  private showAmount(index: number, row: UiOf<'Resource/RMapMyMarchingInfo.list_items_item'>): void {
    const id = this.ShowSuppliesId[index];
    row.getChild('icon').url = ResConfig.getUItemIconUrl(id);
    row.getChild('text_resnum').text = ComFunConfig.frameValue(carriedBy(this.march).get(id) ?? 0);
  }

  /** Draws a resource with a bar for its share of everything that the march carries. */
  private showAmountWithBar(index: number, row: UiOf<'Resource/RMapMyMarchingInfo.com_bag.list_items_item'>): void {
    const resource = this.ShowSuppliesId[index];
    const carried = carriedBy(this.march);
    const amount = carried.get(resource) ?? 0;
    row.getChild('icon').url = ResConfig.getUItemIconUrl(resource);
    row.getChild('text_Supplies').text = itemName(resource);
    row.getChild('text_resnum').text = ComFunConfig.frameValue(amount);
    row.getChild('bar').max = [...carried.values()].reduce((sum, count) => sum + count, 0) || 100;
    row.getChild('bar').value = amount;
  }

  private showHealingItem(index: number, row: UiOf<'Resource/RMapMyMarchingInfo.com_bag2.lst_item_item'>): void {
    const item = ShowReturnHpId[index];
    row.getChild('title').text = TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.desc ?? '';
    showItem(row.getChild('com_slot_item'), item);
    row.offAll(this);
    row.onClick(this, () => this.march && heal(this.march, item));
  }

  override onHide(): void {
    super.onHide();
    this.HeroDetailedInfo = null;
    GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA, [false]);
  }
}

/** Rewards of an escort (a cart with goods): for its owner when it arrives, or for a player who raids it. */
function rewardsOf(march: MarchingClass): string {
  if (march.marchingType !== MarchKind.ESCORT) return '';
  const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, march.escortQuality);
  return march.IsMy()
    ? cargo([cart?.reward1 ?? '', march.escortRewardStr], march.escortRewardRate)
    : (cart?.rewards3 ?? '');
}

/** Where a march goes: to an escort that it follows, or to a cell. */
function targetText(march: MarchingClass): string {
  const followed = march.followHeroUidStr ? ResouMapData.getMarchingDataByUid(march.followHeroUidStr) : null;
  const followsCart = followed?.marchingType === MarchKind.ESCORT;
  return followsCart ? TemplateReader.getLanguageById(A_CART_TEXT) : cellText(march.aimsData.point);
}
