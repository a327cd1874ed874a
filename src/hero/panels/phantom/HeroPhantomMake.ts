import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { type Card, entryOf, nameSkin, qualityOf, skinOf, sortedBy, uidOf } from './cards';
import { chanceOf, Materials } from './Materials';
import { type HeroPhantomMakeParam, CardTab } from './phantomRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { SkinKind } from '../../../core/SkinKind';

const MAKE_REQUEST = Proto.API.ProtoPlayer_PlayerActivatePhantomBodyReq;
const NO_MORE_TEXT = 212138;
const ASK_WORN_TEXT = 212140;
const CHANCE_TEXT = 212142;
const CHOOSE_TEXT = 212146;
const SEND_DELAY_MS = 1500;
/** How often the animation plays while the player waits for the new card. */
const ANIMATION_ROUNDS = 2;
const ANY_JOB = -1;
const MATERIAL_SLOTS = ['btn_item1', 'btn_item2'] as const;

/**
 * Makes one phantom card out of two cards of the next lower quality. `update` lists the cards, and `onClickCard`
 * chooses the two. `startMaking` plays an animation, after which `send` requests the new card. The reply calls `clear`.
 */
export class HeroPhantomMake extends QF_Window<'Hero3/win_manufacture'> {
  /** Whether the window lists cards for heroes or for troops. */
  private tab = CardTab.HEROES;
  /** The listed cards, which the player can choose as materials. */
  private cards: Card[] = [];
  /** The two cards that the player has chosen. */
  private readonly materials = new Materials();

  constructor() {
    super('Hero3/win_manufacture');
    const { view } = this;
    const list = view.getChild('list_item_choosed');
    list.setVirtual();
    list.setRenderer(this, this.drawCard);
    list.onRowSwitch(this, (row: UiComponent) => this.onClickCard(list.itemIndexOf(row)));
    MATERIAL_SLOTS.forEach((name, slot) => view.getChild(name).onClick(this, this.removeMaterial, [slot]));
    view.getChild('btn_hero').onClick(this, this.changeTab, [CardTab.HEROES]);
    view.getChild('btn_army').onClick(this, this.changeTab, [CardTab.TROOPS]);
    // Worn cards are hidden until the player taps this button.
    view.getChild('btn_show').selected = true;
    for (const name of ['btn_show', 'btn_change'] as const) view.getChild(name).onClick(this, this.reloadCards);
    view
      .getChild('btn_see')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_PHANTOM_MAKE_PRIVIEW, { quality: this.materials.quality + 1, type: this.tab }),
      );
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_PHANTOM }));
    view.getChild('btn_get').onClick(this, this.onClickGet);
  }

  /**
   * Opens the window that makes a phantom card out of two others, for heroes or for troops. The tabs are hidden until
   * cards for troops are unlocked.
   */
  override onDisplay(record: HeroPhantomMakeParam): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.showAnimation(false);
    // `btn_item0` is the place of the new card.
    view.getChild('btn_item0').getChild('loader_content').url = 'ui://Common/img_hero';
    const hasTroopCards = FunctionManage.inst.IsOpen(FunctionManageIdx.ARMY_PHANTOM);
    view.setPage('c_open', !hasTroopCards);
    this.tab = record.type ? CardTab.TROOPS : CardTab.HEROES;
    view.setPage('c_tab', this.tab);
    GameEventManager.onMsg(MAKE_REQUEST, this, this.clear);
    this.clear();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /**
   * If the window is closed during the animation, sends the request for the new card at once instead of after the
   * animation.
   */
  override onHide(): void {
    timer.runTimer(this, this.send);
    super.onHide();
  }

  /** Called when the window opens, and when the reply with the new card has arrived. */
  private clear(): void {
    this.materials.clear();
    this.update();
  }

  private changeTab(tab: CardTab): void {
    if (tab === this.tab) return;
    this.tab = tab;
    this.materials.clear();
    this.reloadCards();
  }

  /** Called when the player has changed the tab or the order of the cards. */
  private reloadCards(): void {
    this.update();
    this.view.getChild('list_item_choosed').scrollToView(0);
  }

  /**
   * Lists the cards that can be used as materials: all except those of the highest quality. The player can hide worn
   * cards and reverse the order of the qualities.
   */
  private update(): void {
    const { view } = this;
    const hidesWorn = view.getChild('btn_show').selected;
    const isReversed = view.getChild('btn_change').selected;
    const skinType = this.tab === CardTab.TROOPS ? SkinKind.TROOP : SkinKind.HERO;
    const usableCards = CharData.getPhantomCardsByJob(ANY_JOB, skinType).filter((card) => {
      const isHidden = hidesWorn && isWorn(card);
      return qualityOf(card) < GameDataConfig.MAX_ITEM_QUALITY && !isHidden;
    });
    const qualityOrder = (card: Card) => (isReversed ? -qualityOf(card) : qualityOf(card));
    // Worn cards come last.
    this.cards = sortedBy(usableCards, (card) => [Number(isWorn(card)), qualityOrder(card), num(card.heroSkinId)]);
    const isEmpty = this.cards.length === 0;
    view.setPage('c_num', isEmpty);
    this.draw();
  }

  /** Draws the list of cards, the two chosen ones, and what can be made out of them. */
  private draw(): void {
    const { view, materials } = this;
    const list = view.getChild('list_item_choosed');
    list.clearSelection();
    list.numItems = this.cards.length;
    this.cards.forEach((card, index) => materials.slotOf(card) >= 0 && list.addSelection(index));
    materials.slots.forEach((card, index) => {
      const slot = view.getChild(MATERIAL_SLOTS[index]);
      if (card) ComSlot.setComSlot(slot, entryOf(card), false).setOnClick(false);
      else ComSlot.clear(slot);
      slot.setPage('equiped', !!card);
      slot.setPage('is_show', !card);
    });

    // The quality of the new card and, after both materials are chosen, the chance that making it succeeds.
    const { quality, isComplete } = materials;
    view.getChild('btn_get').enabled = isComplete;
    const target = view.getChild('btn_item0');
    // The new card has the next higher quality. Before a card is chosen, the highest quality is shown.
    target.getChild('lod_tab').url = ComSlot.HEROSKIN_ICON[quality ? quality + 1 : GameDataConfig.MAX_ITEM_QUALITY];
    target.getChild('text').text = isComplete
      ? TemplateReader.getLanguageById(CHANCE_TEXT, chanceOf(quality + 1))
      : TemplateReader.getLanguageById(CHOOSE_TEXT);
  }

  /** Draws a card of the list. Cards that cannot be combined with the chosen one are grey. */
  private drawCard(index: number, row: UiOf<'Hero3/win_manufacture.list_item_choosed_item'>): void {
    const card = this.cards[index];
    row.setPage('c_use', Number(card.bindTrenchNum) > 0);
    ComSlot.setComSlot(row.getChild('com_slot'), entryOf(card), false).setOnClick(false);
    nameSkin(row.getChild('text_name'), skinOf(card));
    row.grayed = !this.materials.suits(card);
  }

  /** Chooses a card as material, or removes it if it is chosen already. Both materials must have the same quality. */
  private onClickCard(index: number): void {
    const { materials } = this;
    const card = this.cards[index];
    const slot = materials.slotOf(card);
    if (slot >= 0) materials.slots[slot] = null;
    else if (materials.isComplete) prompt(NO_MORE_TEXT);
    else if (!materials.suits(card)) prompt(Text.ONE_QUALITY);
    else materials.add(card);
    this.draw();
  }

  private removeMaterial(slot: number): void {
    if (!this.materials.slots[slot]) return;
    this.materials.slots[slot] = null;
    this.draw();
  }

  /** Makes a new card out of the chosen ones. Asks first if a hero or troop type wears one of them. */
  private onClickGet(): void {
    const { cards, isComplete } = this.materials;
    if (!isComplete) return;
    const uids = cards.map(uidOf);
    if (!cards.some(isWorn)) {
      this.startMaking(uids);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_WORN_TEXT),
      okHandler: Callback.of(this, this.startMaking, [uids]),
    });
  }

  /**
   * Plays the animation and then requests the new card. `uids` are the cards that were chosen when the player tapped
   * the button. The player may choose other cards during the animation.
   */
  private startMaking(uids: number[]): void {
    const isAnimationPlaying = this.view.getChild('img_black').visible;
    if (isAnimationPlaying || Requests.isOpen(MAKE_REQUEST)) return;
    this.showAnimation(true);
    this.view.getChild('ani_get').setPlaySettings(0, -1, ANIMATION_ROUNDS);
    timer.once(SEND_DELAY_MS, this, this.send, [uids]);
  }

  private send(uids: number[]): void {
    this.showAnimation(false);
    PlayerLogic.sendPlayerMakePhantomBodyReq(uids);
  }

  private showAnimation(visible: boolean): void {
    this.view.getChild('img_black').visible = this.view.getChild('ani_get').visible = visible;
  }
}

const isWorn = (card: Card) => num(card.bindUid) !== 0;
