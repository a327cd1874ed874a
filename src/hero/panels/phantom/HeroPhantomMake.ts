import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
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
import { type Card, entryOf, HERO_SKIN, nameSkin, skinOf, sortedBy, TROOP_SKIN } from './cards';
import { type HeroPhantomMakeParam, CardTab } from './phantomRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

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
  private tab = CardTab.HEROES;
  /** The listed cards, which the player can choose as materials. */
  private cards: Card[] = [];
  /** The chosen cards in the two slots for materials. */
  private readonly materials: [Card | null, Card | null] = [null, null];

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
    view.getChild('btn_show').selected = true;
    for (const name of ['btn_show', 'btn_change'] as const) view.getChild(name).onClick(this, this.reloadCards);
    view
      .getChild('btn_see')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_PHANTOM_MAKE_PRIVIEW, { quality: this.quality + 1, type: this.tab }),
      );
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_PHANTOM }));
    view.getChild('btn_get').onClick(this, this.onClickGet);
  }

  /**
   * Opens the window with the cards for heroes or for troops. The tabs are hidden until cards for troops are unlocked.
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

  private clear(): void {
    this.materials.fill(null);
    this.update();
  }

  private changeTab(tab: CardTab): void {
    if (tab === this.tab) return;
    this.tab = tab;
    this.materials.fill(null);
    this.reloadCards();
  }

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
    const skinType = this.tab === CardTab.TROOPS ? TROOP_SKIN : HERO_SKIN;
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
    const { view, quality, isComplete } = this;
    const list = view.getChild('list_item_choosed');
    list.clearSelection();
    list.numItems = this.cards.length;
    this.cards.forEach((card, index) => this.isChosen(card) && list.addSelection(index));
    this.materials.forEach((card, index) => {
      const slot = view.getChild(MATERIAL_SLOTS[index]);
      if (card) ComSlot.setComSlot(slot, entryOf(card), false).setOnClick(false);
      else ComSlot.clear(slot);
      slot.setPage('equiped', !!card);
      slot.setPage('is_show', !card);
    });

    // The quality of the new card and, after both materials are chosen, the chance that making it succeeds.
    view.getChild('btn_get').enabled = isComplete;
    const target = view.getChild('btn_item0');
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
    row.grayed = this.quality > 0 && qualityOf(card) !== this.quality;
  }

  /** Chooses a card as material, or removes it if it is chosen already. Both materials must have the same quality. */
  private onClickCard(index: number): void {
    const card = this.cards[index];
    if (this.isChosen(card))
      this.materials[this.materials.findIndex((material) => material && uidOf(material) === uidOf(card))] = null;
    else if (this.isComplete) prompt(NO_MORE_TEXT);
    else if (this.quality && qualityOf(card) !== this.quality) prompt(Text.ONE_QUALITY);
    else this.materials[this.materials[0] ? 1 : 0] = card;
    this.draw();
  }

  private removeMaterial(slot: number): void {
    if (!this.materials[slot]) return;
    this.materials[slot] = null;
    this.draw();
  }

  /** Makes a new card out of the chosen ones. Asks first if a hero or troop type wears one of them. */
  private onClickGet(): void {
    if (!this.isComplete) return;
    const uids = this.chosen.map(uidOf);
    if (!this.chosen.some(isWorn)) {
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

  /** Quality of the chosen cards; 0 if none is chosen. */
  private get quality(): number {
    const [card] = this.chosen;
    return card ? qualityOf(card) : 0;
  }

  private get chosen(): Card[] {
    return this.materials.filter((card) => card !== null);
  }

  /** Whether both materials are chosen. */
  private get isComplete(): boolean {
    return this.chosen.length === MATERIAL_SLOTS.length;
  }

  private isChosen(card: Card): boolean {
    return this.chosen.some((chosen) => uidOf(chosen) === uidOf(card));
  }
}

/** Text such as "40%": the chance to make a phantom card of this quality. */
export function chanceOf(quality: number): string {
  // "quality:chance,…", with the chance in ten-thousandths.
  const chances = splitList(TemplateReader.getGameConfig(Setting.PHANTOM_CHANCES)).map((entry) =>
    entry.split(':').map(Number),
  );
  const [, chance] = chances.find(([target]) => target === quality) ?? [];
  return `${(chance ?? 0) / 100}%`;
}

const qualityOf = (card: Card) => Number(skinOf(card)?.quality) || 0;

const uidOf = (card: Card) => num(card.phantomBodyUid);

const isWorn = (card: Card) => num(card.bindUid) !== 0;
