import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { MessageBoxID } from '../../../core/MessageBoxID';
import { itemName } from '../../../core/names';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { PointerInfo } from '../../../engine/Input';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ItemAccessPopupData } from '../../../ui/widgets/ItemAccessPopupData';
import { HeroData } from '../../heroes/HeroData';
import { bookExperience, experienceIn } from '../../heroes/heroLevels';
import { showGains } from './gains';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { LevelAnimation } from './LevelAnimation';

const HIGHEST_NOW_TEXT = 201217;
const ASK_FOR_RAREST_TEXT = 108589;
const RAREST = SysGameConfig.LV_UP_ITEM_ID.at(-1)!;
const MAIN_ATTRIBUTES = 3;
/** Argument `mode` of `setData` after a reply to a level-up request. */
const AFTER_REPLY = 1;
const BUTTONS = ['btn_blue', 'btn_yellow'] as const;
const BOOKS = ['btn_jinyang0', 'btn_jinyang1', 'btn_jinyang2', 'btn_jinyang3'] as const;
/**
 * Page numbers of the UI controller "c_max": the unit can gain levels, has the highest level, or has reached the
 * player's level, which no unit can exceed.
 */
enum State {
  RISING,
  TOP,
  AT_PLAYERS_LEVEL,
}

interface Levelled {
  id: number;
  lv: number;
  exp: number;
}

export interface LevelRow {
  /** Experience needed from the level below to this one. */
  exp: number;
  props: Record<string, number>;
}

/** Parameters of the popup that shows where to get what is missing. */
export type Source = Partial<ItemAccessPopupData>;

export const playerExperience = (text: TextId = Text.PLAYER_LEVEL_FIRST): Source => ({
  itemID: GameDataConfig.RESOURCE_ID_EXP,
  memo: TemplateReader.getLanguageById(text),
});

/**
 * Raises heroes and troop types with experience books: by one level, or as far as the books last. No unit can exceed
 * the player's level. `requestLevels` sends the request. After the reply, `setData` animates the gained levels. The
 * pages of heroes and of troop types define the abstract functions.
 */
export abstract class LevelPage<Unit extends Levelled> extends Page<'Hero3/HeroInfoUI_Up'> {
  protected unit!: Unit;
  /** Id of the unit that the open request raises; 0 for none. */
  private requestedId = 0;
  private readonly animation = new LevelAnimation(
    this.view,
    (level) => this.levelText(level),
    () => this.getClick(),
  );

  constructor() {
    super('Hero3/HeroInfoUI_Up');
    const { view } = this;
    view.getChild('btn_blue').onClick(this, this.sendOneLevel);
    view.getChild('btn_yellow').onClick(this, this.sendAllLevel);
    view.getChild('btn_Plvup').onClick(this, this.getLevelBtn);
    view.getChild('btn_prop').onClick(this, this.getPropPage);
    BOOKS.forEach((name, i) => view.getChild(name).onClick(this, this.getBookClick, [SysGameConfig.LV_UP_ITEM_ID[i]]));
  }

  // What the pages of heroes and of troop types define

  protected abstract drawName(unit: Unit): void;
  protected abstract levelText(level: number): string;
  /** What the unit needs for a level, and its attributes there. */
  protected abstract rowOf(level: number): LevelRow;
  /** All attributes of the unit, for the window that lists them. */
  protected abstract attributesOf(unit: Unit): Record<string, number>;
  /** Whether the unit's experience and the player's books are enough for the next level. */
  protected abstract hasRedDot(unit: Unit): boolean;
  /** Where to get what the player lacks for the next level; null if he lacks nothing. */
  protected abstract missingSource(unit: Unit): Source | null;
  /** Requests one level or, with `all`, as many as possible. */
  protected abstract send(unit: Unit, all: boolean): void;
  /** Whether a request for this unit has no reply yet. */
  protected abstract isWaiting(unit: Unit): boolean;
  /** The unit's level before the last request, and whether the request asked for all possible levels. */
  protected abstract lastRequest(): { from: number; all: boolean };
  /** Called when the level-up animation has ended. */
  protected onLevelUpShown(): void {}
  /** Whether the reply was for another unit, because the request for this one has no reply yet. */
  protected isReplyForOther(_unit: Unit): boolean {
    // For troop types, there is only one request at a time.
    return false;
  }

  // Showing the level and its animation

  private get atTop(): boolean {
    return this.unit.lv >= SysGameConfig.HERO_LV_MAX;
  }

  /** Row of the next level. */
  private get next(): LevelRow {
    return this.rowOf(Math.min(this.unit.lv + 1, SysGameConfig.HERO_LV_MAX));
  }

  /**
   * Called when the player selects a unit, and whenever its data has changed. `mode` is 1 after a reply to any request
   * for levels. If it was the request for this unit, the page animates the gained levels.
   */
  setData(unit: Unit = this.unit, mode = 0): void {
    this.animation.stop();
    this.unit = unit;
    this.drawUnit();
    this.refreshItem();
    const isRequestAnswered = mode === AFTER_REPLY && this.requestedId === unit.id && !this.isReplyForOther(unit);
    if (isRequestAnswered) this.requestedId = 0;
    const { from: levelBefore, all } = this.lastRequest();
    const hasRisen = isRequestAnswered && levelBefore > 0 && unit.lv >= levelBefore;
    if (hasRisen) this.animateLevels(levelBefore, all);
    else this.drawLevel();
  }

  /** Fills the experience bar and counts the level up. `all` if the player asked for all possible levels. */
  private animateLevels(levelBefore: number, all: boolean): void {
    const { unit, atTop } = this;
    // The player may raise the unit again during the animation.
    this.enableButtons(unit.lv < CharData.lv);
    // The text already has the experience in the new level, which the bar has not reached yet.
    const hidesExperience = all && unit.lv > levelBefore;
    this.view.getChild('text_exp').visible = !hidesExperience;
    this.animation.sliderBar({
      from: levelBefore,
      to: unit.lv,
      finalShare: atTop ? 1 : Math.min((unit.exp || 0) / this.next.exp, 1),
      atTop,
      all,
    });
  }

  /** Despite its name, called when the level-up animation has ended. */
  private getClick(): void {
    this.animation.stop();
    this.drawLevel();
    // The player may have left this page during the animation. Call `onLevelUpShown` only while the page is visible.
    if (this.effectivelyVisible) this.onLevelUpShown();
  }

  /** Shows name, level, experience and attributes of the unit, and what the next level adds to the attributes. */
  private drawUnit(): void {
    const { view, unit, next, atTop } = this;
    this.drawName(unit);
    view.getChild('text_Lv_now').text = this.levelText(unit.lv);
    view.getChild('text_Lv_max').text = TemplateReader.getLanguageById(HIGHEST_NOW_TEXT, CharData.lv);
    view.getChild('text_exp').text = atTop ? '' : `${unit.exp || 0}/${next.exp}`;
    const attributes = this.rowOf(unit.lv).props;
    const valueText = (value = 0) => ComFunConfig.frameValue2(value);
    const gains = HeroData.getNewProp()
      .slice(0, MAIN_ATTRIBUTES)
      .map(([key]) => ({ key, now: valueText(attributes[key]), next: valueText(next.props[key]) }));
    showGains(view.getChild('lst_prop'), gains, atTop);
    for (const name of BUTTONS) view.getChild(name).showRedPoint(this.hasRedDot(unit));
  }

  /** Shows how many experience books of each kind the player has, and the experience in one of them. */
  refreshItem(): void {
    BOOKS.forEach((name, i) => {
      const bookId = SysGameConfig.LV_UP_ITEM_ID[i];
      const book = this.view.getChild(name);
      book.getChild('text_exp').text = `+${experienceIn(bookId)}`;
      const bookCount = CharData.getResValue(bookId);
      ComSlot.setComSlot(book.getChild('btn_book'), `${ComSlot.ITEM}:${bookId}:${bookCount}`)
        .setOnClick(false)
        .setNum(ComFunConfig.frameValue2(bookCount));
    });
  }

  /** Shows the unit's level and its experience in this level. At the highest level, the bar is full. */
  private drawLevel(): void {
    const { view, unit, atTop } = this;
    const bar = view.getChild('bar_expProgress');
    view.setPage('c_max', this.levelState());
    view.getChild('text_lv').text = this.levelText(unit.lv);
    view.getChild('text_lv2').text = atTop ? TemplateReader.getLanguageById(Text.MAX) : this.levelText(unit.lv + 1);
    view.getChild('text_exp').visible = true;
    bar.min = 0;
    bar.max = atTop ? 1 : this.next.exp;
    bar.value = atTop ? 1 : unit.exp || 0;
    this.enableButtons(true);
  }

  private levelState(): State {
    if (this.atTop) return State.TOP;
    return this.unit.lv >= CharData.lv ? State.AT_PLAYERS_LEVEL : State.RISING;
  }

  private enableButtons(enabled: boolean): void {
    for (const name of BUTTONS) this.view.getChild(name).enabled = enabled;
  }

  override onHide(): void {
    super.onHide();
    this.animation.stop();
    this.requestedId = 0;
  }

  // Buttons that raise the level

  sendOneLevel(): void {
    this.requestLevels(false);
  }

  /**
   * Raises the unit as far as the books last. Asks first if this needs the rarest books, but not during the tutorial,
   * whose step ends with this tap.
   */
  sendAllLevel(): void {
    if (SysGameConfig.GUIDE_ONGOING || !this.takesRarest()) {
      this.requestLevels(true);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.RAREST_BOOKS,
      content: TemplateReader.getLanguageById(ASK_FOR_RAREST_TEXT, [itemName(RAREST)]),
      okHandler: Callback.of(this, this.requestLevels, [true]),
    });
  }

  /** Whether raising the unit to the player's level needs the rarest books. These are used last. */
  private takesRarest(): boolean {
    let neededExperience = -(this.unit.exp || 0);
    for (let level = this.unit.lv + 1; level <= CharData.lv; level++) neededExperience += this.rowOf(level).exp;
    const rarestCount = CharData.getResValue(RAREST);
    const inOtherBooks = bookExperience() - rarestCount * experienceIn(RAREST);
    return rarestCount > 0 && neededExperience > inOtherBooks;
  }

  /** Requests one level or, with `all`, as many as possible. If something is missing, shows where to get it. */
  private requestLevels(all: boolean): void {
    const { unit } = this;
    if (this.atTop || this.isWaiting(unit)) return;
    // A red dot means that the unit can rise, even without books: its leftover experience may be enough.
    const missing = this.hasRedDot(unit) ? null : this.missingSource(unit);
    if (missing) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, missing);
      return;
    }
    this.requestedId = unit.id;
    this.send(unit, all);
    // The request may not have been sent, for example while disconnected.
    this.enableButtons(!this.isWaiting(unit));
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
  }

  private onRequestFailed(): void {
    if (!this.isWaiting(this.unit)) this.enableButtons(true);
  }

  getLevelBtn(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, playerExperience());
  }

  getPropPage(): void {
    openPanel(PanelManageIdx.HEROPROPPOP, { prop: this.attributesOf(this.unit) });
  }

  private getBookClick(id: number, info: PointerInfo): void {
    info.stop();
    openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${ComSlot.ITEM}:${id}:${CharData.getResValue(id)}` });
  }
}
