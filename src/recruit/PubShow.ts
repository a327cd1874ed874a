import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { CampData } from '../hero/troops/CampData';
import { CampLogic } from '../hero/troops/CampLogic';
import { CharData } from '../player/CharData';
import { ComHero } from '../ui/widgets/ComHero';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ObtainItemDialogData } from '../ui/widgets/ObtainItemDialogData';
import { showRewards } from '../ui/widgets/showRewards';
import { BuyType } from './BuyType';
import { type Drawn, isDuplicate } from './drawRecord';
import { showDrawCost } from './drawControls';
import { PubLogic, rewardEntry } from './PubLogic';
import type { PubShowParam } from './PubParams';
import { PubTab } from './PubTab';
import { RevealOrder } from './revealOrder';
import { askForMissingWishes } from './missingWishes';

type Card = UiOf<'Pub/show_card'>;

export enum PubShowState {
  NULL,
  ITEM_FILLING,
  ITEM_SHOW,
  HERO_SHOW,
  END,
}

const DRAW_SOUND = 141;
const { API } = Proto;
/** Requests for draws that this window can show. */
const DRAW_REQUESTS: readonly number[] = [
  API.ProtoHero_HeroGoldOneRecruitReq,
  API.ProtoHero_HeroGoldTenRecruitReq,
  API.ProtoHero_HeroWgbyRecruitReq,
];
const CARD_COUNT = 10;
/** Index of the large card in the middle of ten. */
const MIDDLE_CARD = 2;
const FADE_IN_MS = 100;
const MS_BETWEEN_CARDS = 300;
const HALO_MS = 400;
/** Colour of the grade SS. From this grade on, light breaks out of the back of a card before the card turns. */
const COLOR_WITH_LIGHT = GameDataConfig.HERO_QUALITY_SSS;
const BACKGROUND_PAGES: Partial<Record<PubTab, number>> = {
  [PubTab.God]: 1,
  [PubTab.CROSS_SERVER]: 2,
  [PubTab.HERORECUIT]: 3,
  [PubTab.Army_Normal]: 4,
  [PubTab.Army_Senior]: 4,
};
const AGAIN_TEXT = 105349;
const TEN_AGAIN_TEXT = 702265;
/** `resType` of `ComHero` with half of the hero's body, as in the tavern. */
const HALF_BODY = 11;
/** A hero with at least so many stars gets no arrow when the player can raise him to the next one. */
const STARS_WITHOUT_ARROW = 5;
/** Makes every hero and troop type more precious than any item. */
const UNIT_BONUS = 10;
/** Pages of the controller `c_hide`. The buttons are visible only in `DONE`. */
enum Progress {
  REVEALING,
  DONE,
  /** The player has drawn again, and the reply has not arrived yet. */
  WAITING,
}

/** Pages of the controller `c_type` of a card. */
enum CardKind {
  UNIT,
  ITEM,
}

/** Pages of the controller `c_state` of a card with souls: an arrow shows what the player can do with them. */
enum SoulArrow {
  NONE,
  NEXT_STAR,
  NEW_HERO,
}

/** Values of `type` of `ComHero`. */
enum Portrait {
  HERO = 1,
  TROOP = 3,
}

/**
 * Animation of the heroes and items that the player has drawn. When the window closes, it lists the rewards of all
 * draws since it opened.
 */
export class PubShow extends QF_Dialog<'Pub/Pubshow1'> {
  private readonly cards: Card[];
  private m_param!: PubShowParam;
  private m_curState = PubShowState.NULL;
  /** Rewards of all draws since the window opened, for the list at the end. */
  private m_obtainData = new ObtainItemDialogData();
  /** Rewards of the last draw that are shown as cards. */
  private m_aryItem: Drawn[] = [];
  private order: RevealOrder | null = null;
  /** Index of the most precious reward. Its card is larger than the others. */
  private bestEntry = 0;
  /** The card that has changed places with the large card in the middle of ten. */
  private cardInMiddle: Card;

  constructor() {
    super('Pub/Pubshow1');
    const { view } = this;
    this.cards = Array.from({ length: CARD_COUNT }, (_, i) => view.getChild(`btn_${i + 1}` as 'btn_1'));
    this.cardInMiddle = this.cards[MIDDLE_CARD];
    view.getChild('lod_bg').url = ResConfig.getPubShowBg();
    view.getChild('btn_close').onClick(this, this.finish);
    view.getChild('btn_ok').onClick(this, this.finish);
    view.getChild('btn_get').onClick(this, this.drawAgain);
    const forgetRewards = () => (this.m_obtainData = new ObtainItemDialogData());
    GameEventManager.on(GameEventType.SCENE_CHANGE_COMPLETE, PubShow, forgetRewards);
    this.coverScreen(view.getChild('lod_bg'));
  }

  isPlaying(): boolean {
    return [PubShowState.ITEM_FILLING, PubShowState.ITEM_SHOW, PubShowState.HERO_SHOW].includes(this.m_curState);
  }

  private nextCard(): void {
    this.order?.cardClosed();
  }

  /**
   * Adds the rewards of a draw to the list that is shown at the end. Equal gifts become one entry, in the place of the
   * first.
   */
  gather(reward: readonly Drawn[], gift: readonly string[]): void {
    const allRewards = this.m_obtainData;
    allRewards.item.push(...reward.map(rewardEntry));
    const giftCounts = new Map<string, number>();
    for (const entry of [...(allRewards.gift ?? []), ...gift]) {
      const [type, id, count] = entry.split(':');
      giftCounts.set(`${type}:${id}`, (giftCounts.get(`${type}:${id}`) ?? 0) + Number(count));
    }
    allRewards.gift = [...giftCounts].map(([item, count]) => `${item}:${count}`);
  }

  /**
   * Plays the animation of a draw. If the window reopens after another one has closed, it shows all rewards of the last
   * draw at once.
   */
  override onDisplay(record: PubShowParam): boolean {
    const isReopened = record.isPanelBack;
    super.onDisplay(record);
    this.m_param = record;
    const { view } = this;
    view.alpha = 0;
    Tween.to(view, { alpha: 1 }, FADE_IN_MS);
    view.setPage('c_function', BACKGROUND_PAGES[record.tab] ?? 0);
    const buttonText = record.buyType === BuyType.ONE ? AGAIN_TEXT : TEN_AGAIN_TEXT;
    view.getChild('btn_get').title = TemplateReader.getLanguageById(buttonText);
    this.updateCost();
    // The window of the previous hero is still visible when this event is sent, so the next one opens a moment later.
    GameEventManager.on(GameEventType.COMMON_HERO_SHOW_HIDE, this, () => timer.callLater(this, this.nextCard));
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.requestFailed);
    if (!isReopened) this.gather(record.reward, record.gift);
    this.prepareCards();
    if (isReopened) this.showAllCards();
    else {
      QF_SoundManager.playOtherSound(DRAW_SOUND);
      this.playOpening();
    }
    return true;
  }

  /** Called when any request has failed. After a failed draw, the player can try again. */
  private requestFailed(code: number): void {
    if (DRAW_REQUESTS.includes(code) && this.isWaiting) this.view.setPage('c_hide', Progress.DONE);
  }

  /** Draws the rewards again, because the data of new heroes may arrive after the rewards are shown. */
  protected override belongingsChanged(): void {
    this.updateCost();
    this.fillCards();
  }

  override onHide(): void {
    super.onHide();
    this.order = null;
    this.m_curState = PubShowState.NULL;
  }

  private get isWaiting(): boolean {
    return this.view.findController('c_hide')?.selectedIndex === Progress.WAITING;
  }

  private updateCost(): void {
    showDrawCost(this.view.getChild('com_cost_gold'), this.m_param.tab, this.m_param.buyType);
  }

  // Preparing the rewards

  /**
   * Prepares at most `CARD_COUNT` rewards as cards, which are still hidden. Further rewards, and rewards without a
   * table row, appear only in the list that opens after this window.
   */
  private prepareCards(): void {
    this.m_curState = PubShowState.ITEM_FILLING;
    this.m_aryItem = this.m_param.reward
      .filter(({ itemType, itemId }) => TemplateReader.getTemplateById(tableOf(itemType), itemId))
      .slice(0, CARD_COUNT);
    this.view.setPage('c_hide', Progress.REVEALING);
    this.bestEntry = bestOf(this.m_aryItem);
    this.placeCards();
    // The halo behind the best card appears when this card turns.
    const best = this.m_aryItem[this.bestEntry];
    const hasHalo = !!best && isUnit(best);
    const halo = this.view.getChild('lod_halo');
    Tween.clearAll(halo);
    halo.alpha = 0;
    halo.url = hasHalo ? ResConfig.getHeroHaloUrl(colorOf(best) - 1) : '';
    for (const card of this.cards) hideCard(card);
    this.fillCards();
  }

  /** A single card is in the middle anyway. Of several cards, the best one gets the large place in the middle. */
  private placeCards(): void {
    const middle = this.cards[MIDDLE_CARD];
    const isSingleCard = this.m_aryItem.length === 1;
    swapPlaces(this.cardInMiddle, middle);
    this.view.setPage('c_type', isSingleCard);
    this.cardInMiddle = isSingleCard ? middle : this.cards[this.bestEntry];
    swapPlaces(this.cardInMiddle, middle);
  }

  private showAllCards(): void {
    for (const [i, card] of this.cards.entries()) card.visible = i < this.m_aryItem.length;
    this.view.getChild('lod_halo').alpha = 1;
    this.end();
  }

  private fillCards(): void {
    for (const [i, drawn] of this.m_aryItem.entries()) fillCard(this.cards[i], drawn);
  }

  /** Plays the opening animation. Its label "change" starts a flash, after which the rewards appear. */
  private playOpening(): void {
    const opening = this.view.getTransition('ani_recuit');
    opening.setHook('change', Callback.of(this, this.playFlash));
    opening.play();
  }

  /** Plays a flash once and then begins to show the rewards. */
  private playFlash(): void {
    const whenOver = Callback.of(null, () => {
      // The window may have been closed meanwhile.
      if (this.m_curState === PubShowState.ITEM_FILLING) this.revealCards();
    });
    this.view.getChild('mc_ani').playOnce(whenOver);
  }

  // Showing the rewards one by one

  /** Starts to show the rewards, one every `MS_BETWEEN_CARDS`. */
  private revealCards(): void {
    this.m_curState = PubShowState.ITEM_SHOW;
    const order = new RevealOrder(this.m_aryItem.length, {
      reveal: (entry) => this.revealCard(order, entry),
      openCard: (entry) => this.openCard(entry),
      end: () => this.end(),
    });
    this.order = order;
    timer.loop(MS_BETWEEN_CARDS, this, this.tick);
    this.tick();
  }

  private tick(): void {
    const isHeroClosed = this.m_curState === PubShowState.HERO_SHOW && !this.order?.isCardOpen;
    if (isHeroClosed) this.m_curState = PubShowState.ITEM_SHOW;
    this.order?.tick();
  }

  /**
   * Shows the back of a card, which then turns. Light breaks out of a precious card before that. At the label "card" of
   * the animation, a window introduces the hero or troop type.
   * `order` decides when the next reward appears.
   */
  private revealCard(order: RevealOrder, entry: number): void {
    const card = this.cards[entry];
    const drawn = this.m_aryItem[entry];
    // The animation may end after another draw has replaced `this.order`.
    const isCurrent = () => this.order === order;
    const introduceUnit = () => {
      if (isUnit(drawn) && isCurrent()) order.introduce(entry);
    };
    const endAnimation = () => {
      if (isCurrent()) order.animationEnded();
    };
    const isPrecious = isUnit(drawn) && colorOf(drawn) >= COLOR_WITH_LIGHT;
    const turnCard = () => {
      const animation = card.getTransition('ani_show');
      animation.setHook('card', Callback.of(null, introduceUnit));
      animation.play(Callback.of(null, endAnimation));
      if (entry === this.bestEntry) Tween.to(this.view.getChild('lod_halo'), { alpha: 1 }, HALO_MS);
      if (isPrecious) card.getTransition('ani_fade').play();
    };
    card.visible = true;
    if (isPrecious) card.getTransition('ani_light').play(Callback.of(null, turnCard));
    else turnCard();
  }

  /**
   * Opens the window that introduces a hero or troop type, and returns whether it opens. The reply to the draw decides
   * whether the unit is new, because a draw can contain the same hero twice.
   */
  private openCard(entry: number): boolean {
    const drawn = this.m_aryItem[entry];
    const isNew = !isDuplicate(drawn);
    // The window reads from here whether the unit is new.
    const newUnits = isTroop(drawn) ? CampLogic.getCampMap : HeroLogic.getHeroMap;
    newUnits[drawn.itemId] = isNew;
    const skipCardIfNotOpened = Callback.of(this, (_window: unknown, isOpen: boolean) => {
      if (!isOpen) this.nextCard();
    });
    const isOpening = openPanel(PanelManageIdx.COMMON_HERO_SHOW, { isNew, ...unitOf(drawn) }, skipCardIfNotOpened);
    if (isOpening) this.m_curState = PubShowState.HERO_SHOW;
    return isOpening;
  }

  /** Called when all rewards are shown. */
  private end(): void {
    timer.clear(this, this.tick);
    this.m_curState = PubShowState.END;
    this.view.setPage('c_hide', Progress.DONE);
    GameEventManager.event(GameEventType.PUB_SHOW_ANI_END);
  }

  // Taps on the buttons

  /**
   * Closes the window and lists the rewards of all draws since it opened. Then asks for new wishes if the draws have
   * fulfilled the last one.
   */
  private finish(): void {
    const { tab } = this.m_param;
    const { item: rewards, gift } = this.m_obtainData;
    this.m_obtainData = new ObtainItemDialogData();
    this.closeInterfaceAndRestore();
    const askForWishes = () => PubLogic.isOpenPubWish(tab);
    const askWhenListCloses = () => {
      const rewardWindow = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_OBTAIN_DIALOG)!;
      rewardWindow.onCallbackClose(null, askForWishes);
    };
    if (rewards.length) showRewards(rewards, { gift }, Callback.of(null, askWhenListCloses));
    else askForWishes();
    guideDone();
  }

  private drawAgain(): void {
    const { tab, buyType } = this.m_param;
    if (askForMissingWishes(tab)) return;
    const isRequested = PubLogic.onBuyMB(tab, buyType);
    if (isRequested) this.view.setPage('c_hide', Progress.WAITING);
  }
}

function tableOf(type: number) {
  if (type === GameDataConfig.COST_TYPE_ITEM) return TemplateReader.ITEM;
  return type === GameDataConfig.COST_TYPE_ARMY ? TemplateReader.ARMY : TemplateReader.HERO;
}

/** Fills the card of a reward with its picture and name, and gives its light the colour of the reward's grade. */
function fillCard(card: Card, drawn: Drawn): void {
  card.setPage('c_state', SoulArrow.NONE);
  if (drawn.itemType === GameDataConfig.COST_TYPE_ITEM) fillItemCard(card, drawn);
  else fillUnitCard(card, drawn);
}

function fillItemCard(card: Card, { itemType, itemId, itemNum }: Drawn): void {
  const row = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)!;
  card.setPage('c_type', CardKind.ITEM);
  setLight(card, row.quality);
  card.getChild('lod_bg').url = ResConfig.getInnHeroHalfBgUrl(row.quality);
  card.getChild('lod_frame').url = ResConfig.getInnHeroIconFrameUrl(row.quality);
  ComSlot.createEx(card.getChild('btn_item'), { type: itemType, itemID: itemId, itemValue: itemNum });
  card.getChild('text_itemname').text = row.name;
  showSouls(card, row);
}

/** Fills the card of a hero or troop type. If the player owns it, the card shows its present state. */
function fillUnitCard(card: Card, drawn: Drawn): void {
  const { itemId } = drawn;
  const uid = isTroop(drawn) ? CampData.inst.getCamp(itemId)?.uid : HeroData.getHeroById(itemId)?.uid;
  ComHero.create({
    type: isTroop(drawn) ? Portrait.TROOP : Portrait.HERO,
    com: card,
    resType: HALF_BODY,
    isUseDefaultPotential: true,
    isShowArmy: 0,
    ...(Number(uid) > 0 ? { heroUID: uid as number } : { heroID: itemId }),
  });
  card.setPage('c_type', CardKind.UNIT);
  const color = colorOf(drawn);
  setLight(card, color);
  card.getChild('text_name').color = ResConfig.getTxtQulityColor(color);
}

/**
 * Number of the colour that shows the grade of a reward. For heroes and troop types, colours are numbered one higher
 * than grades.
 */
function colorOf({ itemType, itemId }: Drawn): number {
  if (itemType === GameDataConfig.COST_TYPE_ITEM)
    return TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)!.quality;
  const grade =
    itemType === GameDataConfig.COST_TYPE_ARMY
      ? TemplateReader.getTemplateById(TemplateReader.ARMY, itemId)?.quality
      : TemplateReader.getTemplateById(TemplateReader.HERO, itemId)?.potential;
  return Number(grade) + 1;
}

/** Index of the most precious reward. Heroes and troop types come before items. */
function bestOf(rewards: readonly Drawn[]): number {
  const valueOf = (drawn: Drawn) => colorOf(drawn) + (isUnit(drawn) ? UNIT_BONUS : 0);
  const values = rewards.map(valueOf);
  return Math.max(values.indexOf(Math.max(...values)), 0);
}

/** Gives each of two cards the place and the size of the other. */
function swapPlaces(one: Card, other: Card): void {
  const [{ x, y, width, height }, { x: otherX, y: otherY, width: otherWidth, height: otherHeight }] = [one, other];
  one.setSize(otherWidth, otherHeight);
  one.setXY(otherX, otherY);
  other.setSize(width, height);
  other.setXY(x, y);
}

/** Hides a card and ends its animations. */
function hideCard(card: Card): void {
  card.visible = false;
  for (const animation of ['ani_light', 'ani_show', 'ani_fade'] as const) card.getTransition(animation).stop();
  // The window may have been closed while the card still showed its back.
  for (const name of ['back', 'glare', 'beams'] as const) card.getChild(name).alpha = 0;
}

function setLight(card: Card, quality: number): void {
  const light = card.getChild('lod_light');
  light.url = `ui://Pub/img_tx${quality}`;
  light.color = ResConfig.getTxtQulityColor(quality);
}

/**
 * Shows how many of a hero's souls the player has and how many he needs: for the next star, or to get a hero that he
 * does not have. Other items have no such bar.
 */
function showSouls(card: Card, item: RowOf<typeof TemplateReader.ITEM>): void {
  const bar = card.getChild('com_bar');
  const isSoul = item.type === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT;
  bar.visible = isSoul;
  if (!isSoul) return;
  // The column `data` of a soul begins with the id of its hero.
  const heroId = Number(item.data.split(':')[0]);
  const hero = HeroData.getHeroById(heroId);
  const hasTopStar = !!hero && hero.star >= GameDataConfig.HERO_STAR;
  if (hasTopStar) {
    bar.max = 1;
    bar.value = 1;
    bar.getChild('title').text = 'MAX';
    return;
  }
  const owned = CharData.getResValue(item.id);
  const needed = HeroData.getHeroUpSoulNum(heroId, !!hero);
  bar.max = needed;
  bar.value = owned;
  bar.getChild('title').text = `${owned}/${needed}`;
  if (owned < needed) return;
  const canGetHero = !hero;
  const showsNextStar = !!hero && hero.star < STARS_WITHOUT_ARROW;
  if (canGetHero) card.setPage('c_state', SoulArrow.NEW_HERO);
  else if (showsNextStar) card.setPage('c_state', SoulArrow.NEXT_STAR);
}

const isTroop = ({ itemType }: Drawn): boolean => itemType === GameDataConfig.COST_TYPE_ARMY;
const isUnit = ({ itemType }: Drawn): boolean => itemType !== GameDataConfig.COST_TYPE_ITEM;

/** The drawn hero or troop type, as parameters of the window that introduces it. */
function unitOf(drawn: Drawn): { armyID: number } | { heroID: number; heroStar: number } {
  const { itemType, itemId, itemNum } = drawn;
  if (isTroop(drawn)) return { armyID: itemId };
  // For this type of reward, `itemNum` is the number of the hero's stars.
  return { heroID: itemId, heroStar: itemType === GameDataConfig.COST_TYPE_HERO_STAR ? itemNum : 0 };
}
