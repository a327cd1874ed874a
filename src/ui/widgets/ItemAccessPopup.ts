import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback, type Fn } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { QF_Window } from '../framework/QF_Window';
import { ComSlot } from './ComSlot';
import { ItemAccessPopupData } from './ItemAccessPopupData';
import * as sources from './itemSources';
import type { Place, Source } from './itemSources';

type PlaceRow = UiOf<'Item/ItemAccess_group.list_item'>;

const LIGHT = '#FFF7E7';
const DARK = '#626668';
const LEGION_JOIN_LINK = ['-1:620', 'close:1'] as const;
const ROW = 'ui://Item/ItemAccessPopup.lst_Access_item';
const ROW_WITH_PLACES = 'ui://Item/ItemAccess_group';
const RESOURCES_WITH_OFFERS: number[] = [
  GameDataConfig.RESOURCE_ID_SILVER,
  GameDataConfig.RESOURCE_ID_FOOD,
  GameDataConfig.RESOURCE_ID_MU,
  GameDataConfig.RESOURCE_ID_SHI,
  GameDataConfig.RESOURCE_ID_TIE,
];

/** Lists where an item can be obtained, with a link to each place. Other panels can embed it as a page. */
export class ItemAccessPopup extends QF_Window<'Item/ItemAccessPopup'> {
  /** The record of the popup that was opened last. */
  static ItemInfo: ItemAccessPopupData | null = null;

  isShow = false;
  private readonly embedded: boolean;
  /** Copied from the record, because records are reused when another popup opens. */
  private wantedItem: Pick<ItemAccessPopupData, 'itemID' | 'demandNum' | 'owned'> = {
    itemID: 0,
    demandNum: 0,
    owned: null,
  };
  private list: Source[] = [];
  private chosenSource: Source | null = null;
  private chosenPlace: number | null = null;
  private onNextHide: Callback | null = null;
  private textColor = DARK;

  /** With `component`, the popup works as a page on that component of another panel. */
  constructor(component?: UiOf<'Item/ItemAccessPopup'>) {
    super(component ? undefined : 'Item/ItemAccessPopup');
    this.embedded = !!component;
    if (component) this.m_comBase = component;
    const list = this.view.getChild('lst_Access');
    list.itemProvider = (index) => (ItemAccessPopup.ItemType(this.list[index]) ? ROW_WITH_PLACES : ROW);
    list.setRenderer(this, this.drawSource);
    list.on('clickitem', this, (row: UiComponent) => this.onClickAccess(list.itemIndexOf(row)));
  }

  static DropFromSort(a: Source, b: Source): number {
    return sources.compareSources(a, b, ItemAccessPopup.ItemInfo?.itemID ?? 0);
  }

  /** Whether the source leads to one of several cities, stages or chapters, so that the player must choose one. */
  static ItemType(source: Source): boolean {
    return sources.hasPlaces(source);
  }

  static isBdOpen(source: Source): { isBd: boolean; isOpen: boolean } {
    return sources.isBdOpen(source);
  }

  static CityWarIsCant(): boolean {
    return sources.CityWarIsCant();
  }

  static isBagRes(): boolean {
    return sources.isBagRes(ItemAccessPopup.ItemInfo?.itemID ?? 0);
  }

  /** Sets a callback that runs once when the popup is hidden next, even if the player chose nothing. */
  onClickGoTo(owner: object | null, method: Fn, args: unknown[] = []): void {
    this.onNextHide = Callback.of(owner, method, args);
  }

  override onDisplay(record: ItemAccessPopupData): boolean {
    if (record.isBack()) return false;
    if (record.itemID === GameDataConfig.RESOURCE_ID_GOLD) {
      if (!ManageBasis.CharData.isShortOfGold(record.demandNum)) openPanel(PanelManageIdx.RECHARGE_DLG);
      return false;
    }
    if (RESOURCES_WITH_OFFERS.includes(record.itemID)) ManageBasis.classes.TriggerGiftLogic.sendLackRes(record.itemID);
    this.textColor = record.color ? LIGHT : DARK;
    record.color = false;
    this.chosenSource = null;
    this.chosenPlace = null;
    this.onNextHide = null;
    const previousRecord = ItemAccessPopup.ItemInfo;
    ItemAccessPopup.ItemInfo = record;
    if (previousRecord && previousRecord !== record) previousRecord.recover();
    const { itemID, demandNum, owned } = record;
    this.wantedItem = { itemID, demandNum, owned };
    this.fill(record);
    super.onDisplay(record);
    this.isShow = true;
    return true;
  }

  /**
   * Updates the amounts and whether each source is available. The order stays, so that no row moves under the player's
   * finger.
   */
  protected override belongingsChanged(): void {
    this.showOwned();
    this.view.getChild('lst_Access').numItems = this.list.length;
  }

  override onHideSuccess(): void {
    super.onHideSuccess();
    this.finish();
  }

  override resize(): void {
    if (!this.embedded) super.resize();
  }

  /** Follows the tapped source, but only if the item can be obtained there now. */
  onClickAccess(index: number): void {
    const source = this.list[index];
    if (!source || source.funid === FunctionManageIdx.ACTIVITY_HERO || !this.mayOpen(source)) return;
    if (sources.hasPlaces(source)) return;
    if (sources.lacksLegion(source) || sources.leadsToItem(source, this.itemId)) this.choose(source, null);
  }

  private get itemId(): number {
    return this.wantedItem.itemID;
  }

  private mayOpen(source: Source): boolean {
    const id = source.funid;
    return id <= 0 || FunctionManage.inst.IsOpenAndPrompt(id);
  }

  private fill(record: ItemAccessPopupData): void {
    const { view } = this;
    const { itemID, memo } = record;
    ComSlot.setComSlot(view.getChild('com_icon'), `${ComSlot.ITEM}:${itemID}:0`, false).setOnClick(false);
    view.getChild('text_name').text = itemName(itemID);
    this.showOwned();
    view.getChild('text_reward').text = '';
    const notes = view.getChild('text_notes');
    notes.text = memo;
    notes.color = this.textColor;
    // Dark text is used on a light background, light text on the panel's dark one.
    view.setPage('c_light', this.textColor === LIGHT);
    view.setPage('c_note', memo.trim() ? 1 : 0);
    this.list = sources.sourcesOf(itemID);
    view.setPage('c_noway', this.list.length ? 0 : 1);
    const list = view.getChild('lst_Access');
    list.numItems = this.list.length;
    list.scrollPane?.scrollTop();
  }

  private showOwned(): void {
    const { itemID, demandNum } = this.wantedItem;
    const owned = this.wantedItem.owned ?? ComFunConfig.getOwned(itemID);
    this.view.getChild('text_count').text = demandNum
      ? ComFunConfig.frameAbridgeColorCurrAndNeed(owned, demandNum)
      : TemplateReader.getLanguageById(Text.YOU_OWN) + ComFunConfig.frameValue(owned);
  }

  private drawSource(index: number, row: UiComponent): void {
    const source = this.list[index];
    row.getChild('title').text = source.name;
    const obstacle = sources.obstacleOf(source, this.itemId);
    row.setPage('status', obstacle ? 1 : 0);
    const inner = row.findChild('list') as UiList | null;
    if (!inner) {
      row.getChild('text_why').text = obstacle;
      return;
    }
    const places = sources.placesOf(source);
    inner.itemRenderer = (at, placeRow) => this.drawPlace(source, places[at], placeRow, obstacle);
    inner.numItems = places.length;
    inner.resizeToFit();
    row.height = inner.y + inner.height + 10;
  }

  private drawPlace(source: Source, place: Place, row: PlaceRow, obstacle: string): void {
    const why = obstacle || place.why;
    row.getChild('title').text = place.name;
    row.getChild('text_pro').text = why;
    for (const name of ['title', 'text_go'] as const) row.getChild(name).color = this.textColor;
    row.setPage('c_light', this.textColor === LIGHT);
    row.setPage('c_Show', why || !place.open ? 1 : 0);
    row.touchable = place.open;
    row.offAll(this);
    row.onClick(this, () => {
      if (this.mayOpen(source)) this.choose(source, place.id);
    });
  }

  private choose(source: Source, place: number | null): void {
    this.chosenSource = source;
    this.chosenPlace = place;
    if (this.embedded) this.finish();
    else this.closeInterface();
  }

  /** Runs the callback that `onClickGoTo` has set, then follows the link of the source that the player has chosen. */
  private finish(): void {
    if (!this.isShow && !this.embedded) return;
    this.isShow = false;
    const { onNextHide: hook, chosenSource: chosen } = this;
    this.onNextHide = null;
    this.chosenSource = null;
    hook?.run();
    if (!chosen) return;
    const [link, params] = sources.lacksLegion(chosen)
      ? LEGION_JOIN_LINK
      : [chosen.pl_id, sources.linkParameters(chosen, this.itemId, this.wantedItem.demandNum, this.chosenPlace)];
    ManageBasis.PanelManage.Jump(link, params, this);
  }
}
