import type { ComPublicData } from '../../../core/ComPublicData';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { thenGuideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { clamp } from '../../../engine/clamp';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { Proto } from '../../../proto/Proto';
import { QF_Dialog } from '../../../ui/framework/QF_Dialog';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import { cardsOf, type PictureRow, canImprove, CardState, levelOf, stateOf } from '../../pictures/pictureCards';
import { PictureKind } from '../../pictures/pictureRules';
import { press } from '../shared/press';
import { ResConfig } from '../../../core/ResConfig';

const CARDS_IN_VIEW = 5;
const CARDS_PER_SCROLL = 4;
/** Number of picture cards that stay visible before the card to which the list scrolls. */
const CARDS_BEFORE = 2;
const HEROES = PictureKind.HERO;
const TROOPS = PictureKind.TROOP;
const KINDS: PictureKind[] = [HEROES, TROOPS];

/**
 * The picture book: a card for each hero and troop type. The player can create the picture of a unit that he owns, and
 * then upgrade it; both give attributes. `canImprove` says whether he can do either now.
 *
 * `showKind` shows the cards of heroes or of troops. A tap on a card opens the popup that creates or upgrades its
 * picture (`openCard`). When the popup closes, `afterCard` scrolls to the next card that can be upgraded.
 */
export class PictrueBook extends QF_Dialog<'Picture/picture'> {
  private readonly cards: Record<PictureKind, PictureRow[]> = { [HEROES]: [], [TROOPS]: [] };
  private readonly lists = {
    [HEROES]: this.view.getChild('list_Herospine'),
    [TROOPS]: this.view.getChild('list_Armyspine'),
  };
  private kind: PictureKind = HEROES;
  /**
   * Id of the card that the player has opened to improve its picture; 0 if there is none. When its picture cannot be
   * improved any more, the list scrolls to the next card.
   */
  private openedId = 0;

  constructor() {
    super('Picture/picture');
    const { view } = this;
    for (const kind of KINDS) {
      this.lists[kind].setVirtual();
      this.lists[kind].setRenderer(this, (index: number, card: Card) => {
        const row = this.cards[kind][index];
        drawCard(kind, row, card);
        press(card, this, () => this.openCard(kind, row.id));
      });
      this.lists[kind].scrollPane!.on('scroll', this, this.showArrows);
    }
    view.getChild('btn_hero').onClick(this, () => this.showKind(HEROES));
    view.getChild('btn_army').onClick(this, () => this.showKind(TROOPS));
    view.getChild('btn_left').onClick(this, () => this.scrollBy(-CARDS_PER_SCROLL));
    view.getChild('btn_right').onClick(this, () => this.scrollBy(CARDS_PER_SCROLL));
    view.getChild('btn_prop').onClick(this, () => PictureBookLogic.sendProps());
  }

  /** Opens the picture book with the heroes, or with the troops if only their pictures can be created or upgraded. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    PictureBookLogic.sendPicTureInfo();
    const { API } = Proto;
    for (const code of [API.ProtoHero_HeroGetPictureInfoReq, API.ProtoHero_HeroUpgradePictureReq])
      GameEventManager.onMsg(code, this, this.update);
    GameEventManager.on(GameEventType.HERO_PICPROP_CLOSE, this, this.afterCard);
    // During the tutorial, `canImprove` is true for all own heroes, so the list could not scroll to the next card.
    GameEventManager.on(GameEventType.GUIDE_OVER, this, () => this.afterCard(0));
    for (const kind of KINDS) this.cards[kind] = cardsOf(kind);
    const isReturning = record?.isBack();
    const canOnlyImproveTroops = !this.canImproveAny(HEROES) && this.canImproveAny(TROOPS);
    // A player who returns from another window finds the tab that he left.
    if (isReturning) this.update();
    else this.showKind(canOnlyImproveTroops ? TROOPS : HEROES);
    return true;
  }

  /** Index of the first card whose picture can be created or upgraded; -1 if there is none. */
  private firstToImprove(kind: PictureKind): number {
    return this.cards[kind].findIndex(({ id }) => canImprove(kind, id));
  }

  /** Whether any picture of this kind can be created or upgraded. The player's level unlocks the troops. */
  private canImproveAny(kind: PictureKind): boolean {
    const isOpen = kind === HEROES || troopsAreOpen();
    return isOpen && this.firstToImprove(kind) >= 0;
  }

  /**
   * Shows the cards of heroes or of troops and scrolls to the first picture that can be created or upgraded. Until the
   * troops are unlocked, their tab shows the heroes and a message.
   */
  private showKind(kind: PictureKind): void {
    if (kind === TROOPS && !troopsAreOpen()) {
      prompt(Text.TROOPS_OPEN_AT, FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_CAMP));
      kind = HEROES;
    }
    this.kind = kind;
    this.view.setPage('selectM', kind === TROOPS);
    this.update();
    this.lists[kind].scrollToView(Math.max(this.firstToImprove(kind) - CARDS_BEFORE, 0), false, true);
    // `update` has drawn the arrows for the previous position of the list.
    this.showArrows();
  }

  private update(): void {
    this.lists[this.kind].numItems = this.cards[this.kind].length;
    this.view.getChild('btn_hero').showRedPoint(this.canImproveAny(HEROES));
    this.view.getChild('btn_army').showRedPoint(this.canImproveAny(TROOPS));
    this.showArrows();
  }

  private openCard(kind: PictureKind, id: number): void {
    this.openedId = canImprove(kind, id) ? id : 0;
    openPanel(PanelManageIdx.PICTRUESINGLEPROP, { type: kind, id }, thenGuideDone());
  }

  /**
   * Called when the popup of a card has closed, with the number of upgrades that the player made there. Plays an effect
   * on the card if there were any, then scrolls to the next card.
   */
  private afterCard(upgrades: number): void {
    this.update();
    const openedIndex = this.cards[this.kind].findIndex(({ id }) => id === this.openedId);
    const openedCard = this.lists[this.kind].rowAt(openedIndex) as Card | null;
    if (!upgrades || !openedCard) {
      this.scrollToNext();
      return;
    }
    const effect = openedCard.getChild('com_ani').getChild('ani_picture');
    effect.playOnce(Callback.of(this, this.scrollToNext));
  }

  /**
   * After the player has improved a picture as far as possible, scrolls to the next one that he can improve. If there is
   * none among the heroes, continues with the troops, and the other way round.
   */
  private scrollToNext(): void {
    const { kind, openedId } = this;
    const isFinished = !!openedId && !canImprove(kind, openedId);
    const visibleCards = this.cards[kind].slice(this.firstInView, this.firstInView + CARDS_IN_VIEW);
    // The player may be about to tap a visible card: don't scroll then.
    if (!isFinished || visibleCards.some(({ id }) => canImprove(kind, id))) return;
    const next = this.firstToImprove(kind);
    const otherKind = kind === HEROES ? TROOPS : HEROES;
    if (next >= 0) this.lists[kind].scrollToView(Math.max(next - CARDS_BEFORE, 0), true, true);
    else if (this.canImproveAny(otherKind)) this.showKind(otherKind);
  }

  // Scrolling the cards

  private get firstInView(): number {
    return Math.max(this.lists[this.kind].getFirstChildInView(), 0);
  }

  private scrollBy(cardCount: number): void {
    const last = this.cards[this.kind].length - 1;
    this.lists[this.kind].scrollToView(clamp(this.firstInView + cardCount, 0, last), true, true);
  }

  /** Draws red dots on the arrows if pictures to the left or right of the view can be created or upgraded. */
  private showArrows(): void {
    const { kind, firstInView } = this;
    const canImproveSome = (cards: PictureRow[]) => cards.some(({ id }) => canImprove(kind, id));
    this.view.getChild('btn_left').showRedPoint(canImproveSome(this.cards[kind].slice(0, firstInView)));
    this.view.getChild('btn_right').showRedPoint(canImproveSome(this.cards[kind].slice(firstInView + CARDS_IN_VIEW)));
  }

  /** The card that the tutorial points at: the first hero whose picture can be created or upgraded. */
  getGuideGetActItem(): UiComponent | null {
    if (this.kind !== HEROES) return null;
    return this.lists[HEROES].rowAt(this.firstToImprove(HEROES)) as UiComponent | null;
  }
}

const troopsAreOpen = () => FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);

// The card of a hero or troop type in the picture book.

/** Tints that let the picture of a unit whom the player cannot collect look like a shadow. */
const SHADOW = '#4c4550';
const BRIGHT = '#ffffff';
const DARK_GROUND_ALPHA = 0.45;

type Card = UiOf<'Picture/card'>;

/**
 * Draws the card of a hero or troop type. Until the player has collected the card, its picture is grey, and only a
 * shadow while he cannot collect it.
 */
function drawCard(kind: PictureKind, { id, name, potential, quality }: PictureRow, card: Card): void {
  const level = levelOf(kind, id);
  const isCollected = level !== undefined;
  const state = stateOf(kind, id);
  const isOutOfReach = !isCollected && state === CardState.NO_ACTION;
  const picture = card.getChild('com_ani').getChild('lod_army');
  picture.url = kind === PictureKind.HERO ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
  picture.grayed = !isCollected;
  picture.color = isOutOfReach ? SHADOW : BRIGHT;
  // Colours are numbered one higher than grades.
  const color = Number(kind === PictureKind.HERO ? potential : quality) + 1;
  const ground = card.getChild('lod_bg');
  ground.url = ResConfig.getInnHeroHalfBgUrl(color);
  ground.alpha = isOutOfReach ? DARK_GROUND_ALPHA : 1;
  card.getChild('lod_frame').url = ResConfig.getInnHeroIconFrameUrl(color);
  card.getChild('text_name').text = name;
  card.getChild('com_star').visible = isCollected;
  card.getChild('com_star').setPage('c_star', level ?? 0);
  card.setPage('c_jh', state);
}
