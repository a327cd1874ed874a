import type { ComPublicData } from '../../../core/ComPublicData';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { thenGuideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { Proto } from '../../../proto/Proto';
import { QF_Dialog } from '../../../ui/framework/QF_Dialog';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import {
  CardState,
  cardsOf,
  levelOf,
  type PictureKind,
  type PictureRow,
  stateOf,
  hasAction,
} from '../../pictures/pictureCards';

const CARDS_IN_VIEW = 5;
const CARDS_PER_SCROLL = 4;
/** Number of picture cards that stay visible before the card to which the list scrolls. */
const CARDS_BEFORE = 2;
const PALE_ALPHA = 0.35;

type Card = UiOf<'Picture/card'>;
const HEROES = 1;
const TROOPS = 2;
const KINDS: PictureKind[] = [HEROES, TROOPS];

/** Picture cards of all heroes and troop types. The player can activate and upgrade the cards of units that he owns. */
export class PictrueBook extends QF_Dialog<'Picture/picture'> {
  private readonly cards: Record<PictureKind, PictureRow[]> = { [HEROES]: [], [TROOPS]: [] };
  private readonly lists = {
    [HEROES]: this.view.getChild('list_Herospine'),
    [TROOPS]: this.view.getChild('list_Armyspine'),
  };
  private kind: PictureKind = HEROES;
  /**
   * Id of the card that the player opened last. 0 if it could not be activated or upgraded: the list then does not
   * scroll to the next card.
   */
  private openedId = 0;

  constructor() {
    super('Picture/picture');
    const { view } = this;
    for (const kind of KINDS) {
      this.lists[kind].setVirtual();
      this.lists[kind].setRenderer(this, (index: number, card: Card) => this.drawCard(kind, index, card));
      this.lists[kind].scrollPane!.on('scroll', this, this.showArrows);
    }
    view.getChild('btn_hero').onClick(this, () => this.showKind(HEROES));
    view.getChild('btn_army').onClick(this, () => this.showKind(TROOPS));
    view.getChild('btn_left').onClick(this, () => this.scrollBy(-CARDS_PER_SCROLL));
    view.getChild('btn_right').onClick(this, () => this.scrollBy(CARDS_PER_SCROLL));
    view.getChild('btn_prop').onClick(this, () => PictureBookLogic.sendProps());
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    PictureBookLogic.sendPicTureInfo();
    const { API } = Proto;
    for (const code of [API.ProtoHero_HeroGetPictureInfoReq, API.ProtoHero_HeroUpgradePictureReq])
      GameEventManager.onMsg(code, this, this.update);
    GameEventManager.on(GameEventType.HERO_PICPROP_CLOSE, this, this.afterCard);
    GameEventManager.on(GameEventType.GUIDE_OVER, this, () => this.afterCard(0));
    for (const kind of KINDS) this.cards[kind] = cardsOf(kind);
    if (record?.isBack()) this.update();
    else
      this.showKind(
        this.firstWaiting(HEROES) < 0 && this.firstWaiting(TROOPS) >= 0 && troopsAreOpen() ? TROOPS : HEROES,
      );
    return true;
  }

  private firstWaiting(kind: PictureKind): number {
    return this.cards[kind].findIndex(({ id }) => hasAction(kind, id));
  }

  private showKind(kind: PictureKind): void {
    if (kind === TROOPS && !troopsAreOpen()) {
      prompt(Text.TROOPS_OPEN_AT, FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_CAMP));
      kind = HEROES;
    }
    this.kind = kind;
    this.view.setPage('selectM', kind - 1);
    this.update();
    this.lists[kind].scrollToView(Math.max(this.firstWaiting(kind) - CARDS_BEFORE, 0), false, true);
    this.showArrows();
  }

  private update(): void {
    this.lists[this.kind].numItems = this.cards[this.kind].length;
    this.view.getChild('btn_hero').showRedPoint(this.firstWaiting(HEROES) >= 0);
    this.view.getChild('btn_army').showRedPoint(troopsAreOpen() && this.firstWaiting(TROOPS) >= 0);
    this.showArrows();
  }

  private drawCard(kind: PictureKind, index: number, card: Card): void {
    const { id, name } = this.cards[kind][index];
    const level = levelOf(kind, id);
    const picture = card.getChild('com_ani').getChild('lod_army');
    picture.url = kind === HEROES ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
    picture.grayed = level === undefined;
    picture.alpha = level === undefined && stateOf(kind, id) === CardState.NO_ACTION ? PALE_ALPHA : 1;
    card.getChild('text_name').text = name;
    card.getChild('com_star').visible = level !== undefined;
    card.getChild('com_star').setPage('c_star', level ?? 0);
    card.setPage('c_jh', stateOf(kind, id));
    card.offAll(this);
    card.onClick(this, () => this.openCard(kind, id));
  }

  private openCard(kind: PictureKind, id: number): void {
    this.openedId = hasAction(kind, id) ? id : 0;
    openPanel(PanelManageIdx.PICTRUESINGLEPROP, { type: kind, id }, thenGuideDone());
  }

  /**
   * Called when the popup of a card has closed. Plays the upgrade effect, then scrolls to the next card that can be
   * upgraded.
   */
  private afterCard(upgrades: number): void {
    this.update();
    const at = this.cards[this.kind].findIndex(({ id }) => id === this.openedId);
    const card = this.lists[this.kind].rowAt(at) as Card | null;
    if (!upgrades || !card) {
      this.scrollToNext();
      return;
    }
    const light = card.getChild('com_ani').getChild('ani_picture');
    light.visible = true;
    light.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(this, () => {
        light.visible = false;
        this.scrollToNext();
      }),
    );
  }

  private scrollToNext(): void {
    if (!this.openedId || hasAction(this.kind, this.openedId)) return;
    // Don't scroll while a visible card can be activated or upgraded: the player may be about to tap that card.
    const inView = this.cards[this.kind].slice(this.firstInView, this.firstInView + CARDS_IN_VIEW);
    if (inView.some(({ id }) => hasAction(this.kind, id))) return;
    const other: PictureKind = this.kind === HEROES ? TROOPS : HEROES;
    const next = this.firstWaiting(this.kind);
    if (next >= 0) this.lists[this.kind].scrollToView(Math.max(next - CARDS_BEFORE, 0), true, true);
    else if (this.firstWaiting(other) >= 0 && (other === HEROES || troopsAreOpen())) this.showKind(other);
  }

  // Scrolling the cards

  private get firstInView(): number {
    return Math.max(this.lists[this.kind].getFirstChildInView(), 0);
  }

  private scrollBy(by: number): void {
    const last = this.cards[this.kind].length - 1;
    this.lists[this.kind].scrollToView(Math.max(0, Math.min(this.firstInView + by, last)), true, true);
  }

  private showArrows(): void {
    const { kind, firstInView } = this;
    const some = (cards: PictureRow[]) => cards.some(({ id }) => hasAction(kind, id));
    this.view.getChild('btn_left').showRedPoint(some(this.cards[kind].slice(0, firstInView)));
    this.view.getChild('btn_right').showRedPoint(some(this.cards[kind].slice(firstInView + CARDS_IN_VIEW)));
  }

  /** The card that the tutorial points at. */
  getGuideGetActItem(): UiComponent | null {
    return (
      (this.kind === HEROES && (this.lists[HEROES].rowAt(this.firstWaiting(HEROES)) as UiComponent | null)) || null
    );
  }
}

const troopsAreOpen = () => FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
