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
import { QF_Window } from '../framework/QF_Window';
import { ComSlot } from './ComSlot';
import type { ItemAccessPopupData } from './ItemAccessPopupData';
import { isBagRes, lacksLegion, leadsToItem } from './itemSources';
import { CityWarIsCant, isBdOpen } from './sourceNeeds';
import { compareSources, sourcesOf } from './sourceOrder';
import { linkParameters } from './sourceLinks';
import { hasPlaces, type Source } from './sourcePlaces';
import { drawSourceRow } from './sourceRows';

const LIGHT_TEXT_COLOR = '#FFF7E7';
const DARK_TEXT_COLOR = '#626668';
/** Link and parameters for a player who must join a legion first. */
const LEGION_JOIN_LINK = ['-1:620', 'close:1'] as const;
const SOURCE_ROW = 'ui://Item/ItemAccessPopup.lst_Access_item';
const SOURCE_ROW_WITH_PLACES = 'ui://Item/ItemAccess_group';
/** Resources for which the shop may offer a pack when the player lacks them. */
const RESOURCES_WITH_PACKS: number[] = [
  GameDataConfig.RESOURCE_ID_SILVER,
  GameDataConfig.RESOURCE_ID_FOOD,
  GameDataConfig.RESOURCE_ID_MU,
  GameDataConfig.RESOURCE_ID_SHI,
  GameDataConfig.RESOURCE_ID_TIE,
];

/**
 * Lists the sources of an item: where the player can obtain it. Some sources lead to several places, such as cities, of
 * which he taps one. Other panels can embed the popup as a page.
 *
 * A tap on a source (`onClickAccess`) or on one of its places calls `choose`, which closes the popup. When it has
 * closed, `finish` follows the link of the source. As a page, the popup stays open, and `choose` calls `finish` at
 * once.
 */
export class ItemAccessPopup extends QF_Window<'Item/ItemAccessPopup'> {
  /** The record of the popup that was opened last, for the static functions. */
  static ItemInfo: ItemAccessPopupData | null = null;

  /** Whether the popup is open. False when `finish` has run, but a page stays open. */
  isShow = false;
  /** Whether the popup is a page of another panel. Then it stays open after a choice. */
  private readonly isEmbedded: boolean;
  /** Copied from the record, because records are reused when another popup opens. */
  private wantedItem: Pick<ItemAccessPopupData, 'itemID' | 'demandNum' | 'owned'> = {
    itemID: 0,
    demandNum: 0,
    owned: null,
  };
  private listedSources: Source[] = [];
  /** What the player has tapped, until `finish`. `place` is null for a source without separate places. */
  private chosen: { source: Source; place: number | null } | null = null;
  /** Set by `onClickGoTo`, until `finish`. */
  private hideCallback: Callback | null = null;
  private textColor = DARK_TEXT_COLOR;

  /** With `component`, the popup works as a page on that component of another panel. */
  constructor(component?: UiOf<'Item/ItemAccessPopup'>) {
    super(component ? undefined : 'Item/ItemAccessPopup');
    this.isEmbedded = !!component;
    if (component) this.m_comBase = component;
    const list = this.view.getChild('lst_Access');
    list.itemProvider = (index) => (hasPlaces(this.listedSources[index]) ? SOURCE_ROW_WITH_PLACES : SOURCE_ROW);
    list.setRenderer(this, this.drawSource);
    list.on('clickitem', this, (row: UiComponent) => this.onClickAccess(list.itemIndexOf(row)));
  }

  /**
   * Sets a callback that `finish` runs: usually it closes the caller's window. Despite the name, it also runs if the
   * player closes the popup without a choice.
   */
  onClickGoTo(owner: object | null, method: Fn, args: unknown[] = []): void {
    this.hideCallback = Callback.of(owner, method, args);
  }

  /** Lists the sources of an item. For gold, the window where the player can buy gold opens instead. */
  override onDisplay(record: ItemAccessPopupData): boolean {
    // The player has left the popup for another panel: don't reopen the popup when that panel closes.
    if (record.isBack()) return false;
    const { itemID, demandNum, owned } = record;
    if (itemID === GameDataConfig.RESOURCE_ID_GOLD) {
      // `isShortOfGold` asks a player who has too little whether he wants to buy gold.
      const hasAsked = ManageBasis.CharData.isShortOfGold(demandNum);
      if (!hasAsked) openPanel(PanelManageIdx.RECHARGE_DLG);
      return false;
    }
    // The server may then offer a pack with this resource.
    if (RESOURCES_WITH_PACKS.includes(itemID)) ManageBasis.classes.TriggerGiftLogic.sendLackRes(itemID);
    this.textColor = record.color ? LIGHT_TEXT_COLOR : DARK_TEXT_COLOR;
    this.wantedItem = { itemID, demandNum, owned };
    // Forgets the source that the player has chosen when the popup was open before.
    this.chosen = this.hideCallback = null;
    const previousRecord = ItemAccessPopup.ItemInfo;
    ItemAccessPopup.ItemInfo = record;
    if (previousRecord && previousRecord !== record) previousRecord.recover();

    this.fill(record);
    super.onDisplay(record);
    this.isShow = true;
    return true;
  }

  /** Shows the item, a note about it, and its sources. */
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
    view.setPage('c_light', this.hasLightText);
    view.setPage('c_note', memo.trim() !== '');
    this.listedSources = sourcesOf(itemID);
    view.setPage('c_noway', !this.listedSources.length);
    const list = view.getChild('lst_Access');
    list.numItems = this.listedSources.length;
    list.scrollPane?.scrollTop();
  }

  /** Light text is used on the panel's own dark background, dark text on a light one. */
  private get hasLightText(): boolean {
    return this.textColor === LIGHT_TEXT_COLOR;
  }

  /** Shows the owned amount, with the needed one if there is one: "3/10". */
  private showOwned(): void {
    const { itemID, demandNum } = this.wantedItem;
    const owned = this.wantedItem.owned ?? ComFunConfig.getOwned(itemID);
    this.view.getChild('text_count').text = demandNum
      ? ComFunConfig.frameAbridgeColorCurrAndNeed(owned, demandNum)
      : TemplateReader.getLanguageById(Text.YOU_OWN) + ComFunConfig.frameValue(owned);
  }

  private drawSource(index: number, row: UiComponent): void {
    const source = this.listedSources[index];
    drawSourceRow(row, source, this.itemId, { color: this.textColor, isLight: this.hasLightText }, (place) => {
      if (this.mayOpen(source)) this.choose(source, place.id);
    });
  }

  /**
   * Updates the amounts and whether each source is available. The order stays, so that no row moves under the player's
   * finger.
   */
  protected override belongingsChanged(): void {
    this.showOwned();
    this.view.getChild('lst_Access').numItems = this.listedSources.length;
  }

  override resize(): void {
    if (!this.isEmbedded) super.resize();
  }

  /** Called when the player taps a source. Chooses it, but only if the item can be obtained there now. */
  onClickAccess(index: number): void {
    const source = this.listedSources[index];
    // A tap on a source of hero events does nothing.
    if (!source || source.funid === FunctionManageIdx.ACTIVITY_HERO) return;
    if (!this.mayOpen(source)) return;
    // `drawSource` gives each place a listener of its own.
    if (hasPlaces(source)) return;
    // If the player lacks a legion for this source, `finish` leads to the window for joining one.
    if (lacksLegion(source) || leadsToItem(source, this.itemId)) this.choose(source, null);
  }

  private get itemId(): number {
    return this.wantedItem.itemID;
  }

  /** Whether the player has unlocked the feature of the source. If not, a message says when he will. */
  private mayOpen({ funid: feature }: Source): boolean {
    const isForEverybody = feature <= 0;
    return isForEverybody || FunctionManage.inst.IsOpenAndPrompt(feature);
  }

  /** Closes the popup. `finish` then follows the link of the chosen source. */
  private choose(source: Source, place: number | null): void {
    this.chosen = { source, place };
    if (this.isEmbedded) this.finish();
    else this.closeInterface();
  }

  override onHideSuccess(): void {
    super.onHideSuccess();
    this.finish();
  }

  /** Runs the callback that `onClickGoTo` has set, then follows the link of the source that the player has chosen. */
  private finish(): void {
    if (!this.isShow) return;
    this.isShow = this.isEmbedded;
    const { hideCallback: callback, chosen } = this;
    // Callback and link are used only once.
    this.hideCallback = null;
    this.chosen = null;
    callback?.run();
    if (!chosen) return;

    const { PanelManage } = ManageBasis;
    const { source, place } = chosen;
    if (lacksLegion(source)) {
      PanelManage.Jump(...LEGION_JOIN_LINK, this);
      return;
    }
    const { itemID, demandNum } = this.wantedItem;
    PanelManage.Jump(source.pl_id, linkParameters(source, itemID, demandNum, place), this);
  }

  // Questions of other panels about sources

  static readonly ItemType = hasPlaces;
  static readonly isBdOpen = isBdOpen;
  static readonly CityWarIsCant = CityWarIsCant;

  /** Compares two sources of the item for which the popup was opened last. */
  static DropFromSort(a: Source, b: Source): number {
    return compareSources(a, b, ItemAccessPopup.ItemInfo?.itemID ?? 0);
  }

  /** Whether the bag has a pack of the resource for which the popup was opened last. */
  static isBagRes(): boolean {
    return isBagRes(ItemAccessPopup.ItemInfo?.itemID ?? 0);
  }
}
